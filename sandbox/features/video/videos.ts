/*
 * Keeps the videos in memory, decides who may see each one and converts them to the records that
 * the app receives. The store starts with example videos, whose views are written to the shared
 * read log while they are created. Listing and choosing whom to notify both rely on the same
 * visibility check. The conversion combines a video with its views from the read log and with
 * company data, so its result depends on the viewer and on the current time.
 */
import type { ReferenceTO, VideoTO } from '../../../src/pages/media/records.ts';
import type { KeywordTO, TargetAudienceTO } from '../../../src/records/records.ts';
import { DAY_MS } from '../../clock.ts';
import type { Comment } from '../../comments.ts';
import type { Company } from '../../company.ts';
import { ContentStore, getNextId, omitEmptyList } from '../../content-store.ts';
import { ReadLog } from '../../read-log.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { createExampleVideos } from './seed.ts';

/** Videos are marked as new for this long. */
const MARK_VIDEOS_AS_NEW_FOR_MS = 7 * DAY_MS;

export interface Video {
  id: number;
  authorId: number;
  preTitle: string;
  title: string;
  description: string;
  /** The video file. Its `url` begins with "/" if the sandbox serves the file. */
  clip?: { url: string; poster?: string; duration?: string; sentOn?: number };
  keywords: KeywordTO[];
  references?: ReferenceTO[];
  /** Ids of companies. */
  sponsors: number[];
  /**
   * If true, everybody can see the video and `audience` has no influence on that.
   */
  isPublic: boolean;
  sendPush: boolean;
  audience: TargetAudienceTO[];
  createdOn: number;
  comments: Comment[];
}

export class VideoStore extends ContentStore<Video> {
  protected readonly notFoundMessage = 'O vídeo não existe mais';
  private readonly company: Company;
  private readonly readLog: ReadLog;
  readonly all: Video[];
  /** After an upload, the video can't be played for this long, as if the server converted it. In milliseconds. */
  conversionTimeMs = 6_000;

  /**
   * The read log has to be fetched before the examples are created, because creating them fills
   * it.
   */
  constructor(world: World) {
    super();
    this.company = world.company;
    this.readLog = world.get(ReadLog);
    this.all = createExampleVideos(world.company, this.readLog);
  }

  /** The newest video comes first. */
  listVideosVisibleTo(person: Person): Video[] {
    // `filter` returns a new array, so sorting it leaves the order of `all` untouched.
    return this.all
      .filter((video) => this.isVisibleTo(video, person))
      .sort((one, other) => other.createdOn - one.createdOn);
  }

  /**
   * The id is derived from the list before the video joins it. The delay for conversion applies
   * only if the caller sets `clip.sentOn`.
   */
  addVideo(authorId: number, texts: Omit<Video, 'id' | 'authorId' | 'createdOn' | 'comments'>): Video {
    const video = { ...texts, id: getNextId(this.all), authorId, createdOn: Date.now(), comments: [] };
    this.all.push(video);
    return video;
  }

  /**
   * Leaves out the author, inactive people and those who can't see the video. It doesn't look at
   * `sendPush`.
   */
  listPeopleToNotify(video: Video): Person[] {
    return this.company.people.filter(
      (person) => person.active && person.id !== video.authorId && this.isVisibleTo(video, person),
    );
  }

  toVideoTO(video: Video, viewer: Person): VideoTO {
    const { id, preTitle, title, description, sendPush, references, sponsors, isPublic, audience } = video;
    // Clips without `sentOn`, such as the examples, count as sent in 1970 and are therefore
    // playable at once.
    const { url, poster, duration, sentOn = 0 } = video.clip ?? {};
    // With the default of 6,000 ms, a clip sent 5,000 ms ago has no `mp4Url` yet, but its poster
    // and duration are already delivered.
    const isReady = Date.now() - sentOn > this.conversionTimeMs;
    // Also ends the marking as new: a video from two days ago is new only until this viewer has
    // read it.
    const read = this.readLog.hasPersonRead('video', id, viewer.id);
    return {
      id,
      preTitle,
      title,
      description,
      creator: this.company.toAuthorTO(video.authorId),
      creationDateString: new Date(video.createdOn).toISOString(),
      numberOfViews: this.readLog.listReadEntries('video', id).length,
      comments: video.comments.length,
      mp4Url: url && isReady ? this.company.toAbsoluteUrl(url) : undefined,
      thumbName: poster && this.company.toAbsoluteUrl(poster),
      duration,
      newEntity: Date.now() - video.createdOn < MARK_VIDEOS_AS_NEW_FOR_MS && !read,
      read,
      keywordsTO: omitEmptyList(video.keywords),
      references,
      sponsors: omitEmptyList(this.company.toCompanyTOs().filter((company) => sponsors.includes(company.id))),
      publicVideo: isPublic,
      sendPush,
      wrapperList: audience,
    };
  }

  /**
   * One reason is enough: the video is public, the person manages videos, or the person belongs to
   * the audience.
   */
  isVisibleTo({ isPublic, audience }: Video, person: Person): boolean {
    return (
      isPublic ||
      this.company.hasPermission(person, 'MANAGER_VIDEO') ||
      this.company.isInAudience(person, audience)
    );
  }
}
