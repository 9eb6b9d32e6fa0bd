import {
  afterRenderEffect,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injectable,
  signal,
  untracked,
} from '@angular/core';
import type { FieldTree } from '@angular/forms/signals';
import type {} from '@ionic/core';
import type { Observable } from 'rxjs';
import { Navigation } from '../../navigation/navigation';
import type { UploadList } from '../../services/files/uploader';
import { Busy, type FailureText } from '../../services/overlays/busy';
import { blockClickedButton } from '../../services/overlays/click-blocking';
import { Messages, type ToastKind } from '../../services/overlays/messages';
import { errorsWhileTyping } from './errors-while-typing';
import { focusFirstInvalidField } from './invalid-field';
import { preventDialogClosing } from './prevent-dialog-closing';
import { SAVED_WITHOUT_LATEST_CHANGES_TEXT } from './saving/duplicate-guard';
import { FormDraft, type FormState, type SaveResult, showAllFieldErrors } from './saving/form-draft';
import type { FormOptions } from './saving/form-options';

/**
 * The dialog of a form. It loads and saves the form's value, and prevents the user from losing input.
 *
 * - Until `isFormLoaded` is true, the record and its draft are loading, and the user can't type.
 * - While `isSavingBlocked` is true, the form can't be saved, for example because files are being uploaded.
 * - `runButtonActionOnce` runs the action of a button. Pressing the button again does not start the action twice.
 * - "Cancelar" and a successful save always close the dialog and delete the draft. Back, Escape and a tap outside close
 *   the dialog only if the user has changed nothing.
 *
 * `FormDraft` stores the value as a draft. Forms for passwords must not store anything, so they have no `draft`.
 */
@Injectable()
export class FormDialog {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** The number of running uploads and other tasks that block saving. */
  private readonly saveBlockingTaskCount = signal(0);
  private readonly form = signal<FormState | undefined>(undefined);
  /** Undefined for forms that must not store their values, such as passwords. */
  draft?: Omit<FormDraft<object, object, unknown>, 'form'>;
  private runningAction?: Promise<unknown>;
  private actionStartTime = 0;
  private readonly uploadLists: Pick<UploadList<unknown>, 'all'>[] = [];
  /** The last message about why the form can't be sent or closed. */
  private lastMessage = '';

  /** True once the record and the draft have loaded. */
  readonly isFormLoaded = computed(() => this.draft?.isDraftLoaded() !== false);
  /** True while the form is loading or files are being uploaded. */
  readonly isSavingBlocked = computed(() => !this.isFormLoaded() || this.saveBlockingTaskCount() > 0);
  readonly isFormInvalid = computed(() => !!this.form()?.().invalid());
  /** Set when `loadWithRetry` has failed. The page then shows the error and a button that calls `again`. */
  readonly loadingFailure = signal<{ because: string; error: unknown; again: () => void } | undefined>(
    undefined,
  );

  constructor() {
    preventDialogClosing(this.host, () => this.mustFormStayOpen());
    inject(DestroyRef).onDestroy(() => this.hideLastFormMessage());
    // Blocks the fields while the record or the draft loads. Text typed into empty fields would replace the loaded text.
    afterRenderEffect(() => {
      const isComing = !this.isFormLoaded() && !this.loadingFailure() && !!this.draft?.opensWithLoadedValues;
      this.host.querySelector('ion-content')?.toggleAttribute('inert', isComing);
    });
  }

  /** Creates the form. Call this method in a field initialiser or in the constructor of the page. */
  createForm<Value extends object, Stored extends object, Answer>(
    options: FormOptions<Value, Stored, Answer>,
  ): FieldTree<Value> {
    const edition = new FormDraft(options);
    this.draft = edition;
    this.connectFormWithoutDraft(edition.form);
    const loadingEffect = effect(() => {
      loadingEffect.destroy();
      void untracked(async () => {
        if (!(await edition.loadRecordAndDraft())) await this.navigation.close();
      });
    });
    return edition.form;
  }

  /** Connects a form that must not store its values, such as passwords. The page sends the values itself. */
  connectFormWithoutDraft(form: FormState): void {
    this.form.set(form);
  }

  /** Registers a list of uploads. The form can't be saved while the list contains a failed upload. */
  requireCompletedUploads(uploads: Pick<UploadList<unknown>, 'all'>): void {
    this.uploadLists.push(uploads);
  }

  /** Runs the action of a button. While the action runs, pressing the button again only shows the loading indicator. */
  async runButtonActionOnce(action: () => unknown): Promise<void> {
    if (this.runningAction)
      return this.isSavingBlocked()
        ? void this.validateBeforeSaving()
        : this.busy.reopenLoadingIndicator(this.actionStartTime);
    this.actionStartTime = performance.now();
    this.runningAction = Promise.resolve(action());
    try {
      await this.runningAction;
    } finally {
      this.runningAction = undefined;
    }
  }

  /** Saves the form and closes it. Returns false if saving has failed. */
  async save(invalidFormText?: string): Promise<boolean> {
    const isSaved = !!(await this.saveWithoutClosing(invalidFormText));
    if (isSaved) await this.close(true);
    return isSaved;
  }

  /** Saves the form without closing it. If saving fails, shows the reason and returns undefined. */
  async saveWithoutClosing<Answer>(invalidFormText?: string): Promise<SaveResult<Answer> | undefined> {
    if (!this.validateBeforeSaving(invalidFormText)) return undefined;
    return this.draft?.save() as Promise<SaveResult<Answer> | undefined>;
  }

  /** Returns true if the form can be sent. Otherwise shows a message and the errors of all invalid fields. */
  validateBeforeSaving(invalidFormText = 'Favor preencher os campos obrigatórios.'): boolean {
    if (this.isSavingBlocked()) return this.showFormMessage('Aguarde o envio do arquivo');
    if (this.uploadLists.some((list) => list.all().length)) {
      setTimeout(() =>
        this.host.querySelector('app-upload-rows ion-item')?.scrollIntoView({ block: 'center' }),
      );
      // A record without its file would be incomplete, so the failed upload must be repeated or removed first.
      return this.showFormMessage('O arquivo não foi enviado');
    }
    const form = this.form();
    if (!form?.().invalid()) {
      this.hideLastFormMessage();
      return true;
    }
    showAllFieldErrors(form);
    setTimeout(() => focusFirstInvalidField(this.host, '.ion-invalid'));
    return this.showFormMessage(invalidFormText);
  }

  /** Shows why the form can't be sent or closed. The message disappears at the next attempt. */
  showFormMessage(text: string, kind: ToastKind = 'danger'): false {
    if (text !== this.lastMessage) this.hideLastFormMessage();
    this.lastMessage = text;
    void this.messages.presentToast(text, kind);
    return false;
  }

  private hideLastFormMessage(): void {
    this.messages.closeOutdatedToast(this.lastMessage);
  }

  /**
   * Loads data without which the user can't fill in the form. After each failure, the page offers a button to try
   * again.
   */
  async loadWithRetry<Answer>(ask: () => Observable<Answer>, failure: FailureText): Promise<Answer> {
    for (;;) {
      const outcome = await this.busy.run(ask());
      if (outcome.ok) return outcome.value;
      const { error } = outcome;
      const because = typeof failure === 'string' ? failure : failure(error);
      await new Promise<void>((again) => this.loadingFailure.set({ because, error, again }));
      this.loadingFailure.set(undefined);
    }
  }

  async blockSavingDuring<Value>(work: Promise<Value>): Promise<Value> {
    this.saveBlockingTaskCount.update((count) => count + 1);
    try {
      return await work;
    } finally {
      this.saveBlockingTaskCount.update((count) => count - 1);
    }
  }

  async close(result?: unknown): Promise<void> {
    const isIncomplete = result && this.draft?.wasSavedWithoutLatestChanges;
    // If the user closes the form before the draft has loaded, the draft is kept for the next time.
    if (this.isFormLoaded()) this.draft?.discardDraft();
    // After "Publicar", the page below may have its button for a new record in the same place.
    if (result) blockClickedButton();
    await this.navigation.close(result);
    if (isIncomplete) void this.messages.presentSimpleAlert('Atenção', SAVED_WITHOUT_LATEST_CHANGES_TEXT);
  }

  /** Returns true if Back, Escape and a tap outside must not close the form, and shows the reason. */
  private mustFormStayOpen(): boolean {
    if (this.runningAction) {
      void this.busy.reopenLoadingIndicator(this.actionStartTime);
      return true;
    }
    const isWorking = this.saveBlockingTaskCount() > 0;
    const form = this.form()?.();
    // The form's value doesn't contain a typed text that is not a date.
    const hasInvalidDateText = form?.errorSummary().some(({ kind }) => kind === 'date');
    const isWritten = hasInvalidDateText || (form?.dirty() && !this.draft?.canCloseWithoutLoss);
    if (!isWorking && !isWritten) return false;
    this.showFormMessage(
      isWorking ? 'Aguarde o envio do arquivo' : 'Toque em Cancelar para sair sem salvar',
      'info',
    );
    return true;
  }
}

/** The providers of a page with a form. */
export const formDialog = [FormDialog, errorsWhileTyping];
