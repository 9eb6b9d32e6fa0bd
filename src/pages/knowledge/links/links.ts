import { Component, inject } from '@angular/core';
import { addIcons } from 'ionicons';
import { link, openOutline } from 'ionicons/icons';
import { ExternalBrowser } from '../../../platform/browser';
import { Messages } from '../../../services/overlays/messages';
import { Api } from '../../../services/server/api';
import { FooterPodsBar } from '../../../shared/headers/footer-pods-bar';
import { PodHeader } from '../../../shared/headers/pod-header';
import { EmptyCard } from '../../../shared/lists/empty-card';
import { ListContent } from '../../../shared/lists/list-content';
import { PAGE_SIZE_FOR_ALL_ROWS, PagedList } from '../../../shared/lists/paged-list';
import { ui } from '../../../shared/ui';
import type { LinkCategoryTO, LinkTO } from '../records';

addIcons({ link, openOutline });

/** Links to other websites and systems that employees use, by category. */
@Component({
  selector: 'page-links',
  imports: [ui, EmptyCard, FooterPodsBar, ListContent, PodHeader],
  template: `
    <app-pod-header page="Links" />
    <app-list-content [list]="categories">
      <ng-container *row="let category of categories">
        @if (category.linkTOs?.length) {
          <ion-list-header role="heading" aria-level="2">{{ category.name }}</ion-list-header>
          <ion-list class="card">
            @for (link of category.linkTOs; track $index) {
              <ion-item button lines="inset" [detail]="false" (click)="openLink(link)">
                <ion-label class="ion-text-wrap">
                  <h3>{{ link.title }}</h3>
                  <p>{{ link.shortDescription }}</p>
                </ion-label>
                <ion-icon slot="end" name="open-outline" aria-hidden="true" />
              </ion-item>
            }
          </ion-list>
        }
      </ng-container>
      <app-empty-card icon="link" heading="Não há Links" />
    </app-list-content>
    <app-footer-pods-bar />
  `,
  styles: `
    ion-list-header {
      overflow-wrap: anywhere;
    }
    ion-icon {
      color: var(--ion-color-medium);
      font-size: 1.125rem;
    }
  `,
})
export class Links {
  private readonly api = inject(Api);
  private readonly browser = inject(ExternalBrowser);
  private readonly messages = inject(Messages);

  protected readonly categories = new PagedList<LinkCategoryTO>(
    PAGE_SIZE_FOR_ALL_ROWS,
    () => this.api.get('/link/list/category'),
    { storageKey: 'linksList', key: ({ name }) => name },
  );

  protected async openLink({ url }: LinkTO): Promise<void> {
    if (!(await this.browser.open(url)))
      await this.messages.presentToast('Este endereço não é válido', 'danger');
  }
}
