import { Component, effect, inject, input, signal } from '@angular/core';
import { rxResource } from '@angular/core/rxjs-interop';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { refreshOutline } from 'ionicons/icons';
import { PhotoViewer } from '../../../navigation/photo-viewer';
import { Api, path } from '../../../services/api';
import { ui } from '../../../shared/ui';

addIcons({ refreshOutline });

/**
 * The person's QR code for check-ins. Loading the image needs the session's token, so `Api` loads it instead of the
 * `img` element.
 */
@Component({
  selector: 'app-qr-badge',
  imports: [ui, TranslatePipe],
  template: `
    @if (address(); as address) {
      <button type="button" [attr.aria-label]="'QRCode' | translate" (click)="showQrCodeImage(address)">
        <img [src]="address" alt="" />
      </button>
    } @else if (image.error()) {
      <button type="button" [attr.aria-label]="'Tentar novamente' | translate" (click)="image.reload()">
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
  private readonly photos = inject(PhotoViewer);

  protected readonly image = rxResource({
    params: () => this.userId(),
    stream: ({ params: id }) => this.api.getBlob(path`/directory/qrcode/${id}`),
  });
  protected readonly address = signal<string | undefined>(undefined);

  constructor() {
    effect((onCleanup) => {
      const objectUrl = this.image.hasValue() ? URL.createObjectURL(this.image.value()) : undefined;
      this.address.set(objectUrl);
      if (objectUrl) onCleanup(() => URL.revokeObjectURL(objectUrl));
    });
  }

  protected showQrCodeImage(address: string): void {
    void this.photos.show({ address, title: 'QRCode', content: this.image.value() });
  }
}
