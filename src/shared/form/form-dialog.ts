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

/** How a form's dialog lives: it has something to edit, waits, checks, saves, and does not close over what was typed. */
@Injectable()
export class FormDialog {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /** What is on its way to the server for this form, such as files. */
  private readonly work = signal(0);
  private readonly form = signal<FormState | undefined>(undefined);
  /** What is edited. A form that keeps nothing, such as of passwords, has none. */
  edition?: Omit<Edition<object, object, unknown>, 'form'>;
  private pressed?: Promise<unknown>;
  private readonly uploads: Pick<UploadList<unknown>, 'all'>[] = [];
  /** Why the form was last not sent, or not closed. */
  private told = '';

  /** The record and the draft are there. */
  readonly isReady = computed(() => this.edition?.isReady() !== false);
  /** It can't be saved yet. */
  readonly isWaiting = computed(() => !this.isReady() || this.work() > 0);
  readonly isInvalid = computed(() => !!this.form()?.().invalid());
  /** Asks again for what could not be loaded. */
  readonly retry = signal<{ because: string; error: unknown; again: () => void } | undefined>(undefined);

  constructor() {
    holdDialog(this.host, () => this.isHeld());
    inject(DestroyRef).onDestroy(() => this.takeBack());
    // Typed into the empty field of a record that is still to come, a letter would take the place of its text.
    afterRenderEffect(() => {
      const isComing = !this.isReady() && !this.retry() && !!this.edition?.hasRecord;
      this.host.querySelector('ion-content')?.toggleAttribute('inert', isComing);
    });
  }

  /** The form for what is edited. Call it where the screen is set up. */
  edit<Value extends object, Stored extends object, Answer>(
    what: Editable<Value, Stored, Answer>,
  ): FieldTree<Value> {
    const edition = new Edition(what);
    this.edition = edition;
    this.attach(edition.form);
    const beginning = effect(() => {
      beginning.destroy();
      void untracked(async () => {
        if (!(await edition.begin())) await this.navigation.close();
      });
    });
    return edition.form;
  }

  /** A form that keeps nothing of what is typed, such as passwords, and sends it by itself. */
  attach(form: FormState): void {
    this.form.set(form);
  }

  /** Files of the form: one that failed has to be sent again or taken away before the form is saved. */
  guard(uploads: Pick<UploadList<unknown>, 'all'>): void {
    this.uploads.push(uploads);
  }

  /** Does what a button of the form is for. Pressed again meanwhile, it waits: what is new would be there twice. */
  async press(action: () => unknown): Promise<void> {
    if (this.pressed) return this.isWaiting() ? void this.check() : this.busy.resume();
    this.pressed = Promise.resolve(action());
    try {
      await this.pressed;
    } finally {
      this.pressed = undefined;
    }
  }

  /** Saves the form, and closes with true once the server has taken it. */
  async save(problem?: string): Promise<boolean> {
    const isSaved = !!(await this.saveOnly(problem));
    if (isSaved) await this.close(true);
    return isSaved;
  }

  /** Saves the form, which stays open. Nothing if that has failed: the user then knows why. */
  async saveOnly<Answer>(problem?: string): Promise<Saved<Answer> | undefined> {
    if (!this.check(problem)) return undefined;
    return this.edition?.save() as Promise<Saved<Answer> | undefined>;
  }

  /** Whether the form can be sent. If not, the user is told, and every wrong field says why. */
  check(problem = 'Favor preencher os campos obrigatórios.'): boolean {
    if (this.isWaiting()) return this.refuse('Aguarde o envio do arquivo');
    if (this.uploads.some((list) => list.all().length)) {
      setTimeout(() =>
        this.host.querySelector('app-upload-rows ion-item')?.scrollIntoView({ block: 'center' }),
      );
      // Saved now, the form would go without the file, and nobody would notice.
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

  /** Says why the form is not sent as it is, until the next try or its end. */
  refuse(problem: string, kind: ToastKind = 'danger'): false {
    if (problem !== this.told) this.takeBack();
    this.told = problem;
    void this.messages.presentToast(problem, kind);
    return false;
  }

  private takeBack(): void {
    this.messages.withdraw(this.told);
  }

  /** For `begin`: what has to be known before there is anything to fill in. The screen offers `retry` where it failed. */
  async insist<Answer>(ask: () => Observable<Answer>, failure: FailureText): Promise<Answer> {
    for (;;) {
      const answer = await this.busy.run(ask());
      if (answer.ok) return answer.value;
      const { error } = answer;
      const because = typeof failure === 'string' ? failure : failure(error);
      await new Promise<void>((again) => this.retry.set({ because, error, again }));
      this.retry.set(undefined);
    }
  }

  /** Keeps the form from being saved until the work has ended. */
  async waitFor<Value>(work: Promise<Value>): Promise<Value> {
    this.work.update((count) => count + 1);
    try {
      return await work;
    } finally {
      this.work.update((count) => count - 1);
    }
  }

  async close(result?: unknown): Promise<void> {
    // Whoever leaves before the form stands has not seen what they wrote earlier.
    if (this.isReady()) this.edition?.forget();
    await this.navigation.close(result);
  }

  /** Its own buttons leave a form always, everything else only one that nobody has touched. */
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

/** For the providers of a screen that is a form. */
export const formDialog = [FormDialog, errorsWhileTyping];
