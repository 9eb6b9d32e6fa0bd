import type { FileTO, UserTO } from '../../../src/records/records.ts';
import type { ChangeRequestTO } from '../../../src/shared/change-request/records.ts';
import { toIsoDateInCompanyTime } from '../../clock.ts';
import { HttpError } from '../../feature.ts';
import type { NoticeOptions } from '../../notices.ts';
import { createPdf } from '../../office.ts';
import { type Request, RequestStore } from '../../request-store.ts';
import type { Person } from '../../seed/people.ts';
import { type Dependent, getHrRecords } from './records.ts';
import { createExampleRequests } from './seed.ts';

/** The app's list that displays the request. */
export type ListType = 'USER_PROFILE' | 'USER_REQUESTS' | 'USER_BENEFITS';

const noticeKinds: Record<ListType, string> = {
  USER_PROFILE: 'erpUsersEndereco',
  USER_REQUESTS: 'erpRequestCracha',
  USER_BENEFITS: 'erpRequestPlanoDeSaude',
};

export interface NewHrRequest {
  list: ListType;
  /** The request's path in the API: "rg", "planoSaude/dependente". */
  kind: string;
  /** The name of the request in lists. */
  tipoString: string;
  /** The dependent that the request is about. */
  dependentId?: number;
  values: { files?: FileTO[]; [field: string]: unknown };
}

export interface HrRequest extends Request, NewHrRequest {
  /** For each status that the request has had, the person who set it and the time. */
  steps: Partial<Record<string, { byId: number; on: number }>>;
}

type DependentChange = Dependent & { type: string };

/** HR can't change a request any more once it has one of these statuses. */
const finalStatuses = ['REJECTED', 'APPROVED', 'CANCELLED', 'FINISHED'];

/** Stores all requests that people have sent to HR. */
export class HrRequestStore extends RequestStore<HrRequest> {
  private readonly seededPeople = new Set<Person>();

  override listRequestsOf(user: Person): HrRequest[] {
    if (!this.seededPeople.has(user)) {
      this.seededPeople.add(user);
      createExampleRequests(this, user, this.officer, () => this.toExamplePictureFile('conta-de-luz.jpg'));
    }
    return super.listRequestsOf(user);
  }

  /** A person who has permission to decide requests for HR. */
  get officer(): Person {
    return (
      this.world.company.people.find((person) => this.canDecideRequest(person)) ??
      this.world.company.people[0]
    );
  }

  /** Returns the record of a picture that is part of the sandbox. */
  private toExamplePictureFile(name: string): FileTO {
    const url = this.world.company.toAbsoluteUrl(`/media/hr/${name}`);
    return { name, mimeType: 'image/jpeg', secureS3Url: url, url };
  }

  canDecideRequest(person: Person): boolean {
    return this.world.company.hasPermission(person, 'MANAGER_ERP_USER_PROFILE_REQUESTS');
  }

  protected getNoticeKindAndTitle({ list, tipoString }: HrRequest) {
    return { kind: noticeKinds[list], title: tipoString };
  }

  /**
   * People are only notified of decisions on their own requests. HR works outside the app and needs no notifications
   * about new requests.
   */
  override findExampleNotice(person: Person, kind: string): NoticeOptions | undefined {
    const answered = this.listRequestsOf(person).find(
      (request) =>
        this.getNoticeKindAndTitle(request).kind === kind &&
        ['APPROVED', 'REJECTED'].includes(request.status),
    );
    return answered && this.createDecisionNotice(answered);
  }

  protected override isWaitingForDecision({ status }: HrRequest): boolean {
    return !finalStatuses.includes(status);
  }

  /** Returns the user's open request that matches. HR accepts only one open request of each kind. */
  findOpenRequest(user: Person, matches: (request: HrRequest) => boolean): HrRequest | undefined {
    return this.listRequestsOf(user).find(
      (request) => this.isWaitingForDecision(request) && matches(request),
    );
  }

  addRequest(user: Person, newRequest: NewHrRequest): HrRequest {
    const { kind, dependentId } = newRequest;
    // People can request several new dependents at the same time.
    const isNew = kind === 'dependentes' && !dependentId;
    const isSame = (other: HrRequest) => other.kind === kind && other.dependentId === dependentId;
    if (!isNew && this.findOpenRequest(user, isSame))
      throw new HttpError(409, 'Já existe uma solicitação em andamento');
    return this.storeRequest(user, { ...newRequest, steps: {} });
  }

  override decideRequest(id: number, person: Person, status: string, message?: string): HrRequest {
    const request = super.decideRequest(id, person, status, message);
    this.setRequestStatus(request, status, person);
    const user = this.world.company.findPerson(request.userId);
    if (user && status === 'APPROVED' && request.list === 'USER_PROFILE')
      this.applyApprovedChange(user, request);
    if (status === 'WAITING_USER')
      request.values = { ...request.values, files: [this.createFormToSign(request)] };
    return request;
  }

  /** Records that the user has put the signed forms into the drop box at HR's service centre. */
  confirmDocumentDeposit(id: number, user: Person): void {
    const request = this.getOwnRequest(id, user, () => true);
    if (request.status !== 'WAITING_USER')
      throw new HttpError(409, 'A solicitação não espera por documentos');
    this.setRequestStatus(request, 'IN_URN', user);
  }

  private setRequestStatus(request: HrRequest, status: string, { id }: Person): void {
    request.status = status;
    request.steps[status] = { byId: id, on: Date.now() };
  }

  /** Creates the form that the employee prints and signs. */
  private createFormToSign({ tipoString }: HrRequest): FileTO {
    const text = `# ${tipoString}\n\nNome:\n\nMatrícula:\n\nData e assinatura:`;
    return this.world.files.storeFile({ name: 'formulario.pdf', ...createPdf(text) });
  }

  private applyApprovedChange(user: Person, { kind, values, dependentId }: HrRequest): void {
    const records = getHrRecords(user);
    if (kind !== 'dependentes') {
      const record = { ...values };
      delete record.files;
      Object.assign(records, { [kind]: record });
      return;
    }
    const { type, ...known } = values as unknown as DependentChange;
    const others = records.dependentes.filter(({ id }) => id !== dependentId);
    if (type === 'REMOVER') {
      records.dependentes = others;
      return;
    }
    const former = records.dependentes.find(({ id }) => id === dependentId);
    const id = former?.id ?? Math.max(user.id * 100, ...others.map(({ id }) => id)) + 1;
    const dtInicio = former?.dtInicio ?? `${toIsoDateInCompanyTime()}T00:00:00-03:00`;
    records.dependentes = [...others, { ...known, id, dtInicio }].sort((one, other) => one.id - other.id);
    if (former) return;
    const ask = (kind: string, tipoString: string) =>
      this.addRequest(user, { list: 'USER_BENEFITS', kind, tipoString, dependentId: id, values: {} });
    if (known.incluirPlanoSaude) ask('planoSaude/dependente', 'Plano de Saúde Dependente');
    if (known.incluirPlanoOdonto) ask('planoOdonto/dependente', 'Plano Odontológico Dependente');
  }

  /** Returns the user's own request with this id. Throws an error if it doesn't exist or doesn't match. */
  getOwnRequest(id: number, user: Person, matches: (request: HrRequest) => boolean): HrRequest {
    const request = this.listRequestsOf(user).find((request) => request.id === id && matches(request));
    if (!request) throw new HttpError(404, this.notFoundMessage);
    return request;
  }

  /** Converts the request to the record that the app's forms load. */
  toChangeRequestTO(request: HrRequest): ChangeRequestTO {
    const { id, values, status, createdOn, message } = request;
    const step = request.steps[status];
    return {
      ...values,
      id,
      status,
      createdOn,
      message,
      lastUpdatedBy: this.findPersonWhoSetStatus(request, status),
      lastUpdatedOn: step?.on,
    };
  }

  findPersonWhoSetStatus({ steps }: HrRequest, status: string): UserTO | undefined {
    const step = steps[status];
    return step && this.world.company.toUserTOs([step.byId])[0];
  }
}
