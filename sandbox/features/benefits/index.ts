import { readFile } from 'node:fs/promises';
import Type, { type TSchema } from 'typebox';
import { type Feature, HttpError } from '../../feature.ts';
import { createPdf } from '../../office.ts';
import { Id, IdParams, StoredFile } from '../../schemas.ts';
import { getDependent } from '../hr-records/dependents.ts';
import { type HrRequest, HrRequestStore, type ListType } from '../hr-records/desk.ts';

const Files = Type.Array(StoredFile);
const ReceiptsBody = Type.Object({ files: Type.Array(StoredFile, { minItems: 1 }) });
const RoutesBody = Type.Object({
  rotas: Type.Array(
    Type.Object({ linha: Type.String(), erpRotaId: Id, qtd: Type.Number({ exclusiveMinimum: 0 }) }),
    { minItems: 1 },
  ),
});

interface RequestKind {
  tipoString: string;
  list?: ListType;
  /**
   * The schema of the request's body. Missing if the body is empty, and null if users can't send this kind of request.
   */
  body?: TSchema | null;
}

/** The kinds of requests to HR, by their path below "/erp/request/". */
const requestKinds: Record<string, RequestKind> = {
  cracha: {
    tipoString: 'Crachá',
    list: 'USER_REQUESTS',
    body: Type.Object({ kitCracha: Type.Boolean() }),
  },
  planoSaude: { tipoString: 'Plano de Saúde' },
  planoOdonto: { tipoString: 'Plano Odontológico' },
  previdenciaPrivada: { tipoString: 'Previdência Privada' },
  creche: { tipoString: 'Auxílio Creche', body: ReceiptsBody },
  materialEscolar: { tipoString: 'Material Escolar', body: ReceiptsBody },
  mensalidadeEscolar: { tipoString: 'Mensalidade Escolar', body: ReceiptsBody },
  moradia: { tipoString: 'Auxílio Moradia', body: null },
  seguroVida: { tipoString: 'Seguro de Vida', body: Type.Object({ files: Files }) },
  valeTransporte: { tipoString: 'Auxílio Vale Transporte', body: RoutesBody },
  'planoSaude/dependente': { tipoString: 'Plano de Saúde Dependente' },
  'planoOdonto/dependente': { tipoString: 'Plano Odontológico Dependente' },
};

const busLines = [
  'Centro / Matriz',
  'São Pelegrino / Matriz',
  'Desvio Rizzo / Matriz',
  'Circular Universidade',
].map((linha, i) => ({ id: i + 1, linha }));

export const feature: Feature = {
  calls: (api, world) => {
    const desk = world.get(HrRequestStore);

    const requestTO = (request: HrRequest) => {
      const { status, message, values, dependentId, userId } = request;
      const user = world.company.findPerson(userId);
      const to = (name: string, of: string) => ({
        [`${name}By`]: desk.findPersonWhoSetStatus(request, of),
        [`${name}On`]: request.steps[of]?.on,
      });
      return {
        ...values,
        status,
        message,
        dependente: user && dependentId ? getDependent(user, dependentId) : undefined,
        planoDeSaude: 'Enfermaria Regional',
        planoOdontologico: 'Básico',
        ...to('cancelled', 'REJECTED'),
        ...to('inProgress', 'INPROGRESS'),
        ...to('waitingUser', 'WAITING_USER'),
        ...to('finished', 'FINISHED'),
        inUrnOn: request.steps.IN_URN?.on,
      };
    };

    for (const [kind, { tipoString, list = 'USER_BENEFITS', body: schema }] of Object.entries(requestKinds)) {
      const base = `/erp/request/${kind}`;
      const isOfKind = (request: HrRequest) => request.kind === kind;
      const wish = { list, kind, tipoString };
      api.get(`${base}/:id`, { schema: { params: IdParams } }, ({ user, params }) =>
        requestTO(desk.getOwnRequest(params.id, user, isOfKind)),
      );
      api.post(`${base}/delete`, { schema: { body: IdParams } }, ({ user, body }) => {
        desk.withdrawRequest(desk.getOwnRequest(body.id, user, isOfKind).id, user);
        return {};
      });
      if (schema === null) continue;
      if (kind.endsWith('/dependente'))
        api.post(`${base}/:id`, { schema: { params: IdParams, body: Files } }, ({ user, params, body }) => {
          const { id } = getDependent(user, params.id);
          desk.addRequest(user, { ...wish, dependentId: id, values: { files: body } });
          return {};
        });
      else
        api.post(`${base}/`, { schema: schema && { body: schema } }, ({ user, body }) => {
          const { rotas, ...values } = (body ?? {}) as { rotas?: { linha: string; qtd: number }[] };
          const routes = rotas?.map(({ linha, qtd }) => ({ erpRotaId: { linha }, qtd }));
          desk.addRequest(user, { ...wish, values: { ...values, rotas: routes } });
          return {};
        });
    }
    api.put(
      '/erp/request/previdenciaPrivada/:id/inUrn',
      { schema: { params: IdParams } },
      ({ user, params }) => {
        desk.confirmDocumentDeposit(params.id, user);
        return {};
      },
    );

    api.get(
      '/erp/request/manager/onibusRotas/list/:id',
      { schema: { params: IdParams } },
      ({ user, params }) => {
        if (params.id !== user.companyId) throw new HttpError(403, 'Esta não é a sua empresa');
        return busLines;
      },
    );

    const answerPicture = (path: string, name: (query: { withSalario?: boolean }) => string) =>
      api.get(
        `/erp/users/docs/${path}`,
        { schema: { querystring: Type.Object({ withSalario: Type.Optional(Type.Boolean()) }) } },
        async ({ query }, reply) =>
          reply
            .type('image/jpeg')
            .send(await readFile(new URL(`../../media/hr/${name(query)}.jpg`, import.meta.url))),
      );
    for (const kind of ['cef', 'estagio', 'viagem'])
      answerPicture(`${kind}/file/image/`, () => `declaracao-${kind}`);
    answerPicture('employee/file/image', ({ withSalario }) =>
      withSalario ? 'declaracao-salario' : 'declaracao-funcionario',
    );

    api.post('/erp/users/docs/seguroVida/generatePdf', ({ user }, reply) => {
      const { fullName, externalCode } = user;
      const { type, content } = createPdf(
        `# Seguro de Vida\n\nNome: ${fullName}\nMatrícula: ${externalCode}\n\nBeneficiários:\n\n\n\nData e assinatura:`,
      );
      return reply.type(type).send(content);
    });
  },

  pods: [
    {
      group: 'RH',
      position: 2,
      podType: 'erpRequests',
      podTypeForMobile: 'ErpRequests',
      title: 'Solicitações ao RH',
      icon: 'fa-file-alt',
    },
    {
      group: 'RH',
      position: 3,
      podType: 'erpBenefits',
      podTypeForMobile: 'ErpBenefits',
      title: 'Benefícios',
      icon: 'fa-heart',
    },
  ],
};
