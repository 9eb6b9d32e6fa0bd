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
import { Busy, type FailureText } from '../../services/busy';
import { Messages, type ToastKind } from '../../services/messages';
import type { UploadList } from '../../services/uploader';
import { errorsWhileTyping } from './errors-while-typing';
import { FormDraft, type FormOptions, type FormState, type SaveResult, showAllErrors } from './form-draft';
import { focusFirstInvalidField } from './invalid-field';
import { preventDialogClosing } from './prevent-dialog-closing';

/**
 * The dialog of a form. It loads the value, saves it, and closes only if no input gets lost.
 *
 * - Until `isReady`, the record and its draft are loading, and the user can't type.
 * - While `isWaiting`, files are being uploaded. The form can't be saved yet.
 * - While the action of a button runs (`press`), pressing again does not start it a second time.
 * - "Cancelar" and a successful save always close the dialog and delete the draft. Back, Escape and a tap outside close
 *   it only if nothing has been changed.
 *
 * `FormDraft` holds the value, its draft, and what is known about its sending. Forms that must not store anything, such
 * as those for passwords, have no `edition`.
 */
@Injectable()
export class FormDialog {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** The number of running uploads and other steps that must end before the form can be saved. */
  private readonly runningTaskCount = signal(0);
  private readonly form = signal<FormState | undefined>(undefined);
  /** Undefined for forms that must not store their values, such as passwords. */
  draft?: Omit<FormDraft<object, object, unknown>, 'form'>;
  private runningAction?: Promise<unknown>;
  private readonly uploadLists: Pick<UploadList<unknown>, 'all'>[] = [];
  /** The last message that said why the form was not sent or not closed. */
  private lastMessage = '';

  /** True once the record and the draft have loaded. */
  readonly isReady = computed(() => this.draft?.isReady() !== false);
  /** True while files are being uploaded or the form is loading. It can't be saved then. */
  readonly isSavingBlocked = computed(() => !this.isReady() || this.runningTaskCount() > 0);
  readonly isInvalid = computed(() => !!this.form()?.().invalid());
  /** The error of a failed `loadWithRetry`, and a function that tries again. The page shows a button for it. */
  readonly failedLoad = signal<{ because: string; error: unknown; again: () => void } | undefined>(undefined);

  constructor() {
    preventDialogClosing(this.host, () => this.preventsClosing());
    inject(DestroyRef).onDestroy(() => this.hideLastMessage());
    // While a record loads, nobody can type into the empty fields: the typed text would replace the text of the record.
    afterRenderEffect(() => {
      const isComing = !this.isReady() && !this.failedLoad() && !!this.draft?.opensWithServerValues;
      this.host.querySelector('ion-content')?.toggleAttribute('inert', isComing);
    });
  }

  /** Creates the form. Call it in a field initialiser or constructor of the page. */
  createForm<Value extends object, Stored extends object, Answer>(
    options: FormOptions<Value, Stored, Answer>,
  ): FieldTree<Value> {
    const edition = new FormDraft(options);
    this.draft = edition;
    this.connectForm(edition.form);
    const loadingEffect = effect(() => {
      loadingEffect.destroy();
      void untracked(async () => {
        if (!(await edition.loadRecordAndDraft())) await this.navigation.close();
      });
    });
    return edition.form;
  }

  /** Connects a form that sends its values itself and doesn't store them, such as passwords. */
  connectForm(form: FormState): void {
    this.form.set(form);
  }

  /** Registers a list of uploads. The form can't be saved while a failed upload is in the list. */
  registerUploads(uploads: Pick<UploadList<unknown>, 'all'>): void {
    this.uploadLists.push(uploads);
  }

  /**
   * Runs the action of a button. Pressing again before it has ended only shows the loading indicator again, so nothing
   * is sent twice.
   */
  async runAction(action: () => unknown): Promise<void> {
    if (this.runningAction)
      return this.isSavingBlocked() ? void this.checkForm() : this.busy.showIndicatorAgain();
    this.runningAction = Promise.resolve(action());
    try {
      await this.runningAction;
    } finally {
      this.runningAction = undefined;
    }
  }

  /** Saves the form, and closes it with the result true if the server has accepted the value. */
  async save(problem?: string): Promise<boolean> {
    const isSaved = !!(await this.saveWithoutClosing(problem));
    if (isSaved) await this.close(true);
    return isSaved;
  }

  /** Saves the form without closing it. Returns undefined if saving has failed: the user then sees the reason. */
  async saveWithoutClosing<Answer>(problem?: string): Promise<SaveResult<Answer> | undefined> {
    if (!this.checkForm(problem)) return undefined;
    return this.draft?.save() as Promise<SaveResult<Answer> | undefined>;
  }

  /** Returns true if the form can be sent. Otherwise it shows a message and the error of each invalid field. */
  checkForm(problem = 'Favor preencher os campos obrigatórios.'): boolean {
    if (this.isSavingBlocked()) return this.showRefusal('Aguarde o envio do arquivo');
    if (this.uploadLists.some((list) => list.all().length)) {
      setTimeout(() =>
        this.host.querySelector('app-upload-rows ion-item')?.scrollIntoView({ block: 'center' }),
      );
      // Without this message, the form would be saved without the file, and the user would not notice.
      return this.showRefusal('O arquivo não foi enviado');
    }
    const form = this.form();
    if (!form?.().invalid()) {
      this.hideLastMessage();
      return true;
    }
    showAllErrors(form);
    setTimeout(() => focusFirstInvalidField(this.host, '.ion-invalid'));
    return this.showRefusal(problem);
  }

  /** Shows why the form is not sent. The message disappears at the next attempt, or when the form closes. */
  showRefusal(problem: string, kind: ToastKind = 'danger'): false {
    if (problem !== this.lastMessage) this.hideLastMessage();
    this.lastMessage = problem;
    void this.messages.presentToast(problem, kind);
    return false;
  }

  private hideLastMessage(): void {
    this.messages.closeOutdatedToast(this.lastMessage);
  }

  /**
   * For `begin`: repeats a request until it succeeds, since the form can't be filled in without its response. After
   * each failure it waits for the user, to whom the page offers `retry`.
   */
  async loadWithRetry<Answer>(ask: () => Observable<Answer>, failure: FailureText): Promise<Answer> {
    for (;;) {
      const outcome = await this.busy.run(ask());
      if (outcome.ok) return outcome.value;
      const { error } = outcome;
      const because = typeof failure === 'string' ? failure : failure(error);
      await new Promise<void>((again) => this.failedLoad.set({ because, error, again }));
      this.failedLoad.set(undefined);
    }
  }

  /** Blocks saving until the promise has settled. */
  async blockSavingDuring<Value>(work: Promise<Value>): Promise<Value> {
    this.runningTaskCount.update((count) => count + 1);
    try {
      return await work;
    } finally {
      this.runningTaskCount.update((count) => count - 1);
    }
  }

  async close(result?: unknown): Promise<void> {
    // A user who leaves before the draft has loaded has not seen it, so it is kept.
    if (this.isReady()) this.draft?.discardDraft();
    await this.navigation.close(result);
  }

  /** True if Back, Escape and a tap outside must not close the form. The user then sees the reason. */
  private preventsClosing(): boolean {
    if (this.runningAction) {
      void this.busy.showIndicatorAgain();
      return true;
    }
    const isWorking = this.runningTaskCount() > 0;
    const isWritten = this.form()?.().dirty() && !this.draft?.isUnchanged;
    if (!isWorking && !isWritten) return false;
    this.showRefusal(
      isWorking ? 'Aguarde o envio do arquivo' : 'Toque em Cancelar para sair sem salvar',
      'info',
    );
    return true;
  }
}

/** For the providers of a page with a form. */
export const formDialog = [FormDialog, errorsWhileTyping];
