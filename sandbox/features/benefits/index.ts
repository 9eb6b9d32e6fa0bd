import { readFile } from 'node:fs/promises';
import Type, { type TSchema } from 'typebox';
import { type Feature, HttpError } from '../../feature.ts';
import { pdf } from '../../office.ts';
import { ById, Id, StoredFile } from '../../schemas.ts';
import { dependentOf } from '../hr-records/dependents.ts';
import { HrDesk, type HrRequest, type ListType } from '../hr-records/desk.ts';

const Files = Type.Array(StoredFile);
const Receipts = Type.Object({ files: Type.Array(StoredFile, { minItems: 1 }) });
const Routes = Type.Object({
  rotas: Type.Array(
    Type.Object({ linha: Type.String(), erpRotaId: Id, qtd: Type.Number({ exclusiveMinimum: 0 }) }),
    { minItems: 1 },
  ),
});

interface Kind {
  tipoString: string;
  list?: ListType;
  /**
   * The request's body. Without a schema the body is empty; null means that people can't make this request themselves.
   */
  body?: TSchema | null;
}

/** The requests that people can send to HR, by their path below "/erp/request/". */
const kinds: Record<string, Kind> = {
  cracha: {
    tipoString: 'Crachá',
    list: 'USER_REQUESTS',
    body: Type.Object({ kitCracha: Type.Boolean() }),
  },
  planoSaude: { tipoString: 'Plano de Saúde' },
  planoOdonto: { tipoString: 'Plano Odontológico' },
  previdenciaPrivada: { tipoString: 'Previdência Privada' },
  creche: { tipoString: 'Auxílio Creche', body: Receipts },
  materialEscolar: { tipoString: 'Material Escolar', body: Receipts },
  mensalidadeEscolar: { tipoString: 'Mensalidade Escolar', body: Receipts },
  moradia: { tipoString: 'Auxílio Moradia', body: null },
  seguroVida: { tipoString: 'Seguro de Vida', body: Type.Object({ files: Files }) },
  valeTransporte: { tipoString: 'Auxílio Vale Transporte', body: Routes },
  'planoSaude/dependente': { tipoString: 'Plano de Saúde Dependente' },
  'planoOdonto/dependente': { tipoString: 'Plano Odontológico Dependente' },
};

const lines = [
  'Centro / Matriz',
  'São Pelegrino / Matriz',
  'Desvio Rizzo / Matriz',
  'Circular Universidade',
].map((linha, i) => ({ id: i + 1, linha }));

export const feature: Feature = {
  calls: (api, world) => {
    const desk = world.get(HrDesk);

    const requestTO = (request: HrRequest) => {
      const { status, message, values, dependentId, userId } = request;
      const user = world.company.findPerson(userId);
      const to = (name: string, of: string) => ({
        [`${name}By`]: desk.by(request, of),
        [`${name}On`]: request.steps[of]?.on,
      });
      return {
        ...values,
        status,
        message,
        dependente: user && dependentId ? dependentOf(user, dependentId) : undefined,
        planoDeSaude: 'Enfermaria Regional',
        planoOdontologico: 'Básico',
        ...to('cancelled', 'REJECTED'),
        ...to('inProgress', 'INPROGRESS'),
        ...to('waitingUser', 'WAITING_USER'),
        ...to('finished', 'FINISHED'),
        inUrnOn: request.steps.IN_URN?.on,
      };
    };

    for (const [kind, { tipoString, list = 'USER_BENEFITS', body: schema }] of Object.entries(kinds)) {
      const base = `/erp/request/${kind}`;
      const isOfKind = (request: HrRequest) => request.kind === kind;
      const wish = { list, kind, tipoString };
      api.get(`${base}/:id`, { schema: { params: ById } }, ({ user, params }) =>
        requestTO(desk.own(params.id, user, isOfKind)),
      );
      api.post(`${base}/delete`, { schema: { body: ById } }, ({ user, body }) => {
        desk.withdraw(desk.own(body.id, user, isOfKind).id, user);
        return {};
      });
      if (schema === null) continue;
      if (kind.endsWith('/dependente'))
        api.post(`${base}/:id`, { schema: { params: ById, body: Files } }, ({ user, params, body }) => {
          const { id } = dependentOf(user, params.id);
          desk.ask(user, { ...wish, dependentId: id, values: { files: body } });
          return {};
        });
      else
        api.post(`${base}/`, { schema: schema && { body: schema } }, ({ user, body }) => {
          const { rotas, ...values } = (body ?? {}) as { rotas?: { linha: string; qtd: number }[] };
          const routes = rotas?.map(({ linha, qtd }) => ({ erpRotaId: { linha }, qtd }));
          desk.ask(user, { ...wish, values: { ...values, rotas: routes } });
          return {};
        });
    }
    api.put('/erp/request/previdenciaPrivada/:id/inUrn', { schema: { params: ById } }, ({ user, params }) => {
      desk.deposit(params.id, user);
      return {};
    });

    api.get('/erp/request/manager/onibusRotas/list/:id', { schema: { params: ById } }, ({ user, params }) => {
      if (params.id !== user.companyId) throw new HttpError(403, 'Esta não é a sua empresa');
      return lines;
    });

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
      const { type, content } = pdf(
        `# Seguro de Vida\n\nNome: ${fullName}\nMatrícula: ${externalCode}\n\nBeneficiários:\n\n\n\nData e assinatura:`,
      );
      return reply.type(type).send(content);
    });
  },

  pods: [
    {
      group: 'RH',
      place: 2,
      podType: 'erpRequests',
      podTypeForMobile: 'ErpRequests',
      title: 'Solicitações ao RH',
      icon: 'fa-file-alt',
    },
    {
      group: 'RH',
      place: 3,
      podType: 'erpBenefits',
      podTypeForMobile: 'ErpBenefits',
      title: 'Benefícios',
      icon: 'fa-heart',
    },
  ],
};
