import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chatboxOutline, checkmarkCircleOutline, eyeOutline, imagesOutline } from 'ionicons/icons';
import { LocalNumberPipe } from '../local-number';
import { ui } from '../ui';

addIcons({ chatboxOutline, checkmarkCircleOutline, eyeOutline, imagesOutline });

/** Icons with the number of views, poll answers, comments and pictures. Icons without a number are hidden. */
@Component({
  selector: 'app-counts',
  imports: [ui, LocalNumberPipe, TranslatePipe],
  template: `
    @for (kind of countTypes; track kind.icon) {
      @if (kind.count() !== undefined) {
        <span>
          <ion-icon [name]="kind.icon" aria-hidden="true" />{{ kind.count() | localNumber }}
          <span class="visually-hidden">{{ (kind.count() === 1 ? kind.one : kind.many) | translate }}</span>
        </span>
      }
    }
  `,
  styles: `
    :host,
    span:not(.visually-hidden) {
      display: flex;
      align-items: center;
      gap: 5px;
    }
    :host {
      gap: 14px;
      color: var(--muted);
      font-size: 0.875rem;
      font-variant-numeric: tabular-nums;
    }
    ion-icon {
      font-size: 1.0625rem;
    }
  `,
})
export class CountIcons {
  readonly views = input<number>();
  readonly votes = input<number>();
  readonly comments = input<number>();
  readonly pictures = input<number>();

  protected readonly countTypes = [
    { count: this.views, icon: 'eye-outline', one: 'Leitura', many: 'Leituras' },
    { count: this.votes, icon: 'checkmark-circle-outline', one: 'Resposta', many: 'Respostas' },
    { count: this.comments, icon: 'chatbox-outline', one: 'Comentário', many: 'Comentários' },
    { count: this.pictures, icon: 'images-outline', one: 'Foto', many: 'Fotos' },
  ];
}
