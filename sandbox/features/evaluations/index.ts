import Type from 'typebox';
import { type Feature, HttpError } from '../../feature.ts';
import type { NoticeSource } from '../../notices.ts';
import { ById, Id, Maybe } from '../../schemas.ts';
import { Evaluations } from './evaluations.ts';

const Grade = Type.Union([Type.Integer(), Type.String()]);

const Answers = Type.Object({
  adfControlId: Id,
  evaluatorComment: Type.String(),
  listQuestionTypeAnswer: Type.Array(Type.Object({ questionTypeId: Id, answer: Maybe(Grade) })),
});

const notices = (part: 'evaluated' | 'evaluator'): NoticeSource => ({
  has: (id, person, world) => world.get(Evaluations).isReadable(id, person),
  example: (person, world) => {
    const found = world.get(Evaluations).example(person, part);
    return found && { from: part === 'evaluated' ? found.evaluator : found.evaluated, resourceId: found.id };
  },
});

export const feature: Feature = {
  calls: (api, world) => {
    const evaluations = world.get(Evaluations);

    api.get('/adf/list', () => evaluations.cycles.map((cycle) => evaluations.cycleTO(cycle)));
    api.get('/adf/active', () => {
      const active = evaluations.cycles.find((cycle) => cycle.length && !evaluations.isOver(cycle));
      return active ? evaluations.cycleTO(active) : { id: 0 };
    });

    api.get('/adf/:id/team/rootManager', { schema: { params: ById } }, ({ user, params }) => {
      evaluations.cycle(params.id);
      return {
        rootTeamManager: !world.company.findLeader(user),
        teamManager: world.company.listLedPeople(user).length > 0,
      };
    });

    const Status = Type.Object({ status: Type.Enum(['ALL', 'PENDING_EVALUATOR', 'FINISHED']) });
    api.get(
      '/adf/:id/team/listADFControlByManager',
      { schema: { params: ById, querystring: Status } },
      ({ user, params, query }) =>
        evaluations
          .team(evaluations.cycle(params.id), user)
          .map((evaluation) => evaluations.evaluationTO(evaluation, user))
          .filter(({ status }) => query.status === 'ALL' || status === query.status),
    );

    const Own = Type.Object({ userId: Id, id: Id });
    api.get('/adf/control/user/:userId/adf/:id', { schema: { params: Own } }, ({ user, params }) => {
      if (params.userId !== user.id) throw new HttpError(403, 'Sem permissão');
      const own = evaluations.own(evaluations.cycle(params.id), user);
      return own ? evaluations.evaluationTO(own, user) : { id: 0 };
    });

    api.get('/adf/control/:id/status', { schema: { params: ById } }, ({ user, params }) => {
      const evaluation = evaluations.find(params.id, user);
      return { waitingResults: !evaluation.answers, showResults: evaluations.mayRead(evaluation, user) };
    });
    api.get('/adf/control/revaluation/:id', { schema: { params: ById } }, ({ user, params }) =>
      evaluations.questionnaireTO(params.id, user),
    );
    api.get('/adf/control/:id/result/:userId', { schema: { params: Own } }, ({ user, params }) =>
      evaluations.resultTO(params.id, params.userId, user),
    );

    api.post('/adf/control/answer', { schema: { body: Answers } }, ({ user, body }) => {
      evaluations.answer(body, user);
      return {};
    });
    api.post(
      '/adf/control/answerEvaluatorComment/:id',
      { schema: { params: ById, querystring: Type.Object({ evaluatedComment: Type.String() }) } },
      ({ user, params, query }) => {
        evaluations.reply(params.id, query.evaluatedComment, user);
        return {};
      },
    );
  },

  pods: [
    {
      group: 'RH',
      podType: 'adf',
      podTypeForMobile: 'Adf',
      title: 'Avaliação de Desempenho',
      icon: 'fa-line-chart',
    },
    {
      group: 'RH',
      podType: 'adfTeamManager',
      podTypeForMobile: 'AdfTeamManager',
      title: 'Avaliar Minha Equipe',
      icon: 'fa-check-square-o',
      isFor: (person, { company }) => company.listLedPeople(person).length > 0,
    },
  ],

  notices: { adfEvaluated: notices('evaluator'), adfEvaluator: notices('evaluated') },
};
