import { inject, Service, signal } from '@angular/core';
import { defer, EMPTY, filter, firstValueFrom, map, type Observable } from 'rxjs';
import { isUnreachable } from '../../services/busy';
import { Drafts, partsOf, withoutLines } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { orArrived } from '../../services/until-reached';
import { isOfTyped } from '../text/safe-html';

/** Something that stands where a bar writes to. */
export interface Written {
  /** Tells it from others with the same text. */
  id?: unknown;
  /** As the server has it. */
  text?: string;
}

export interface Sending<Answer> {
  /** What stands there already; while that is not known, nothing there can be told to be new. */
  known?: readonly Written[];
  /** Asks what stands there now. */
  list: () => Observable<readonly Written[]>;
  send: (text: string) => Observable<Answer>;
}

/** What was sent and not yet answered. */
interface Sent {
  id: number;
  text: string;
  before?: readonly unknown[];
  /** Its bar has it again: who has taken it out there does not want it back. */
  isBack?: boolean;
}

const arrivalOf = ({ before, text }: Sent, rows: readonly Written[]): Written | undefined =>
  before && rows.find((row) => !before.includes(row.id) && isOfTyped(row.text, text));

/** What has become of a text. */
export type Outcome<Answer> =
  | { ok: true; answer?: Answer }
  /** What of it the server has not taken. */
  | { ok: false; rest: string; error: unknown };

/** Sends what was written in a bar. Where answers got lost, it is looked for before it goes out again. */
@Service()
export class SingleArrival {
  private readonly drafts = inject(Drafts);
  private readonly messages = inject(Messages);
  /** On their way from this window. */
  private readonly underWay = signal<readonly number[]>([]);

  /** `place` names what the text belongs to. Without an answer, all of the text had arrived earlier. */
  async send<Answer>(
    place: string,
    text: string,
    { known, list, send }: Sending<Answer>,
  ): Promise<Outcome<Answer>> {
    const earlier = this.lostIn(place, text);
    const sent: Sent = { id: Math.random(), text, before: known?.map(({ id }) => id) };
    const become = (now?: Partial<Sent>) =>
      this.change(place, (one) => (one.id !== sent.id ? one : now && { ...one, ...now }));
    this.underWay.update((ids) => [...ids, sent.id]);
    // The app may be closed before there is an answer.
    this.write(place, [...this.read(place), sent]);
    let rest = text;
    let isChecked = !earlier.length;
    try {
      if (!isChecked) {
        const rows = await firstValueFrom(list());
        await this.clearUp(place, earlier, rows);
        rest = this.take(place, earlier, rows).reduce((rest, part) => withoutLines(rest, part), text);
        isChecked = true;
        // The others are part of this one from now on.
        this.change(place, (one) => (earlier.includes(one.id) ? undefined : one));
        become({ text: rest });
      }
      const arrived = defer(list).pipe(
        filter((rows) => this.isLast(place, sent) && !!this.take(place, [sent.id], rows).length),
        map(() => undefined),
      );
      const sending = rest ? send(rest).pipe(orArrived(arrived)) : EMPTY;
      const answer = await firstValueFrom(sending, { defaultValue: undefined });
      become();
      this.claim(place, (answer as Written | undefined)?.id);
      return { ok: true, answer };
    } catch (error) {
      become(isChecked && isUnreachable(error) ? { isBack: true } : undefined);
      return { ok: false, rest, error };
    } finally {
      this.underWay.update((ids) => ids.filter((id) => id !== sent.id));
    }
  }

  /** What is on its way there from this window, perhaps from a screen that was left, and not among these rows yet. */
  sending(place: string, rows: readonly Written[] = []): string[] {
    return this.read(place).flatMap((sent) =>
      this.isUnderWay(sent.id) && !arrivalOf(sent, rows) ? sent.text : [],
    );
  }

  /** What was on its way when the app was closed. */
  async lost(place: string): Promise<string[]> {
    await this.drafts.restored;
    const lost = this.read(place).filter(({ id, isBack }) => !isBack && !this.isUnderWay(id));
    for (const { id } of lost) this.change(place, (one) => (one.id === id ? { ...one, isBack: true } : one));
    return lost.map(({ text }) => text);
  }

  /** What was sent without an answer and stands among these rows: it need not wait any longer. */
  settle(place: string, rows: readonly Written[]): string[] {
    const sent = this.read(place).map(({ id }) => id);
    return this.isLast(place) ? this.take(place, sent, rows) : [];
  }

  /** Of what was sent before it was known what stood there, only the user can tell it from an older one. */
  private async clearUp(place: string, ids: readonly number[], rows: readonly Written[]): Promise<void> {
    const isInDoubt = (one: Sent) =>
      ids.includes(one.id) && !one.before && !!arrivalOf({ ...one, before: [] }, rows);
    if (!this.read(place).some(isInDoubt)) return;
    const question = ['Atenção', 'O servidor já tem o mesmo.', 'Enviar de novo', 'Cancelar'] as const;
    if (await this.messages.presentQuestion(...question)) return;
    this.change(place, (one) => (isInDoubt(one) ? { ...one, before: [] } : one));
  }

  private isUnderWay(id: number): boolean {
    return this.underWay().includes(id);
  }

  /** Others that are on their way may be what has arrived. */
  private isLast(place: string, sent?: Sent): boolean {
    return this.read(place).every(({ id }) => id === sent?.id || !this.isUnderWay(id));
  }

  /** Forgets those of the sent ones that have arrived, and answers their texts. */
  private take(place: string, ids: readonly number[], rows: readonly Written[]): string[] {
    return ids.flatMap((sentId) => {
      const sent = this.read(place).find(({ id }) => id === sentId);
      const arrival = sent && arrivalOf(sent, rows);
      if (!arrival) return [];
      this.change(place, (one) => (one.id === sentId ? undefined : one));
      this.claim(place, arrival.id);
      return [sent.text];
    });
  }

  /** Each row is the arrival of one only. */
  private claim(place: string, rowId: unknown): void {
    this.change(place, (one) => ({ ...one, before: one.before?.concat([rowId]) }));
  }

  /** Those without an answer that the text consists of. */
  private lostIn(place: string, text: string): number[] {
    const lost = this.read(place).filter(({ id }) => !this.isUnderWay(id));
    return partsOf(text, lost).map(({ id }) => id);
  }

  private read(place: string): Sent[] {
    const sent = this.drafts.read(`${place} sent`);
    return sent ? (JSON.parse(sent) as Sent[]) : [];
  }

  private write(place: string, sent: readonly Sent[]): void {
    this.drafts.write(`${place} sent`, sent.length ? JSON.stringify(sent) : '');
  }

  private change(place: string, update: (one: Sent) => Sent | undefined): void {
    this.write(
      place,
      this.read(place).flatMap((one) => update(one) ?? []),
    );
  }
}
