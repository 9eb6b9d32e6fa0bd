import Type from 'typebox';
import { registerCommentCalls } from '../../comments.ts';
import { nextId } from '../../content-store.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { ReadLog } from '../../read-log.ts';
import { richText } from '../../rich-text.ts';
import { Audience, ById, Id, Keyword, Maybe, Moment, page, Part, StoredFile } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { type Article, Articles } from './articles.ts';

const List = Type.Object(Part('first', 'pageSize'));
const Title = Type.String({ minLength: 3, maxLength: 500 });
const PreTitle = Type.String({ minLength: 3, maxLength: 100 });
const Content = {
  title: Title,
  description: Type.String({ minLength: 3 }),
  listStoragePictures: Type.Array(StoredFile),
  keywordsTO: Type.Array(Keyword),
};
const SavedNews = Type.Object({
  ...Content,
  id: Type.Integer({ minimum: 0 }),
  preTitle: PreTitle,
  sendPush: Type.Boolean(),
  publicEntity: Type.Boolean(),
  sponsors: Type.Array(Id),
  wrapperList: Audience,
  publishDate: Moment,
  expireDate: Maybe(Moment),
});
const GroupNews = Type.Object({ ...Content, subtitle: PreTitle });

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files, live } = world;
    const articles = world.get(Articles);
    const readings = world.get(ReadLog);
    const isManager = (user: Person) => company.isManager(user, 'MANAGER_NEWS');

    /** The fields that both forms for articles have in common. */
    const contentOf = (body: Type.Static<Type.TObject<typeof Content>>) => ({
      title: body.title,
      description: body.description,
      headline: body.listStoragePictures.find(({ pictureHeadline }) => pictureHeadline),
      pictures: body.listStoragePictures.filter(({ pictureHeadline }) => !pictureHeadline),
      keywords: company.findKeywords(body.keywordsTO),
    });

    const publish = (article: Article, author: Person) => {
      articles.save(article);
      if (!article.sendPush || article.publishDate > Date.now()) return;
      const label = `publicou a notícia <b>${richText(company, article.title)}</b>`;
      for (const reader of articles.readersOf(article))
        if (reader !== author) live.notify(reader, 'news', { from: author, resourceId: article.id, label });
    };

    api.get('/news/list', { schema: { querystring: List } }, ({ user, query }) =>
      page(articles.visibleTo(user), query).map((article) => articles.newsTO(article, user)),
    );

    api.get(
      '/news/list/group/:id',
      { schema: { params: ById, querystring: List } },
      ({ user, params, query }) => {
        company.requireMember(user, params.id);
        return page(articles.visibleTo(user, params.id), query).map((article) =>
          articles.newsTO(article, user),
        );
      },
    );

    api.get('/news/:id', { schema: { params: ById } }, ({ user, params }) => {
      const article = articles.find(params.id, user);
      const news = articles.newsTO(article, user);
      if (!news.read) readings.add('news', article.id, user.id);
      return isManager(user) ? { ...news, ...articles.formTO(article) } : news;
    });

    /** Creates an article if the id is 0. People are only notified of new articles. */
    api.post('/news/', { schema: { body: SavedNews } }, ({ user, body }) => {
      company.requireManager(user, 'MANAGER_NEWS');
      if (!body.publicEntity && !body.wrapperList.length)
        throw new HttpError(400, 'Escolha ao menos um público alvo');
      const former = body.id ? articles.find(body.id, user) : undefined;
      const article: Article = {
        id: nextId(articles.all),
        authorId: user.id,
        files: [],
        comments: [],
        ...former,
        ...contentOf(body),
        preTitle: body.preTitle,
        sponsors: body.sponsors,
        audience: body.publicEntity ? [] : body.wrapperList,
        publishDate: Date.parse(body.publishDate),
        expireDate: body.expireDate ? Date.parse(body.expireDate) : undefined,
        sendPush: body.sendPush,
      };
      if (former) articles.save(article);
      else publish(article, user);
      return {};
    });

    api.post(
      '/news/workGroup/:id',
      { schema: { params: ById, body: GroupNews } },
      ({ user, params, body }) => {
        company.requireMember(user, params.id);
        const article: Article = {
          ...contentOf(body),
          id: nextId(articles.all),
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
        publish(article, user);
        return {};
      },
    );

    api.post('/storage/upload/news', async (request) => {
      const file = await files.receive(request, /^image\//);
      return { ...file, path: file.url };
    });

    api.delete('/news/:id', { schema: { params: ById } }, ({ user, params }) => {
      const article = articles.find(params.id, user);
      company.requireManager(user, 'MANAGER_NEWS');
      articles.remove(article);
      return {};
    });

    registerCommentCalls(api, world, 'news', articles, 'MANAGER_NEWS', (article, user, text) => {
      const author = company.findPerson(article.authorId);
      if (!author || author === user) return;
      const label = `comentou a sua notícia: <b>“${richText(company, text)}”</b>`;
      live.notify(author, 'news', { from: user, resourceId: article.id, label });
    });
  },

  pods: [
    {
      group: 'Comunicação',
      place: 1,
      podType: 'news',
      podTypeForMobile: 'News',
      title: 'Notícias',
      icon: 'fa-newspaper',
      favorite: true,
    },
  ],

  search: {
    news: (user, world) => {
      const articles = world.get(Articles);
      return articles.visibleTo(user).map((article) => {
        const { id, preTitle, title, headlineImageTOMedium } = articles.newsTO(article, user);
        return { resourceType: 'news', id, preTitle, title: title ?? '', imageBanner: headlineImageTOMedium };
      });
    },
  },

  taggedContents: {
    news: (user, world) => {
      const articles = world.get(Articles);
      return articles.visibleTo(user).map((article) => {
        const { id, preTitle, title, headlineImageTOMedium } = articles.newsTO(article, user);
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
      has: (id, person, world) => world.get(Articles).has(id, person),
      example: (person, world, from) => {
        const [newest] = world
          .get(Articles)
          .visibleTo(person)
          .filter(
            ({ authorId, publishDate }) => publishDate <= Date.now() && (!from || authorId === from.id),
          );
        return (
          newest && {
            from: world.company.findPerson(newest.authorId),
            resourceId: newest.id,
            label: `publicou a notícia <b>${richText(world.company, newest.title)}</b>`,
          }
        );
      },
    },
  },
};
