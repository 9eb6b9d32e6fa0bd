/*
 * Keeps the reports to the ombudsman in memory, controls who can read them and converts them for
 * the client. Lookups by id or number go through one visibility check, and the methods return the
 * stored objects, so callers change a report by assigning to it. New reports enter through
 * addReport, which also notifies the managers. toContactUsTO is where a report becomes a response:
 * it hides the author of an anonymous report and holds back the fields meant for managers.
 */
import {
  COMPLAINT_REPORT_TYPE,
  type ContactUsQuestionTO,
  type ContactUsStatus,
  type ContactUsTO,
} from '../../../src/pages/contact-us/records.ts';
import type { DepartmentTO, FileTO } from '../../../src/records/records.ts';
import type { Company } from '../../company.ts';
import { getNextId, omitEmptyList } from '../../content-store.ts';
import { HttpError } from '../../feature.ts';
import { toRichText } from '../../rich-text.ts';
import type { Person } from '../../seed/people.ts';
import type { World } from '../../world.ts';
import { createExampleReports, reportTypes } from './seed.ts';

/**
 * A question is open as long as answer is undefined. The times here and in Report are
 * milliseconds, as Date.now() returns them, and become ISO text only in the response.
 */
interface Question {
  id: number;
  question: string;
  questionedOn: number;
  answer?: string;
  answeredOn?: number;
}

export interface Report {
  id: number;
  protocol: string;
  /**
   * Also stored for anonymous reports, so that authors can follow them. The server never sends it for anonymous
   * reports.
   */
  authorId: number;
  anonymous: boolean;
  status: ContactUsStatus;
  type: string;
  classification?: string;
  subject: string;
  text: string;
  createdOn: number;
  unitId: number;
  /**
   * The name of the department, not its id. The response looks it up again among the unit's
   * current departments, so it has none once no active person of the unit works there.
   */
  department?: string;
  relatedProtocol?: string;
  files: FileTO[];
  /**
   * The manager's first reply, which the author can read as well.
   */
  info?: string;
  respondedInfoOn?: number;
  /**
   * This field and the next three are filled in together when the report is closed, and
   * toContactUsTO sends them to managers only.
   */
  response?: string;
  treatment?: string;
  conclusion?: string;
  respondedOn?: number;
  questions: Question[];
  comments: { authorId: number; text: string; createdOn: number }[];
}

/**
 * The part of a report that its sender decides. The id, number, status, creation time and the
 * empty lists come from addReport.
 */
export type NewReport = Pick<
  Report,
  | 'authorId'
  | 'anonymous'
  | 'type'
  | 'classification'
  | 'subject'
  | 'text'
  | 'unitId'
  | 'department'
  | 'relatedProtocol'
  | 'files'
>;

const statusTexts: Record<ContactUsStatus, string> = {
  OPEN: 'Aberta',
  INPROGRESS: 'Sendo Analisada',
  CLOSED: 'Encerrada',
};

/**
 * Compares with undefined instead of testing for a falsy value, so that a time of 0 would still be
 * converted.
 */
const toIsoTimestamp = (time?: number) => (time === undefined ? undefined : new Date(time).toISOString());

/** Returns the departments of all people who work in this unit. */
export const listDepartmentsOfUnit = ({ people, departments }: Company, unitId: number): DepartmentTO[] =>
  departments.filter(({ name }) =>
    people.some((person) => person.active && person.unitId === unitId && person.department === name),
  );

/**
 * Stores the reports to the ombudsman. A report is visible to its author and to the managers of the ombudsman's office.
 */
export class ReportStore {
  private readonly world: World;
  /**
   * The newest report must stay in front, because the lists and the example notice rely on this
   * order without sorting.
   */
  private readonly all: Report[];

  constructor(world: World) {
    this.world = world;
    this.all = createExampleReports(world.company);
  }

  canManageReports(person: Person): boolean {
    return this.world.company.hasPermission(person, 'MANAGER_CONTACTUS');
  }

  /**
   * Answers with false where getReport would throw, for callers that only need to know.
   */
  hasReportVisibleTo(id: number, reader: Person): boolean {
    return this.all.some((report) => report.id === id && this.isVisibleTo(report, reader));
  }

  /** The newest report comes first. */
  listReportsByAuthor(author: Person): Report[] {
    return this.all.filter(({ authorId }) => authorId === author.id);
  }

  /**
   * Does not check who is asking, so callers have to check the manager's permission first.
   */
  listReportsByStatus(status: string): Report[] {
    return this.all.filter((report) => status === 'ALL' || report.status === status);
  }

  getReport(id: number, reader: Person): Report {
    return this.findVisibleReport(({ id: known }) => known === id, reader);
  }

  getReportByNumber(reportNumber: string, reader: Person): Report {
    return this.findVisibleReport((report) => report.protocol === reportNumber, reader);
  }

  /**
   * Looks at all reports, whoever wrote them, and tells nothing but whether the number is taken.
   */
  reportNumberExists(reportNumber: string): boolean {
    return this.all.some((report) => report.protocol === reportNumber);
  }

  addReport(report: NewReport): Report {
    const id = getNextId(this.all);
    // The number follows from the id: id 12 gives 202600010000 + 37 * 12 = 202600010444. The
    // sender's fields are spread first, so the values set here win over them.
    const added: Report = {
      ...report,
      id,
      protocol: String(202_600_010_000 + 37 * id),
      status: 'OPEN',
      createdOn: Date.now(),
      questions: [],
      comments: [],
    };
    // Adds at the front to keep the newest report first, and before the notification, so that the
    // report can already be found when a manager hears of it.
    this.all.unshift(added);
    this.notifyManagers(
      added,
      added.anonymous
        ? 'Há uma nova manifestação <b>anônima</b>'
        : `registrou a manifestação <b>${added.protocol}</b>`,
    );
    return added;
  }

  /**
   * Other people may see the author's phone. So the notification about an anonymous report names neither the sender nor
   * the subject.
   */
  notifyAuthor({ id, authorId, anonymous }: Report, from: Person, label: string): void {
    const author = this.world.company.findPerson(authorId);
    // A manager can also be the author of a report and is not notified of their own action.
    if (!author || author === from) return;
    const notice = anonymous
      ? { from: undefined, label: 'Há novidades na <b>Ouvidoria</b>' }
      : { from, label };
    this.world.live.sendNotification(author, 'contactUs', { ...notice, resourceId: id });
  }

  /** Names the author as the sender, unless the report is anonymous. */
  notifyManagers({ id, authorId, anonymous }: Report, label: string): void {
    const { people } = this.world.company;
    const from = anonymous ? undefined : this.world.company.findPerson(authorId);
    for (const manager of people.filter((person) => person.active && this.canManageReports(person))) {
      // Skips a manager who wrote the report, also when it is anonymous.
      if (manager.id !== authorId)
        this.world.live.sendNotification(manager, 'contactUs', { from, resourceId: id, label });
    }
  }

  /**
   * The result depends on the reader in three ways: the related number, the read mark, and the
   * closing texts with the comment count, which only managers receive. So a result must not be
   * reused for another person.
   */
  toContactUsTO(report: Report, reader: Person): ContactUsTO {
    const { company, notices } = this.world;
    const { id, protocol, status, type, subject, anonymous, files, questions } = report;
    const author = anonymous ? undefined : company.findPerson(report.authorId);
    // Keeps undefined as it is, so that a text not yet written stays absent from the response.
    const markup = (text?: string) => (text === undefined ? undefined : toRichText(company, text));
    const open = questions.find(({ answer }) => answer === undefined);
    // An open question counts as pending only until the report is closed. The read mark is not
    // stored in the report: it is false while the reader has an unread contactUs notice with this
    // id.
    return {
      id,
      protocol,
      status,
      statusString: statusTexts[status],
      type,
      typeString: reportTypes.find(({ itemValue }) => itemValue === type)?.itemLabel,
      classification: type === COMPLAINT_REPORT_TYPE ? report.classification : undefined,
      subject,
      textMessage: markup(report.text),
      anonymous,
      createdOn: toIsoTimestamp(report.createdOn),
      createdBy: author && company.toUserTO(author),
      companyDepartmentTO: company.units.find(({ id }) => id === report.unitId),
      departmentTO: listDepartmentsOfUnit(company, report.unitId).find(
        ({ name }) => name === report.department,
      ),
      relatedProtocol: this.canSeeRelatedReport(report, reader) ? report.relatedProtocol : undefined,
      files: omitEmptyList(files.map((file) => company.toFileWithAbsoluteUrls(file))),
      info: markup(report.info),
      respondedInfoOn: toIsoTimestamp(report.respondedInfoOn),
      contactUsQuestions: omitEmptyList(questions.map(toQuestionTO)),
      lastOpenContactUsQuestion: open && toQuestionTO(open),
      hasPendingQuestions: open !== undefined && status !== 'CLOSED',
      isReaded: !notices
        .listVisibleNotices(reader)
        .some(({ kind, unread, resourceId }) => kind === 'contactUs' && unread && resourceId === id),
      ...(this.canManageReports(reader) && {
        response: markup(report.response),
        respondedOn: toIsoTimestamp(report.respondedOn),
        treatment: markup(report.treatment),
        conclusion: markup(report.conclusion),
        managerCommentsCount: report.comments.length,
      }),
    };
  }

  /** A link between a named and an anonymous report would reveal the author of the anonymous one. */
  private canSeeRelatedReport({ authorId, anonymous, relatedProtocol }: Report, reader: Person): boolean {
    // Authors always see their own link. Managers see it only if both reports are anonymous or
    // both are named. If no report has the number, the comparison with undefined fails and the
    // link stays hidden from them.
    const earlier = this.all.find(({ protocol }) => protocol === relatedProtocol);
    return authorId === reader.id || earlier?.anonymous === anonymous;
  }

  private isVisibleTo({ authorId }: Report, reader: Person): boolean {
    return authorId === reader.id || this.canManageReports(reader);
  }

  private findVisibleReport(matches: (report: Report) => boolean, reader: Person): Report {
    // Tests the visibility within the search, so a hidden report and a missing one lead to the
    // same 404.
    const report = this.all.find((report) => matches(report) && this.isVisibleTo(report, reader));
    if (!report) throw new HttpError(404, 'Manifestação não encontrada');
    return report;
  }
}

/**
 * Takes the two times out and copies the other fields as they are. An open question keeps
 * answeredOn undefined.
 */
const toQuestionTO = ({ questionedOn, answeredOn, ...question }: Question): ContactUsQuestionTO => ({
  ...question,
  questionedOn: toIsoTimestamp(questionedOn),
  answeredOn: toIsoTimestamp(answeredOn),
});
