import Type from 'typebox';
import {
  classifications,
  COMPLAIN,
  type ContactUsConfigurationTO,
  type ContactUsMessageTO,
} from '../../../src/pages/contact-us/records.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { richText } from '../../rich-text.ts';
import { ById, Id, page, Part, type WantedPart } from '../../schemas.ts';
import { demoUsers, type Person } from '../../seed/people.ts';
import { departmentsOf, type Report, Reports } from './reports.ts';
import { about, hints, types } from './seed.ts';

const Text = Type.String({ minLength: 1 });
const Rows = Part('first', 'length');
const Status = Type.Enum(['ALL', 'OPEN', 'INPROGRESS', 'CLOSED']);
const Protocol = Type.Object({ protocol: Type.String({ pattern: '^\\d+$' }) });
const NewReport = Type.Object({
  subject: Text,
  textMessage: Text,
  type: Text,
  classification: Type.String(),
  occurredOn: Type.String(),
  anonymous: Type.Boolean(),
  related: Type.Boolean(),
  relatedProtocol: Type.String({ pattern: '^\\d*$' }),
  departmentId: Type.Union([Id, Type.Literal('')]),
  companyDepartmentId: Id,
  files: Type.Array(Type.Object({ id: Id })),
});
const NewQuestion = Type.Object({
  idContactUs: Id,
  question: Type.Optional(Text),
  id: Type.Optional(Id),
  answer: Type.Optional(Text),
});

const configuration: ContactUsConfigurationTO[] = [
  { type: 'CONTACTUSTYPE', text: JSON.stringify(types) },
  { type: 'CONTACTUSMESSAGE', text: about },
  ...Object.entries(hints).map(([type, text]) => ({ type, text })),
];

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files } = world;
    const reports = world.get(Reports);
    const requireManager = (user: Person) => company.requireManager(user, 'MANAGER_CONTACTUS');
    const requireStatus = ({ status }: Report, ...wanted: Report['status'][]) => {
      if (wanted.includes(status)) return;
      throw new HttpError(
        409,
        status === 'CLOSED' ? 'A manifestação já foi encerrada' : 'A manifestação mudou de situação',
      );
    };
    const list = (rows: readonly Report[], user: Person, query: WantedPart) => {
      const shown = page(rows, query).map((report) => reports.contactUsTO(report, user));
      return { data: shown.length ? { list: shown } : {} };
    };

    api.get('/contactUs/listMyRequests', { schema: { querystring: Type.Object(Rows) } }, ({ user, query }) =>
      list(reports.of(user), user, query),
    );
    api.get(
      '/contactUs/admin/listAllRequests',
      { schema: { querystring: Type.Object({ ...Rows, status: Status }) } },
      ({ user, query }) => {
        requireManager(user);
        return list(reports.inStatus(query.status), user, query);
      },
    );

    api.get('/contactUs/configuration/list', () => configuration);
    api.get(
      '/contactUs/configuration/:type',
      { schema: { params: Type.Object({ type: Type.String() }) } },
      ({ params }) => {
        const entry = configuration.find(({ type }) => type === params.type);
        if (!entry) throw new HttpError(404, 'Configuração não encontrada');
        return entry;
      },
    );

    api.get('/contactUs/existProtocol/:protocol', { schema: { params: Protocol } }, ({ params }) =>
      String(reports.isKnown(params.protocol)),
    );
    api.get('/contactUs/protocol/:protocol', { schema: { params: Protocol } }, ({ user, params }) =>
      reports.contactUsTO(reports.byProtocol(params.protocol, user), user),
    );
    api.get('/contactUs/:id', { schema: { params: ById } }, ({ user, params }) =>
      reports.contactUsTO(reports.find(params.id, user), user),
    );

    api.post('/contactUs/', { schema: { body: NewReport } }, ({ user, body }) => {
      const { type, classification, related, relatedProtocol, companyDepartmentId: unitId } = body;
      if (!types.some(({ itemValue }) => itemValue === type)) throw new HttpError(400, 'Tipo desconhecido');
      if (type === COMPLAIN && !classifications.some(({ code }) => code === classification))
        throw new HttpError(400, 'Preencha a classificação');
      if (related && !reports.isKnown(relatedProtocol)) throw new HttpError(400, 'O protocolo não é válido');
      if (!company.units.some(({ id }) => id === unitId)) throw new HttpError(400, 'Unidade desconhecida');
      const departments = departmentsOf(company, unitId);
      const department = departments.find(({ id }) => id === body.departmentId)?.name;
      if (departments.length && !department) throw new HttpError(400, 'Escolha o departamento');
      const evidence = body.files.map(({ id }, i) => {
        const { name, mimeType, secureS3Url } = files.rename(id, user, `Evidência ${i + 1}`);
        return { name, mimeType, secureS3Url };
      });
      reports.add({
        authorId: user.id,
        anonymous: body.anonymous,
        type,
        classification: type === COMPLAIN ? classification : undefined,
        subject: body.subject,
        text: body.textMessage,
        unitId,
        department,
        relatedProtocol: related ? relatedProtocol : undefined,
        files: evidence,
      });
      return {};
    });

    // The path is misleading: this call saves the manager's first reply.
    api.put(
      '/contactUs/insert/isRead/:id',
      { schema: { params: ById, querystring: Type.Object({ info: Text }) } },
      ({ user, params, query }) => {
        requireManager(user);
        const report = reports.find(params.id, user);
        requireStatus(report, 'OPEN');
        Object.assign(report, { status: 'INPROGRESS', info: query.info, respondedInfoOn: Date.now() });
        reports.tellAuthor(report, user, `começou a analisar a sua manifestação <b>${report.protocol}</b>`);
        return {};
      },
    );

    api.post('/contactUs/questions/', { schema: { body: NewQuestion } }, ({ user, body }) => {
      const report = reports.find(body.idContactUs, user);
      requireStatus(report, 'OPEN', 'INPROGRESS');
      const open = report.questions.find(({ answer }) => answer === undefined);
      if (body.question !== undefined) {
        requireManager(user);
        if (open) throw new HttpError(409, 'Há uma pergunta sem resposta');
        report.questions.push({
          id: 10 * report.id + report.questions.length,
          question: body.question,
          questionedOn: Date.now(),
        });
        reports.tellAuthor(
          report,
          user,
          `fez uma pergunta sobre a sua manifestação <b>${report.protocol}</b>`,
        );
      } else {
        if (report.authorId !== user.id) throw new HttpError(403, 'Sem permissão');
        if (body.answer === undefined || open?.id !== body.id)
          throw new HttpError(409, 'A pergunta já foi respondida');
        Object.assign(open!, { answer: body.answer, answeredOn: Date.now() });
        const { protocol } = report;
        reports.tellManagers(
          report,
          report.anonymous
            ? `Há uma resposta na manifestação <b>${protocol}</b>`
            : `respondeu na manifestação <b>${protocol}</b>`,
        );
      }
      return {};
    });

    api.put(
      '/contactUs/insert/responseContact/:id',
      {
        schema: {
          params: ById,
          body: Type.Object({ response: Text, treatment: Text, conclusion: Text }),
        },
      },
      ({ user, params, body }) => {
        requireManager(user);
        const report = reports.find(params.id, user);
        requireStatus(report, 'INPROGRESS');
        const { response, treatment, conclusion } = body;
        Object.assign(report, {
          status: 'CLOSED',
          respondedOn: Date.now(),
          response,
          treatment,
          conclusion,
        });
        reports.tellAuthor(report, user, `encerrou a sua manifestação <b>${report.protocol}</b>`);
        return {};
      },
    );

    api.get('/contactUs/messages/list/:id', { schema: { params: ById } }, ({ user, params }) => {
      requireManager(user);
      return reports
        .find(params.id, user)
        .comments.map(({ authorId, text, createdOn }): ContactUsMessageTO => {
          const author = company.findPerson(authorId);
          return {
            message: richText(company, text),
            createdOn: new Date(createdOn).toISOString(),
            createdBy: author && company.toUserTO(author),
          };
        });
    });
    api.post(
      '/contactUs/messages/',
      { schema: { body: Type.Object({ message: Text, idContactUs: Id }) } },
      ({ user, body }) => {
        requireManager(user);
        const { comments } = reports.find(body.idContactUs, user);
        comments.push({ authorId: user.id, text: body.message, createdOn: Date.now() });
        return {};
      },
    );

    api.get('/company/list/departments', () => ({ data: { list: company.units } }));
    api.get(
      '/department/list',
      // The parameter's name is misspelt in the company's API.
      { schema: { querystring: Type.Object({ companyDeparmentId: Id }) } },
      ({ query }) => departmentsOf(company, query.companyDeparmentId),
    );
  },

  pods: [
    {
      group: 'Empresa',
      place: 2,
      podType: 'contactus',
      podTypeForMobile: 'Contactus',
      title: 'Ouvidoria',
      icon: 'fa-bullhorn',
    },
  ],

  notices: {
    contactUs: {
      has: (id, person, world) => world.get(Reports).has(id, person),
      example: (person, world) => {
        const reports = world.get(Reports);
        if (!reports.isManager(person)) {
          const own = reports.of(person).find(({ status }) => status === 'INPROGRESS');
          return own && { from: world.company.getByUsername(demoUsers.manager), resourceId: own.id };
        }
        const [newest] = reports.inStatus('OPEN');
        return (
          newest && {
            from: newest.anonymous ? undefined : world.company.findPerson(newest.authorId),
            resourceId: newest.id,
            label: newest.anonymous
              ? 'Há uma nova manifestação <b>anônima</b>'
              : `registrou a manifestação <b>${newest.protocol}</b>`,
          }
        );
      },
    },
  },
};
