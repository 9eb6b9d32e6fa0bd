import { computed, inject, Service, signal } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { Api } from '../../services/api';
import { type Outcome, reasonOr } from '../../services/busy';
import { Messages } from '../../services/messages';
import { untilReached } from '../../services/until-reached';
import { type Upload, UploadList } from '../../services/uploader';
import type { FileTO } from '../../shared/records';
import type { PhotoBookPictureTO } from './records';

/** More at once would only slow each other down. */
const AT_ONCE = 3;

interface Added {
  picture: PhotoBookPictureTO;
  /** By `performance.now()`. */
  addedAt: number;
}

/** The pictures on their way into one album. */
class AlbumUploads {
  private readonly additions = signal<readonly Added[]>([]);
  /** How many have arrived since the list was last empty. */
  private readonly arrived = signal(0);
  /** Pictures join the album in the order in which they were chosen. */
  private former: Promise<unknown> = Promise.resolve();

  readonly list = new UploadList((upload) => {
    const stored = upload.send({
      path: '/storage/upload/photoBook',
      name: 'default_user.jpg',
      patient: true,
    });
    const isAdded = this.former.then(() => this.save(upload, stored));
    this.former = isAdded;
    return isAdded;
  }, AT_ONCE);

  readonly total = computed(() => this.arrived() + this.list.all().length);
  readonly place = computed(() => Math.min(this.total(), this.arrived() + 1));

  constructor(
    private readonly albumId: number,
    private readonly services: { api: Api; messages: Messages },
  ) {}

  async add(upload: Upload): Promise<void> {
    if (!this.list.all().length) this.arrived.set(0);
    await this.list.add(upload);
  }

  /** What has joined the album after its record was asked for. */
  addedSince(time: number): PhotoBookPictureTO[] {
    return this.additions()
      .filter(({ addedAt }) => addedAt > time)
      .map(({ picture }) => picture);
  }

  /** Puts the stored file into the album. */
  private async save(upload: Upload, stored: Promise<Outcome<FileTO>>): Promise<boolean> {
    const file = await stored;
    if (!file.ok || !this.list.all().includes(upload)) return false;
    const { api, messages } = this.services;
    const entry = { picture: file.value.id, photoBook: this.albumId };
    try {
      const picture = await firstValueFrom(
        api.post<PhotoBookPictureTO>('/photoBook/picture/', entry).pipe(untilReached()),
      );
      this.additions.update((additions) => [...additions, { picture, addedAt: performance.now() }]);
      this.arrived.update((count) => count + 1);
      return true;
    } catch (error) {
      void messages.presentToast(reasonOr('Erro ao salvar')(error), 'danger');
      return false;
    }
  }
}

/** Pictures go on into their album when somebody leaves it, and those that failed wait there for them. */
@Service()
export class PictureUploads {
  private readonly services = { api: inject(Api), messages: inject(Messages) };
  private readonly albums = new Map<number, AlbumUploads>();

  constructor() {
    addEventListener('beforeunload', (event) => {
      if ([...this.albums.values()].some(({ list }) => list.isRunning())) event.preventDefault();
    });
  }

  of(albumId: number): AlbumUploads {
    let uploads = this.albums.get(albumId);
    if (!uploads) this.albums.set(albumId, (uploads = new AlbumUploads(albumId, this.services)));
    return uploads;
  }
}
