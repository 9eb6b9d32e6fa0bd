import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendar, checkmarkCircle, documentText, globe, logoRss, videocam } from 'ionicons/icons';
import { ui } from './ui';

addIcons({ calendar, checkmarkCircle, documentText, globe, logoRss, videocam });

interface Sign {
  meaning: string;
  /** The name of an Ionic icon. Without a name, `fontClass` is the class of an icon in the icon font. */
  name?: string;
  fontClass?: string;
  color: string;
}

const eventIcon: Sign = { meaning: 'Evento', name: 'calendar', color: '#dd4b39' };
const blogIcon: Sign = { meaning: 'Blog', fontClass: 'fa-coffee', color: 'var(--ion-color-medium)' };

const signs: Record<string, Sign | undefined> = {
  nuvra: { meaning: 'Publicação na timeline', name: 'logo-rss', color: 'inherit' },
  news: { meaning: 'Notícia', fontClass: 'fa-bullhorn', color: 'inherit' },
  video: { meaning: 'Vídeo', name: 'videocam', color: 'var(--ion-color-danger)' },
  cms: { meaning: 'Documento', name: 'document-text', color: '#e8850c' },
  poll: { meaning: 'Enquetes', name: 'checkmark-circle', color: 'var(--ion-color-secondary)' },
  wiki: { meaning: 'Wiki', name: 'globe', color: '#d6a500' },
  agenda: eventIcon,
  event: eventIcon,
  events: eventIcon,
  blog: blogIcon,
  blogpost: blogIcon,
};

/** The icon for a type of content, such as "news" or "poll". Unknown types have no icon. */
@Component({
  selector: 'app-kind-icon',
  imports: [ui, TranslatePipe],
  template: `
    @if (sign(); as sign) {
      <span class="visually-hidden">{{ sign.meaning | translate }}</span>
      @if (sign.name) {
        <ion-icon [name]="sign.name" [style.color]="sign.color" />
      } @else {
        <i class="fa {{ sign.fontClass }}" aria-hidden="true" [style.color]="sign.color"></i>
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
})
export class KindIcon {
  readonly kind = input<string>();

  protected readonly sign = computed(() => {
    const type = this.kind() ?? '';
    return Object.hasOwn(signs, type) ? signs[type] : undefined;
  });
}
