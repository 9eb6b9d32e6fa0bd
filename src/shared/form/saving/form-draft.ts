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
import { type FieldState, type FieldTree, form } from '@angular/forms/signals';
import { firstValueFrom, map, race, switchMap, timer } from 'rxjs';
import { parseRecordId } from '../../../records/parse-id';
import { AppEvents } from '../../../services/app-events';
import { Drafts } from '../../../services/drafts';
import { Busy, LOADING_INDICATOR_CLOSABLE_AFTER_MS } from '../../../services/overlays/busy';
import { Messages } from '../../../services/overlays/messages';
import { isNotFoundError, isServerUnreachableError } from '../../../services/server/server-errors';
import { DuplicateGuard, RECORD_MAY_BE_SAVED_TEXT } from './duplicate-guard';
import { isRecordRejected, type SentValue } from './find-sent-record';
import type { FormOptions } from './form-options';
import { listDifferingFields, mergeChangesOfTwoUsers, mergeDraft, replaceFields } from './merge-changes';
import { OtherUsersChanges } from './other-users-changes';

/** The part of a form's state that dialogs and headers need. */
export type FormState = () => Pick<FieldState<unknown>, 'dirty' | 'errorSummary' | 'invalid' | 'markAsDirty'>;

/** Shows the errors of all invalid fields, even if the user has not edited the fields. */
export function showAllFieldErrors(form: FormState): void {
  for (const { fieldTree } of form().errorSummary()) (fieldTree as FieldTree<unknown>)().markAsDirty();
}

/**
 * A draft as it is stored on the device. Its fields must keep their names, so that older drafts can still be loaded.
 */
interface StoredDraft<Value> {
  /** The value before the user changed it. */
  former: Value;
  value: Value;
  sent?: SentValue<Value>;
  saved?: SavedValue<Value>;
}

/** A value that the server has accepted, with the server's response. */
type SavedValue<Value, Answer = unknown> = SaveResult<Answer> & { value: Value };

export interface SaveResult<Answer> {
  /** The server's response. If the response was lost, this is the new record, found by `duplicateCheck`. */
  answer?: Answer;
}

/**
 * While the form opens, its fields are locked. It waits at most this long to find out whether the server has saved the
 * draft.
 */
const SAVED_DRAFT_SEARCH_TIMEOUT_MS = 6_000;

const REQUEST_ALREADY_REJECTED_TEXT = 'O que você enviou chegou, e já foi recusado.';

type FieldBindings = () => Pick<FieldState<unknown>, 'formFieldBindings' | 'markAsDirty'>;

/**
 * Stores the value of an open form as a draft, and saves it on the server.
 *
 * `sent` and `saved` show whether the server has the value:
 *
 * - Both are undefined: the value was never sent, or the server has rejected it.
 * - Only `sent` is set: the value was sent, but the server's response was lost. When the user saves a new record again,
 *   the form first searches the server's list for the record (see `DuplicateGuard`).
 * - Both are set: the server has saved the value. The form is only open because a file must still be uploaded.
 *
 * Before it changes an existing record, `save` loads the record again and merges the changes of other users (see
 * `OtherUsersChanges`).
 */
export class FormDraft<Value extends object, Stored extends object, Answer> {
  private readonly busy = inject(Busy);
  private readonly drafts = inject(Drafts);
  private readonly events = inject(AppEvents);
  private readonly messages = inject(Messages);
  private readonly destroyRef = inject(DestroyRef);
  private readonly pageSelector = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement.localName;

  private readonly duplicateGuard: DuplicateGuard<Value, Stored, Answer>;
  private readonly otherUsersChanges = new OtherUsersChanges<Value>(
    (field) => this.getFieldState(field).formFieldBindings().at(0)?.element,
  );
  private readonly value: WritableSignal<Value>;
  readonly form: FieldTree<Value>;
  /**
   * - loading: the record and the stored draft are being loaded.
   * - editing: each change is stored.
   * - waiting: each change is stored, but the form can't be sent yet. Closing it keeps the draft for the next time.
   * - discarded: the user has left the form, and the draft is deleted.
   */
  private readonly editingStatus = signal<'loading' | 'editing' | 'waiting' | 'discarded'>('loading');
  readonly isDraftLoaded = computed(() => this.editingStatus() !== 'loading');

  /**
   * The value before the user's changes. For an existing record, this is the loaded record. For a new one, these are
   * the initial values, such as the current time.
   */
  private originalValue: Value;
  private id?: number;
  /** The record as the server last returned it. */
  storedRecord?: Stored;
  private readonly sentValue = signal<SentValue<Value> | undefined>(undefined);
  /** True if the value was sent and may have reached the server. */
  readonly mayFormHaveReachedServer = computed(() => !!this.sentValue());
  private savedValue?: SavedValue<Value, Answer>;
  /** True if the user could close the loading indicator and edit the form while the server was saving it. */
  private wasServerSlow = false;
  /** Only for new records: the keys of the records that the server's list contained before the form was sent. */
  private existingKeys?: Promise<readonly string[] | undefined>;
  private hasStoredFile = false;
  /** The key under which the draft is stored. It contains the page and the record's id. */
  draftKey = '';

  constructor(private readonly options: FormOptions<Value, Stored, Answer>) {
    this.duplicateGuard = new DuplicateGuard(options);
    this.originalValue = options.value;
    this.value = signal(options.value);
    this.form = form(this.value, options.rules ?? (() => undefined));
    effect(() => {
      this.value();
      const isStored = ['editing', 'waiting'].includes(this.editingStatus());
      if (isStored && (this.form as FormState)().dirty()) untracked(() => this.storeDraft());
    });
  }

  /** Returns false if the record can't be loaded. The form must then close. */
  async loadRecordAndDraft(): Promise<boolean> {
    this.id = parseRecordId(this.changeableRecord?.id()) || undefined;
    // If the same form is open twice for one record, both share this draft.
    this.draftKey = [this.pageSelector, (!this.id && this.options.parentId?.()) || '', this.id ?? ''].join(
      ' ',
    );
    await this.drafts.loadAndLockDraft(this.draftKey);
    const release = () => this.drafts.unlockDraft(this.draftKey);
    if (this.destroyRef.destroyed) release();
    else this.destroyRef.onDestroy(release);
    const json = this.drafts.readDraft(this.draftKey);
    let draft = json ? (JSON.parse(json) as StoredDraft<Value>) : undefined;
    let isWaiting = false;
    if (this.id) {
      const stored = await this.loadRecord(this.id);
      if (!stored) return false;
      this.setInitialValue(stored);
    } else if (this.options.loadInitialValue) {
      const initialValue = await this.options.loadInitialValue();
      if (initialValue) this.setInitialValue(initialValue);
      isWaiting = initialValue === null;
    }
    // The server may have saved this draft although its response was lost. The user then expects an empty form. If the
    // draft was restored, the text of another record would replace the saved one.
    if (!this.id && draft && (await this.hasServerSavedDraft(draft))) {
      this.deleteStoredDraft();
      draft = undefined;
    }
    if (!this.id && !draft?.sent && !isWaiting)
      this.existingKeys = this.duplicateGuard.listKeysOfExistingRecords(this.value);
    if (draft) this.restoreDraft(draft, isWaiting);
    // An existing record may already contain invalid values, so their errors are shown at once.
    if (this.id) showAllFieldErrors(this.form);
    this.editingStatus.set(isWaiting ? 'waiting' : 'editing');
    return true;
  }

  /** Sets the loaded value, but keeps the text that the user has typed in the meantime. */
  private setInitialValue(value: Value): void {
    this.value.set(mergeChangesOfTwoUsers(this.originalValue, this.value(), value).value);
    this.originalValue = value;
  }

  /**
   * Deletes the draft, unless the form could not be sent yet. Call this method when the user leaves the form.
   *
   * A form that the user has cancelled may still be saved later. It must then not delete the draft of the next form.
   */
  discardDraft(): void {
    if (['waiting', 'discarded'].includes(this.editingStatus())) return;
    this.editingStatus.set('discarded');
    this.deleteStoredDraft();
  }

  private deleteStoredDraft(): void {
    this.drafts.writeDraft(this.draftKey, '');
    this.storeFileWithDraft(undefined);
  }

  /** Stores a file with the draft. The file is uploaded after the record, because the upload needs the record's id. */
  storeFileWithDraft(file: unknown): void {
    this.hasStoredFile = !!file;
    if (file) (this.form as FormState)().markAsDirty();
    void this.drafts.storeDraftFile(this.draftKey, file);
  }

  readStoredFile<Kept>(): Promise<Kept | undefined> {
    return this.drafts.readDraftFile<Kept>(this.draftKey);
  }

  /** The `record` option if the form can change saved records, otherwise undefined. */
  private get changeableRecord() {
    const { record } = this.options;
    return record?.id && !record.isFinalOnceSaved?.() ? record : undefined;
  }

  /** True if the form opens with the server's values or with a stored draft, which have to be loaded first. */
  get opensWithLoadedValues(): boolean {
    return (
      !!this.options.loadInitialValue ||
      !!parseRecordId(this.changeableRecord?.id()) ||
      !!this.drafts.readDraft(this.draftKey)
    );
  }

  /** True if the user can close the form without losing input. */
  get canCloseWithoutLoss(): boolean {
    if (this.editingStatus() === 'waiting') return true;
    return !this.hasStoredFile && !this.sentValue() && !this.isValueDifferentFrom(this.originalValue);
  }

  /** Returns true if the server has the draft with all its changes. */
  private async hasServerSavedDraft({ value, sent, saved }: StoredDraft<Value>): Promise<boolean> {
    if (!sent || saved || listDifferingFields(value, sent.value).length) return false;
    // The file is uploaded after the record, so the server can't have it yet.
    if (this.options.hasMoreToSend?.(value) || (await this.readStoredFile())) return false;
    const timeout = timer(SAVED_DRAFT_SEARCH_TIMEOUT_MS).pipe(map(() => false));
    // If the server has the record but HR or a manager has rejected it, the user needs the text for the next attempt.
    const isAccepted = (record: Stored) => !isRecordRejected(record);
    return firstValueFrom(race(this.duplicateGuard.isSentRecordInServerList(sent, isAccepted), timeout));
  }

  /** Returns true if the server has saved the sent value although its response was lost. */
  async hasServerSavedForm(): Promise<boolean> {
    const sent = this.sentValue();
    return !!sent && this.duplicateGuard.isSentRecordInServerList(sent);
  }

  /** The server's response after the record was saved. Undefined if the record has not been saved yet. */
  get response(): Answer | undefined {
    return this.savedValue?.answer;
  }

  /** True if the user has edited the form while a slow server was saving it. */
  get wasSavedWithoutLatestChanges(): boolean {
    if (!this.wasServerSlow || !this.savedValue || this.editingStatus() === 'discarded') return false;
    return this.isValueDifferentFrom(this.savedValue.value);
  }

  /**
   * Treats the current value as saved. Needed when the form itself changes the value after saving, for example by
   * adding uploaded files.
   */
  markCurrentValueAsSaved(): void {
    if (this.savedValue) this.savedValue = { ...this.savedValue, value: this.value() };
    this.storeDraft();
  }

  /** Sends the value to the server. If saving fails, shows the reason and returns undefined. */
  async save(): Promise<SaveResult<Answer> | undefined> {
    const { id, savedValue } = this;
    const sent = this.sentValue();
    if (savedValue && !this.isValueDifferentFrom(savedValue.value)) return savedValue;
    if (id) return (await this.mergeOtherUsersChanges(id)) ? this.sendFormToServer() : undefined;
    return sent ? this.retrySendingNewRecord(sent) : this.sendFormToServer();
  }

  /** Sends a new record again after a lost response. If the server already has the record, sends only later changes. */
  private async retrySendingNewRecord(sent: SentValue<Value>): Promise<SaveResult<Answer> | undefined> {
    const arrivedRecord = await this.duplicateGuard.findSentRecordBeforeRetry(sent);
    if (!arrivedRecord) return arrivedRecord === false ? this.sendFormToServer() : undefined;
    if (isRecordRejected(arrivedRecord) && !this.isValueDifferentFrom(sent.value)) {
      await this.messages.presentSimpleAlert('Atenção', REQUEST_ALREADY_REJECTED_TEXT);
      // If the user sends the same request again, it counts as a new request.
      this.sentValue.set(undefined);
      this.existingKeys = this.duplicateGuard.listKeysOfExistingRecords(this.value);
      this.storeDraft();
      return undefined;
    }
    const { changeableRecord } = this;
    this.storedRecord = arrivedRecord;
    if (changeableRecord) {
      this.id = parseRecordId((arrivedRecord as { id?: unknown }).id);
      // The server may format the value differently. This must not look like another user's change.
      this.originalValue = changeableRecord.read(arrivedRecord);
    }
    if (!this.isValueDifferentFrom(sent.value)) {
      this.setSavedValue({ value: sent.value, answer: arrivedRecord as unknown as Answer });
      this.storeDraft();
      return this.savedValue;
    }
    return this.id || (await this.duplicateGuard.withdrawSavedRecordIfUserAgrees(arrivedRecord))
      ? this.sendFormToServer()
      : undefined;
  }

  /**
   * Loads the record again and merges other users' changes into the form. Returns false if the form must not be sent.
   */
  private async mergeOtherUsersChanges(id: number): Promise<boolean> {
    const { originalValue } = this;
    const sent = this.sentValue();
    const stored = await this.loadRecord(id);
    // If the server responds late, the user may have cancelled the form in the meantime.
    if (!stored || this.editingStatus() === 'discarded') return false;
    const changes = { former: originalValue, mine: this.value(), theirs: stored, sent: sent?.value };
    const value = await this.otherUsersChanges.mergeIfUserAgrees(changes);
    if (!value) return false;
    this.originalValue = stored;
    this.value.set(value);
    return true;
  }

  private async sendFormToServer(): Promise<SaveResult<Answer> | undefined> {
    const formerlySent = this.sentValue();
    const { at = Date.now(), before = await this.existingKeys } = formerlySent ?? {};
    // The user may have typed while the list was loading, so the value is read only now.
    const value = this.value();
    if (this.form().invalid()) {
      showAllFieldErrors(this.form);
      return undefined;
    }
    // The draft is stored before sending, because the app may be closed before the server responds.
    const sent = { value, at, before };
    this.sentValue.set(sent);
    this.storeDraft();
    // A request that starts while the device is offline can't reach the server. If it fails, the value was not saved.
    const isOffline = !navigator.onLine;
    const startTime = performance.now();
    const request = this.storedRecord
      ? this.options.send(value, this.storedRecord)
      : this.duplicateGuard.sendNewRecord(sent);
    const outcome = await this.busy.run(request, (error) => {
      const isUnknown = !!this.storedRecord || !this.duplicateGuard.wasServerListSearched;
      return isUnknown && !isOffline && isServerUnreachableError(error)
        ? RECORD_MAY_BE_SAVED_TEXT
        : this.duplicateGuard.toSendingErrorText(error);
    });
    this.wasServerSlow = performance.now() - startTime > LOADING_INDICATOR_CLOSABLE_AFTER_MS;
    if (outcome.ok) {
      this.originalValue = value;
      this.setSavedValue({ value, answer: outcome.value });
    }
    if (!outcome.ok && (isOffline || !isServerUnreachableError(outcome.error)))
      this.sentValue.set(formerlySent);
    this.storeDraft();
    return outcome.ok ? this.savedValue : undefined;
  }

  private setSavedValue(saved: SavedValue<Value, Answer>): void {
    const { id } = (saved.answer ?? {}) as { id?: unknown };
    if (this.changeableRecord) this.id ??= parseRecordId(id);
    this.savedValue = saved;
  }

  private async loadRecord(id: number): Promise<Value | undefined> {
    const { changeableRecord } = this;
    if (!changeableRecord) return undefined;
    const isOpening = !this.isDraftLoaded();
    // Just after a change, such as an upload of the profile's photo, the server may return the record without this
    // change. Saving the form would then undo the change. So the form waits until the server's data is up to date.
    const request = timer(this.events.staleDataPeriodEnd - performance.now()).pipe(
      switchMap(() => changeableRecord.load(id)),
    );
    const outcome = await this.busy.run(request, (error) => {
      if (isOpening) return 'Erro ao carregar dados';
      // The server may have saved the form at the last attempt.
      if (this.sentValue() && isServerUnreachableError(error)) return RECORD_MAY_BE_SAVED_TEXT;
      return isNotFoundError(error) ? '' : this.duplicateGuard.toSendingErrorText(error);
    });
    if (outcome.ok && outcome.value) {
      this.storedRecord = outcome.value;
      return changeableRecord.read(outcome.value);
    }
    if (outcome.ok) void this.messages.presentToast('Erro ao carregar dados', 'danger');
    else if (isNotFoundError(outcome.error)) {
      // Refreshes the pages below the form, which still show the deleted record.
      this.events.publish('dataChanged');
      if (!isOpening)
        await this.messages.presentSimpleAlert(
          'Atenção',
          'Outra pessoa excluiu este texto enquanto você escrevia. Copie o que quiser guardar.',
        );
    }
    return undefined;
  }

  private restoreDraft(draft: StoredDraft<Value>, isWaiting: boolean): void {
    const { sent, saved } = draft;
    const loadedValue = this.value();
    // A new record that was already sent is restored without newer initial values, such as the current time. With them,
    // the form would look edited, and the next attempt to save would send the record once more. While the form waits,
    // no initial values have been loaded.
    const isRestoredAsStored = isWaiting || (!this.id && !!(saved ?? sent));
    if (isRestoredAsStored) this.originalValue = draft.former;
    const { value, conflicts } = isRestoredAsStored
      ? { value: draft.value, conflicts: [] }
      : mergeDraft(draft, loadedValue);
    // For fields that both users have changed, `originalValue` must not contain the other user's text. Otherwise `save`
    // would overwrite this text without asking.
    this.originalValue = replaceFields(this.originalValue, conflicts, draft.former);
    this.sentValue.set(sent);
    if (saved) this.setSavedValue(saved as SavedValue<Value, Answer>);
    this.value.set(value);
    for (const field of listDifferingFields(value, loadedValue)) this.getFieldState(field).markAsDirty();
  }

  private storeDraft(): void {
    // A form that the user has cancelled while it was being sent must not replace the draft of the next one.
    if (this.editingStatus() === 'discarded') return;
    const { originalValue, savedValue } = this;
    const sent = this.sentValue();
    const draft: StoredDraft<Value> = { former: originalValue, value: this.value(), sent, saved: savedValue };
    this.drafts.writeDraft(
      this.draftKey,
      sent || this.isValueDifferentFrom(originalValue) ? JSON.stringify(draft) : '',
    );
  }

  private isValueDifferentFrom(other: Value): boolean {
    return listDifferingFields(this.value(), other).length > 0;
  }

  private getFieldState(name: keyof Value) {
    return (this.form as unknown as Record<keyof Value, FieldBindings>)[name]();
  }
}
