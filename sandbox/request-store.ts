import { ContentStore, getNextId } from './content-store.ts';
import { HttpError } from './feature.ts';
import type { NoticeOptions, NoticeRecordLookup } from './notices.ts';
import type { Person } from './seed/people.ts';
import type { World } from './world.ts';

export interface Request {
  id: number;
  userId: number;
  status: string;
  createdOn: number;
  decidedById?: number;
  decidedOn?: number;
  /** The reason for the rejection, as HTML. */
  message?: string;
}

const alreadyDecidedError = new HttpError(409, 'A solicitação já foi respondida');

/** The beginnings of the notifications about decisions, by the new status of the request. */
const decisionTexts: Record<string, string> = { APPROVED: 'aprovou a', REJECTED: 'recusou a' };

/** Requests that HR or a manager decides, the newest first. */
export abstract class RequestStore<StoredRequest extends Request> extends ContentStore<StoredRequest> {
  protected readonly notFoundMessage = 'Esta solicitação não existe mais';
  readonly all: StoredRequest[] = [];
  protected readonly world: World;

  constructor(world: World) {
    super();
    this.world = world;
  }

  /** Returns whether this person may approve or reject the request. */
  abstract canDecideRequest(person: Person, request: StoredRequest): boolean;

  /** The notifications about the request have this `kind`, and their text contains this `title`. */
  protected abstract getNoticeKindAndTitle(request: StoredRequest): { kind: string; title: string };

  isVisibleTo(request: StoredRequest, person: Person): boolean {
    return request.userId === person.id || this.canDecideRequest(person, request);
  }

  listRequestsOf({ id }: Person): StoredRequest[] {
    return this.all.filter(({ userId }) => userId === id);
  }

  protected storeRequest(user: Person, fields: Omit<StoredRequest, keyof Request>): StoredRequest {
    const request = {
      ...fields,
      id: getNextId(this.all),
      userId: user.id,
      status: 'REQUESTED',
      createdOn: Date.now(),
    } as StoredRequest;
    this.all.unshift(request);
    return request;
  }

  protected notifyManagerOfRequest(request: StoredRequest): void {
    const owner = this.world.company.findPerson(request.userId);
    const leader = owner && this.world.company.findManagerOf(owner);
    if (leader)
      this.world.live.sendNotification(
        leader,
        this.getNoticeKindAndTitle(request).kind,
        this.createRequestNotice(request),
      );
  }

  notifyRequesterOfDecision(request: StoredRequest): void {
    const owner = this.world.company.findPerson(request.userId);
    if (owner)
      this.world.live.sendNotification(
        owner,
        this.getNoticeKindAndTitle(request).kind,
        this.createDecisionNotice(request),
      );
  }

  private createRequestNotice(request: StoredRequest): NoticeOptions {
    return {
      from: this.world.company.findPerson(request.userId),
      resourceId: request.id,
      label: `pediu: <b>${this.getNoticeKindAndTitle(request).title}</b>`,
    };
  }

  protected createDecisionNotice(request: StoredRequest): NoticeOptions {
    const { company } = this.world;
    const owner = company.findPerson(request.userId);
    return {
      from: company.findPerson(request.decidedById ?? 0) ?? (owner && company.findManagerOf(owner)),
      resourceId: request.id,
      label: `${decisionTexts[request.status] ?? 'respondeu à'} sua solicitação: <b>${this.getNoticeKindAndTitle(request).title}</b>`,
    };
  }

  /**
   * Returns a notification that the person could get: about a team member's request that the person has to decide, or
   * else about the decision on one of the person's own requests.
   */
  findExampleNotice(person: Person, kind: string): NoticeOptions | undefined {
    const { company } = this.world;
    const known = this.all.filter((request) => this.getNoticeKindAndTitle(request).kind === kind);
    const waiting = company
      .listTeamMembersOf(person)
      .flatMap(({ id }) => known.filter(({ userId, status }) => userId === id && status === 'REQUESTED'))
      .find((request) => this.canDecideRequest(person, request));
    if (waiting) return this.createRequestNotice(waiting);
    const decided = known.find(({ userId, status }) => userId === person.id && status in decisionTexts);
    return decided && this.createDecisionNotice(decided);
  }

  withdrawRequest(id: number, user: Person): void {
    const request = this.getContentVisibleTo(id, user);
    if (request.userId !== user.id) throw new HttpError(403, 'Sem permissão');
    if (request.status !== 'REQUESTED') throw alreadyDecidedError;
    this.removeContent(request);
  }

  decideRequest(id: number, person: Person, status: string, message?: string): StoredRequest {
    const request = this.getContentVisibleTo(id, person);
    if (!this.canDecideRequest(person, request)) throw new HttpError(403, 'Sem permissão');
    if (!this.isWaitingForDecision(request)) throw alreadyDecidedError;
    return Object.assign(request, { status, message, decidedById: person.id, decidedOn: Date.now() });
  }

  protected isWaitingForDecision({ status }: StoredRequest): boolean {
    return status === 'REQUESTED';
  }
}

/** Notifications of this kind open a request. The returned functions look up the requests in `store`. */
export const createLookupForEmployeeRequests = (
  store: new (world: World) => RequestStore<Request>,
  kind: string,
): NoticeRecordLookup => ({
  hasRecord: (id, person, world) => world.get(store).hasContentVisibleTo(id, person),
  findExample: (person, world) => world.get(store).findExampleNotice(person, kind),
});
