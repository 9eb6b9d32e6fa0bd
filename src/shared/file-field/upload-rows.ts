import { Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { close, refresh } from 'ionicons/icons';
import type { Upload, UploadList } from '../../services/uploader';
import { ui } from '../ui';

addIcons({ close, refresh });

const states: Partial<Record<ReturnType<Upload['stage']>, string>> = {
  converting: 'Compactando Vídeo',
  failed: 'O arquivo não foi enviado',
};

/** The files under way: how far each is, and what can be done about one that failed. */
@Component({
  selector: 'app-upload-rows',
  imports: [ui, TranslatePipe],
  template: `
    @for (upload of list().all(); track upload) {
      <ion-item lines="none">
        @if (upload.preview(); as picture) {
          <ion-thumbnail slot="start"><img [src]="picture" alt="" /></ion-thumbnail>
        }
        <div class="state" role="status">
          <span>{{ states[upload.stage()] ?? 'Enviando o Arquivo' | translate }}</span>
          @if (upload.isRunning()) {
            <span>{{ upload.percentage() }}%</span>
            <ion-progress-bar
              [value]="upload.percentage() / 100"
              [attr.aria-label]="'Progresso do Upload' | translate"
            />
          }
        </div>
        @if (upload.stage() === 'failed') {
          <ion-button
            slot="end"
            size="default"
            fill="clear"
            [attr.aria-label]="'Tentar novamente' | translate"
            (click)="list().retry(upload)"
          >
            <ion-icon slot="icon-only" name="refresh" />
          </ion-button>
        }
        <ion-button
          slot="end"
          size="default"
          fill="clear"
          color="medium"
          [attr.aria-label]="'Cancelar envio' | translate"
          (click)="list().remove(upload)"
        >
          <ion-icon slot="icon-only" name="close" />
        </ion-button>
      </ion-item>
    }
  `,
  styles: `
    :host {
      display: block;
    }
    img {
      height: 100%;
      border-radius: 6px;
      object-fit: cover;
    }
    .state {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      justify-content: space-between;
      gap: 6px 12px;
      padding-block: 12px;
      font-size: 0.9rem;
    }
    ion-progress-bar {
      height: 6px;
      border-radius: 3px;
    }
    ion-button {
      margin-inline: 0;
    }
  `,
})
export class UploadRows<Answer> {
  readonly list = input.required<UploadList<Answer>>();
  protected readonly states = states;
}
