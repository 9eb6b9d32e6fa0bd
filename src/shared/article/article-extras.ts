import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Navigation } from '../../navigation/navigation';
import type { CompanyTO, FileTO, KeywordTO } from '../../records/records';
import { FileRow } from '../files/file-row';
import { KeywordBadge } from '../keyword-badge';
import { ui } from '../ui';

/** Cards below an article with its references, hashtags, sponsors and attached files. Each card is optional. */
@Component({
  selector: 'app-article-extras',
  imports: [ui, FileRow, KeywordBadge, NgTemplateOutlet, TranslatePipe],
  template: `
    @if (references(); as references) {
      <section class="card">
        <h2>{{ 'Referências' | translate }}</h2>
        <div class="badges">
          @for (reference of references; track $index) {
            <ion-badge color="medium">{{ reference.title }}</ion-badge>
          }
        </div>
      </section>
    }
    @if (keywords(); as keywords) {
      <section class="card">
        <h2>{{ 'Hashtags' | translate }}</h2>
        @if (opensHashtagList()) {
          <button type="button" class="badges" (click)="navigation.push('Labels')">
            <ng-container [ngTemplateOutlet]="badges" />
          </button>
        } @else {
          <div class="badges"><ng-container [ngTemplateOutlet]="badges" /></div>
        }
        <ng-template #badges>
          @for (keyword of keywords; track keyword.id) {
            <app-keyword-badge [keyword]="keyword" />
          }
        </ng-template>
      </section>
    }
    @if (sponsors(); as sponsors) {
      <section class="card">
        <h2>{{ 'Patrocinadores' | translate }}</h2>
        <div class="sponsors">
          @for (sponsor of sponsors; track sponsor.id) {
            <figure>
              @if (sponsor.logo) {
                <img [src]="sponsor.logo" alt="" loading="lazy" />
              }
              <figcaption>{{ sponsor.name }}</figcaption>
            </figure>
          }
        </div>
      </section>
    }
    @if (files(); as files) {
      <section class="card">
        <h2>{{ 'Anexos' | translate }}</h2>
        @for (file of files; track $index) {
          <app-file-row [file]="file" />
        }
      </section>
    }
  `,
  styleUrl: './article-extras.scss',
})
export class ArticleExtras {
  readonly references = input<readonly { title?: string }[]>();
  readonly keywords = input<readonly KeywordTO[]>();
  readonly sponsors = input<readonly CompanyTO[]>();
  readonly files = input<readonly FileTO[]>();
  /** If true, tapping the hashtags opens the list of all hashtags. */
  readonly opensHashtagList = input(false, { transform: booleanAttribute });

  protected readonly navigation = inject(Navigation);
}
