import type { Observable } from 'rxjs';
import type { UserTO } from '../../records/records';
import type { DecisionTexts } from '../../services/decisions';
import type { Badge } from '../status-badge';

/** A label with its value, which is a text or a badge. Facts without a value are hidden. */
export type RequestFact = readonly [label: string, value: string | Badge | null | undefined];

/** The displayed parts of a request. */
interface RequestView {
  /** The person who has sent the request. Displayed only to managers. */
  user?: UserTO;
  /** True until a manager has approved or refused the request. */
  isUndecided: boolean;
  /** Each section is a card. */
  sections: readonly { heading?: string; facts: readonly RequestFact[] }[];
}

/** The texts and server calls of one kind of request, such as vacations. */
export interface RequestKind<Request> {
  toView: (request: Request) => RequestView;
  approve: DecisionTexts & {
    send: (request: Request) => Observable<unknown>;
    /** Returns whether the request is approved. Called if the approval has timed out. */
    isDone: (now: Request) => boolean;
  };
  refuse: DecisionTexts & {
    send: (request: Request, reason: string) => Observable<unknown>;
    isDone: (now: Request, reason: string) => boolean;
  };
  /** Undefined if users can't withdraw their own requests. */
  withdraw?: DecisionTexts & { send: (request: Request) => Observable<unknown> };
  /**
   * The type of the notifications about these requests. They are marked as read when the manager has decided the
   * request.
   */
  notifications?: { entityType: string; podType: string };
}
