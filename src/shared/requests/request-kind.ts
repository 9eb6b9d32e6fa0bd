import type { Observable } from 'rxjs';
import type { UserTO } from '../../records/records';
import type { StepTexts } from '../../services/decisions';
import type { Badge } from '../status-badge';

/** A label with its value: a text, or a badge such as a status. Without a value the fact is left out. */
export type Fact = readonly [label: string, value: string | Badge | null | undefined];

/** What a request says, in the order in which it is read. */
interface RequestView {
  /** Who asks; shown to whoever decides. */
  user?: UserTO;
  /** Nobody has decided yet. */
  isWaiting: boolean;
  /** Each is a card. */
  sections: readonly { heading?: string; facts: readonly Fact[] }[];
}

/** All that sets one kind of request apart from the others. */
export interface RequestKind<Request> {
  view: (request: Request) => RequestView;
  approve: StepTexts & {
    send: (request: Request) => Observable<unknown>;
    /** Tells it from the request as it is now, where the answer got lost. */
    isDone: (now: Request) => boolean;
  };
  refuse: StepTexts & {
    send: (request: Request, reason: string) => Observable<unknown>;
    isDone: (now: Request, reason: string) => boolean;
  };
  /** For requests that can simply be taken back while they wait. */
  withdraw?: StepTexts & { send: (request: Request) => Observable<unknown> };
  /** The notices by which managers learn of it; whoever decides has read theirs. */
  notices?: { entityType: string; podType: string };
}
