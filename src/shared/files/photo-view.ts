import { Component, computed, inject, input, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { close, shareOutline } from 'ionicons/icons';
import { Navigation } from '../../navigation/navigation';
import type { Photo } from '../../navigation/photo-viewer';
import { ShareSheet } from '../../platform/share';
import { Busy } from '../../services/overlays/busy';
import { ui } from '../ui';
import { PictureZoom } from './picture-zoom';

addIcons({ close, shareOutline });

@Component({
  selector: 'app-photo-view',
  imports: [ui, PictureZoom, TranslatePipe],
  template: `
    <ion-header class="ion-no-border">
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button (click)="navigation.close()" [attr.aria-label]="'Fechar' | translate">
            <ion-icon slot="icon-only" name="close" />
          </ion-button>
        </ion-buttons>
        <ion-title>
          <span [class.visually-hidden]="!currentPhoto().title">{{
            currentPhoto().title || ('Foto' | translate)
          }}</span>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button (click)="sharePhoto()" [attr.aria-label]="'Compartilhar' | translate">
            <ion-icon slot="icon-only" name="share-outline" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content [scrollY]="false"
      ><app-picture-zoom [addresses]="photoAddresses()" [(index)]="index"
    /></ion-content>
  `,
  styles: `
    ion-toolbar,
    ion-content {
      --background: #000;
      --color: #fff;
      --padding-start: 0;
      --padding-end: 0;
    }
  `,
})
export class PhotoView {
  readonly photos = input.required<readonly Photo[]>();
  readonly index = model(0);

  protected readonly photoAddresses = computed(() => this.photos().map(({ address }) => address));
  protected readonly currentPhoto = computed(() => this.photos()[this.index()]);

  protected readonly navigation = inject(Navigation);
  private readonly busy = inject(Busy);
  private readonly shareSheet = inject(ShareSheet);

  protected sharePhoto(): void {
    const { address, downloadAddress = address, title, content } = this.currentPhoto();
    void this.busy.run(this.shareSheet.shareFile(downloadAddress, title, content), 'Erro ao compartilhar');
  }
}
