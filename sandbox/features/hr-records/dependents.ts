import Type from 'typebox';
import { type Api, HttpError } from '../../feature.ts';
import { Id, IdParams, Nullable, StoredFile } from '../../schemas.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { type HrRequest, HrRequestStore } from './desk.ts';
import { dependentFields, getHrRecords } from './records.ts';

/**
 * The body of a request to add, change or remove a dependent. To add or change one, users must attach receipts
 * (`files`).
 */
const DependentRequestBody = Type.Object({
  ...dependentFields,
  incluirPlanoSaude: Nullable(Type.Boolean()),
  incluirPlanoOdonto: Nullable(Type.Boolean()),
  type: Type.Enum(['INCLUIR', 'ALTERAR', 'REMOVER']),
  parentDependentId: Nullable(Id),
  files: Type.Optional(Type.Array(StoredFile)),
});

const isRequestToChangeDependents = ({ kind }: HrRequest) => kind === 'dependentes';

/**
 * `planoSaudeUnimed` is true if the person has a UNIMED health plan. The app then tells the person to fill in a paper
 * form to add a dependent to the plan.
 */
const getHealthPlanProvider = ({ id }: Person) => ({ userId: id, planoSaudeUnimed: id % 2 === 1 });

export function getDependent(user: Person, id: number) {
  const dependent = getHrRecords(user).dependentes.find((dependent) => dependent.id === id);
  if (!dependent) throw new HttpError(404, 'Dependente não encontrado');
  return dependent;
}

export function registerDependentEndpoints(api: Api, world: World): void {
  const desk = world.get(HrRequestStore);
  const base = '/erp/users/dependentes';

  api.get(base, ({ user }) => getHrRecords(user).dependentes);
  api.get(`${base}/tipoPlanos`, ({ user }) => getHealthPlanProvider(user));
  api.get(`${base}/:id`, { schema: { params: IdParams } }, ({ user, params }) =>
    getDependent(user, params.id),
  );
  api.get(`${base}/waiting/:id`, { schema: { params: IdParams } }, ({ user, params }) => {
    const request = desk.findOpenRequest(user, ({ dependentId }) => dependentId === params.id);
    if (!request) return null;
    // For a requested health plan, the app only needs to know that the request exists.
    return isRequestToChangeDependents(request) ? desk.toChangeRequestTO(request) : { id: request.id };
  });
  api.get(`${base}/request/:id`, { schema: { params: IdParams } }, ({ user, params }) =>
    desk.toChangeRequestTO(desk.getOwnRequest(params.id, user, isRequestToChangeDependents)),
  );

  api.post(
    `${base}/`,
    {
      schema: {
        body: DependentRequestBody,
        querystring: Type.Object({ reason: Type.Optional(Type.String()) }),
      },
    },
    ({ user, body, query }) => {
      const { parentDependentId, ...values } = body;
      const { type, files } = values;
      if (type !== 'REMOVER' && !files?.length) throw new HttpError(400, 'Falta um comprovante');
      if (type === 'REMOVER' && !query.reason) throw new HttpError(400, 'Falta o motivo');
      const dependentId = type === 'INCLUIR' ? undefined : getDependent(user, parentDependentId ?? 0).id;
      if (dependentId && desk.findOpenRequest(user, (request) => request.dependentId === dependentId))
        throw new HttpError(409, 'Já existe uma solicitação para este dependente');
      desk.addRequest(user, {
        list: 'USER_PROFILE',
        kind: 'dependentes',
        tipoString: 'Dependentes',
        dependentId,
        values: { ...values, reason: query.reason },
      });
      return {};
    },
  );
  api.post(`${base}/delete`, { schema: { body: IdParams } }, ({ user, body }) => {
    desk.withdrawRequest(desk.getOwnRequest(body.id, user, isRequestToChangeDependents).id, user);
    return {};
  });
}
