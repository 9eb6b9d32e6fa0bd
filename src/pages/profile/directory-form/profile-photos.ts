import { Component, DestroyRef, inject, input, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { camera, image, personCircle } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { PhotoViewer } from '../../../navigation/photo-viewer';
import { blobToBase64 } from '../../../platform/base64';
import { Account } from '../../../services/account';
import { AppEvents } from '../../../services/app-events';
import { FilePicker } from '../../../services/files/file-picker';
import { type Upload, Uploader, UploadList } from '../../../services/files/uploader';
import { Choices } from '../../../services/overlays/choices';
import { Messages } from '../../../services/overlays/messages';
import { Api, path } from '../../../services/server/api';
import { UploadRows } from '../../../shared/files/upload-rows';
import { FormDialog } from '../../../shared/form/form-dialog';
import { ProfileCard } from '../../../shared/people/profile-card';
import { ui } from '../../../shared/ui';
import type { FullUserTO } from '../../people/records';

addIcons({ camera, image, personCircle });

type PhotoField = 'photoS3' | 'photoBackgroundS3';

const PHOTO_UPLOAD_ERROR_TEXT = 'Erro ao enviar imagem';

/** The profile's photo and cover picture. When the user selects a new picture, it is uploaded and saved immediately. */
@Component({
  selector: 'app-profile-photos',
  imports: [ui, ProfileCard, TranslatePipe, UploadRows],
  template: `
    <app-profile-card
      [photo]="photos().photoS3"
      [coverPicture]="photos().photoBackgroundS3"
      (photoTapped)="showImage(photos().photoS3)"
    >
      @if (isEditable()) {
        <ion-button color="light" size="small" (click)="replaceProfilePhotoOrCover()">
          <ion-icon slot="start" name="camera" aria-hidden="true" />
          {{ 'Editar Fotos' | translate }}
        </ion-button>
      }
    </app-profile-card>
    @if (photoUploads.all().length || coverUploads.all().length) {
      <ion-list-header>{{ 'Subindo foto...' | translate }}</ion-list-header>
      <ion-list class="card">
        <app-upload-rows [list]="photoUploads" />
        <app-upload-rows [list]="coverUploads" />
      </ion-list>
    }
  `,
  styles: `
    ion-button {
      margin-top: 14px;
    }
  `,
})
export class ProfilePhotos {
  readonly user = input.required<FullUserTO>();
  readonly isEditable = input(false);
  readonly photos = model.required<Pick<FullUserTO, PhotoField>>();

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly choices = inject(Choices);
  private readonly dialog = inject(FormDialog);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly filePicker = inject(FilePicker);
  private readonly uploader = inject(Uploader);
  private readonly photoViewer = inject(PhotoViewer);

  protected readonly photoUploads = this.createPictureUploadList('photoS3', '/storage/photo');
  protected readonly coverUploads = this.createPictureUploadList(
    'photoBackgroundS3',
    '/storage/mobileBackgroundPhoto',
  );

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.photoUploads.cancelUploadsUnlessSending();
      this.coverUploads.cancelUploadsUnlessSending();
    });
  }

  protected showImage(profilePhotoAddress: string | undefined): void {
    if (profilePhotoAddress)
      void this.photoViewer.show({ address: profilePhotoAddress, title: this.user().firstName });
  }

  protected async replaceProfilePhotoOrCover(): Promise<void> {
    const kind = await this.choices.letUserChoose(
      [
        { text: 'Foto de Perfil', value: 'photo', icon: 'person-circle' },
        { text: 'Foto de Capa', value: 'cover', icon: 'image' },
      ],
      'Editar Fotos',
    );
    if (!kind) return;
    const selectedFile = await this.filePicker.chooseFileToUpload<unknown>();
    if (!selectedFile) return;
    if (kind === 'cover') await this.coverUploads.addAndStartUpload(selectedFile);
    else await this.photoUploads.addAndStartUpload(await this.openPhotoCropDialog(selectedFile));
  }

  private async openPhotoCropDialog(selectedFile: Upload<unknown>): Promise<Upload<unknown> | undefined> {
    const { PhotoCrop } = await import('./photo-crop');
    const cropped: File | undefined = await this.navigation.openDialog(PhotoCrop, {
      picture: selectedFile.file,
    });
    selectedFile.cancel();
    if (cropped) return this.uploader.createUpload<unknown>(cropped);
    void this.messages.presentToast(PHOTO_UPLOAD_ERROR_TEXT, 'danger');
    return undefined;
  }

  private createPictureUploadList(field: PhotoField, uploadPath: string): UploadList<unknown> {
    return new UploadList<unknown>((upload) =>
      this.dialog.blockSavingDuring(this.uploadAndDisplay(upload, field, uploadPath)),
    );
  }

  /**
   * Uploads a picture and displays it. If the response to the upload was lost, the profile shows whether the server has
   * saved the picture.
   */
  private async uploadAndDisplay(
    upload: Upload<unknown>,
    field: PhotoField,
    uploadPath: string,
  ): Promise<boolean> {
    const { ok } = await upload.send({
      path: uploadPath,
      failure: PHOTO_UPLOAD_ERROR_TEXT,
      isPartOfRecord: true,
    });
    // The server may still return the old photo, so it is loaded again later.
    void firstValueFrom(this.events.staleDataPeriodEnded).then(() => this.loadProfileAndUpdateStoredPhoto());
    const profile = await this.loadProfileAndUpdateStoredPhoto();
    // The page displays the local file, because the server may still return the address of the old picture.
    if (ok)
      this.displayPhotoOrCover(field, `data:${upload.file.type};base64,${await blobToBase64(upload.file)}`);
    else if (profile) this.displayPhotoOrCover(field, profile[field]);
    return ok;
  }

  /** The server has already saved the photo, so the whole app displays it, even if the user cancels the form. */
  private async loadProfileAndUpdateStoredPhoto(): Promise<FullUserTO | undefined> {
    const request = this.api.get<FullUserTO>(path`/directory/full/${this.user().id}`);
    const profile = await firstValueFrom(request).catch(() => undefined);
    if (profile) this.account.updateStoredProfilePhoto(profile.photoS3);
    return profile;
  }

  private displayPhotoOrCover(field: PhotoField, address: string | undefined): void {
    this.photos.update((photos) => ({ ...photos, [field]: address }));
  }
}
