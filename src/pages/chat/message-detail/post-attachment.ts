import { Component, computed, type ElementRef, inject, input, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { documentOutline, downloadOutline, play } from 'ionicons/icons';
import { FileOpener } from '../../../navigation/file-opener';
import { Navigation } from '../../../navigation/navigation';
import { PhotoViewer } from '../../../navigation/photo-viewer';
import { toSafeWebAddress } from '../../../platform/browser';
import type { ChatPostTO } from '../../../records/records';
import { keepAddressOfLoadedFile } from '../../../shared/files/loaded-address';
import { PersonNamePipe } from '../../../shared/people/name-pipes';
import { ui } from '../../../shared/ui';

addIcons({ documentOutline, downloadOutline, play });

/**
 * The file of a message. The address may come from another member of the conversation, so only http and https addresses
 * are loaded.
 */
@Component({
  selector: 'app-post-attachment',
  imports: [ui, TranslatePipe],
  templateUrl: './post-attachment.html',
  styleUrl: './post-attachment.scss',
})
export class PostAttachment {
  readonly post = input.required<ChatPostTO>();

  private readonly files = inject(FileOpener);
  private readonly navigation = inject(Navigation);
  private readonly photos = inject(PhotoViewer);

  protected readonly attachedFile = computed(() => this.post().attachment ?? {});
  protected readonly fileAddress = computed(() => toSafeWebAddress(this.attachedFile().s3FileName) ?? '');
  private readonly audioPlayer = viewChild<ElementRef<HTMLAudioElement>>('sound');
  /** Until playback begins, the player gets the newest address, because an older one may have expired by then. */
  protected readonly audioSource = keepAddressOfLoadedFile(this.fileAddress, () => {
    const { paused = true, currentTime = 0 } = this.audioPlayer()?.nativeElement ?? {};
    return !paused || currentTime > 0;
  });
  private readonly videoPreview = viewChild<ElementRef<HTMLVideoElement>>('preview');
  protected readonly videoPreviewAddress = keepAddressOfLoadedFile(
    this.fileAddress,
    () => this.videoPreview()?.nativeElement.readyState,
  );
  protected readonly videoPosterAddress = computed(() => toSafeWebAddress(this.attachedFile().description));
  protected readonly fileTypeIconAddress = computed(() => toSafeWebAddress(this.attachedFile().mimeTypeIcon));

  /**
   * Opens the photo at the address from which the browser has already loaded it. A newer address may have expired while
   * the app was in the background.
   */
  protected showImage(address: string): void {
    const downloadAddress = this.fileAddress();
    if (!downloadAddress || /\.gif$/i.test(downloadAddress)) return;
    const title = new PersonNamePipe().transform(this.post().createdBy.name) ?? '';
    void this.photos.show({ address, downloadAddress, title });
  }

  protected showVideo(): void {
    void this.navigation.openModal('MessageVideoPlayPage', { msg: this.post() });
  }

  protected viewDocument(): void {
    void this.files.open(this.attachedFile());
  }
}
