import type { NewsTO } from '../../../src/pages/publishing/records.ts';
import type { FileTO, KeywordTO, TargetAudienceTO } from '../../../src/records/records.ts';
import { DAY_MS } from '../../clock.ts';
import type { Comment } from '../../comments.ts';
import type { Company } from '../../company.ts';
import { ContentStore, omitEmptyList } from '../../content-store.ts';
import { ReadLog } from '../../read-log.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { createExampleArticles } from './seed.ts';

/** Articles are marked as new for this long. */
const MARK_ARTICLES_AS_NEW_FOR_MS = 7 * DAY_MS;

export interface Article {
  id: number;
  authorId: number;
  preTitle: string;
  title: string;
  /** HTML. It may come from different editors. */
  description: string;
  /** The main picture. Its address begins with "/" if the sandbox serves the file. */
  headline?: FileTO;
  pictures: FileTO[];
  files: FileTO[];
  keywords: KeywordTO[];
  /** Ids of companies. */
  sponsors: number[];
  /** An empty audience means everybody. */
  audience: TargetAudienceTO[];
  groupId?: number;
  /** Only managers see the article before this date, or after `expireDate`. */
  publishDate: number;
  expireDate?: number;
  sendPush: boolean;
  comments: Comment[];
}

/** The news of the company and its groups. */
export class ArticleStore extends ContentStore<Article> {
  protected readonly notFoundMessage = 'A notícia não existe mais';
  private readonly company: Company;
  private readonly readLog: ReadLog;
  readonly all: Article[];

  constructor(world: World) {
    super();
    this.company = world.company;
    this.readLog = world.get(ReadLog);
    this.all = createExampleArticles(world.company, this.readLog);
  }

  /** Returns the articles that the person has access to, the newest first. Only members see the news of a group. */
  listArticlesVisibleTo(person: Person, groupId?: number): Article[] {
    return this.all
      .filter((article) => article.groupId === groupId && this.isVisibleTo(article, person))
      .sort((one, other) => other.publishDate - one.publishDate);
  }

  saveArticle(article: Article): void {
    const index = this.all.findIndex(({ id }) => id === article.id);
    if (index >= 0) this.all[index] = article;
    else this.all.push(article);
  }

  listPeopleInAudience({ groupId, audience }: Article): Person[] {
    return this.company.people.filter(
      (person) =>
        person.active &&
        this.company.isGroupMember(person, groupId) &&
        (!audience.length || this.company.isInAudience(person, audience)),
    );
  }

  toNewsTO(article: Article, reader: Person): NewsTO {
    const { id, preTitle, title, description, headline, publishDate, groupId, sponsors } = article;
    return {
      id,
      preTitle,
      title,
      description: description.replaceAll('="/media/', `="${this.company.origin}/media/`),
      headlineImageTOMedium: headline?.path && this.company.toAbsoluteUrl(headline.path),
      listStoragePictures: article.pictures.map((file) => this.company.toFileWithAbsoluteUrls(file)),
      attachedDocs: omitEmptyList(article.files.map((file) => this.company.toFileWithAbsoluteUrls(file))),
      keywordsTO: omitEmptyList(article.keywords),
      sponsors: omitEmptyList(this.company.toCompanyTOs().filter((company) => sponsors.includes(company.id))),
      creator: this.company.toAuthorTO(article.authorId),
      publishDateString: new Date(publishDate).toISOString(),
      numberOfViews: this.readLog.listReadEntries('news', id).length,
      comments: article.comments.length,
      newEntity: Date.now() - publishDate < MARK_ARTICLES_AS_NEW_FOR_MS,
      read: this.readLog.hasPersonRead('news', id, reader.id),
      workGroupEntity: groupId !== undefined,
      workGroupTO: this.company.toGroupTO(groupId),
    };
  }

  /** Additional fields for the form in which managers edit the article. */
  toArticleFormFields({ headline, audience, publishDate, expireDate, sendPush }: Article): Partial<NewsTO> {
    return {
      headlineImageTO: headline && this.company.toFileWithAbsoluteUrls(headline),
      publicNew: !audience.length,
      wrapperList: audience,
      publishDate,
      expireDate,
      sendPush,
    };
  }

  isVisibleTo({ groupId, audience, publishDate, expireDate }: Article, person: Person): boolean {
    if (!this.company.isGroupMember(person, groupId)) return false;
    if (this.company.hasPermission(person, 'MANAGER_NEWS')) return true;
    const now = Date.now();
    if (publishDate > now || (expireDate ?? Infinity) <= now) return false;
    return !audience.length || this.company.isInAudience(person, audience);
  }
}
