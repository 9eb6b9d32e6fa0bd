/*
 * Connects the ombudsman's calls to the ReportStore, which holds the reports, decides who can see
 * them and sends the notifications. The handlers check the input, the permission and the current
 * status, then change the stored report directly and notify the other side. A report moves from
 * OPEN through INPROGRESS to CLOSED, with questions and answers possible until it is closed. The
 * notices section uses the same store to check that a notice's report is visible and to find an
 * example for a person.
 */
import Type from 'typebox';
import {
  classifications,
  COMPLAINT_REPORT_TYPE,
  type ContactUsConfigurationTO,
  type ContactUsMessageTO,
} from '../../../src/pages/contact-us/records.ts';
import { type Feature, HttpError } from '../../feature.ts';
import { toRichText } from '../../rich-text.ts';
import { getPage, Id, IdParams, PageQuery, type RequestedPage } from '../../schemas.ts';
import { demoUsers, type Person } from '../../seed/people.ts';
import { listDepartmentsOfUnit, type Report, ReportStore } from './reports.ts';
import { aboutText, descriptionPlaceholders, reportTypes } from './seed.ts';

const RequiredText = Type.String({ minLength: 1 });
const PageQueryFields = PageQuery('first', 'length');
const StatusFilter = Type.Enum(['ALL', 'OPEN', 'INPROGRESS', 'CLOSED']);
/**
 * The number stays a string because the store compares it with the protocol of a report as text.
 */
const ProtocolParams = Type.Object({ protocol: Type.String({ pattern: '^\\d+$' }) });
/**
 * The schema checks only the form of the fields. The rules that depend on other fields or on
 * stored data are in the handler: a classification for complaints, an existing related report and
 * a department that fits the unit.
 */
const NewReportBody = Type.Object({
  subject: RequiredText,
  textMessage: RequiredText,
  type: RequiredText,
  classification: Type.String(),
  occurredOn: Type.String(),
  anonymous: Type.Boolean(),
  related: Type.Boolean(),
  relatedProtocol: Type.String({ pattern: '^\\d*$' }),
  departmentId: Type.Union([Id, Type.Literal('')]),
  companyDepartmentId: Id,
  files: Type.Array(Type.Object({ id: Id })),
});
/**
 * One body serves two actions. With a question it is a manager asking; without one the handler
 * treats it as the author's answer, where id names the question.
 */
const NewQuestionBody = Type.Object({
  idContactUs: Id,
  question: Type.Optional(RequiredText),
  id: Type.Optional(Id),
  answer: Type.Optional(RequiredText),
});

/**
 * Every entry carries its value as text, so the report types are packed as JSON. Each placeholder
 * becomes an entry of its own, with its key as the type.
 */
const configuration: ContactUsConfigurationTO[] = [
  { type: 'CONTACTUSTYPE', text: JSON.stringify(reportTypes) },
  { type: 'CONTACTUSMESSAGE', text: aboutText },
  ...Object.entries(descriptionPlaceholders).map(([type, text]) => ({ type, text })),
];

export const feature: Feature = {
  calls: (api, world) => {
    const { company, files } = world;
    const reports = world.get(ReportStore);
    // The handlers ignore the result, so a refusal has to arrive as an exception from
    // requirePermission. They call this before they list or change anything for a manager.
    const requireManager = (user: Person) => company.requirePermission(user, 'MANAGER_CONTACTUS');
    // Guards the order of the steps. If the report is in none of the wanted states, for example
    // because another manager was faster, the caller gets a 409 and the report stays as it is.
    const requireStatus = ({ status }: Report, ...wanted: Report['status'][]) => {
      if (wanted.includes(status)) return;
      throw new HttpError(
        409,
        status === 'CLOSED' ? 'A manifestação já foi encerrada' : 'A manifestação mudou de situação',
      );
    };
    // Converts only the rows of the requested page, since toContactUsTO does several lookups for
    // each report. For an empty page, data has no list at all.
    const list = (rows: readonly Report[], user: Person, query: RequestedPage) => {
      const shown = getPage(rows, query).map((report) => reports.toContactUsTO(report, user));
      return { data: shown.length ? { list: shown } : {} };
    };

    api.get(
      '/contactUs/listMyRequests',
      { schema: { querystring: Type.Object(PageQueryFields) } },
      ({ user, query }) => list(reports.listReportsByAuthor(user), user, query),
    );
    api.get(
      '/contactUs/admin/listAllRequests',
      { schema: { querystring: Type.Object({ ...PageQueryFields, status: StatusFilter }) } },
      ({ user, query }) => {
        requireManager(user);
        return list(reports.listReportsByStatus(query.status), user, query);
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

    // Answers with the text "true" or "false" instead of a JSON boolean.
    api.get('/contactUs/existProtocol/:protocol', { schema: { params: ProtocolParams } }, ({ params }) =>
      String(reports.reportNumberExists(params.protocol)),
    );
    api.get('/contactUs/protocol/:protocol', { schema: { params: ProtocolParams } }, ({ user, params }) =>
      reports.toContactUsTO(reports.getReportByNumber(params.protocol, user), user),
    );
    api.get('/contactUs/:id', { schema: { params: IdParams } }, ({ user, params }) =>
      reports.toContactUsTO(reports.getReport(params.id, user), user),
    );

    api.post('/contactUs/', { schema: { body: NewReportBody } }, ({ user, body }) => {
      const { type, classification, related, relatedProtocol, companyDepartmentId: unitId } = body;
      if (!reportTypes.some(({ itemValue }) => itemValue === type))
        throw new HttpError(400, 'Tipo desconhecido');
      // Only complaints need a known classification. For other types the value is ignored here and
      // dropped when the report is stored.
      if (type === COMPLAINT_REPORT_TYPE && !classifications.some(({ code }) => code === classification))
        throw new HttpError(400, 'Preencha a classificação');
      if (related && !reports.reportNumberExists(relatedProtocol))
        throw new HttpError(400, 'O protocolo não é válido');
      if (!company.units.some(({ id }) => id === unitId)) throw new HttpError(400, 'Unidade desconhecida');
      // Looks only among the departments of the chosen unit, so an id from another unit counts as
      // no choice. That is an error if the unit has departments. A unit without any accepts the
      // report, and its department stays undefined.
      const departments = listDepartmentsOfUnit(company, unitId);
      const department = departments.find(({ id }) => id === body.departmentId)?.name;
      if (departments.length && !department) throw new HttpError(400, 'Escolha o departamento');
      // Comes after all the checks above, so that a rejected report leaves its files with their
      // old names. The files are numbered from 1 in the order of the request: "Evidência 1",
      // "Evidência 2".
      const evidence = body.files.map(({ id }, i) => {
        const { name, mimeType, secureS3Url } = files.renameFile(id, user, `Evidência ${i + 1}`);
        return { name, mimeType, secureS3Url };
      });
      reports.addReport({
        authorId: user.id,
        anonymous: body.anonymous,
        type,
        classification: type === COMPLAINT_REPORT_TYPE ? classification : undefined,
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
      { schema: { params: IdParams, querystring: Type.Object({ info: RequiredText }) } },
      ({ user, params, query }) => {
        requireManager(user);
        const report = reports.getReport(params.id, user);
        // Only an OPEN report can get the first reply, so a second attempt ends with a 409 and
        // does not overwrite the first.
        requireStatus(report, 'OPEN');
        // getReport returns the stored object itself, so this assignment is all the saving there
        // is.
        Object.assign(report, { status: 'INPROGRESS', info: query.info, respondedInfoOn: Date.now() });
        reports.notifyAuthor(report, user, `começou a analisar a sua manifestação <b>${report.protocol}</b>`);
        return {};
      },
    );

    api.post('/contactUs/questions/', { schema: { body: NewQuestionBody } }, ({ user, body }) => {
      const report = reports.getReport(body.idContactUs, user);
      // Questions may already be asked before the first reply, but a closed report takes neither
      // questions nor answers.
      requireStatus(report, 'OPEN', 'INPROGRESS');
      const open = report.questions.find(({ answer }) => answer === undefined);
      if (body.question !== undefined) {
        requireManager(user);
        // Lets a manager ask only when the last question has its answer, so this call never leaves
        // two questions open at once.
        if (open) throw new HttpError(409, 'Há uma pergunta sem resposta');
        // The id comes from the report and the number of earlier questions: report 7 numbers them
        // 70, 71, 72. This relies on questions being appended and never removed.
        report.questions.push({
          id: 10 * report.id + report.questions.length,
          question: body.question,
          questionedOn: Date.now(),
        });
        reports.notifyAuthor(
          report,
          user,
          `fez uma pergunta sobre a sua manifestação <b>${report.protocol}</b>`,
        );
      } else {
        // Being able to see the report is not enough here: managers can see it too, but only its
        // author may answer.
        if (report.authorId !== user.id) throw new HttpError(403, 'Sem permissão');
        if (body.answer === undefined || open?.id !== body.id)
          throw new HttpError(409, 'A pergunta já foi respondida');
        Object.assign(open!, { answer: body.answer, answeredOn: Date.now() });
        const { protocol } = report;
        // The label for a named author is a phrase without a subject, because the sender is sent
        // along. An anonymous report has no sender, so its label must be a complete sentence.
        reports.notifyManagers(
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
          params: IdParams,
          body: Type.Object({ response: RequiredText, treatment: RequiredText, conclusion: RequiredText }),
        },
      },
      ({ user, params, body }) => {
        requireManager(user);
        const report = reports.getReport(params.id, user);
        // An OPEN report cannot be closed directly; it needs the first reply before. A question
        // without an answer does not prevent closing, but it can no longer be answered afterwards.
        requireStatus(report, 'INPROGRESS');
        const { response, treatment, conclusion } = body;
        Object.assign(report, {
          status: 'CLOSED',
          respondedOn: Date.now(),
          response,
          treatment,
          conclusion,
        });
        reports.notifyAuthor(report, user, `encerrou a sua manifestação <b>${report.protocol}</b>`);
        return {};
      },
    );

    api.get('/contactUs/messages/list/:id', { schema: { params: IdParams } }, ({ user, params }) => {
      // These comments are the managers' own notes. The author could pass the visibility check in
      // getReport, so the permission has to be checked separately.
      requireManager(user);
      return reports
        .getReport(params.id, user)
        .comments.map(({ authorId, text, createdOn }): ContactUsMessageTO => {
          const author = company.findPerson(authorId);
          // createdBy stays undefined if the person is not found, and the comment is still listed.
          return {
            message: toRichText(company, text),
            createdOn: new Date(createdOn).toISOString(),
            createdBy: author && company.toUserTO(author),
          };
        });
    });
    api.post(
      '/contactUs/messages/',
      { schema: { body: Type.Object({ message: RequiredText, idContactUs: Id }) } },
      ({ user, body }) => {
        requireManager(user);
        const { comments } = reports.getReport(body.idContactUs, user);
        // Notes are possible in every status, also after closing, and nobody is notified.
        comments.push({ authorId: user.id, text: body.message, createdOn: Date.now() });
        return {};
      },
    );

    api.get('/company/list/departments', () => ({ data: { list: company.units } }));
    api.get(
      '/department/list',
      // The parameter's name is misspelt in the company's API.
      { schema: { querystring: Type.Object({ companyDeparmentId: Id }) } },
      ({ query }) => listDepartmentsOfUnit(company, query.companyDeparmentId),
    );
  },

  pods: [
    {
      group: 'Empresa',
      position: 2,
      podType: 'contactus',
      podTypeForMobile: 'Contactus',
      title: 'Ouvidoria',
      icon: 'fa-bullhorn',
    },
  ],

  notices: {
    contactUs: {
      hasRecord: (id, person, world) => world.get(ReportStore).hasReportVisibleTo(id, person),
      // Managers get an example about a new report, everybody else one about a report of their own
      // that is being analysed. Without a suitable report there is no example.
      findExample: (person, world) => {
        const reports = world.get(ReportStore);
        if (!reports.canManageReports(person)) {
          const own = reports.listReportsByAuthor(person).find(({ status }) => status === 'INPROGRESS');
          return own && { from: world.company.getPersonByUsername(demoUsers.manager), resourceId: own.id };
        }
        // Takes the first match, which is the latest one added, since addReport puts new reports
        // at the front.
        const [newest] = reports.listReportsByStatus('OPEN');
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
