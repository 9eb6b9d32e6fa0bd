/**
 * Uploads pictures into albums. Until a picture is in its album, it is also stored on the device. The upload therefore
 * continues when the user leaves the album, and after a restart of the app.
 *
 * Each picture takes two steps:
 * 1. Its file is sent to the server's file storage. Several files are sent at the same time.
 * 2. The server is asked to add the stored file to the album. The pictures take this step one after the other, in the
 *    order in which the user selected them.
 *
 * No picture may be missing from its album, or be in it twice. If the response to the second step is lost, the album is
 * loaded to check whether the picture is there. Some servers give it a new address in the album, so the app can't
 * recognise it. If other pictures have appeared since, the upload stops as "doubtful": the user sees these pictures and
 * decides whether to try again.
 */
import { computed, inject, Service, signal } from '@angular/core';
import {
  defer,
  firstValueFrom,
  from,
  map,
  type Observable,
  of,
  switchMap,
  takeUntil,
  throwError,
} from 'rxjs';
import { isSameFile } from '../../records/file-address';
import type { FileTO } from '../../records/records';
import { ActiveWork } from '../../services/active-work';
import { Api, path } from '../../services/api';
import { AppEvents } from '../../services/app-events';
import { errorMessageOr } from '../../services/busy';
import type { GalleryFile } from '../../services/camera';
import { Messages } from '../../services/messages';
import { PendingUploads } from '../../services/pending-uploads';
import { isRejectedByServer, retryUntilReached } from '../../services/request-retries';
import { type Upload, Uploader, UploadList } from '../../services/uploader';
import type { PhotoBookPictureTO, PhotoBookTO } from './records';

/** More uploads at the same time would only slow each other down. */
const MAX_PARALLEL_UPLOADS = 3;

/** A picture that is not in its album yet, as it is stored on the device. */
interface PendingPicture {
  albumId: number;
  file: File;
  /** The server's record of the uploaded file. Missing until the file has been sent. */
  stored?: FileTO;
  /** The ids of the pictures that were in the album before this one was to be added. */
  before?: readonly number[];
}

const STORAGE_KEY_PREFIX = 'waitingPicture';

const MAY_HAVE_ARRIVED_TEXT = 'O servidor não respondeu. A foto pode ter chegado mesmo assim.';
class MayHaveArrivedError extends Error {}

interface AddedPicture {
  picture: PhotoBookPictureTO;
  /** The value of `performance.now()` when the picture was added. */
  addedAt: number;
}

/** The part of an upload's state that is not in the `Upload` itself. */
interface UploadState {
  /** The storage key of the picture on the device. */
  storageKey: string;
  picture: PendingPicture;
  /** True if the server has been asked to add the picture to the album. It may have done so even without a response. */
  isAdditionRequested: boolean;
}

/** The uploads of one album. The comment at the top of this file explains them. */
class AlbumUploads extends UploadList {
  private readonly uploadStates = new Map<Upload, UploadState>();
  private readonly addedPictures = signal<readonly AddedPicture[]>([]);
  /** The number of selected files that have not been read from the device yet. */
  private readonly unreadFileCount = signal(0);
  /**
   * The number of pictures that have been added to the album since the user last started with an empty list of uploads.
   */
  private readonly addedCount = signal(0);
  /**
   * True if a picture in the album has the same address as its uploaded file. Only then can the app recognise the
   * picture.
   */
  private albumKeepsFileAddresses = false;
  /** Settles when the previous picture has been added or has failed. This keeps the pictures in the selected order. */
  private previousPictureDone: Promise<unknown> = Promise.resolve();

  /** The number of pictures that are not in the album yet, including failed ones. */
  readonly remainingCount = computed(() => this.unreadFileCount() + this.all().length);
  readonly failedUploads = computed(() => this.all().filter((upload) => upload.stage() === 'failed'));
  /** True while at least one upload continues by itself. Failed uploads wait for the user. */
  readonly hasActiveUploads = computed(
    () => this.unreadFileCount() > 0 || this.all().some((upload) => !upload.canRetry()),
  );
  readonly totalCount = computed(() => this.addedCount() + this.remainingCount());
  readonly currentNumber = computed(() => Math.min(this.totalCount(), this.addedCount() + 1));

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
    super((upload) => this.sendAndAddToAlbum(upload), MAX_PARALLEL_UPLOADS);
  }

  /** Reads the files one after the other. The upload of each file begins as soon as the file has been read. */
  async addFiles(files: readonly GalleryFile[]): Promise<void> {
    const { messages, unfinished, work } = this.services;
    if (!this.remainingCount()) this.addedCount.set(0);
    this.unreadFileCount.update((count) => count + files.length);
    const unreadable: string[] = [];
    for (const file of files) {
      try {
        const picture = { albumId: this.albumId, file: await work.trackUntilDone(file.read()) };
        const storageKey = unfinished.createKey(STORAGE_KEY_PREFIX);
        void unfinished.storeUpload(storageKey, picture);
        void this.uploadPicture(storageKey, picture);
      } catch (error) {
        console.error(error);
        unreadable.push(file.name);
      }
      this.unreadFileCount.update((count) => count - 1);
    }
    if (unreadable.length)
      void messages.presentToast('Não foi possível ler: {{names}}', 'danger', {
        names: unreadable.join(', '),
      });
  }

  async uploadPicture(storageKey: string, picture: PendingPicture): Promise<void> {
    const upload = this.services.uploader.createUpload(picture.file, picture.stored);
    this.uploadStates.set(upload, { storageKey, picture, isAdditionRequested: !!picture.stored });
    await this.services.work.trackUntilDone(this.add(upload));
  }

  /** The album displays added pictures by itself. All else refreshes once, after the last picture. */
  override async retry(upload: Upload): Promise<void> {
    await super.retry(upload);
    if (!this.hasActiveUploads()) this.services.events.publish('reloadPage');
  }

  retryFailedUploads(): void {
    for (const upload of this.failedUploads()) void this.retry(upload);
  }

  /** Called when the picture has been added to the album, or when the user has cancelled its upload. */
  override remove(upload: Upload): void {
    super.remove(upload);
    this.removeStoredPicture(upload);
    this.uploadStates.delete(upload);
  }

  /**
   * Returns the pictures that were added to the album after this time. An album that was requested earlier may lack
   * them.
   */
  listPicturesAddedSince(time: number): PhotoBookPictureTO[] {
    return this.addedPictures()
      .filter(({ addedAt }) => addedAt > time)
      .map(({ picture }) => picture);
  }

  private sendAndAddToAlbum(upload: Upload): Promise<boolean> {
    const sentFile = this.sendFile(upload);
    const isAdded = this.previousPictureDone.then(async () => this.addToAlbum(upload, await sentFile));
    this.previousPictureDone = isAdded;
    return isAdded;
  }

  private async sendFile(upload: Upload): Promise<FileTO | undefined> {
    const outcome = await upload.send({
      path: '/storage/upload/photoBook',
      name: 'default_user.jpg',
      waitsForConnection: true,
    });
    const state = this.uploadStates.get(upload);
    if (!outcome.ok) {
      if (isRejectedByServer(outcome.error)) this.removeStoredPicture(upload);
      return undefined;
    }
    if (state) await this.updateStoredPicture(state, { stored: outcome.value });
    return outcome.value;
  }

  private async addToAlbum(upload: Upload, file: FileTO | undefined): Promise<boolean> {
    const state = this.uploadStates.get(upload);
    if (!file || !state) return false;
    try {
      const joining = this.addUnlessArrived(upload, state, file).pipe(
        retryUntilReached(() => upload.markWaiting()),
        takeUntil(upload.cancelled),
      );
      const picture = await firstValueFrom(joining, { defaultValue: undefined });
      if (!picture) return false;
      this.albumKeepsFileAddresses ||= isSameFile(picture.pictureLarge, file.secureS3Url);
      this.displayInAlbum([picture]);
      this.addedCount.update((count) => count + 1);
      return true;
    } catch (error) {
      if (isRejectedByServer(error)) this.removeStoredPicture(upload);
      if (error instanceof MayHaveArrivedError) upload.markDoubtful();
      const reason =
        error instanceof MayHaveArrivedError
          ? MAY_HAVE_ARRIVED_TEXT
          : errorMessageOr('Erro ao salvar')(error);
      void this.services.messages.presentToast(reason, 'danger');
      return false;
    }
  }

  /**
   * Adds the uploaded file to the album. If an earlier request may have succeeded, the picture is searched for in the
   * album first.
   */
  private addUnlessArrived(upload: Upload, state: UploadState, file: FileTO): Observable<PhotoBookPictureTO> {
    const { api } = this.services;
    const album = api
      .get<PhotoBookTO>(path`/photoBook/${this.albumId}`)
      .pipe(map(({ pictures }) => pictures ?? []));
    const requestAddition = defer(() => {
      state.isAdditionRequested = true;
      upload.markNotCancellable();
      return api.withoutRefresh.post<PhotoBookPictureTO>('/photoBook/picture/', {
        picture: file.id,
        photoBook: this.albumId,
      });
    });
    return defer(() => {
      if (!state.isAdditionRequested && this.albumKeepsFileAddresses) return requestAddition;
      return album.pipe(
        switchMap((pictures) => {
          const arrived = pictures.find(({ pictureLarge }) => isSameFile(pictureLarge, file.secureS3Url));
          if (state.isAdditionRequested && arrived) return of(arrived);
          const unidentified = this.listUnidentifiedPictures(pictures, state.picture);
          if (state.isAdditionRequested && unidentified.length) {
            // The user sees these pictures in the album, and decides whether this upload needs another attempt.
            this.displayInAlbum(unidentified);
            state.isAdditionRequested = false;
            return throwError(() => new MayHaveArrivedError());
          }
          const existingIds = pictures.map(({ id }) => id);
          return from(this.updateStoredPicture(state, { before: existingIds })).pipe(
            switchMap(() => requestAddition),
          );
        }),
      );
    });
  }

  /**
   * Returns the pictures that have been added to the album since `before`, if the app can't tell whether one of them is
   * this picture or all are from colleagues.
   */
  private listUnidentifiedPictures(pictures: readonly PhotoBookPictureTO[], { before }: PendingPicture) {
    return before && !this.albumKeepsFileAddresses ? pictures.filter(({ id }) => !before.includes(id)) : [];
  }

  private displayInAlbum(pictures: readonly PhotoBookPictureTO[]): void {
    const addedAt = performance.now();
    this.addedPictures.update((added) => [...added, ...pictures.map((picture) => ({ picture, addedAt }))]);
  }

  private async updateStoredPicture(state: UploadState, changes: Partial<PendingPicture>): Promise<void> {
    state.picture = { ...state.picture, ...changes };
    await this.services.unfinished.storeUpload(state.storageKey, state.picture);
  }

  private removeStoredPicture(upload: Upload): void {
    const state = this.uploadStates.get(upload);
    if (state) void this.services.unfinished.deleteUpload(state.storageKey);
  }
}

/** Provides the uploads of each album. They continue when the user leaves the album, and after a restart of the app. */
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
    for (const [storageKey, picture] of await this.services.unfinished.takeOverInterrupted<PendingPicture>(
      STORAGE_KEY_PREFIX,
    ))
      void this.getAlbumUploads(picture.albumId).uploadPicture(storageKey, picture);
  }
}
