/*
 * Connects the polls to the sandbox: lists, details, quiz results, answering, ending, deleting and
 * commenting, as well as the menu entry, search, tags and notifications. Calls for a single poll
 * begin with getContentVisibleTo, so the rules for visibility stay in PollStore. Each person
 * answers a poll once, and an ended poll accepts nothing more. The stored votes are also what
 * opens the quiz result to a person.
 */
import Type from 'typebox';
import { registerCommentEndpoints } from '../../comments.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { getPage, Id, IdParams, PageQuery } from '../../schemas.ts';
import { PollStore } from './polls.ts';

/**
 * One entry stands for one chosen option or one typed text. Several options of a question arrive
 * as several entries with the same questionId.
 */
const AnswersBody = Type.Object({
  answerObject: Type.Array(
    Type.Object({
      id: Id,
      questionId: Id,
      text: Type.Union([Type.String({ minLength: 1 }), Type.Integer({ minimum: 0 })]),
    }),
  ),
});
const ListQuery = Type.Object({
  type: Type.Optional(Type.String()),
  onlyActives: Type.Optional(Type.Boolean()),
  ...PageQuery('first', 'maxResults'),
});

export const feature: Feature = {
  calls: (api, world) => {
    const { company } = world;
    const store = world.get(PollStore);

    // Contains only polls outside work groups, because no group id is passed on. The polls of a
    // group have their own call below.
    api.get('/poll/list', { schema: { querystring: ListQuery } }, ({ user, query }) => {
      const found = store
        .listPollsVisibleTo(user)
        .filter((poll) => !query.onlyActives || !store.isEnded(poll));
      return getPage(found, query).map((poll) => store.toPollTO(poll, user));
    });

    api.get('/poll/listPollByGroup/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      company.requireGroupMember(user, params.id);
      return store.listPollsVisibleTo(user, params.id).map((poll) => store.toPollTO(poll, user));
    });

    api.get('/poll/quiz/:id/result', { schema: { params: IdParams } }, ({ user, params }) => {
      const poll = store.getContentVisibleTo(params.id, user);
      // The result shows the person's own score, which doesn't exist before answering.
      if (!poll.votes.has(user.id)) throw new HttpError(403, 'Responda primeiro');
      return store.toQuizResultTO(poll, user);
    });

    api.get('/poll/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      store.toFullPollTO(store.getContentVisibleTo(params.id, user), user),
    );

    api.post(
      '/poll/:id/answer',
      { schema: { params: IdParams, body: AnswersBody } },
      ({ user, params, body }) => {
        const poll = store.getContentVisibleTo(params.id, user);
        if (store.isEnded(poll)) throw new HttpError(409, 'Esta pesquisa já foi encerrada');
        if (poll.votes.has(user.id)) throw new HttpError(409, 'Você já respondeu esta pesquisa');
        // Filled completely before it is stored, so a refused answer leaves no partial vote
        // behind.
        const vote = new Map<number, string | number[]>();
        for (const { id, least, options } of poll.questions) {
          // An option is identified by its numeric id in text, while a free answer has the typed
          // words there.
          const given = body.answerObject
            .filter(({ questionId }) => questionId === id)
            .map(({ text }) => text);
          // Starting from the question's options drops unknown ids and counts repeated ones once.
          // The result is in the order of the options, not of the clicks. It is undefined for a
          // question with free text.
          const chosen = options?.map((option) => option.id).filter((option) => given.includes(option));
          // The user must choose exactly one option, unless the question asks for a minimum of several.
          const isEnough = (count: number, all: number) =>
            least > 1 ? count >= Math.min(least, all) : count === Math.min(1, all);
          if (chosen ? !isEnough(chosen.length, options?.length ?? 0) : typeof given[0] !== 'string')
            throw new HttpError(400, 'Responda todas as perguntas');
          vote.set(id, chosen ?? (given[0] as string));
        }
        poll.votes.set(user.id, vote);
        return {};
      },
    );

    const Status = Type.Object({ id: Id, expireDate: Type.Integer() });
    api.put('/poll/status', { schema: { body: Status } }, ({ user, body }) => {
      const poll = store.getContentVisibleTo(body.id, user);
      if (!store.canManagePoll(poll, user)) throw new HttpError(403, 'Sem permissão');
      // A phone's clock may be ahead of the server's.
      poll.endDate = Math.min(body.expireDate, Date.now());
      return {};
    });

    api.delete('/poll/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      const poll = store.getContentVisibleTo(params.id, user);
      // Being able to see a poll isn't enough to delete it, so this check follows the one for
      // visibility.
      if (!store.canManagePoll(poll, user)) throw new HttpError(403, 'Sem permissão');
      store.removeContent(poll);
      return {};
    });

    registerCommentEndpoints(api, world, 'poll', store, 'MANAGER_POLL');
  },

  pods: [
    {
      group: 'Comunicação',
      position: 4,
      podType: 'poll',
      podTypeForMobile: 'Poll',
      title: 'Enquetes',
      icon: 'fa-check-square',
    },
  ],

  search: {
    poll: (user, world) => {
      const store = world.get(PollStore);
      return store.listPollsVisibleTo(user).map((poll) => {
        // The search result gets an empty title if the poll has none.
        const { id, preTitle, title = '', headlineImageTOMedium } = store.toPollTO(poll, user);
        return { resourceType: 'poll', id, preTitle, title, imageBanner: headlineImageTOMedium };
      });
    },
  },

  taggedContents: {
    poll: (user, world) => {
      const store = world.get(PollStore);
      return store.listPollsVisibleTo(user).map((poll) => {
        const { id, preTitle, title, headlineImageTOMedium, keywordsTO } = store.toPollTO(poll, user);
        return {
          id,
          preTitle,
          title,
          imageBanner: headlineImageTOMedium,
          resourceType: 'entity.Poll',
          keywords: keywordsTO,
        };
      });
    },
  },

  notices: {
    poll: {
      hasRecord: (id, person, world) => world.get(PollStore).hasContentVisibleTo(id, person),
      findExample: (person, world) => {
        const store = world.get(PollStore);
        // Looks for the newest poll that the person can still answer. If there is none, the
        // example is undefined.
        const open = store
          .listPollsVisibleTo(person)
          .find((poll) => !store.isEnded(poll) && !poll.votes.has(person.id));
        return (
          open && {
            from: world.company.findPerson(open.authorId),
            resourceId: open.id,
            label: `quer saber: <b>${open.title}</b>`,
          }
        );
      },
    },
  },
};
