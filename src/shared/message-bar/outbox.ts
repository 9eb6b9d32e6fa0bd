import { computed, inject, Service, type Signal, signal } from '@angular/core';
import { defer, filter, firstValueFrom, map, type Observable } from 'rxjs';
import { isUnreachable, type Outcome } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { inTime, orArrived } from '../../services/until-reached';
import { isOfTyped } from '../text/safe-html';

/** What takes longer is given back, and lets the next one go. */
export const LIMIT = 20_000;

/** Something that the user has written where a bar writes to. */
export interface Written {
  /** Tells it from others with the same text. */
  id?: unknown;
  /** As the server has it. */
  text?: string;
}

export interface Sending<Answer> {
  /** The newest of it on show; nothing while that is not known. */
  known: () => readonly Written[] | undefined;
  /** Asks the server for it. */
  list: () => Observable<readonly Written[]>;
  send: (text: string) => Observable<Answer>;
  /** The bar takes the next text meanwhile. */
  isBarFree?: boolean;
}

/** What was sent and not yet answered: it waits for its turn, leaves, and may come back into its bar. */
interface Sent {
  id: number;
  text: string;
  /** What stood there when it left; missing until then. */
  before?: readonly unknown[];
  /** Its answer got lost, and its bar has it again. */
  isBack?: boolean;
  /** The server has taken it. It waits for its row, which could pass for that of an equal one. */
  isTaken?: boolean;
}

const isArrivalOf =
  ({ before, text }: Sent) =>
  (row: Written): boolean =>
    !!before && !before.includes(row.id) && isOfTyped(row.text, text);

/** Takes a text out of another one, once, if it has lines of its own there. */
const withoutLines = (text: string, part: string): string =>
  `\n${text}\n`.replace(`\n${part}\n`, () => '\n').slice(1, -1);

/**
 * Sends what is written in a bar: each text goes out once, in its turn, or comes back into the bar. `place` names what it
 * belongs to.
 */
@Service()
export class Outbox {
  private readonly drafts = inject(Drafts);
  /** On their way from this window. */
  private readonly underWay = signal<readonly number[]>([]);
  /** By place: the second text might overtake the first, or be taken for it. */
  private readonly turns = new Map<string, Promise<unknown>>();
  /** What has come back goes out again with one text only. */
  private readonly taken = new Set<number>();
  /** By place, what has come back and stands at the beginning of its bar. */
  private readonly beginnings = new Map<string, string>();

  /** Takes the text out of its bar and sends it. What of it had arrived earlier is left out. */
  send<Answer>(place: string, bar: string, sending: Sending<Answer>): Promise<Outcome<Answer | undefined>> {
    const text = bar.trimEnd();
    const sent = { id: Math.random(), text };
    /** What came back without an answer and goes out again with this text, as its lines are in it. */
    const parts: Sent[] = [];
    let rest = text;
    for (const one of this.returned(place)) {
      const others = this.taken.has(one.id) ? rest : withoutLines(rest, one.text);
      if (others === rest) continue;
      parts.push(one);
      this.taken.add(one.id);
      rest = others;
    }
    this.underWay.update((ids) => [...ids, sent.id]);
    // The app may be closed before there is an answer.
    this.update(place, (all) => [...all, sent]);
    this.takeFromBar(place, bar);
    return this.inTurn(place, () => this.deliver(place, sent, parts, sending));
  }

  /** Waits until what was sent there earlier has arrived or come back. */
  inTurn<Result>(place: string, send: () => Promise<Result>): Promise<Result> {
    const sending = (this.turns.get(place) ?? Promise.resolve()).then(send);
    this.turns.set(
      place,
      sending.catch(() => undefined),
    );
    return sending;
  }

  /** What is on its way there from this window, perhaps from a screen that was left, and not among these rows yet. */
  sending(place: () => string, rows: () => readonly Written[] = () => []): Signal<readonly string[]> {
    const isUnderWay = (sent: Sent) => this.underWay().includes(sent.id) && !rows().some(isArrivalOf(sent));
    return computed(
      () =>
        this.read(place())
          .filter(isUnderWay)
          .map(({ text }) => text),
      { equal: (some, others) => JSON.stringify(some) === JSON.stringify(others) },
    );
  }

  /** Takes out of the bar what came back without an answer and stands among these rows. Answers whether there was any. */
  settle(place: string, rows: readonly Written[]): boolean {
    const away = this.read(place).filter(({ id, before }) => before && this.underWay().includes(id));
    // What is there may be what is under way.
    const clear = this.returned(place).filter(({ text }) => away.every((one) => one.text !== text));
    const arrived = this.crossOff(place, clear, rows);
    for (const { text } of arrived) this.takeFromBar(place, text);
    return arrived.length > 0;
  }

  /** Gives back to the bar what was on its way when the app was closed. */
  async bringBack(place: string): Promise<string[]> {
    await this.drafts.restored;
    const left = this.read(place).filter(
      ({ id, isBack, isTaken }) => !isBack && !isTaken && !this.underWay().includes(id),
    );
    for (const sent of left) this.returnToBar(place, sent);
    return left.map(({ text }) => text);
  }

  private async deliver<Answer>(
    place: string,
    sent: Sent,
    parts: readonly Sent[],
    { known, list, send, isBarFree }: Sending<Answer>,
  ): Promise<Outcome<Answer | undefined>> {
    const ask = defer(list).pipe(inTime(LIMIT));
    try {
      // Whether parts of it have arrived, only the server knows. Anything else goes out even if the list fails.
      const rows = parts.length
        ? await firstValueFrom(ask)
        : (known() ?? (await firstValueFrom(ask).catch(() => undefined)));
      if (rows) this.crossOff(place, parts, rows);
      // Some may have been crossed off while this text waited for its turn.
      const missing = this.read(place).map(({ id }) => id);
      const arrived = parts.filter(({ id }) => !missing.includes(id));
      const text = arrived.reduce((text, part) => withoutLines(text, part.text), sent.text);
      sent = { id: sent.id, text, before: rows?.map(({ id }) => id) };
      this.forget(place, ...parts);
      this.update(place, (all) => all.map((one) => (one.id === sent.id ? sent : one)));
      const arrival = ask.pipe(
        filter((rows) => this.crossOff(place, [sent], rows).length > 0),
        map(() => undefined),
      );
      const answer = text
        ? await firstValueFrom(send(text).pipe(inTime(LIMIT), orArrived(arrival)), {
            defaultValue: undefined,
          })
        : undefined;
      if (this.returned(place).some(({ text }) => text === sent.text))
        this.update(place, (all) => all.map((one) => (one.id === sent.id ? { ...one, isTaken: true } : one)));
      else this.forget(place, sent);
      return { ok: true, value: answer };
    } catch (error) {
      for (const { id } of parts) this.taken.delete(id);
      // What was refused is not looked for.
      this.returnToBar(place, isUnreachable(error) ? sent : { ...sent, before: undefined });
      // Who writes on without a look at the bar begins a line of their own.
      const bar = this.drafts.read(place);
      if (isBarFree && bar === this.beginnings.get(place)) this.drafts.write(place, `${bar}\n`);
      return { ok: false, error };
    } finally {
      this.underWay.update((ids) => ids.filter((id) => id !== sent.id));
    }
  }

  /** Forgets those of the sent ones that stand among the rows. Each row is the arrival of one only. */
  private crossOff(place: string, sent: readonly Sent[], rows: readonly Written[]): Sent[] {
    const taken = this.read(place).filter(({ isTaken }) => isTaken);
    const arrived = [...taken, ...sent].filter(({ id }) => {
      const one = this.read(place).find((other) => other.id === id);
      const row = one && rows.find(isArrivalOf(one));
      if (!row) return false;
      this.forget(place, one);
      this.update(place, (all) => all.map((other) => ({ ...other, before: other.before?.concat([row.id]) })));
      return true;
    });
    return arrived.filter((one) => !taken.includes(one));
  }

  private forget(place: string, ...sent: readonly Sent[]): void {
    const ids = sent.map(({ id }) => id);
    this.update(place, (all) => all.filter(({ id }) => !ids.includes(id)));
  }

  /** It stands there before what was typed since, in the order in which it was sent. */
  private returnToBar(place: string, sent: Sent): void {
    this.forget(place, sent);
    // What has left may have arrived all the same.
    if (sent.before) this.update(place, (all) => [...all, { ...sent, isBack: true }]);
    const draft = this.drafts.read(place);
    const returned = this.beginnings.get(place);
    const isThere = !!returned && `${draft}\n`.startsWith(`${returned}\n`);
    const beginning = isThere ? `${returned}\n${sent.text}` : sent.text;
    const since = isThere ? draft.slice(returned.length + 1) : draft;
    this.beginnings.set(place, beginning);
    this.drafts.write(place, since ? `${beginning}\n${since}` : beginning);
  }

  private returned(place: string): Sent[] {
    return this.read(place).filter(({ isBack }) => isBack);
  }

  private takeFromBar(place: string, text: string): void {
    this.drafts.write(place, withoutLines(this.drafts.read(place), text));
  }

  private read(place: string): Sent[] {
    const sent = this.drafts.read(`${place} sent`);
    return sent ? (JSON.parse(sent) as Sent[]) : [];
  }

  private update(place: string, change: (sent: Sent[]) => Sent[]): void {
    const sent = change(this.read(place));
    this.drafts.write(`${place} sent`, sent.length ? JSON.stringify(sent) : '');
  }
}
