import {
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  signal,
  untracked,
  type WritableSignal,
} from '@angular/core';
import { type FieldState, type FieldTree, form, type SchemaFn } from '@angular/forms/signals';
import type { Observable } from 'rxjs';
import { parseId } from '../../records/parse-id';
import { AppEvents } from '../../services/app-events';
import { Busy, isNotFound, isUnreachable } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { isRejected, type Recognition, type Sent } from './arrival';
import { inWords } from './in-words';
import { differences, merge, withFields } from './merge';
import { SingleSending, UNCERTAIN } from './single-sending';

/** What every form tells of itself. */
export type FormState = () => Pick<FieldState<unknown>, 'dirty' | 'errorSummary' | 'invalid' | 'markAsDirty'>;

/** Every wrong field says what is wrong with it, also those that nobody has touched. */
export function showErrors(form: FormState): void {
  for (const { fieldTree } of form().errorSummary()) (fieldTree as FieldTree<unknown>)().markAsDirty();
}

/**
 * What a form edits. All its protection follows from this: what was written outlives the end of the session, something
 * new arrives once, and nobody's changes are overwritten unasked.
 */
export interface Editable<Value extends object, Stored extends object, Answer> {
  /** What the form holds when it opens for something new. */
  value: Value;
  rules?: SchemaFn<Value>;
  /**
   * What the server knows already of something new, or nothing. Null says that there is nothing to write for now, such
   * as where what was sent earlier has arrived.
   */
  begin?: () => Promise<NoInfer<Value> | null | undefined>;
  /** The id of what something new is written for, such as a group: drafts for one don't appear in another. */
  belongsTo?: () => number | string | undefined;
  /** How the server has it: to change what is there, or only to know something new again. */
  record?: Changeable<NoInfer<Value>, Stored> | (Recognition<Stored> & { id?: undefined });
  /** `stored` is the record as the server has it now. */
  send: (value: NoInfer<Value>, stored?: NoInfer<Stored>) => Observable<Answer>;
  /**
   * The list that has something new once it has arrived, with the newest first or whole. It is looked for there where the
   * answer to its sending got lost. Where no list tells, the user decides ("unknown"); what may arrive twice without harm
   * is "harmless".
   */
  arrived: (sent: NoInfer<Value>) => Observable<readonly object[] | null> | 'unknown' | 'harmless';
  /**
   * For what the server takes only once: takes back what has arrived without the last changes, so that it can be sent anew.
   * Nothing where that is not possible.
   */
  withdraw?: (stored: NoInfer<Stored>) => Observable<unknown> | undefined;
  /** Said when it is not saved. */
  failure?: string | ((error: unknown) => string);
}

interface Changeable<Value extends object, Stored extends object> {
  /** Missing, empty and 0 mean something new. */
  id: () => unknown;
  load: (id: number) => Observable<Stored | null>;
  read: (stored: Stored) => Value;
  /** Something new can't be changed, such as what a group has published. */
  isFinal?: () => boolean;
}

interface Draft<Value> {
  /** What it was begun on. */
  former: Value;
  value: Value;
  sent?: Sent<Value>;
  /** Something new that stands already, while what follows it is still to be done. */
  saved?: SavedAs<Value>;
}

type SavedAs<Value, Answer = unknown> = Saved<Answer> & { value: Value };

export interface Saved<Answer> {
  /** What the server has said; where that got lost, the record itself. */
  answer?: Answer;
}

const REFUSED = 'O que você enviou chegou, e já foi recusado.';

type FormField = () => Pick<FieldState<unknown>, 'formFieldBindings' | 'markAsDirty'>;

/**
 * What somebody makes of a record, or of something new, until the server has it.
 *
 * It waits in `Drafts`. Of a record, what others have changed is taken over before each sending (`merge`). Something new is
 * first looked for in its list where an earlier answer got lost (`SingleSending`).
 */
export class Edition<Value extends object, Stored extends object, Answer> {
  private readonly busy = inject(Busy);
  private readonly drafts = inject(Drafts);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);
  private readonly destroyRef = inject(DestroyRef);
  private readonly screen = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.localName;

  private readonly sending: SingleSending<Value, Stored, Answer>;
  private readonly value: WritableSignal<Value>;
  readonly form: FieldTree<Value>;
  /** The record and the draft are there. */
  readonly isReady = signal(false);

  /** What the form would hold if nobody had written in it. */
  private former: Value;
  private id?: number;
  /** The record as the server had it last. */
  stored?: Stored;
  private readonly sent = signal<Sent<Value> | undefined>(undefined);
  /** It was sent, and nobody knows whether it has arrived: it must not stand in its own way. */
  readonly isUnanswered = computed(() => !!this.sent());
  /** What the server has taken, while what follows it is still to be done. */
  private saved?: SavedAs<Value, Answer>;
  /** What the list of such things had when the form was opened. */
  private before?: Promise<readonly string[] | undefined>;
  /** What the form held when its draft was given up. */
  private forgotten?: Value;
  /** Something else has to be decided first: what was written waits until then. */
  private isPutAside = false;
  private hasFile = false;
  /** Where the draft waits: it names what is edited, also after a restart. */
  place = '';

  constructor(private readonly options: Editable<Value, Stored, Answer>) {
    this.sending = new SingleSending(options);
    this.former = options.value;
    this.value = signal(options.value);
    this.form = form(this.value, options.rules ?? (() => undefined));
    effect(() => {
      const isForgotten = this.value() === this.forgotten;
      if (!isForgotten && this.isReady() && (this.form as FormState)().dirty()) untracked(() => this.keep());
    });
  }

  /** Brings the record to edit, and what was written before. Without the record there is nothing to edit. */
  async begin(): Promise<boolean> {
    this.id = parseId(this.record?.id()) || undefined;
    // What is there already needs no other name, from wherever it is opened.
    this.place = [this.screen, (!this.id && this.options.belongsTo?.()) || '', this.id ?? ''].join(' ');
    await this.drafts.open(this.place);
    const release = () => this.drafts.release(this.place);
    if (this.destroyRef.destroyed) release();
    else this.destroyRef.onDestroy(release);
    const written = this.drafts.read(this.place);
    let draft = written ? (JSON.parse(written) as Draft<Value>) : undefined;
    if (this.id) {
      const stored = await this.load(this.id);
      if (!stored) return false;
      this.beginWith(stored);
    } else if (this.options.begin) {
      const known = await this.options.begin();
      if (known) this.beginWith(known);
      if (known === null) {
        if (draft?.sent && (await this.sending.hasArrived(draft.sent))) this.forget();
        else this.isPutAside = true;
        draft = undefined;
      }
    }
    if (!this.id && !draft?.sent && !this.isPutAside) this.before = this.sending.listBefore(this.value);
    if (draft) this.restore(draft);
    // The record may come from elsewhere, where other rules hold.
    if (this.id) showErrors(this.form);
    this.isReady.set(true);
    return true;
  }

  private beginWith(known: Value): void {
    this.value.set(merge(this.former, this.value(), known).value);
    this.former = known;
  }

  /** Only another change brings the draft back. */
  forget(): void {
    if (this.isPutAside) return;
    // Its last change may still be about to be kept.
    this.forgotten = untracked(this.value);
    this.drafts.write(this.place, '');
    this.keepFile(undefined);
  }

  /** Waits with the draft for what only the record's answer tells where to send. */
  keepFile(file: unknown): void {
    this.hasFile = !!file;
    if (file) (this.form as FormState)().markAsDirty();
    void this.drafts.keepFile(this.place, file);
  }

  readFile<Kept>(): Promise<Kept | undefined> {
    return this.drafts.readFile<Kept>(this.place);
  }

  /** How what is there can be changed; nothing where only something new is written. */
  private get record() {
    const { record } = this.options;
    return record?.id && !record.isFinal?.() ? record : undefined;
  }

  /** The form is filled with what the server has. */
  get hasRecord(): boolean {
    return !!this.options.begin || !!parseId(this.record?.id());
  }

  /** The form holds what it began with: its fields may be marked as wrong, but there is nothing to lose. */
  get isUntouched(): boolean {
    return !this.hasFile && !this.sent() && !this.differsFrom(this.former);
  }

  /** Whether what has changed on the server came from here, though its answer got lost. */
  async hasArrived(): Promise<boolean> {
    const sent = this.sent();
    return !!sent && this.sending.hasArrived(sent);
  }

  /** What the server has answered to the record, where what follows it is still to be done. */
  get answer(): Answer | undefined {
    return this.saved?.answer;
  }

  /** What the form has changed by itself since it was saved, such as files that have followed, is no new change. */
  settle(): void {
    if (this.saved) this.saved = { ...this.saved, value: this.value() };
    this.keep();
  }

  /** Nothing if the server has not taken it: the user then knows why. */
  async save(): Promise<Saved<Answer> | undefined> {
    const { id, saved } = this;
    const sent = this.sent();
    if (saved && !this.differsFrom(saved.value)) return saved;
    if (id) return (await this.catchUp(id)) ? this.send() : undefined;
    return sent ? this.sendAgain(sent) : this.send();
  }

  /** Where something new has arrived already, only what was changed since is sent. */
  private async sendAgain(sent: Sent<Value>): Promise<Saved<Answer> | undefined> {
    const arrival = await this.sending.lookFor(sent);
    if (!arrival) return arrival === false ? this.send() : undefined;
    if (isRejected(arrival) && !this.differsFrom(sent.value)) {
      await this.messages.presentSimpleAlert('Atenção', REFUSED);
      // Sent once more, it is another one.
      this.sent.set(undefined);
      this.before = this.sending.listBefore(this.value);
      this.keep();
      return undefined;
    }
    const { record } = this;
    this.stored = arrival;
    if (record) {
      this.id = parseId((arrival as { id?: unknown }).id);
      // Nobody else has changed it yet, even if the server writes it in its own way.
      this.former = record.read(arrival);
    }
    if (!this.differsFrom(sent.value)) {
      this.settleAs({ value: sent.value, answer: arrival as unknown as Answer });
      this.keep();
      return this.saved;
    }
    return this.id || (await this.sending.giveWay(arrival)) ? this.send() : undefined;
  }

  /** Takes over what others have changed since. Answers whether the form may be sent then. */
  private async catchUp(id: number): Promise<boolean> {
    const { former } = this;
    const sent = this.sent();
    const stored = await this.load(id);
    if (!stored) return false;
    // What came from here is nobody else's, though its answer got lost.
    const known = sent ? withFields(stored, differences(sent.value, stored), former) : former;
    // A text for a few must not go to everybody because somebody has let everybody see the one before.
    const { value, conflicts } = merge(known, this.value(), stored, ['audience']);
    if (conflicts.length) {
      // The screens behind the form still show what was there before.
      this.events.publish('reloadPage');
      if (!(await this.askToReplace(conflicts, known, stored))) return false;
    }
    this.former = stored;
    this.value.set(value);
    return true;
  }

  private async send(): Promise<Saved<Answer> | undefined> {
    const earlier = this.sent();
    const { at = Date.now(), before = await this.before } = earlier ?? {};
    // Somebody may have gone on typing until then.
    const value = this.value();
    if (this.form().invalid()) {
      showErrors(this.form);
      return undefined;
    }
    // The app may be closed before there is an answer, or before what follows it is done.
    const sent = { value, at, before };
    this.sent.set(sent);
    this.keep();
    // Without a network nothing has left the device.
    const isOffline = !navigator.onLine;
    const request = this.stored ? this.options.send(value, this.stored) : this.sending.send(sent);
    const answer = await this.busy.run(request, (error) => {
      // What is new was looked for in its list.
      const isUnknown = !!this.id || typeof this.options.arrived(value) === 'string';
      return isUnknown && !isOffline && isUnreachable(error) ? UNCERTAIN : this.sending.explain(error);
    });
    if (answer.ok) {
      this.former = value;
      this.settleAs({ value, answer: answer.value });
    }
    if (!answer.ok && (isOffline || !isUnreachable(answer.error))) this.sent.set(earlier);
    this.keep();
    return answer.ok ? this.saved : undefined;
  }

  private settleAs(saved: SavedAs<Value, Answer>): void {
    const { id } = (saved.answer ?? {}) as { id?: unknown };
    if (this.record) this.id ??= parseId(id);
    this.saved = saved;
  }

  private async load(id: number): Promise<Value | undefined> {
    const { record } = this;
    if (!record) return undefined;
    const isOpening = !this.isReady();
    const answer = await this.busy.run(record.load(id), (error) => {
      if (isOpening) return 'Erro ao carregar dados';
      return isNotFound(error) ? '' : this.sending.explain(error);
    });
    if (answer.ok && answer.value) {
      this.stored = answer.value;
      return record.read(answer.value);
    }
    if (answer.ok) void this.messages.presentToast('Erro ao carregar dados', 'danger');
    else if (!isOpening && isNotFound(answer.error)) {
      // The screens behind the form still show it.
      this.events.publish('reloadPage');
      await this.messages.presentSimpleAlert(
        'Atenção',
        'Outra pessoa excluiu este texto enquanto você escrevia. Copie o que quiser guardar.',
      );
    }
    return undefined;
  }

  private restore({ former, value: written, sent, saved }: Draft<Value>): void {
    const current = this.value();
    // What may stand already is known by what it was, down to the hour that it began with.
    const isSent = !this.id && !!(saved ?? sent);
    if (isSent) this.former = former;
    const { value, conflicts } = isSent ? { value: written, conflicts: [] } : merge(former, written, current);
    // What others have changed too is asked about when it is saved.
    this.former = withFields(this.former, conflicts, former);
    this.sent.set(sent);
    if (saved) this.settleAs(saved as SavedAs<Value, Answer>);
    this.value.set(value);
    for (const field of differences(value, current)) this.field(field).markAsDirty();
  }

  private keep(): void {
    const { former, saved } = this;
    const sent = this.sent();
    const draft: Draft<Value> = { former, value: this.value(), sent, saved };
    this.drafts.write(this.place, sent || this.differsFrom(former) ? JSON.stringify(draft) : '');
  }

  private differsFrom(other: Value): boolean {
    return differences(this.value(), other).length > 0;
  }

  private askToReplace(fields: readonly (keyof Value)[], former: Value, theirs: Value): Promise<boolean> {
    const changes = fields.map((field) => {
      const [binding] = this.field(field).formFieldBindings();
      const values = { former: former[field], theirs: theirs[field] };
      return inWords(binding?.element, values, (phrase) => this.messages.translate(phrase));
    });
    return this.messages.presentQuestion(
      'Outra pessoa alterou enquanto você escrevia',
      [this.messages.translate('Se você salvar, a alteração dela se perde.'), ...changes].join('\n\n'),
      'Salvar assim mesmo',
      'Cancelar',
    );
  }

  private field(name: keyof Value) {
    return (this.form as unknown as Record<keyof Value, FormField>)[name]();
  }
}
