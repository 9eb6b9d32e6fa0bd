/*
 * Keeps the photo albums in memory and converts them into the records the app receives. The store
 * fills itself with example albums when it is constructed, and that step also enters their past
 * readers in the shared ReadLog. The lookups hand out the stored albums, pictures and comment
 * lists themselves, not copies, so a caller that pushes to or splices one of them changes the
 * store. Conversions that depend on what somebody has already opened also take that reader.
 */
import type { PhotoBookPictureTO, PhotoBookTO } from '../../../src/pages/media/records.ts';
import { DAY_MS } from '../../clock.ts';
import { type Comment, toCommentTOs } from '../../comments.ts';
import type { Company } from '../../company.ts';
import { getNextId } from '../../content-store.ts';
import { HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { createExampleAlbums } from './seed.ts';

/** Albums are marked as new for this long. */
const MARK_ALBUMS_AS_NEW_FOR_MS = 7 * DAY_MS;

export interface Picture {
  id: number;
  /** The address of the small version of the picture. It begins with "/" if the sandbox serves the file. */
  small: string;
  large: string;
  comments: Comment[];
}

export interface Album {
  id: number;
  authorId: number;
  title: string;
  location: string;
  description: string;
  /**
   * In milliseconds, as Date.now() returns it. The sorting and the "new" mark both calculate with
   * it.
   */
  createdOn: number;
  pictures: Picture[];
}

/** The company's photo albums. Everybody has access to them. */
export class AlbumStore {
  private readonly company: Company;
  private readonly readLog: ReadLog;
  private readonly albums: Album[];
  private lastPictureId: number;

  constructor(world: World) {
    this.company = world.company;
    this.readLog = world.get(ReadLog);
    this.albums = createExampleAlbums(world.company, this.readLog);
    // The example pictures are numbered from 1 without gaps across all albums, so their count is
    // also the highest id. With 717 example pictures, the first added one gets 718. Gaps in the
    // seed's numbering would lead to duplicate ids here.
    this.lastPictureId = this.albums.flatMap(({ pictures }) => pictures).length;
  }

  /** The newest album comes first. */
  get all(): Album[] {
    // Sorts a copy, because sort() works in place and would otherwise reorder the stored list.
    return [...this.albums].sort((one, other) => other.createdOn - one.createdOn);
  }

  getAlbum(id: number): Album {
    const album = this.albums.find((album) => album.id === id);
    if (!album) throw new HttpError(404, 'O álbum não existe mais');
    return album;
  }

  /**
   * Picture ids are unique across all albums, so the picture's id is enough to find both.
   */
  getPictureWithAlbum(id: number): { album: Album; picture: Picture } {
    for (const album of this.albums) {
      const picture = album.pictures.find((picture) => picture.id === id);
      if (picture) return { album, picture };
    }
    throw new HttpError(404, 'A foto não existe mais');
  }

  hasPicture(id: number): boolean {
    return this.albums.some(({ pictures }) => pictures.some((picture) => picture.id === id));
  }

  /**
   * Returns the picture's own list, so that removing an entry from it takes effect in the store.
   * An unknown id gives a new empty list instead of an error.
   */
  findCommentListContaining(commentId: number): Comment[] {
    const pictures = this.albums.flatMap(({ pictures }) => pictures);
    return (
      pictures.find(({ comments }) => comments.some((comment) => comment.id === commentId))?.comments ?? []
    );
  }

  addAlbum(authorId: number, texts: Pick<Album, 'title' | 'location' | 'description'>): Album {
    const album = { ...texts, id: getNextId(this.albums), authorId, createdOn: Date.now(), pictures: [] };
    this.albums.push(album);
    return album;
  }

  /**
   * The album must come from this store, for example from getAlbum: indexOf would give -1 for a
   * foreign object, and splice would then take out the last album.
   */
  removeAlbum(album: Album): void {
    this.albums.splice(this.albums.indexOf(album), 1);
  }

  addPicture(album: Album, url: string): Picture {
    // The counter only goes up, so the id of a deleted picture is not given out again. No reduced
    // version is made, so both sizes share one address.
    const picture = { id: ++this.lastPictureId, small: url, large: url, comments: [] };
    album.pictures.push(picture);
    return picture;
  }

  isNewFor({ id, createdOn }: Album, person: Person): boolean {
    return (
      Date.now() - createdOn < MARK_ALBUMS_AS_NEW_FOR_MS &&
      !this.readLog.hasPersonRead('PhotoBook', id, person.id)
    );
  }

  toAlbumListRowTO(album: Album, reader: Person): PhotoBookTO {
    const thumbs = album.pictures.map(({ small }) => this.company.toAbsoluteUrl(small));
    return { ...this.toAlbumSummaryTO(album, reader), thumbs };
  }

  private toAlbumSummaryTO(album: Album, reader: Person): PhotoBookTO {
    const { id, title, location, createdOn } = album;
    return {
      id,
      title,
      location,
      createdOnString: new Date(createdOn).toISOString(),
      numberOfViews: this.readLog.listReadEntries('PhotoBook', id).length,
      newEntity: this.isNewFor(album, reader),
      read: this.readLog.hasPersonRead('PhotoBook', id, reader.id),
    };
  }

  toPhotoBookTO(album: Album, reader: Person): PhotoBookTO {
    const author = this.company.findPerson(album.authorId);
    // The substitute object only keeps the destructuring from failing if the author is unknown.
    // Its id 0 never reaches the app, because createdBy is then undefined.
    const { id, photoS3, firstName, lastName } = author ? this.company.toUserTO(author) : { id: 0 };
    return {
      ...this.toAlbumSummaryTO(album, reader),
      description: album.description,
      createdBy: author && { id, photoS3, firstName, lastName },
      pictures: album.pictures.map((picture) => this.toPictureTO(picture)),
    };
  }

  /**
   * A picture without comments gets no commentCount, since 0 becomes undefined.
   */
  toPictureTO({ id, small, large, comments }: Picture): PhotoBookPictureTO {
    return {
      id,
      pictureSmall: this.company.toAbsoluteUrl(small),
      pictureLarge: this.company.toAbsoluteUrl(large),
      commentCount: comments.length || undefined,
    };
  }

  toCommentTOs({ comments }: Picture) {
    return toCommentTOs(this.company, comments).map(({ id, comment, user, createdOn }) => ({
      id,
      comment,
      createdBy: user,
      createdOn,
    }));
  }
}
