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
import { Api, path } from '../../services/api';
import { AppEvents } from '../../services/app-events';
import { AtWork } from '../../services/at-work';
import { errorMessageOr } from '../../services/busy';
import type { GalleryFile } from '../../services/camera';
import { Messages } from '../../services/messages';
import { PendingUploads } from '../../services/pending-uploads';
import { isRefused, retryUntilReached } from '../../services/until-reached';
import { type Upload, Uploader, UploadList } from '../../services/uploader';
import type { PhotoBookPictureTO, PhotoBookTO } from './records';

/** More uploads at the same time would only slow each other down. */
const AT_ONCE = 3;

/** A picture that is not in its album yet, as it is stored on the device. */
interface WaitingPicture {
  albumId: number;
  file: File;
  /** The server's record of the uploaded file. Missing until the file has been sent. */
  stored?: FileTO;
  /** The ids of the pictures that were in the album before this one was to be added. */
  before?: readonly number[];
}

const KIND = 'waitingPicture';

const UNCERTAIN = 'O servidor não respondeu. A foto pode ter chegado mesmo assim.';
class Doubt extends Error {}

interface Added {
  picture: PhotoBookPictureTO;
  /** The value of `performance.now()` when the picture was added. */
  addedAt: number;
}

/** The part of an upload's state that is not in the `Upload` itself. */
interface Entry {
  /** The storage key of the picture on the device. */
  place: string;
  picture: WaitingPicture;
  /** True if the server has been asked to add the picture to the album. It may have done so even without a response. */
  isAsked: boolean;
}

/** The uploads of one album. The comment at the top of this file explains them. */
class AlbumUploads extends UploadList {
  private readonly entries = new Map<Upload, Entry>();
  private readonly additions = signal<readonly Added[]>([]);
  /** The number of selected files that have not been read from the device yet. */
  private readonly unread = signal(0);
  /**
   * The number of pictures that have been added to the album since the user last started with an empty list of uploads.
   */
  private readonly arrived = signal(0);
  /**
   * True if a picture in the album has the same address as its uploaded file. Only then can the app recognise the
   * picture.
   */
  private keepsAddresses = false;
  /** Settles when the previous picture has been added or has failed. This keeps the pictures in the selected order. */
  private former: Promise<unknown> = Promise.resolve();

  /** The number of pictures that are not in the album yet, including failed ones. */
  readonly left = computed(() => this.unread() + this.all().length);
  readonly failed = computed(() => this.all().filter((upload) => upload.stage() === 'failed'));
  /** True while at least one upload continues by itself. Failed uploads wait for the user. */
  readonly goesOn = computed(() => this.unread() > 0 || this.all().some((upload) => !upload.canRetry()));
  readonly total = computed(() => this.arrived() + this.left());
  readonly place = computed(() => Math.min(this.total(), this.arrived() + 1));

  constructor(
    private readonly albumId: number,
    private readonly services: {
      api: Api;
      events: AppEvents;
      messages: Messages;
      uploader: Uploader;
      unfinished: PendingUploads;
      work: AtWork;
    },
  ) {
    super((upload) => this.bring(upload), AT_ONCE);
  }

  /** Reads the files one after the other. The upload of each file begins as soon as the file has been read. */
  async addFiles(files: readonly GalleryFile[]): Promise<void> {
    const { messages, unfinished, work } = this.services;
    if (!this.left()) this.arrived.set(0);
    this.unread.update((count) => count + files.length);
    const unreadable: string[] = [];
    for (const file of files) {
      try {
        const picture = { albumId: this.albumId, file: await work.during(file.read()) };
        const storageKey = unfinished.place(KIND);
        void unfinished.keep(storageKey, picture);
        void this.addPicture(storageKey, picture);
      } catch (error) {
        console.error(error);
        unreadable.push(file.name);
      }
      this.unread.update((count) => count - 1);
    }
    if (unreadable.length)
      void messages.presentToast('Não foi possível ler: {{names}}', 'danger', {
        names: unreadable.join(', '),
      });
  }

  async addPicture(storageKey: string, picture: WaitingPicture): Promise<void> {
    const upload = this.services.uploader.prepare(picture.file, picture.stored);
    this.entries.set(upload, { place: storageKey, picture, isAsked: !!picture.stored });
    await this.services.work.during(this.add(upload));
  }

  /** The album displays added pictures by itself. All else refreshes once, after the last picture. */
  override async retry(upload: Upload): Promise<void> {
    await super.retry(upload);
    if (!this.goesOn()) this.services.events.publish('reloadPage');
  }

  retryAll(): void {
    for (const upload of this.failed()) void this.retry(upload);
  }

  /** Called when the picture has been added to the album, or when the user has cancelled its upload. */
  override remove(upload: Upload): void {
    super.remove(upload);
    this.forget(upload);
    this.entries.delete(upload);
  }

  /**
   * Returns the pictures that were added to the album after this time. An album that was requested earlier may lack
   * them.
   */
  addedSince(time: number): PhotoBookPictureTO[] {
    return this.additions()
      .filter(({ addedAt }) => addedAt > time)
      .map(({ picture }) => picture);
  }

  private bring(upload: Upload): Promise<boolean> {
    const sentFile = this.sendFile(upload);
    const isAdded = this.former.then(async () => this.join(upload, await sentFile));
    this.former = isAdded;
    return isAdded;
  }

  private async sendFile(upload: Upload): Promise<FileTO | undefined> {
    const outcome = await upload.send({
      path: '/storage/upload/photoBook',
      name: 'default_user.jpg',
      patient: true,
    });
    const state = this.entries.get(upload);
    if (!outcome.ok) {
      if (isRefused(outcome.error)) this.forget(upload);
      return undefined;
    }
    if (state) await this.keep(state, { stored: outcome.value });
    return outcome.value;
  }

  private async join(upload: Upload, file: FileTO | undefined): Promise<boolean> {
    const state = this.entries.get(upload);
    if (!file || !state) return false;
    try {
      const joining = this.register(upload, state, file).pipe(
        retryUntilReached(() => upload.markWaiting()),
        takeUntil(upload.cancelled),
      );
      const picture = await firstValueFrom(joining, { defaultValue: undefined });
      if (!picture) return false;
      this.keepsAddresses ||= isSameFile(picture.pictureLarge, file.secureS3Url);
      this.show([picture]);
      this.arrived.update((count) => count + 1);
      return true;
    } catch (error) {
      if (isRefused(error)) this.forget(upload);
      if (error instanceof Doubt) upload.markDoubtful();
      const reason = error instanceof Doubt ? UNCERTAIN : errorMessageOr('Erro ao salvar')(error);
      void this.services.messages.presentToast(reason, 'danger');
      return false;
    }
  }

  /**
   * Adds the uploaded file to the album. If an earlier request may have succeeded, the picture is searched for in the
   * album first.
   */
  private register(upload: Upload, state: Entry, file: FileTO): Observable<PhotoBookPictureTO> {
    const { api } = this.services;
    const album = api
      .get<PhotoBookTO>(path`/photoBook/${this.albumId}`)
      .pipe(map(({ pictures }) => pictures ?? []));
    const requestAddition = defer(() => {
      state.isAsked = true;
      upload.markFinal();
      return api.withoutRefresh.post<PhotoBookPictureTO>('/photoBook/picture/', {
        picture: file.id,
        photoBook: this.albumId,
      });
    });
    return defer(() => {
      if (!state.isAsked && this.keepsAddresses) return requestAddition;
      return album.pipe(
        switchMap((pictures) => {
          const arrived = pictures.find(({ pictureLarge }) => isSameFile(pictureLarge, file.secureS3Url));
          if (state.isAsked && arrived) return of(arrived);
          const unidentified = this.strangers(pictures, state.picture);
          if (state.isAsked && unidentified.length) {
            // The user sees these pictures in the album, and decides whether this upload needs another attempt.
            this.show(unidentified);
            state.isAsked = false;
            return throwError(() => new Doubt());
          }
          const existingIds = pictures.map(({ id }) => id);
          return from(this.keep(state, { before: existingIds })).pipe(switchMap(() => requestAddition));
        }),
      );
    });
  }

  /**
   * Returns the pictures that have been added to the album since `before`, if the app can't tell whether one of them is
   * this picture or all are from colleagues.
   */
  private strangers(pictures: readonly PhotoBookPictureTO[], { before }: WaitingPicture) {
    return before && !this.keepsAddresses ? pictures.filter(({ id }) => !before.includes(id)) : [];
  }

  private show(pictures: readonly PhotoBookPictureTO[]): void {
    const addedAt = performance.now();
    this.additions.update((added) => [...added, ...pictures.map((picture) => ({ picture, addedAt }))]);
  }

  private async keep(state: Entry, changes: Partial<WaitingPicture>): Promise<void> {
    state.picture = { ...state.picture, ...changes };
    await this.services.unfinished.keep(state.place, state.picture);
  }

  private forget(upload: Upload): void {
    const state = this.entries.get(upload);
    if (state) void this.services.unfinished.forget(state.place);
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
    work: inject(AtWork),
  };
  private readonly albums = new Map<number, AlbumUploads>();

  constructor() {
    void this.resume().catch(console.error);
  }

  of(albumId: number): AlbumUploads {
    let uploads = this.albums.get(albumId);
    if (!uploads) this.albums.set(albumId, (uploads = new AlbumUploads(albumId, this.services)));
    return uploads;
  }

  private async resume(): Promise<void> {
    for (const [storageKey, picture] of await this.services.unfinished.inherit<WaitingPicture>(KIND))
      void this.of(picture.albumId).addPicture(storageKey, picture);
  }
}
