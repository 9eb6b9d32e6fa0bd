import { booleanAttribute, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { LocalDatePipe } from '../dates/local-date';
import { RelativeTimePipe } from '../dates/relative-time';
import { ui } from '../ui';
import { CountIcons } from './count-icons';

/** A card for an article, video or album in a list. `badgeTexts` are the badges for a new and for an unread item. */
@Component({
  selector: 'app-publication-card',
  imports: [ui, CountIcons, LocalDatePipe, RelativeTimePipe, TranslatePipe],
  template: `
    <button type="button" class="card">
      @if (picture(); as picture) {
        <span class="picture">
          <img [src]="picture" alt="" loading="lazy" decoding="async" />
          @if (duration(); as duration) {
            <span class="duration">{{ duration }}</span>
          }
        </span>
      }
      <ng-content select="[slot=picture]" />
      <span class="words">
        @if (preTitle()) {
          <small>{{ preTitle() }}</small>
        }
        <strong>{{ heading() }}</strong>
        <ng-content />
        <span class="below">
          <time>{{ showsFullDate() ? (date() | localDate) : (date() | relativeTime) }}</time>
          @if (badgeText(); as badge) {
            <ion-badge [color]="isNew() ? undefined : 'medium'">{{ badge | translate }}</ion-badge>
          }
          <app-counts
            [views]="views() || undefined"
            [votes]="votes() || undefined"
            [comments]="comments() || undefined"
            [pictures]="pictures() || undefined"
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
  readonly pictures = input<number>();
  /** The formatted length of a video, displayed on its picture. */
  readonly duration = input<string>();
  /** Displays date and time instead of a relative time such as "há 5 minutos". */
  readonly showsFullDate = input(false, { transform: booleanAttribute });
  readonly isNew = input<boolean | undefined>(false);
  readonly isRead = input<boolean | undefined>(false);
  readonly badgeTexts = input<readonly [isNew: string, isUnread: string]>(['Novo', 'Não Visto']);

  protected readonly badgeText = computed(() =>
    this.isRead() ? undefined : this.badgeTexts()[this.isNew() ? 0 : 1],
  );
}
