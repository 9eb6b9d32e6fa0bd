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

/** More at once would only slow each other down. */
const AT_ONCE = 3;

/** A picture that is not in its album yet. */
interface WaitingPicture {
  albumId: number;
  file: File;
  /** The server's record of the file, once it has it. */
  stored?: FileTO;
  /** The ids that the album had before this picture was to join it. */
  before?: readonly number[];
}

const KIND = 'waitingPicture';

const UNCERTAIN = 'O servidor não respondeu. A foto pode ter chegado mesmo assim.';
class Doubt extends Error {}

interface Added {
  picture: PhotoBookPictureTO;
  /** By `performance.now()`. */
  addedAt: number;
}

/** What is known of a picture under way, beside its upload. */
interface Entry {
  /** Where the device keeps it. */
  place: string;
  picture: WaitingPicture;
  /** The server was asked to put it into the album, and may have done so. */
  isAsked: boolean;
}

/** The pictures on their way into one album. */
class AlbumUploads extends UploadList {
  private readonly entries = new Map<Upload, Entry>();
  private readonly additions = signal<readonly Added[]>([]);
  /** Chosen, and still to be read from the device. */
  private readonly unread = signal(0);
  /** How many have arrived since the last time that none was under way. */
  private readonly arrived = signal(0);
  /** The album shows files under the addresses that the storage has given them. */
  private keepsAddresses = false;
  /** Pictures join the album in the order in which they were chosen. */
  private former: Promise<unknown> = Promise.resolve();

  /** How many are still on their way, or wait for another try. */
  readonly left = computed(() => this.unread() + this.all().length);
  readonly failed = computed(() => this.all().filter((upload) => upload.stage() === 'failed'));
  /** Some go on without the user. */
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

  /** Reads one after the other; each is on its way as soon as it is read. */
  async addFiles(files: readonly GalleryFile[]): Promise<void> {
    const { messages, unfinished, work } = this.services;
    if (!this.left()) this.arrived.set(0);
    this.unread.update((count) => count + files.length);
    const unreadable: string[] = [];
    for (const file of files) {
      try {
        const picture = { albumId: this.albumId, file: await work.during(file.read()) };
        const place = unfinished.place(KIND);
        void unfinished.keep(place, picture);
        void this.addPicture(place, picture);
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

  async addPicture(place: string, picture: WaitingPicture): Promise<void> {
    const upload = this.services.uploader.prepare(picture.file, picture.stored);
    this.entries.set(upload, { place, picture, isAsked: !!picture.stored });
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

  /** It is in the album, or the user has given it up. */
  override remove(upload: Upload): void {
    super.remove(upload);
    this.forget(upload);
    this.entries.delete(upload);
  }

  /** What has joined the album after its record was asked for. */
  addedSince(time: number): PhotoBookPictureTO[] {
    return this.additions()
      .filter(({ addedAt }) => addedAt > time)
      .map(({ picture }) => picture);
  }

  private bring(upload: Upload): Promise<boolean> {
    const stored = this.sendFile(upload);
    const isAdded = this.former.then(async () => this.join(upload, await stored));
    this.former = isAdded;
    return isAdded;
  }

  /** Brings the file to the server. */
  private async sendFile(upload: Upload): Promise<FileTO | undefined> {
    const answer = await upload.send({
      path: '/storage/upload/photoBook',
      name: 'default_user.jpg',
      patient: true,
    });
    const entry = this.entries.get(upload);
    if (!answer.ok) {
      if (isRefused(answer.error)) this.forget(upload);
      return undefined;
    }
    if (entry) await this.keep(entry, { stored: answer.value });
    return answer.value;
  }

  /** Puts the stored file into the album. */
  private async join(upload: Upload, file: FileTO | undefined): Promise<boolean> {
    const entry = this.entries.get(upload);
    if (!file || !entry) return false;
    try {
      const joining = this.register(upload, entry, file).pipe(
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

  /** Looks first whether the picture is in the album already, where only the answer may have got lost. */
  private register(upload: Upload, entry: Entry, file: FileTO): Observable<PhotoBookPictureTO> {
    const { api } = this.services;
    const album = api
      .get<PhotoBookTO>(path`/photoBook/${this.albumId}`)
      .pipe(map(({ pictures }) => pictures ?? []));
    const join = defer(() => {
      entry.isAsked = true;
      upload.markFinal();
      return api.withoutRefresh.post<PhotoBookPictureTO>('/photoBook/picture/', {
        picture: file.id,
        photoBook: this.albumId,
      });
    });
    return defer(() => {
      if (!entry.isAsked && this.keepsAddresses) return join;
      return album.pipe(
        switchMap((pictures) => {
          const arrived = pictures.find(({ pictureLarge }) => isSameFile(pictureLarge, file.secureS3Url));
          if (entry.isAsked && arrived) return of(arrived);
          const others = this.strangers(pictures, entry.picture);
          if (entry.isAsked && others.length) {
            // Who sees them in the album knows whether it needs another try.
            this.show(others);
            entry.isAsked = false;
            return throwError(() => new Doubt());
          }
          const before = pictures.map(({ id }) => id);
          return from(this.keep(entry, { before })).pipe(switchMap(() => join));
        }),
      );
    });
  }

  /** Those that have come since: under a new address, the app can't tell a picture from a colleague's. */
  private strangers(pictures: readonly PhotoBookPictureTO[], { before }: WaitingPicture) {
    return before && !this.keepsAddresses ? pictures.filter(({ id }) => !before.includes(id)) : [];
  }

  private show(pictures: readonly PhotoBookPictureTO[]): void {
    const addedAt = performance.now();
    this.additions.update((added) => [...added, ...pictures.map((picture) => ({ picture, addedAt }))]);
  }

  private async keep(entry: Entry, more: Partial<WaitingPicture>): Promise<void> {
    entry.picture = { ...entry.picture, ...more };
    await this.services.unfinished.keep(entry.place, entry.picture);
  }

  private forget(upload: Upload): void {
    const entry = this.entries.get(upload);
    if (entry) void this.services.unfinished.forget(entry.place);
  }
}

/**
 * Pictures go on into their album when somebody leaves it, and those that failed wait there for them. What the end of
 * the app has interrupted goes on after its next start.
 */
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
    for (const [place, picture] of await this.services.unfinished.inherit<WaitingPicture>(KIND))
      void this.of(picture.albumId).addPicture(place, picture);
  }
}
