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
import { describeChange } from './describe-change';
import { DuplicateGuard, UNCERTAIN_MESSAGE } from './duplicate-guard';
import { isRejected, type MatchOptions, type SentValue } from './find-sent-record';
import { copyFields, listChangedFields, mergeChanges } from './merge-changes';

/** The part of a form's state that dialogs and headers need. */
export type FormState = () => Pick<FieldState<unknown>, 'dirty' | 'errorSummary' | 'invalid' | 'markAsDirty'>;

/** Shows the error of each invalid field, also of fields that the user has not edited. */
export function showAllErrors(form: FormState): void {
  for (const { fieldTree } of form().errorSummary()) (fieldTree as FieldTree<unknown>)().markAsDirty();
}

/**
 * What `FormDialog.edit` must know of a form: its value, and the calls that load and send it. `FormDraft` derives from
 * this how it keeps drafts, avoids duplicates and merges the changes of other users.
 */
export interface FormOptions<Value extends object, Stored extends object, Answer> {
  /** The initial value of a new record. */
  value: Value;
  rules?: SchemaFn<Value>;
  /**
   * Loads initial values for a new record. Returns undefined if there are none. Null means that the form can't be
   * filled in now, for example because an earlier request is still undecided. The stored draft then waits for the next
   * opening.
   */
  loadInitialValue?: () => Promise<NoInfer<Value> | null | undefined>;
  /** The id of the record that a new one belongs to, such as a group. Each group has its own draft. */
  parentId?: () => number | string | undefined;
  /**
   * Loads and reads the record. With an `id`, the form can change existing records. Without one, it only creates them,
   * and this is used to recognise a new record in its list.
   */
  record?: ChangeableRecord<NoInfer<Value>, Stored> | (MatchOptions<Stored> & { id?: undefined });
  /** Sends the value. `stored` is the record as the server last returned it, or undefined for a new record. */
  send: (value: NoInfer<Value>, stored?: NoInfer<Stored>) => Observable<Answer>;
  /**
   * The list in which a new record appears, complete or with the newest first. If the response to the sending was lost,
   * the form looks there for the record before it sends again. "unknown" means that no list shows the record: the user
   * is asked before it is sent again. "harmless" means that duplicates do no harm.
   */
  duplicateCheck: (sent: NoInfer<Value>) => Observable<readonly object[] | null> | 'unknown' | 'harmless';
  /**
   * For records that the server accepts only once, such as requests: withdraws the one that has arrived, so that the
   * corrected one can be sent. Returns undefined if it can't be withdrawn any more.
   */
  withdraw?: (stored: NoInfer<Stored>) => Observable<unknown> | undefined;
  /** The message when saving fails. */
  failureMessage?: string | ((error: unknown) => string);
}

/** Loads and reads a record that the form can change. */
interface ChangeableRecord<Value extends object, Stored extends object> {
  /** The id of the record to change. Undefined, an empty text and 0 mean a new record. */
  id: () => unknown;
  load: (id: number) => Observable<Stored | null>;
  read: (stored: Stored) => Value;
  /** True if a new record can't be changed once it is saved, such as a post in a group. */
  isFinalOnceSaved?: () => boolean;
}

/** A draft as it is stored on the device. Drafts of older versions must still load: don't rename its fields. */
interface StoredDraft<Value> {
  /** The value before the user changed it. */
  former: Value;
  value: Value;
  sent?: SentValue<Value>;
  saved?: SavedValue<Value>;
}

/** The value that the server has accepted, and its response. */
type SavedValue<Value, Answer = unknown> = SaveResult<Answer> & { value: Value };

export interface SaveResult<Answer> {
  /** The server's response. If it was lost, the record as found in its list. */
  answer?: Answer;
}

const REJECTED_MESSAGE = 'O que você enviou chegou, e já foi recusado.';

type FieldBindings = () => Pick<FieldState<unknown>, 'formFieldBindings' | 'markAsDirty'>;

/**
 * The value of a form from its opening until the server has accepted it.
 *
 * `status` says whether changes are stored as a draft. `sent` and `saved` say how far the value has come:
 * - Neither is set: nothing has been sent, or the server has rejected it.
 * - `sent`: the value was sent, and it may have arrived even if the response was lost. `save` therefore looks for a new
 *   record in its list (`DuplicateGuard`) before it sends again.
 * - `sent` and `saved`: the server has accepted the value, but something else must follow, such as a file. Without
 *   another change, `save` returns the same response again.
 *
 * Both are stored with the draft, so a reload changes nothing. Before an existing record is sent, it is loaded again
 * and merged with the changes of other users. If both changed the same field, the user decides.
 */
export class FormDraft<Value extends object, Stored extends object, Answer> {
  private readonly busy = inject(Busy);
  private readonly drafts = inject(Drafts);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);
  private readonly destroyRef = inject(DestroyRef);
  private readonly pageSelector = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.localName;

  private readonly duplicateGuard: DuplicateGuard<Value, Stored, Answer>;
  private readonly value: WritableSignal<Value>;
  readonly form: FieldTree<Value>;
  /**
   * - loading: the record and the stored draft are being loaded.
   * - editing: each change is stored.
   * - paused: the form can't be filled in now. The stored draft stays as it is.
   * - discarded: the user has left the form, and the draft is deleted.
   */
  private readonly status = signal<'loading' | 'editing' | 'paused' | 'discarded'>('loading');
  readonly isReady = computed(() => this.status() !== 'loading');

  /** The value without the user's changes. */
  private originalValue: Value;
  private id?: number;
  /** The record as the server last returned it. */
  storedRecord?: Stored;
  private readonly sent = signal<SentValue<Value> | undefined>(undefined);
  /**
   * True if the server may already have this value. A group's name, for example, may then be taken by the group itself.
   */
  readonly mayHaveArrived = computed(() => !!this.sent());
  private saved?: SavedValue<Value, Answer>;
  /** The keys of the records that were in the list before this one was sent. */
  private existingKeys?: Promise<readonly string[] | undefined>;
  private hasFile = false;
  /** The draft key. It names the page and the record, so that the draft is found after a reload. */
  draftKey = '';

  constructor(private readonly options: FormOptions<Value, Stored, Answer>) {
    this.duplicateGuard = new DuplicateGuard(options);
    this.originalValue = options.value;
    this.value = signal(options.value);
    this.form = form(this.value, options.rules ?? (() => undefined));
    effect(() => {
      this.value();
      if (this.status() === 'editing' && (this.form as FormState)().dirty())
        untracked(() => this.storeDraft());
    });
  }

  /** Loads the record and the stored draft. Returns false if the record can't be loaded: the form must then close. */
  async loadRecordAndDraft(): Promise<boolean> {
    this.id = parseId(this.changeableRecord?.id()) || undefined;
    // An existing record has the same draft on each page that opens it.
    this.draftKey = [this.pageSelector, (!this.id && this.options.parentId?.()) || '', this.id ?? ''].join(
      ' ',
    );
    await this.drafts.openDraft(this.draftKey);
    const release = () => this.drafts.releaseDraft(this.draftKey);
    if (this.destroyRef.destroyed) release();
    else this.destroyRef.onDestroy(release);
    const json = this.drafts.read(this.draftKey);
    let draft = json ? (JSON.parse(json) as StoredDraft<Value>) : undefined;
    let isPaused = false;
    if (this.id) {
      const stored = await this.loadRecord(this.id);
      if (!stored) return false;
      this.setInitialValue(stored);
    } else if (this.options.loadInitialValue) {
      const initialValue = await this.options.loadInitialValue();
      if (initialValue) this.setInitialValue(initialValue);
      if (initialValue === null) {
        isPaused = !draft?.sent || !(await this.duplicateGuard.hasArrived(draft.sent));
        if (!isPaused) this.deleteDraft();
        draft = undefined;
      }
    }
    if (!this.id && !draft?.sent && !isPaused)
      this.existingKeys = this.duplicateGuard.listExistingKeys(this.value);
    if (draft) this.restoreDraft(draft);
    // Other programs may have written the record by other rules, so its errors are shown at once.
    if (this.id) showAllErrors(this.form);
    this.status.set(isPaused ? 'paused' : 'editing');
    return true;
  }

  /** Keeps what the user has typed while the value was loading. */
  private setInitialValue(value: Value): void {
    this.value.set(mergeChanges(this.originalValue, this.value(), value).value);
    this.originalValue = value;
  }

  /** Deletes the draft because the user leaves the form. */
  discardDraft(): void {
    if (this.status() === 'paused') return;
    this.status.set('discarded');
    this.deleteDraft();
  }

  private deleteDraft(): void {
    this.drafts.write(this.draftKey, '');
    this.storeFile(undefined);
  }

  /** Stores a file with the draft. It can only be uploaded once the server has returned the new record's id. */
  storeFile(file: unknown): void {
    this.hasFile = !!file;
    if (file) (this.form as FormState)().markAsDirty();
    void this.drafts.storeFile(this.draftKey, file);
  }

  readStoredFile<Kept>(): Promise<Kept | undefined> {
    return this.drafts.readFile<Kept>(this.draftKey);
  }

  /** Undefined if the form only creates records. */
  private get changeableRecord() {
    const { record } = this.options;
    return record?.id && !record.isFinalOnceSaved?.() ? record : undefined;
  }

  /** True if the form opens with values from the server. */
  get opensWithServerValues(): boolean {
    return !!this.options.loadInitialValue || !!parseId(this.changeableRecord?.id());
  }

  /** True if closing the form would lose nothing. Its fields may still be marked as invalid. */
  get isUnchanged(): boolean {
    return !this.hasFile && !this.sent() && !this.differsFrom(this.originalValue);
  }

  /** True if the server has the value that was sent, although the response was lost. */
  async hasArrived(): Promise<boolean> {
    const sent = this.sent();
    return !!sent && this.duplicateGuard.hasArrived(sent);
  }

  /** The server's response to the saved record while something else, such as a file, must still follow. */
  get response(): Answer | undefined {
    return this.saved?.answer;
  }

  /** Treats the current value as saved. For changes that the form makes itself after saving, such as uploaded files. */
  markAsSaved(): void {
    if (this.saved) this.saved = { ...this.saved, value: this.value() };
    this.storeDraft();
  }

  /** Sends the value. Returns undefined if the server has not accepted it: the user then sees the reason. */
  async save(): Promise<SaveResult<Answer> | undefined> {
    const { id, saved } = this;
    const sent = this.sent();
    if (saved && !this.differsFrom(saved.value)) return saved;
    if (id) return (await this.mergeChangesOfOthers(id)) ? this.send() : undefined;
    return sent ? this.retrySending(sent) : this.send();
  }

  /** Sends a new record whose response was lost. If the record has arrived, only later changes are sent. */
  private async retrySending(sent: SentValue<Value>): Promise<SaveResult<Answer> | undefined> {
    const arrivedRecord = await this.duplicateGuard.findBeforeRetry(sent);
    if (!arrivedRecord) return arrivedRecord === false ? this.send() : undefined;
    if (isRejected(arrivedRecord) && !this.differsFrom(sent.value)) {
      await this.messages.presentSimpleAlert('Atenção', REJECTED_MESSAGE);
      // If the user sends the same value again, it is another request.
      this.sent.set(undefined);
      this.existingKeys = this.duplicateGuard.listExistingKeys(this.value);
      this.storeDraft();
      return undefined;
    }
    const { changeableRecord } = this;
    this.storedRecord = arrivedRecord;
    if (changeableRecord) {
      this.id = parseId((arrivedRecord as { id?: unknown }).id);
      // The server may format the value differently. That is no change by another user.
      this.originalValue = changeableRecord.read(arrivedRecord);
    }
    if (!this.differsFrom(sent.value)) {
      this.rememberSaved({ value: sent.value, answer: arrivedRecord as unknown as Answer });
      this.storeDraft();
      return this.saved;
    }
    return this.id || (await this.duplicateGuard.makeRoomForCorrection(arrivedRecord))
      ? this.send()
      : undefined;
  }

  /** Merges the changes of other users into the value. Returns false if the value must not be sent. */
  private async mergeChangesOfOthers(id: number): Promise<boolean> {
    const { originalValue } = this;
    const sent = this.sent();
    const stored = await this.loadRecord(id);
    if (!stored) return false;
    // If an earlier sending has arrived without a response, its changes are the user's own.
    const base = sent
      ? copyFields(stored, listChangedFields(sent.value, stored), originalValue)
      : originalValue;
    // If another user has widened the audience, the new text must not go to more people than its author expects.
    const { value, conflicts } = mergeChanges(base, this.value(), stored, ['audience']);
    if (conflicts.length) {
      // The pages behind the form still show the old record.
      this.events.publish('reloadPage');
      if (!(await this.askToOverwrite(conflicts, base, stored))) return false;
    }
    this.originalValue = stored;
    this.value.set(value);
    return true;
  }

  private async send(): Promise<SaveResult<Answer> | undefined> {
    const formerlySent = this.sent();
    const { at = Date.now(), before = await this.existingKeys } = formerlySent ?? {};
    // Read only now: the user may have typed while the list was loading.
    const value = this.value();
    if (this.form().invalid()) {
      showAllErrors(this.form);
      return undefined;
    }
    // Stored before sending, because the app may be closed before the response arrives.
    const sent = { value, at, before };
    this.sent.set(sent);
    this.storeDraft();
    // Without a network, the value can't have arrived.
    const isOffline = !navigator.onLine;
    const request = this.storedRecord
      ? this.options.send(value, this.storedRecord)
      : this.duplicateGuard.send(sent);
    const outcome = await this.busy.run(request, (error) => {
      // A new record has already been searched for in its list, so only other cases are uncertain.
      const isUnknown = !!this.id || typeof this.options.duplicateCheck(value) === 'string';
      return isUnknown && !isOffline && isUnreachable(error)
        ? UNCERTAIN_MESSAGE
        : this.duplicateGuard.toFailureMessage(error);
    });
    if (outcome.ok) {
      this.originalValue = value;
      this.rememberSaved({ value, answer: outcome.value });
    }
    if (!outcome.ok && (isOffline || !isUnreachable(outcome.error))) this.sent.set(formerlySent);
    this.storeDraft();
    return outcome.ok ? this.saved : undefined;
  }

  private rememberSaved(saved: SavedValue<Value, Answer>): void {
    const { id } = (saved.answer ?? {}) as { id?: unknown };
    if (this.changeableRecord) this.id ??= parseId(id);
    this.saved = saved;
  }

  private async loadRecord(id: number): Promise<Value | undefined> {
    const { changeableRecord } = this;
    if (!changeableRecord) return undefined;
    const isOpening = !this.isReady();
    const outcome = await this.busy.run(changeableRecord.load(id), (error) => {
      if (isOpening) return 'Erro ao carregar dados';
      return isNotFound(error) ? '' : this.duplicateGuard.toFailureMessage(error);
    });
    if (outcome.ok && outcome.value) {
      this.storedRecord = outcome.value;
      return changeableRecord.read(outcome.value);
    }
    if (outcome.ok) void this.messages.presentToast('Erro ao carregar dados', 'danger');
    else if (!isOpening && isNotFound(outcome.error)) {
      // The pages behind the form still show the deleted record.
      this.events.publish('reloadPage');
      await this.messages.presentSimpleAlert(
        'Atenção',
        'Outra pessoa excluiu este texto enquanto você escrevia. Copie o que quiser guardar.',
      );
    }
    return undefined;
  }

  private restoreDraft({ former, value: draftValue, sent, saved }: StoredDraft<Value>): void {
    const loadedValue = this.value();
    // A record that may have arrived is recognised by its exact value, so nothing is merged into it.
    const isSent = !this.id && !!(saved ?? sent);
    if (isSent) this.originalValue = former;
    const { value, conflicts } = isSent
      ? { value: draftValue, conflicts: [] }
      : mergeChanges(former, draftValue, loadedValue);
    // The old value of a field that others have changed too is kept, so that `save` finds the conflict.
    this.originalValue = copyFields(this.originalValue, conflicts, former);
    this.sent.set(sent);
    if (saved) this.rememberSaved(saved as SavedValue<Value, Answer>);
    this.value.set(value);
    for (const field of listChangedFields(value, loadedValue)) this.getField(field).markAsDirty();
  }

  private storeDraft(): void {
    const { originalValue, saved } = this;
    const sent = this.sent();
    const draft: StoredDraft<Value> = { former: originalValue, value: this.value(), sent, saved };
    this.drafts.write(this.draftKey, sent || this.differsFrom(originalValue) ? JSON.stringify(draft) : '');
  }

  private differsFrom(other: Value): boolean {
    return listChangedFields(this.value(), other).length > 0;
  }

  private askToOverwrite(fields: readonly (keyof Value)[], former: Value, theirs: Value): Promise<boolean> {
    const changes = fields.map((field) => {
      const [binding] = this.getField(field).formFieldBindings();
      const values = { former: former[field], theirs: theirs[field] };
      return describeChange(binding?.element, values, (phrase) => this.messages.translate(phrase));
    });
    return this.messages.presentQuestion(
      'Outra pessoa alterou enquanto você escrevia',
      [this.messages.translate('Se você salvar, a alteração dela se perde.'), ...changes].join('\n\n'),
      'Salvar assim mesmo',
      'Cancelar',
    );
  }

  private getField(name: keyof Value) {
    return (this.form as unknown as Record<keyof Value, FieldBindings>)[name]();
  }
}
