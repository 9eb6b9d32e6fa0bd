import { Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { alertCircle, checkmarkCircle, qrCodeOutline } from 'ionicons/icons';
import { ui } from '../../../shared/ui';
import type { CheckIn } from './check-in';

addIcons({ alertCircle, checkmarkCircle, qrCodeOutline });

/** The footer of a check-in page. It displays the result of the last scan, and a button that opens the camera. */
@Component({
  selector: 'app-scan-bar',
  imports: [ui, TranslatePipe],
  template: `
    <ion-footer>
      <ion-toolbar>
        @if (checkIn().lastScanResult(); as latest) {
          <div class="latest" role="status" [class]="latest.kind">
            <ion-icon [name]="latest.kind === 'success' ? 'checkmark-circle' : 'alert-circle'" />
            <p>
              {{ latest.text | translate }}
              <strong>{{ latest.detail }}</strong>
            </p>
            @if (latest.undo; as undo) {
              <ion-button fill="outline" color="light" (click)="undo()">
                {{ 'Desfazer' | translate }}
              </ion-button>
            }
          </div>
        }
        <ion-button expand="block" size="large" [disabled]="disabled()" (click)="scanTapped.emit()">
          <ion-icon slot="start" name="qr-code-outline" />
          {{ 'Scan' | translate }}
        </ion-button>
      </ion-toolbar>
    </ion-footer>
  `,
  styles: `
    :host {
      display: contents;
    }
    .latest {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      gap: 12px;
      margin-bottom: 8px;
      padding: 8px 12px;
      border-radius: var(--radius-inner);
      background: var(--ion-color-success);
      color: #fff;
    }
    .latest.info {
      background: var(--ion-color-medium);
    }
    .latest.danger {
      background: var(--ion-color-danger);
    }
    ion-icon {
      flex: none;
      font-size: 1.75rem;
    }
    /* With a large font, the button moves below the text. */
    p {
      flex: 1 1 min-content;
      min-width: 0;
      margin: 0;
      overflow-wrap: break-word;
    }
    p + ion-button {
      margin-inline-start: auto;
    }
    strong {
      display: block;
      font-size: 1.125rem;
    }
  `,
})
export class ScanBar {
  readonly checkIn = input.required<CheckIn>();
  readonly disabled = input(false);
  readonly scanTapped = output();
}
