import Type from 'typebox';
import { type Api, HttpError } from '../../feature.ts';
import { ById, Id, Maybe, StoredFile } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { HrDesk, type HrRequest } from './desk.ts';
import { dependentFields, recordsOf } from './records.ts';

/**
 * To remove a dependent, the app sends the record back as it was listed. New receipts are only needed for other
 * changes.
 */
const Asked = Type.Object({
  ...dependentFields,
  incluirPlanoSaude: Maybe(Type.Boolean()),
  incluirPlanoOdonto: Maybe(Type.Boolean()),
  type: Type.Enum(['INCLUIR', 'ALTERAR', 'REMOVER']),
  parentDependentId: Maybe(Id),
  files: Type.Optional(Type.Array(StoredFile)),
});

const isChange = ({ kind }: HrRequest) => kind === 'dependentes';

/** People with a plan from UNIMED have to sign a form at the service centre. */
const plansOf = ({ id }: Person) => ({ userId: id, planoSaudeUnimed: id % 2 === 1 });

export function dependentOf(user: Person, id: number) {
  const dependent = recordsOf(user).dependentes.find((dependent) => dependent.id === id);
  if (!dependent) throw new HttpError(404, 'Dependente não encontrado');
  return dependent;
}

export function answerDependents(api: Api, world: World): void {
  const desk = world.get(HrDesk);
  const base = '/erp/users/dependentes';

  api.get(base, ({ user }) => recordsOf(user).dependentes);
  api.get(`${base}/tipoPlanos`, ({ user }) => plansOf(user));
  api.get(`${base}/:id`, { schema: { params: ById } }, ({ user, params }) => dependentOf(user, params.id));
  api.get(`${base}/waiting/:id`, { schema: { params: ById } }, ({ user, params }) => {
    const request = desk.pending(user, ({ dependentId }) => dependentId === params.id);
    if (!request) return null;
    // For a requested health plan, the app only needs to know that the request exists.
    return isChange(request) ? desk.requestTO(request) : { id: request.id };
  });
  api.get(`${base}/request/:id`, { schema: { params: ById } }, ({ user, params }) =>
    desk.requestTO(desk.own(params.id, user, isChange)),
  );

  api.post(
    `${base}/`,
    { schema: { body: Asked, querystring: Type.Object({ reason: Type.Optional(Type.String()) }) } },
    ({ user, body, query }) => {
      const { parentDependentId, ...values } = body;
      const { type, files } = values;
      if (type !== 'REMOVER' && !files?.length) throw new HttpError(400, 'Falta um comprovante');
      if (type === 'REMOVER' && !query.reason) throw new HttpError(400, 'Falta o motivo');
      const dependentId = type === 'INCLUIR' ? undefined : dependentOf(user, parentDependentId ?? 0).id;
      if (dependentId && desk.pending(user, (request) => request.dependentId === dependentId))
        throw new HttpError(409, 'Já existe uma solicitação para este dependente');
      desk.ask(user, {
        list: 'USER_PROFILE',
        kind: 'dependentes',
        tipoString: 'Dependentes',
        dependentId,
        values: { ...values, reason: query.reason },
      });
      return {};
    },
  );
  api.post(`${base}/delete`, { schema: { body: ById } }, ({ user, body }) => {
    desk.withdraw(desk.own(body.id, user, isChange).id, user);
    return {};
  });
}
