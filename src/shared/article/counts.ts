import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { chatboxOutline, checkmarkCircleOutline, eyeOutline, imagesOutline } from 'ionicons/icons';
import { LocalNumberPipe } from '../local-number';
import { ui } from '../ui';

addIcons({ chatboxOutline, checkmarkCircleOutline, eyeOutline, imagesOutline });

/** How often something was read and commented on, and how many pictures it has. A count that is missing is left out, as is 0 in lists. */
@Component({
  selector: 'app-counts',
  imports: [ui, LocalNumberPipe, TranslatePipe],
  template: `
    @if (views() !== undefined) {
      <span>
        <ion-icon name="eye-outline" aria-hidden="true" />{{ views() | localNumber }}
        <span class="visually-hidden">{{ (views() === 1 ? 'Leitura' : 'Leituras') | translate }}</span>
      </span>
    }
    @if (votes() !== undefined) {
      <span>
        <ion-icon name="checkmark-circle-outline" aria-hidden="true" />{{ votes() | localNumber }}
        <span class="visually-hidden">{{ (votes() === 1 ? 'Resposta' : 'Respostas') | translate }}</span>
      </span>
    }
    @if (comments() !== undefined) {
      <span>
        <ion-icon name="chatbox-outline" aria-hidden="true" />{{ comments() | localNumber }}
        <span class="visually-hidden">{{
          (comments() === 1 ? 'Comentário' : 'Comentários') | translate
        }}</span>
      </span>
    }
    @if (pictures() !== undefined) {
      <span>
        <ion-icon name="images-outline" aria-hidden="true" />{{ pictures() | localNumber }}
        <span class="visually-hidden">{{ (pictures() === 1 ? 'Foto' : 'Fotos') | translate }}</span>
      </span>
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
export class Counts {
  readonly views = input<number>();
  readonly votes = input<number>();
  readonly comments = input<number>();
  readonly pictures = input<number>();
}
