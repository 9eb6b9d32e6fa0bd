import { Component, DestroyRef, inject, input, model } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { camera, image, personCircle } from 'ionicons/icons';
import { firstValueFrom } from 'rxjs';
import { Navigation } from '../../../navigation/navigation';
import { PhotoViewer } from '../../../navigation/photo-viewer';
import { blobToBase64 } from '../../../records/bytes';
import { Account } from '../../../services/account';
import { Api, path } from '../../../services/api';
import { Choices } from '../../../services/choices';
import { FilePicker } from '../../../services/file-picker';
import { Messages } from '../../../services/messages';
import { type Upload, Uploader, UploadList } from '../../../services/uploader';
import { UploadRows } from '../../../shared/files/upload-rows';
import { FormDialog } from '../../../shared/form/form-dialog';
import { ProfileCard } from '../../../shared/people/profile-card';
import { ui } from '../../../shared/ui';
import type { FullUserTO } from '../../people/records';

addIcons({ camera, image, personCircle });

type Kind = 'photoS3' | 'photoBackgroundS3';

const FAILURE = 'Erro ao enviar imagem';

/** The profile's photo and cover picture. A new picture is uploaded and saved as soon as it is selected. */
@Component({
  selector: 'app-profile-photos',
  imports: [ui, ProfileCard, TranslatePipe, UploadRows],
  template: `
    <app-profile-card
      [photo]="photos().photoS3"
      [cover]="photos().photoBackgroundS3"
      (photoTap)="showImage()"
    >
      @if (editable()) {
        <ion-button color="light" size="small" (click)="edit()">
          <ion-icon slot="start" name="camera" aria-hidden="true" />
          {{ 'Editar Fotos' | translate }}
        </ion-button>
      }
    </app-profile-card>
    @if (photo.all().length || cover.all().length) {
      <ion-list-header>{{ 'Subindo foto...' | translate }}</ion-list-header>
      <ion-list class="card">
        <app-upload-rows [list]="photo" />
        <app-upload-rows [list]="cover" />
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
  readonly editable = input(false);
  readonly photos = model.required<Pick<FullUserTO, Kind>>();

  private readonly account = inject(Account);
  private readonly api = inject(Api);
  private readonly choices = inject(Choices);
  private readonly dialog = inject(FormDialog);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly picker = inject(FilePicker);
  private readonly uploader = inject(Uploader);
  private readonly viewer = inject(PhotoViewer);

  protected readonly photo = this.uploadsOf('photoS3', '/storage/photo');
  protected readonly cover = this.uploadsOf('photoBackgroundS3', '/storage/mobileBackgroundPhoto');

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.photo.release();
      this.cover.release();
    });
  }

  protected showImage(): void {
    const address = this.photos().photoS3;
    if (address) void this.viewer.show({ address, title: this.user().firstName });
  }

  protected async edit(): Promise<void> {
    const kind = await this.choices.choose(
      [
        { text: 'Foto de Perfil', value: 'photo', icon: 'person-circle' },
        { text: 'Foto de Capa', value: 'cover', icon: 'image' },
      ],
      'Editar Fotos',
    );
    if (!kind) return;
    const selectedFile = await this.picker.choose<unknown>();
    if (!selectedFile) return;
    if (kind === 'cover') await this.cover.add(selectedFile);
    else await this.photo.add(await this.crop(selectedFile));
  }

  private async crop(selectedFile: Upload<unknown>): Promise<Upload<unknown> | undefined> {
    const { PhotoCrop } = await import('./photo-crop');
    const cropped: File | undefined = await this.navigation.openDialog(PhotoCrop, {
      picture: selectedFile.file,
    });
    selectedFile.cancel();
    if (cropped) return this.uploader.prepare<unknown>(cropped);
    void this.messages.presentToast(FAILURE, 'danger');
    return undefined;
  }

  private uploadsOf(field: Kind, uploadPath: string): UploadList<unknown> {
    return new UploadList<unknown>((upload) => this.dialog.waitFor(this.store(upload, field, uploadPath)));
  }

  /**
   * Uploads a picture, then reads its address from the profile. That also finds the picture if only the response to the
   * upload was lost.
   */
  private async store(upload: Upload<unknown>, field: Kind, uploadPath: string): Promise<boolean> {
    const { ok } = await upload.send({ path: uploadPath, failure: FAILURE, isPart: true });
    const profile = await firstValueFrom(
      this.api.get<FullUserTO>(path`/directory/full/${this.user().id}`),
    ).catch(() => undefined);
    if (profile) {
      this.show(field, profile[field]);
      // The photo is already saved, so the rest of the app displays it even if the form is cancelled.
      this.account.setPhoto(profile.photoS3);
    }
    // The picture is saved, but its address could not be loaded. The page displays the local file instead.
    else if (ok) this.show(field, `data:${upload.file.type};base64,${await blobToBase64(upload.file)}`);
    return ok;
  }

  private show(field: Kind, address: string | undefined): void {
    this.photos.update((photos) => ({ ...photos, [field]: address }));
  }
}
