import Type from 'typebox';
import { newComment, removeComment } from '../../comments.ts';
import { type Family, page, Refusal } from '../../family.ts';
import { Readings } from '../../readings.ts';
import { richText } from '../../rich-text.ts';
import { ById, Id } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import { Articles } from './articles.ts';

const Part = (size: string) =>
  Type.Object({ first: Type.Optional(Type.Integer({ minimum: 0 })), [size]: Type.Optional(Type.Integer()) });
const List = Part('pageSize');
const NewComment = Type.Object({ id: Id, text: Type.String({ minLength: 1 }) });

export const family: Family = {
  calls: (api, world) => {
    const { company, live } = world;
    const articles = world.of(Articles);
    const readings = world.of(Readings);
    const isManager = (user: Person) => company.isManager(user, 'MANAGER_NEWS');

    api.get('/news/list', { schema: { querystring: List } }, ({ user, query }) =>
      page(articles.visibleTo(user), query.first, query.pageSize).map((article) =>
        articles.newsTO(article, user),
      ),
    );

    api.get(
      '/news/list/group/:id',
      { schema: { params: ById, querystring: List } },
      ({ user, params, query }) => {
        if (!company.group(params.id)?.memberIds.has(user.id))
          throw new Refusal(403, 'Você não faz parte do grupo');
        return page(articles.visibleTo(user, params.id), query.first, query.pageSize).map((article) =>
          articles.newsTO(article, user),
        );
      },
    );

    api.get('/news/:id', { schema: { params: ById } }, ({ user, params }) => {
      const article = articles.find(params.id, user);
      const news = articles.newsTO(article, user);
      if (!news.read) readings.add('news', article.id, user.id);
      return news;
    });

    api.delete('/news/:id', { schema: { params: ById } }, ({ user, params }) => {
      const article = articles.find(params.id, user);
      if (!isManager(user)) throw new Refusal(403, 'Sem permissão');
      articles.remove(article);
      return {};
    });

    api.get(
      '/news/:id/comments',
      { schema: { params: ById, querystring: Part('maxResults') } },
      ({ user, params, query }) =>
        page(articles.commentTOs(articles.find(params.id, user)), query.first, query.maxResults),
    );

    api.post('/news/comment', { schema: { body: NewComment } }, ({ user, body }) => {
      const article = articles.find(body.id, user);
      const comment = newComment(user.id, body.text);
      article.comments.push(comment);
      const author = company.person(article.authorId);
      if (author && author !== user) {
        const label = `comentou a sua notícia: <b>“${richText(company, body.text)}”</b>`;
        live.notify(author, 'news', { from: user, resourceId: article.id, label });
      }
      return articles.commentTOs(article)[0];
    });

    api.delete('/news/comment/:id', { schema: { params: ById } }, ({ user, params }) => {
      removeComment(articles.commentsWith(params.id, user), params.id, user, isManager(user));
      return {};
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
      const articles = world.of(Articles);
      return articles.visibleTo(user).map((article) => {
        const { id, preTitle, title, headlineImageTOMedium } = articles.newsTO(article, user);
        return { resourceType: 'news', id, preTitle, title: title ?? '', imageBanner: headlineImageTOMedium };
      });
    },
  },

  notices: {
    news: {
      has: (id, person, world) => world.of(Articles).has(id, person),
      example: (person, world, from) => {
        const [newest] = world
          .of(Articles)
          .visibleTo(person)
          .filter(
            ({ authorId, publishDate }) => publishDate <= Date.now() && (!from || authorId === from.id),
          );
        return (
          newest && {
            from: world.company.person(newest.authorId),
            resourceId: newest.id,
            label: `publicou a notícia <b>${richText(world.company, newest.title)}</b>`,
          }
        );
      },
    },
  },
};
