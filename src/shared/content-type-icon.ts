import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { calendar, checkmarkCircle, documentText, globe, logoRss, videocam } from 'ionicons/icons';
import { ui } from './ui';

addIcons({ calendar, checkmarkCircle, documentText, globe, logoRss, videocam });

interface ContentIcon {
  meaning: string;
  /** The name of an Ionic icon. If undefined, `fontClass` names the icon. */
  ionicIcon?: string;
  fontClass?: string;
  color: string;
}

const eventIcon: ContentIcon = { meaning: 'Evento', ionicIcon: 'calendar', color: '#dd4b39' };
const blogIcon: ContentIcon = { meaning: 'Blog', fontClass: 'fa-coffee', color: 'var(--ion-color-medium)' };

const contentIcons: Record<string, ContentIcon | undefined> = {
  nuvra: { meaning: 'Publicação na timeline', ionicIcon: 'logo-rss', color: 'inherit' },
  news: { meaning: 'Notícia', fontClass: 'fa-bullhorn', color: 'inherit' },
  video: { meaning: 'Vídeo', ionicIcon: 'videocam', color: 'var(--ion-color-danger)' },
  cms: { meaning: 'Documento', ionicIcon: 'document-text', color: '#e8850c' },
  poll: { meaning: 'Enquetes', ionicIcon: 'checkmark-circle', color: 'var(--ion-color-secondary)' },
  wiki: { meaning: 'Wiki', ionicIcon: 'globe', color: '#d6a500' },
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
    @if (contentIcon(); as sign) {
      <span class="visually-hidden">{{ sign.meaning | translate }}</span>
      @if (sign.ionicIcon) {
        <ion-icon [name]="sign.ionicIcon" [style.color]="sign.color" />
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
export class ContentTypeIcon {
  readonly contentType = input<string>();

  protected readonly contentIcon = computed(() => {
    const type = this.contentType() ?? '';
    return Object.hasOwn(contentIcons, type) ? contentIcons[type] : undefined;
  });
}
