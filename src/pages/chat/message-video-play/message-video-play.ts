import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { shareOutline } from 'ionicons/icons';
import { Navigation } from '../../../navigation/navigation';
import { toSafeWebAddress } from '../../../platform/browser';
import { ShareSheet } from '../../../platform/share';
import type { ChatPostTO } from '../../../records/records';
import { Busy } from '../../../services/overlays/busy';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { ui } from '../../../shared/ui';

addIcons({ shareOutline });

/** Plays the video of a chat message. */
@Component({
  selector: 'page-message-video-play',
  imports: [ui, PersonNamePipe, TranslatePipe],
  template: `
    <ion-header class="ion-no-border">
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-button (click)="navigation.close()">{{ 'Fechar' | translate }}</ion-button>
        </ion-buttons>
        <ion-title
          ><span>{{ msg().createdBy.name | personName }}</span></ion-title
        >
        <ion-buttons slot="end">
          <ion-button (click)="shareFile()" [attr.aria-label]="'Compartilhar' | translate">
            <ion-icon slot="icon-only" name="share-outline" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content [scrollY]="false">
      <video
        [src]="videoAddress()"
        [poster]="videoPosterAddress()"
        controls
        autoplay
        playsinline
        preload="auto"
      ></video>
    </ion-content>
  `,
  styles: `
    ion-toolbar,
    ion-content {
      --background: #000;
      --color: #fff;
      --padding-start: 0;
      --padding-end: 0;
    }
    video {
      display: block;
      width: 100%;
      height: 100%;
    }
  `,
})
export class MessageVideoPlayPage {
  readonly msg = input.required<ChatPostTO>();

  private readonly busy = inject(Busy);
  protected readonly navigation = inject(Navigation);
  private readonly sheet = inject(ShareSheet);

  protected readonly videoAddress = computed(() => toSafeWebAddress(this.msg().attachment?.s3FileName) ?? '');
  protected readonly videoPosterAddress = computed(
    () => toSafeWebAddress(this.msg().attachment?.description) ?? '',
  );

  protected shareFile(): void {
    void this.busy.run(this.sheet.shareFile(this.videoAddress()));
  }
}
