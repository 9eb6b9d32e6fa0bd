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
import { type Editable, Edition, type FormState, type Saved, showErrors } from './edition';
import { errorsWhileTyping } from './errors-while-typing';
import { holdDialog } from './hold-dialog';
import { showMissing } from './wrong-field';

/**
 * The dialog of a form. It loads the value, saves it, and closes only if no input gets lost.
 *
 * - Until `isReady`, the record and its draft are loading, and the user can't type.
 * - While `isWaiting`, files are being uploaded. The form can't be saved yet.
 * - While the action of a button runs (`press`), pressing again does not start it a second time.
 * - "Cancelar" and a successful save always close the dialog and delete the draft. Back, Escape and a tap outside close
 *   it only if nothing has been changed.
 *
 * `Edition` holds the value, its draft, and what is known about its sending. Forms that must not store anything, such
 * as those for passwords, have no `edition`.
 */
@Injectable()
export class FormDialog {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** The number of running uploads and other steps that must end before the form can be saved. */
  private readonly work = signal(0);
  private readonly form = signal<FormState | undefined>(undefined);
  /** Undefined for forms that must not store their values, such as passwords. */
  edition?: Omit<Edition<object, object, unknown>, 'form'>;
  private pressed?: Promise<unknown>;
  private readonly uploads: Pick<UploadList<unknown>, 'all'>[] = [];
  /** The last message that said why the form was not sent or not closed. */
  private told = '';

  /** True once the record and the draft have loaded. */
  readonly isReady = computed(() => this.edition?.isReady() !== false);
  /** True while files are being uploaded or the form is loading. It can't be saved then. */
  readonly isWaiting = computed(() => !this.isReady() || this.work() > 0);
  readonly isInvalid = computed(() => !!this.form()?.().invalid());
  /** The error of a failed `insist`, and a function that tries again. The page shows a button for it. */
  readonly retry = signal<{ because: string; error: unknown; again: () => void } | undefined>(undefined);

  constructor() {
    holdDialog(this.host, () => this.isHeld());
    inject(DestroyRef).onDestroy(() => this.takeBack());
    // While a record loads, nobody can type into the empty fields: the typed text would replace the text of the record.
    afterRenderEffect(() => {
      const isComing = !this.isReady() && !this.retry() && !!this.edition?.hasRecord;
      this.host.querySelector('ion-content')?.toggleAttribute('inert', isComing);
    });
  }

  /** Creates the form. Call it in a field initialiser or constructor of the page. */
  edit<Value extends object, Stored extends object, Answer>(
    options: Editable<Value, Stored, Answer>,
  ): FieldTree<Value> {
    const edition = new Edition(options);
    this.edition = edition;
    this.attach(edition.form);
    const loadingEffect = effect(() => {
      loadingEffect.destroy();
      void untracked(async () => {
        if (!(await edition.begin())) await this.navigation.close();
      });
    });
    return edition.form;
  }

  /** Connects a form that sends its values itself and doesn't store them, such as passwords. */
  attach(form: FormState): void {
    this.form.set(form);
  }

  /** Registers a list of uploads. The form can't be saved while a failed upload is in the list. */
  guard(uploads: Pick<UploadList<unknown>, 'all'>): void {
    this.uploads.push(uploads);
  }

  /**
   * Runs the action of a button. Pressing again before it has ended only shows the loading indicator again, so nothing
   * is sent twice.
   */
  async press(action: () => unknown): Promise<void> {
    if (this.pressed) return this.isWaiting() ? void this.check() : this.busy.resume();
    this.pressed = Promise.resolve(action());
    try {
      await this.pressed;
    } finally {
      this.pressed = undefined;
    }
  }

  /** Saves the form, and closes it with the result true if the server has accepted the value. */
  async save(problem?: string): Promise<boolean> {
    const isSaved = !!(await this.saveOnly(problem));
    if (isSaved) await this.close(true);
    return isSaved;
  }

  /** Saves the form without closing it. Returns undefined if saving has failed: the user then sees the reason. */
  async saveOnly<Answer>(problem?: string): Promise<Saved<Answer> | undefined> {
    if (!this.check(problem)) return undefined;
    return this.edition?.save() as Promise<Saved<Answer> | undefined>;
  }

  /** Returns true if the form can be sent. Otherwise it shows a message and the error of each invalid field. */
  check(problem = 'Favor preencher os campos obrigatórios.'): boolean {
    if (this.isWaiting()) return this.refuse('Aguarde o envio do arquivo');
    if (this.uploads.some((list) => list.all().length)) {
      setTimeout(() =>
        this.host.querySelector('app-upload-rows ion-item')?.scrollIntoView({ block: 'center' }),
      );
      // Without this message, the form would be saved without the file, and the user would not notice.
      return this.refuse('O arquivo não foi enviado');
    }
    const form = this.form();
    if (!form?.().invalid()) {
      this.takeBack();
      return true;
    }
    showErrors(form);
    setTimeout(() => showMissing(this.host, '.ion-invalid'));
    return this.refuse(problem);
  }

  /** Shows why the form is not sent. The message disappears at the next attempt, or when the form closes. */
  refuse(problem: string, kind: ToastKind = 'danger'): false {
    if (problem !== this.told) this.takeBack();
    this.told = problem;
    void this.messages.presentToast(problem, kind);
    return false;
  }

  private takeBack(): void {
    this.messages.withdraw(this.told);
  }

  /**
   * For `begin`: repeats a request until it succeeds, since the form can't be filled in without its response. After
   * each failure it waits for the user, to whom the page offers `retry`.
   */
  async insist<Answer>(ask: () => Observable<Answer>, failure: FailureText): Promise<Answer> {
    for (;;) {
      const outcome = await this.busy.run(ask());
      if (outcome.ok) return outcome.value;
      const { error } = outcome;
      const because = typeof failure === 'string' ? failure : failure(error);
      await new Promise<void>((again) => this.retry.set({ because, error, again }));
      this.retry.set(undefined);
    }
  }

  /** Blocks saving until the promise has settled. */
  async waitFor<Value>(work: Promise<Value>): Promise<Value> {
    this.work.update((count) => count + 1);
    try {
      return await work;
    } finally {
      this.work.update((count) => count - 1);
    }
  }

  async close(result?: unknown): Promise<void> {
    // A user who leaves before the draft has loaded has not seen it, so it is kept.
    if (this.isReady()) this.edition?.forget();
    await this.navigation.close(result);
  }

  /** True if Back, Escape and a tap outside must not close the form. The user then sees the reason. */
  private isHeld(): boolean {
    if (this.pressed) {
      void this.busy.resume();
      return true;
    }
    const isWorking = this.work() > 0;
    const isWritten = this.form()?.().dirty() && !this.edition?.isUntouched;
    if (!isWorking && !isWritten) return false;
    this.refuse(isWorking ? 'Aguarde o envio do arquivo' : 'Toque em Cancelar para sair sem salvar', 'info');
    return true;
  }
}

/** For the providers of a page with a form. */
export const formDialog = [FormDialog, errorsWhileTyping];
