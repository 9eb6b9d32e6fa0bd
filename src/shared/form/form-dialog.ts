import type {} from '@ionic/core';
import {
  afterNextRender,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  Injectable,
  signal,
  type WritableSignal,
} from '@angular/core';
import type { FieldState, FieldTree } from '@angular/forms/signals';
import { firstValueFrom, type Observable } from 'rxjs';
import type { UploadList } from '../../services/uploader';
import { Navigation } from '../../app/navigation';
import { Busy } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { errorsWhileTyping } from '../errors-while-typing';

/** What every form tells of itself. */
export type FormState = () => Pick<FieldState<unknown>, 'dirty' | 'errorSummary' | 'invalid'>;

/** Every wrong field says what is wrong with it, also those that nobody has touched. */
export function showErrors(form: FormState): void {
  for (const { fieldTree } of form().errorSummary()) (fieldTree as FieldTree<unknown>)().markAsDirty();
}

/** How a form's dialog lives: it loads what is edited, checks, sends, and does not close over what was typed. */
@Injectable()
export class FormDialog {
  private readonly busy = inject(Busy);
  private readonly messages = inject(Messages);
  private readonly navigation = inject(Navigation);
  private readonly destroyRef = inject(DestroyRef);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  private readonly loading = signal(false);
  /** What is on its way to the server for this form, such as files. */
  private readonly work = signal(0);
  private readonly form = signal<FormState | undefined>(undefined);

  private forget = (): void => undefined;
  /** The form on its way to the server. */
  private sending?: Promise<unknown>;
  private readonly uploads: Pick<UploadList<unknown>, 'all'>[] = [];

  /** It can't be saved yet. */
  readonly isWaiting = computed(() => this.loading() || this.work() > 0);

  constructor() {
    afterNextRender(() => this.guard());
  }

  /** The form whose typed text must not get lost. */
  attach(form: FormState): void {
    this.form.set(form);
  }

  /**
   * Keeps what is typed on the device until it is sent or given up, so that it outlives the end of a session. `place`
   * names what it belongs to. Call it where the form is set up.
   */
  keep<Value extends object>(value: WritableSignal<Value>, place: () => string): void {
    const drafts = inject(Drafts);
    this.forget = () => drafts.write(place(), '');
    void drafts.restored.then(() => {
      const draft = drafts.read(place());
      if (draft) value.update((value) => ({ ...value, ...(JSON.parse(draft) as Partial<Value>) }));
    });
    effect(() => {
      if (this.form()?.().dirty()) drafts.write(place(), JSON.stringify(value()));
    });
  }

  /** Files of the form: one that failed has to be sent again or taken away before the form is saved. */
  expect(uploads: Pick<UploadList<unknown>, 'all'>): void {
    this.uploads.push(uploads);
  }

  /** Fetches the record to edit. Without it there is nothing to save, and the dialog closes. */
  async load<Value>(
    request: Observable<Value>,
    failure = 'Erro ao carregar dados',
  ): Promise<NonNullable<Value> | undefined> {
    this.loading.set(true);
    const answer = await this.busy.run(request, failure);
    if (answer.ok && answer.value) {
      this.loading.set(false);
      return answer.value;
    }
    if (answer.ok) void this.messages.presentToast(failure, 'danger');
    await this.close();
    return undefined;
  }

  /** Whether the form can be sent. If not, the user is told, and every wrong field says why. */
  check(form: FormState, problem = 'Favor preencher os campos obrigatórios.'): boolean {
    if (this.isWaiting()) {
      void this.messages.presentToast('Aguarde o envio do arquivo', 'danger');
      return false;
    }
    if (this.uploads.some((list) => list.all().length)) {
      // Saved now, the form would go without the file, and nobody would notice.
      void this.messages.presentToast('O arquivo não foi enviado', 'danger');
      setTimeout(() =>
        this.host.querySelector('app-upload-rows ion-item')?.scrollIntoView({ block: 'center' }),
      );
      return false;
    }
    if (!form().invalid()) return true;
    showErrors(form);
    void this.messages.presentToast(problem, 'danger');
    setTimeout(() => this.host.querySelector('.ion-invalid')?.scrollIntoView({ block: 'center' }));
    return false;
  }

  /**
   * Sends the form, and closes once the server has taken it: with true, or with what `result` makes of the answer.
   * While the server keeps the user waiting, another try waits along: sent again, what is new would be there twice.
   */
  async send<Answer>(
    request: Observable<Answer>,
    failure: string | ((error: unknown) => string) = 'Erro ao salvar',
    result: (answer: Answer) => unknown = () => true,
  ): Promise<boolean> {
    if (this.sending) {
      await this.busy.run(this.sending);
      return false;
    }
    const sending = firstValueFrom(request, { defaultValue: undefined as Answer });
    this.sending = sending;
    const answer = await this.busy.run(sending, failure);
    this.sending = undefined;
    if (answer.ok) await this.close(result(answer.value));
    return answer.ok;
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
    this.forget();
    // Whoever has left already may have another dialog open.
    if (!this.destroyRef.destroyed) await this.navigation.close(result);
  }

  /** Back, Escape and a tap beside the dialog leave a form that nobody has touched; else only its own buttons do. */
  private guard(): void {
    const modal = this.host.closest('ion-modal');
    if (!modal) return;
    const { canDismiss } = modal;
    modal.canDismiss = (data, role) => {
      const isMeant = role === 'done' || role === 'replaced';
      const isWorking = this.work() > 0;
      if (!isMeant && (isWorking || this.form()?.().dirty())) {
        const reason = isWorking ? 'Aguarde o envio do arquivo' : 'Toque em Cancelar para sair sem salvar';
        void this.messages.presentToast(reason, 'info');
        return Promise.resolve(false);
      }
      return typeof canDismiss === 'function' ? canDismiss(data, role) : Promise.resolve(canDismiss);
    };
  }
}

/** For the providers of a screen that is a form. */
export const formDialog = [FormDialog, errorsWhileTyping];
