import { Component, computed, input } from '@angular/core';
import { addIcons } from 'ionicons';
import { calendar, checkmarkCircle, documentText, globe, logoRss, videocam } from 'ionicons/icons';
import { ui } from './ui';

addIcons({ calendar, checkmarkCircle, documentText, globe, logoRss, videocam });

interface Sign {
  /** An icon's name, or a class of the icon font. */
  name?: string;
  fontClass?: string;
  color: string;
}

const event: Sign = { name: 'calendar', color: '#dd4b39' };
const blog: Sign = { fontClass: 'fa-coffee', color: 'var(--ion-color-medium)' };

const signs: Record<string, Sign | undefined> = {
  nuvra: { name: 'logo-rss', color: 'inherit' },
  news: { fontClass: 'fa-bullhorn', color: 'inherit' },
  video: { name: 'videocam', color: 'var(--ion-color-danger)' },
  cms: { name: 'document-text', color: '#e8850c' },
  poll: { name: 'checkmark-circle', color: 'var(--ion-color-secondary)' },
  wiki: { name: 'globe', color: '#d6a500' },
  agenda: event,
  event,
  events: event,
  blog,
  blogpost: blog,
};

/** The sign of a kind of content, as the server names kinds; unknown ones have none. */
@Component({
  selector: 'app-kind-icon',
  imports: [ui],
  template: `
    @if (sign(); as sign) {
      @if (sign.name) {
        <ion-icon [name]="sign.name" [style.color]="sign.color" />
      } @else {
        <i class="fa {{ sign.fontClass }}" [style.color]="sign.color"></i>
      }
    }
  `,
  styles: `
    ion-icon {
      display: block;
      font-size: 1.5rem;
    }
    .fa {
      font-size: 1.25rem;
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class KindIcon {
  readonly kind = input<string>();

  protected readonly sign = computed(() => {
    const kind = this.kind() ?? '';
    return Object.hasOwn(signs, kind) ? signs[kind] : undefined;
  });
}
