/**
 * Uploads pictures into albums. Each picture is stored on the device until the server has added it to the album. So
 * uploads continue after the user has left the album or restarted the app.
 *
 * An upload has two steps:
 * 1. The app sends the file to the server's file storage. Several files are sent at the same time.
 * 2. The app asks the server to add the file to the album. Pictures are added one by one, in the order in which the
 * user selected them.
 *
 * No picture may be missing from its album, or be in the album twice. If the server's response to the second step is
 * lost, the app searches the album for the picture. The app recognises the picture by the file's address, but some
 * servers change this address. If no address matches and the album contains new pictures, one of them may be the
 * uploaded picture. The upload then stops as "doubtful": the user looks at the new pictures and decides whether to try
 * again.
 */
import { computed, inject, Service, signal } from '@angular/core';
import {
  defer,
  finalize,
  firstValueFrom,
  from,
  map,
  type Observable,
  of,
  switchMap,
  takeUntil,
  throwError,
} from 'rxjs';
import { areAddressesOfSameFile } from '../../records/file-address';
import type { FileTO } from '../../records/records';
import { ActiveWork } from '../../services/active-work';
import { AppEvents, getEndOfStaleDataPeriod } from '../../services/app-events';
import type { GalleryFile } from '../../services/files/camera';
import { PendingUploads } from '../../services/files/pending-uploads';
import { type Upload, Uploader, UploadList } from '../../services/files/uploader';
import { Messages } from '../../services/overlays/messages';
import { Api, path } from '../../services/server/api';
import {
  isPermanentServerRejection,
  retryUntilServerIsReached,
  searchForSentChange,
} from '../../services/server/request-retries';
import { errorMessageOr } from '../../services/server/server-errors';
import type { PhotoBookPictureTO, PhotoBookTO } from './records';

/** More uploads at the same time would only slow each other down. */
const MAX_PARALLEL_UPLOADS = 3;

/** A picture that is stored on the device until the server has added it to the album. */
interface PendingPicture {
  albumId: number;
  file: File;
  /** The server's record of the uploaded file. Missing until the file has been sent. */
  stored?: FileTO;
  /** The ids of the pictures that were in the album before the app tried to add this picture. */
  before?: readonly number[];
}

const PENDING_PICTURE_STORAGE_KEY_PREFIX = 'waitingPicture';

const PICTURE_MAY_BE_IN_ALBUM_TEXT = 'O servidor não respondeu. A foto pode ter chegado mesmo assim.';
class PictureMayBeInAlbumError extends Error {}

interface AddedPicture {
  picture: PhotoBookPictureTO;
  /** The value of `performance.now()` when the picture was added. */
  addedAt: number;
}

/** Additional data about an upload, which the class `Upload` doesn't contain. */
interface UploadState {
  /** The storage key of the picture on the device. */
  storageKey: string;
  picture: PendingPicture;
  /**
   * Until this time, the server may return the album without the picture, although it has added the picture. Zero if
   * the app has not asked the server to add the picture yet.
   */
  staleDataPeriodEnd: number;
}

/** The uploads of one album. The comment at the top of this file explains how uploads work. */
class AlbumUploads extends UploadList {
  private readonly uploadStates = new Map<Upload, UploadState>();
  private readonly picturesAddedToAlbum = signal<readonly AddedPicture[]>([]);
  /** The number of selected files that have not been read from the device yet. */
  private readonly pendingFileReadCount = signal(0);
  /**
   * The number of uploaded pictures in the progress display. Reset when the user selects new pictures after all earlier
   * uploads have finished.
   */
  private readonly finishedUploadCount = signal(0);
  /**
   * True if the pictures in the album have the same addresses as the uploaded files. The app then recognises an
   * uploaded picture by its address.
   */
  private canIdentifyPicturesByAddress = false;
  /**
   * Each picture waits for this promise before it is added to the album. This keeps the pictures in the selected order.
   */
  private previousPictureDone: Promise<unknown> = Promise.resolve();

  /** The number of pictures that are not in the album yet, including failed uploads. */
  readonly remainingUploadCount = computed(() => this.pendingFileReadCount() + this.all().length);
  readonly failedUploads = computed(() => this.all().filter((upload) => upload.stage() === 'failed'));
  /** True while pictures are being uploaded. Failed uploads don't count, because they wait for the user. */
  readonly hasActiveUploads = computed(
    () => this.pendingFileReadCount() > 0 || this.all().some((upload) => !upload.canUserRetry()),
  );
  readonly totalUploadCount = computed(() => this.finishedUploadCount() + this.remainingUploadCount());
  /** The position of the current upload, such as 3 in "3 de 7" (3 of 7). */
  readonly currentUploadPosition = computed(() =>
    Math.min(this.totalUploadCount(), this.finishedUploadCount() + 1),
  );

  constructor(
    private readonly albumId: number,
    private readonly services: {
      api: Api;
      events: AppEvents;
      messages: Messages;
      uploader: Uploader;
      unfinished: PendingUploads;
      work: ActiveWork;
    },
  ) {
    super((upload) => this.sendFileAndAddToAlbum(upload), MAX_PARALLEL_UPLOADS);
  }

  /** Reads the files one after the other, and uploads each file as soon as it has been read. */
  async readAndUploadFiles(files: readonly GalleryFile[]): Promise<void> {
    const { messages, unfinished, work } = this.services;
    if (!this.remainingUploadCount()) this.finishedUploadCount.set(0);
    this.pendingFileReadCount.update((count) => count + files.length);
    const unreadable: string[] = [];
    for (const file of files) {
      try {
        const picture = { albumId: this.albumId, file: await work.countAsRunningUntilDone(file.read()) };
        const storageKey = unfinished.createUploadKey(PENDING_PICTURE_STORAGE_KEY_PREFIX);
        void unfinished.storePendingUpload(storageKey, picture);
        void this.uploadPicture(storageKey, picture);
      } catch (error) {
        console.error(error);
        unreadable.push(file.name);
      }
      this.pendingFileReadCount.update((count) => count - 1);
    }
    if (unreadable.length)
      void messages.presentToast('Não foi possível ler: {{names}}', 'danger', {
        names: unreadable.join(', '),
      });
  }

  async uploadPicture(storageKey: string, picture: PendingPicture): Promise<void> {
    const upload = this.services.uploader.createUpload(picture.file, picture.stored);
    // The app may have been closed while it was adding the picture to the album.
    const staleDataPeriodEnd = picture.stored ? getEndOfStaleDataPeriod() : 0;
    this.uploadStates.set(upload, { storageKey, picture, staleDataPeriodEnd });
    await this.services.work.countAsRunningUntilDone(this.addAndStartUpload(upload));
  }

  /** After the last upload, the app's other pages are notified, so that they refresh only once. */
  override async startOrRetryUpload(upload: Upload): Promise<void> {
    await super.startOrRetryUpload(upload);
    if (!this.hasActiveUploads()) this.services.events.publish('dataChanged');
  }

  retryFailedUploads(): void {
    for (const upload of this.failedUploads()) void this.startOrRetryUpload(upload);
  }

  /** Called when the picture has been added to the album, or when the user has cancelled its upload. */
  override cancelAndRemoveUpload(upload: Upload): void {
    super.cancelAndRemoveUpload(upload);
    this.removePictureFromDevice(upload);
    this.uploadStates.delete(upload);
  }

  listPicturesAddedSince(startTime: number): PhotoBookPictureTO[] {
    return this.picturesAddedToAlbum()
      .filter(({ addedAt }) => addedAt > startTime)
      .map(({ picture }) => picture);
  }

  private sendFileAndAddToAlbum(upload: Upload): Promise<boolean> {
    const sentFile = this.sendPictureFile(upload);
    const isAdded = this.previousPictureDone.then(async () =>
      this.addSentFileToAlbum(upload, await sentFile),
    );
    this.previousPictureDone = isAdded;
    return isAdded;
  }

  private async sendPictureFile(upload: Upload): Promise<FileTO | undefined> {
    const outcome = await upload.send({
      path: '/storage/upload/photoBook',
      name: 'default_user.jpg',
      waitsForConnection: true,
    });
    const state = this.uploadStates.get(upload);
    if (!outcome.ok) {
      if (isPermanentServerRejection(outcome.error)) this.removePictureFromDevice(upload);
      return undefined;
    }
    if (state) await this.updatePictureOnDevice(state, { stored: outcome.value });
    return outcome.value;
  }

  private async addSentFileToAlbum(upload: Upload, file: FileTO | undefined): Promise<boolean> {
    const state = this.uploadStates.get(upload);
    if (!file || !state) return false;
    try {
      const joining = this.addSentFileToAlbumIfMissing(upload, state, file).pipe(
        retryUntilServerIsReached(() => upload.markUploadAsWaitingForServer()),
        takeUntil(upload.cancelled),
      );
      const picture = await firstValueFrom(joining, { defaultValue: undefined });
      if (!picture) return false;
      this.canIdentifyPicturesByAddress ||= areAddressesOfSameFile(picture.pictureLarge, file.secureS3Url);
      this.displayInAlbum([picture]);
      this.finishedUploadCount.update((count) => count + 1);
      return true;
    } catch (error) {
      if (isPermanentServerRejection(error)) this.removePictureFromDevice(upload);
      if (error instanceof PictureMayBeInAlbumError) upload.markUploadAsPossiblyCompleted();
      const reason =
        error instanceof PictureMayBeInAlbumError
          ? PICTURE_MAY_BE_IN_ALBUM_TEXT
          : errorMessageOr('Erro ao salvar')(error);
      void this.services.messages.presentToast(reason, 'danger');
      return false;
    }
  }

  /** Adds the uploaded file to the album, unless an earlier request has already added it. */
  private addSentFileToAlbumIfMissing(
    upload: Upload,
    state: UploadState,
    file: FileTO,
  ): Observable<PhotoBookPictureTO> {
    const { api } = this.services;
    const album = api
      .get<PhotoBookTO>(path`/photoBook/${this.albumId}`)
      .pipe(map(({ pictures }) => pictures ?? []));
    const findUploadedPicture = (pictures: readonly PhotoBookPictureTO[]) =>
      pictures.find(({ pictureLarge }) => areAddressesOfSameFile(pictureLarge, file.secureS3Url));
    const requestAddition = defer(() => {
      upload.markUploadAsNotCancellable();
      return api.withoutRefresh
        .post<PhotoBookPictureTO>('/photoBook/picture/', { picture: file.id, photoBook: this.albumId })
        .pipe(finalize(() => (state.staleDataPeriodEnd = getEndOfStaleDataPeriod())));
    });
    return defer(() => {
      if (!state.staleDataPeriodEnd && this.canIdentifyPicturesByAddress) return requestAddition;
      return searchForSentChange(album, findUploadedPicture, state.staleDataPeriodEnd).pipe(
        switchMap((pictures) => {
          const uploadedPicture = findUploadedPicture(pictures);
          if (state.staleDataPeriodEnd && uploadedPicture) return of(uploadedPicture);
          const unidentified = this.listPossibleDuplicates(pictures, state.picture);
          if (unidentified.length) {
            // One of the new pictures may be the uploaded picture. The user looks at the album and decides whether to
            // try again.
            this.displayInAlbum(unidentified);
            state.picture = { ...state.picture, before: undefined };
            return throwError(() => new PictureMayBeInAlbumError());
          }
          const existingIds = pictures.map(({ id }) => id);
          return from(this.updatePictureOnDevice(state, { before: existingIds })).pipe(
            switchMap(() => requestAddition),
          );
        }),
      );
    });
  }

  /**
   * Returns the album's new pictures, or an empty list if the app can recognise the uploaded picture by its address.
   */
  private listPossibleDuplicates(pictures: readonly PhotoBookPictureTO[], { before }: PendingPicture) {
    return before && !this.canIdentifyPicturesByAddress
      ? pictures.filter(({ id }) => !before.includes(id))
      : [];
  }

  private displayInAlbum(pictures: readonly PhotoBookPictureTO[]): void {
    const addedAt = performance.now();
    this.picturesAddedToAlbum.update((added) => [
      ...added,
      ...pictures.map((picture) => ({ picture, addedAt })),
    ]);
  }

  private async updatePictureOnDevice(state: UploadState, changes: Partial<PendingPicture>): Promise<void> {
    state.picture = { ...state.picture, ...changes };
    await this.services.unfinished.storePendingUpload(state.storageKey, state.picture);
  }

  private removePictureFromDevice(upload: Upload): void {
    const state = this.uploadStates.get(upload);
    if (state) void this.services.unfinished.deletePendingUpload(state.storageKey);
  }
}

/** Provides the uploads of each album, and continues interrupted uploads after a restart of the app. */
@Service()
export class PictureUploads {
  private readonly services = {
    api: inject(Api),
    events: inject(AppEvents),
    messages: inject(Messages),
    uploader: inject(Uploader),
    unfinished: inject(PendingUploads),
    work: inject(ActiveWork),
  };
  private readonly uploadsByAlbumId = new Map<number, AlbumUploads>();

  constructor() {
    void this.resumeInterruptedUploads().catch(console.error);
  }

  getAlbumUploads(albumId: number): AlbumUploads {
    let uploads = this.uploadsByAlbumId.get(albumId);
    if (!uploads) this.uploadsByAlbumId.set(albumId, (uploads = new AlbumUploads(albumId, this.services)));
    return uploads;
  }

  private async resumeInterruptedUploads(): Promise<void> {
    for (const [
      storageKey,
      picture,
    ] of await this.services.unfinished.takeOverInterruptedUploads<PendingPicture>(
      PENDING_PICTURE_STORAGE_KEY_PREFIX,
    ))
      void this.getAlbumUploads(picture.albumId).uploadPicture(storageKey, picture);
  }
}
