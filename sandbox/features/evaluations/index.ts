import Type from 'typebox';
import { type Feature, HttpError } from '../../feature.ts';
import type { NoticeRecordLookup } from '../../notices.ts';
import { Id, IdParams, Nullable } from '../../schemas.ts';
import { EvaluationStore } from './evaluations.ts';

const Grade = Type.Union([Type.Integer(), Type.String()]);

const AnswersBody = Type.Object({
  adfControlId: Id,
  evaluatorComment: Type.String(),
  listQuestionTypeAnswer: Type.Array(Type.Object({ questionTypeId: Id, answer: Nullable(Grade) })),
});

const createLookupForEvaluations = (role: 'evaluated' | 'evaluator'): NoticeRecordLookup => ({
  hasRecord: (id, person, world) => world.get(EvaluationStore).canReadEvaluationWithId(id, person),
  findExample: (person, world) => {
    const found = world.get(EvaluationStore).findEvaluationThatPersonCanRead(person, role);
    return found && { from: role === 'evaluated' ? found.evaluator : found.evaluated, resourceId: found.id };
  },
});

export const feature: Feature = {
  calls: (api, world) => {
    const evaluations = world.get(EvaluationStore);

    api.get('/adf/list', () => evaluations.cycles.map((cycle) => evaluations.toCycleTO(cycle)));
    api.get('/adf/active', () => {
      const active = evaluations.cycles.find((cycle) => cycle.questionCount && !evaluations.isOver(cycle));
      return active ? evaluations.toCycleTO(active) : { id: 0 };
    });

    api.get('/adf/:id/team/rootManager', { schema: { params: IdParams } }, ({ user, params }) => {
      evaluations.getCycle(params.id);
      return {
        rootTeamManager: !world.company.findManagerOf(user),
        teamManager: world.company.listTeamMembersOf(user).length > 0,
      };
    });

    const Status = Type.Object({ status: Type.Enum(['ALL', 'PENDING_EVALUATOR', 'FINISHED']) });
    api.get(
      '/adf/:id/team/listADFControlByManager',
      { schema: { params: IdParams, querystring: Status } },
      ({ user, params, query }) =>
        evaluations
          .listEvaluationsBy(evaluations.getCycle(params.id), user)
          .map((evaluation) => evaluations.toEvaluationTO(evaluation, user))
          .filter(({ status }) => query.status === 'ALL' || status === query.status),
    );

    const Own = Type.Object({ userId: Id, id: Id });
    api.get('/adf/control/user/:userId/adf/:id', { schema: { params: Own } }, ({ user, params }) => {
      if (params.userId !== user.id) throw new HttpError(403, 'Sem permissão');
      const own = evaluations.findEvaluationOf(evaluations.getCycle(params.id), user);
      return own ? evaluations.toEvaluationTO(own, user) : { id: 0 };
    });

    api.get('/adf/control/:id/status', { schema: { params: IdParams } }, ({ user, params }) => {
      const evaluation = evaluations.getEvaluation(params.id, user);
      return {
        waitingResults: !evaluation.answers,
        showResults: evaluations.canReadEvaluation(evaluation, user),
      };
    });
    api.get('/adf/control/revaluation/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      evaluations.getQuestionnaireTO(params.id, user),
    );
    api.get('/adf/control/:id/result/:userId', { schema: { params: Own } }, ({ user, params }) =>
      evaluations.getEvaluationResultTO(params.id, params.userId, user),
    );

    api.post('/adf/control/answer', { schema: { body: AnswersBody } }, ({ user, body }) => {
      evaluations.answer(body, user);
      return {};
    });
    api.post(
      '/adf/control/answerEvaluatorComment/:id',
      { schema: { params: IdParams, querystring: Type.Object({ evaluatedComment: Type.String() }) } },
      ({ user, params, query }) => {
        evaluations.replyToEvaluation(params.id, query.evaluatedComment, user);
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
      isVisibleTo: (person, { company }) => company.listTeamMembersOf(person).length > 0,
    },
  ],

  notices: {
    adfEvaluated: createLookupForEvaluations('evaluator'),
    adfEvaluator: createLookupForEvaluations('evaluated'),
  },
};
