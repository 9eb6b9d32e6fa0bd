import { Component, effect, inject, input, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { refreshOutline } from 'ionicons/icons';
import { PhotoViewer } from '../../../navigation/photo-viewer';
import { Api, path } from '../../../services/server/api';
import { ui } from '../../../shared/ui';

addIcons({ refreshOutline });

/**
 * The person's QR code for check-ins at events. `Api` loads the image, because an `img` element can't send the session
 * token.
 */
@Component({
  selector: 'app-qr-badge',
  imports: [ui, TranslatePipe],
  template: `
    @if (qrCodeImageUrl(); as address) {
      <button type="button" [attr.aria-label]="'QRCode' | translate" (click)="showQrCodeImage(address)">
        <img [src]="address" alt="" />
      </button>
    } @else if (qrCodeImage.error()) {
      <button type="button" [attr.aria-label]="'Tentar novamente' | translate" (click)="qrCodeImage.reload()">
        <ion-icon name="refresh-outline" aria-hidden="true" />
      </button>
    }
  `,
  styles: `
    button {
      display: grid;
      place-items: center;
      width: 100%;
      height: 100%;
      color: var(--ion-color-medium);
      font-size: 1.5rem;
    }
    img {
      width: 100%;
    }
  `,
})
export class QrBadge {
  readonly userId = input.required<number>();

  private readonly api = inject(Api);
  private readonly photoViewer = inject(PhotoViewer);

  protected readonly qrCodeImage = rxResource({
    params: () => this.userId(),
    stream: ({ params: id }) => this.api.getBlob(path`/directory/qrcode/${id}`),
  });
  protected readonly qrCodeImageUrl = signal<string | undefined>(undefined);

  constructor() {
    effect((onCleanup) => {
      const objectUrl = this.qrCodeImage.hasValue()
        ? URL.createObjectURL(this.qrCodeImage.value())
        : undefined;
      this.qrCodeImageUrl.set(objectUrl);
      if (objectUrl) onCleanup(() => URL.revokeObjectURL(objectUrl));
    });
  }

  protected showQrCodeImage(imageUrl: string): void {
    void this.photoViewer.show({ address: imageUrl, title: 'QRCode', content: this.qrCodeImage.value() });
  }
}
