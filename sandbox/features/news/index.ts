import Type from 'typebox';
import { registerCommentEndpoints } from '../../comments.ts';
import { getNextId } from '../../content-store.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { toRichText } from '../../rich-text.ts';
import {
  Audience,
  getPage,
  Id,
  IdParams,
  Keyword,
  Nullable,
  PageQuery,
  StoredFile,
  Timestamp,
} from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { type Article, ArticleStore } from './articles.ts';

const MINUTE_MS = 60_000;

const ListQuery = Type.Object(PageQuery('first', 'pageSize'));
const Title = Type.String({ minLength: 3, maxLength: 500 });
const PreTitle = Type.String({ minLength: 3, maxLength: 100 });
const contentFields = {
  title: Title,
  description: Type.String({ minLength: 3 }),
  listStoragePictures: Type.Array(StoredFile),
  keywordsTO: Type.Array(Keyword),
};
const SavedNewsBody = Type.Object({
  ...contentFields,
  id: Type.Integer({ minimum: 0 }),
  preTitle: PreTitle,
  sendPush: Type.Boolean(),
  publicEntity: Type.Boolean(),
  sponsors: Type.Array(Id),
  wrapperList: Audience,
  publishDate: Timestamp,
  expireDate: Nullable(Timestamp),
});
const GroupNewsBody = Type.Object({ ...contentFields, subtitle: PreTitle });

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files, live } = world;
    const articles = world.get(ArticleStore);
    const readings = world.get(ReadLog);
    const isManager = (user: Person) => company.hasPermission(user, 'MANAGER_NEWS');

    /** The fields that both forms for articles have in common. */
    const readContent = (body: Type.Static<Type.TObject<typeof contentFields>>) => ({
      title: body.title,
      description: body.description,
      headline: body.listStoragePictures.find(({ pictureHeadline }) => pictureHeadline),
      pictures: body.listStoragePictures.filter(({ pictureHeadline }) => !pictureHeadline),
      keywords: company.findKeywordsById(body.keywordsTO),
    });

    /** Notifies the audience of a new article as soon as it is published. */
    const announce = (id: number, author: Person) => {
      const article = articles.all.find((article) => article.id === id);
      if (!article) return;
      const delay = article.publishDate - Date.now();
      if (delay > 0) {
        // Managers can still change the date, so it is checked every minute.
        setTimeout(announce, Math.min(delay, MINUTE_MS), id, author).unref();
        return;
      }
      if (!article.sendPush) return;
      const label = `publicou a notícia <b>${toRichText(company, article.title)}</b>`;
      for (const reader of articles.listPeopleInAudience(article))
        if (reader !== author) live.sendNotification(reader, 'news', { from: author, resourceId: id, label });
    };

    api.get('/news/list', { schema: { querystring: ListQuery } }, ({ user, query }) =>
      getPage(articles.listArticlesVisibleTo(user), query).map((article) => articles.toNewsTO(article, user)),
    );

    api.get(
      '/news/list/group/:id',
      { schema: { params: IdParams, querystring: ListQuery } },
      ({ user, params, query }) => {
        company.requireGroupMember(user, params.id);
        return getPage(articles.listArticlesVisibleTo(user, params.id), query).map((article) =>
          articles.toNewsTO(article, user),
        );
      },
    );

    api.get('/news/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const article = articles.getContentVisibleTo(params.id, user);
      const news = articles.toNewsTO(article, user);
      if (!news.read) readings.addReaderOfContent('news', article.id, user.id);
      return isManager(user) ? { ...news, ...articles.toArticleFormFields(article) } : news;
    });

    /** Creates an article if the id is 0. People are only notified of new articles. */
    api.post('/news/', { schema: { body: SavedNewsBody } }, ({ user, body }) => {
      company.requirePermission(user, 'MANAGER_NEWS');
      if (!body.publicEntity && !body.wrapperList.length)
        throw new HttpError(400, 'Escolha ao menos um público alvo');
      const former = body.id ? articles.getContentVisibleTo(body.id, user) : undefined;
      const article: Article = {
        id: getNextId(articles.all),
        authorId: user.id,
        files: [],
        comments: [],
        ...former,
        ...readContent(body),
        preTitle: body.preTitle,
        sponsors: body.sponsors,
        audience: body.publicEntity ? [] : body.wrapperList,
        publishDate: Date.parse(body.publishDate),
        expireDate: body.expireDate ? Date.parse(body.expireDate) : undefined,
        sendPush: body.sendPush,
      };
      articles.saveArticle(article);
      if (!former) announce(article.id, user);
      return {};
    });

    api.post(
      '/news/workGroup/:id',
      { schema: { params: IdParams, body: GroupNewsBody } },
      ({ user, params, body }) => {
        company.requireGroupMember(user, params.id);
        const article: Article = {
          ...readContent(body),
          id: getNextId(articles.all),
          authorId: user.id,
          preTitle: body.subtitle,
          files: [],
          comments: [],
          sponsors: [],
          audience: [],
          groupId: params.id,
          publishDate: Date.now(),
          sendPush: true,
        };
        articles.saveArticle(article);
        announce(article.id, user);
        return {};
      },
    );

    api.post('/storage/upload/news', async (request) => {
      const file = await files.receiveUpload(request, /^image\//);
      return { ...file, path: file.url };
    });

    api.delete('/news/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const article = articles.getContentVisibleTo(params.id, user);
      company.requirePermission(user, 'MANAGER_NEWS');
      articles.removeContent(article);
      return {};
    });

    registerCommentEndpoints(api, world, 'news', articles, 'MANAGER_NEWS', (article, user, text) => {
      const author = company.findPerson(article.authorId);
      if (!author || author === user) return;
      const label = `comentou a sua notícia: <b>“${toRichText(company, text)}”</b>`;
      live.sendNotification(author, 'news', { from: user, resourceId: article.id, label });
    });
  },

  pods: [
    {
      group: 'Comunicação',
      position: 1,
      podType: 'news',
      podTypeForMobile: 'News',
      title: 'Notícias',
      icon: 'fa-newspaper',
      favorite: true,
    },
  ],

  search: {
    news: (user, world) => {
      const articles = world.get(ArticleStore);
      return articles.listArticlesVisibleTo(user).map((article) => {
        const { id, preTitle, title, headlineImageTOMedium } = articles.toNewsTO(article, user);
        return { resourceType: 'news', id, preTitle, title: title ?? '', imageBanner: headlineImageTOMedium };
      });
    },
  },

  taggedContents: {
    news: (user, world) => {
      const articles = world.get(ArticleStore);
      return articles.listArticlesVisibleTo(user).map((article) => {
        const { id, preTitle, title, headlineImageTOMedium } = articles.toNewsTO(article, user);
        const { keywords } = article;
        return {
          id,
          preTitle,
          title,
          imageBanner: headlineImageTOMedium,
          resourceType: 'entity.News',
          keywords,
        };
      });
    },
  },

  notices: {
    news: {
      hasRecord: (id, person, world) => world.get(ArticleStore).hasContentVisibleTo(id, person),
      findExample: (person, world, from) => {
        const [newest] = world
          .get(ArticleStore)
          .listArticlesVisibleTo(person)
          .filter(
            ({ authorId, publishDate }) => publishDate <= Date.now() && (!from || authorId === from.id),
          );
        return (
          newest && {
            from: world.company.findPerson(newest.authorId),
            resourceId: newest.id,
            label: `publicou a notícia <b>${toRichText(world.company, newest.title)}</b>`,
          }
        );
      },
    },
  },
};
