import { inject, Service } from '@angular/core';
import { defer, finalize, map, type Observable, of, switchMap, tap } from 'rxjs';
import { isUnreachable } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { isOfTyped } from '../text/safe-html';

/** Something that stands where a bar writes to. */
export interface Written {
  /** Tells it from others with the same text. */
  id?: unknown;
  /** As the server has it. */
  text?: string;
}

export interface Sending<Row extends Written, Answer> {
  /** What stands there already, as far as it is known. */
  known: readonly Row[];
  /** Asks what stands there now. */
  list: () => Observable<readonly Row[]>;
  send: () => Observable<Answer>;
}

/** What was sent and not yet answered. */
interface Sent {
  text: string;
  before: readonly unknown[];
  /** Its bar has it again: who has taken it out there does not want it back. */
  isBack?: boolean;
}

/** Whether it is what was sent, and was not there before. */
const isArrivalOf =
  ({ text, before }: Sent) =>
  (row: Written): boolean =>
    !before.includes(row.id) && isOfTyped(row.text, text);

/** Sends what was written in a bar. Where the answer got lost, it is looked for before it goes out again. */
@Service()
export class SingleArrival {
  private readonly drafts = inject(Drafts);
  /** On their way from this window. */
  private readonly underWay = new Map<string, string>();

  /** Answers what the server says, or what has arrived earlier. `place` names what the text belongs to. */
  send<Row extends Written, Answer>(
    place: string,
    text: string,
    { known, list, send }: Sending<Row, Answer>,
  ): Observable<Answer | Row> {
    return defer(() => {
      const key = `${place} sent`;
      const earlier = this.read(key);
      const isAgain = earlier?.text === text && !this.underWay.has(key);
      const before = isAgain ? earlier.before : known.map(({ id }) => id);
      const sent = JSON.stringify({ text, before });
      const forget = () => this.drafts.read(key) === sent && this.drafts.write(key, '');
      // The app may be closed before there is an answer.
      this.drafts.write(key, sent);
      this.underWay.set(key, sent);
      const request = isAgain
        ? list().pipe(
            map((rows) => rows.find(isArrivalOf(earlier))),
            switchMap((arrived) => (arrived ? of(arrived) : send())),
          )
        : send();
      return request.pipe(
        tap({
          next: forget,
          complete: forget,
          error: (error) =>
            isUnreachable(error)
              ? this.drafts.write(key, JSON.stringify({ text, before, isBack: true }))
              : forget(),
        }),
        finalize(() => this.underWay.get(key) === sent && this.underWay.delete(key)),
      );
    });
  }

  /** What was on its way when the app was closed. */
  async lost(place: string): Promise<string | undefined> {
    await this.drafts.restored;
    const key = `${place} sent`;
    const sent = this.read(key);
    if (!sent || sent.isBack || this.underWay.has(key)) return undefined;
    this.drafts.write(key, JSON.stringify({ ...sent, isBack: true }));
    return sent.text;
  }

  /** What was sent without an answer, if it stands among these rows: it need not wait any longer. */
  settle(place: string, rows: readonly Written[]): string | undefined {
    const key = `${place} sent`;
    const sent = this.read(key);
    if (!sent || this.underWay.has(key) || !rows.some(isArrivalOf(sent))) return undefined;
    this.drafts.write(key, '');
    return sent.text;
  }

  private read(key: string): Sent | undefined {
    const sent = this.drafts.read(key);
    return sent ? (JSON.parse(sent) as Sent) : undefined;
  }
}
