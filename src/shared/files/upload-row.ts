import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { Upload } from '../../services/files/uploader';
import { ui } from '../ui';

const uploadStageTexts: Partial<Record<ReturnType<Upload['stage']>, string>> = {
  converting: 'Compactando Vídeo',
  ready: 'Pronto para enviar',
  waiting: 'Sem conexão: o envio continua sozinho',
  failed: 'O arquivo não foi enviado',
  doubtful: 'O arquivo pode já ter chegado',
};

/** A row with the progress of an upload. Buttons can be added inside. */
@Component({
  selector: 'app-upload-row',
  imports: [ui, TranslatePipe],
  template: `
    <ion-item lines="none">
      @if (upload().preview(); as picture) {
        <ion-thumbnail slot="start"><img [src]="picture" alt="" /></ion-thumbnail>
      }
      <div class="state" role="status">
        <span>
          {{ uploadStageText() | translate }}
          @if (upload().kind === 'document') {
            <small>{{ upload().file.name }}</small>
          }
        </span>
        @if (upload().isRunning()) {
          <span>{{ upload().percentage() }}%</span>
          <ion-progress-bar
            [value]="upload().percentage() / 100"
            [attr.aria-label]="'Progresso do Upload' | translate"
          />
        }
      </div>
      <div slot="end"><ng-content /></div>
    </ion-item>
  `,
  styles: `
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
    small {
      display: block;
      color: var(--muted);
      overflow-wrap: anywhere;
    }
    ion-progress-bar {
      height: 6px;
      border-radius: 3px;
    }
    [slot='end'] {
      margin-inline: 8px 0;
    }
  `,
})
export class UploadRow<StoredFile> {
  readonly upload = input.required<Upload<StoredFile>>();
  protected readonly uploadStageText = computed(() => {
    const { kind, stage } = this.upload();
    const isConvertingSound = kind === 'audio' && stage() === 'converting';
    return (!isConvertingSound && uploadStageTexts[stage()]) || 'Enviando o Arquivo';
  });
}
