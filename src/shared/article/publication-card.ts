import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { RelativeTimePipe } from '../relative-time';
import { ui } from '../ui';
import { Counts } from './counts';

/** A publication in its pod's list. The badges take the two phrases for "new" and "not read yet". */
@Component({
  selector: 'app-publication-card',
  imports: [ui, Counts, RelativeTimePipe, TranslatePipe],
  template: `
    <button type="button" class="card">
      @if (picture(); as picture) {
        <img [src]="picture" alt="" loading="lazy" decoding="async" />
      }
      <span class="words">
        @if (preTitle()) {
          <small>{{ preTitle() }}</small>
        }
        <strong>{{ heading() }}</strong>
        <ng-content />
        <span class="below">
          <time>{{ date() | relativeTime }}</time>
          @if (badge(); as badge) {
            <ion-badge [color]="isNew() ? undefined : 'medium'">{{ badge | translate }}</ion-badge>
          }
          <app-counts
            [views]="views() || undefined"
            [votes]="votes() || undefined"
            [comments]="comments() || undefined"
          />
        </span>
      </span>
    </button>
  `,
  styleUrl: './publication-card.scss',
})
export class PublicationCard {
  readonly picture = input<string>();
  readonly preTitle = input<string>();
  readonly heading = input<string>();
  readonly date = input<string | number>();
  readonly views = input<number>();
  readonly votes = input<number>();
  readonly comments = input<number>();
  readonly isNew = input<boolean | undefined>(false);
  readonly isRead = input<boolean | undefined>(false);
  readonly badges = input<readonly [isNew: string, isUnread: string]>(['Novo', 'Não Visto']);

  protected readonly badge = computed(() =>
    this.isRead() ? undefined : this.badges()[this.isNew() ? 0 : 1],
  );
}
