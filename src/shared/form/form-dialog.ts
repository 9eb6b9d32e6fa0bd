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
  untracked,
  type WritableSignal,
} from '@angular/core';
import type { FieldState, FieldTree } from '@angular/forms/signals';
import { defer, firstValueFrom, type Observable, of, switchMap } from 'rxjs';
import type { UploadList } from '../../services/uploader';
import { Navigation } from '../../app/navigation';
import { Busy, isMissing, isUnreachable } from '../../services/busy';
import { Drafts } from '../../services/drafts';
import { Messages } from '../../services/messages';
import { errorsWhileTyping } from '../errors-while-typing';

/** What every form tells of itself. */
export type FormState = () => Pick<FieldState<unknown>, 'dirty' | 'errorSummary' | 'invalid'>;

/** Every wrong field says what is wrong with it, also those that nobody has touched. */
export function showErrors(form: FormState): void {
  for (const { fieldTree } of form().errorSummary()) (fieldTree as FieldTree<unknown>)().markAsDirty();
}

interface Sending<Answer> {
  /** What the form closes with, made of the answer; else it is true. */
  result?: (answer: Answer) => unknown;
  /** Whether something new has arrived already: asked where only the answer to the last try may have got lost. */
  isThere?: () => Observable<boolean>;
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
  /** The last try had no answer. */
  private isUncertain = false;
  /** Whether the edited record may be saved over what it has become meanwhile. */
  private mayReplace?: () => Promise<boolean>;
  private isAsking = false;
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
   * Keeps what was changed on the device until it is sent or given up, so that it outlives the end of a session.
   * `value` is the form's model; `place` names what it belongs to. Call it where the form is set up.
   */
  keep<Value extends object>(value: WritableSignal<Value>, place: () => string): void {
    const drafts = inject(Drafts);
    const isRestored = signal(false);
    void drafts.restored.then(() => isRestored.set(true));
    this.forget = () => drafts.write(place(), '');
    const fields = computed(() => {
      const form = this.fieldsOf<Value>();
      return form && (Object.keys(value()) as (keyof Value)[]).map((key) => ({ key, state: form[key] }));
    });
    const restoring = effect(() => {
      // What was changed goes over the record that is edited, which comes first.
      if (!isRestored() || this.loading() || !fields()) return;
      restoring.destroy();
      untracked(() => {
        const draft = JSON.parse(drafts.read(place()) || '{}') as Partial<Value>;
        value.update((value) => ({ ...value, ...draft }));
        for (const { key, state } of fields() ?? []) if (key in draft) state().markAsDirty();
      });
    });
    effect(() => {
      const changed = fields()?.filter(({ state }) => state().dirty()) ?? [];
      if (!changed.length) return;
      const draft = JSON.stringify(Object.fromEntries(changed.map(({ key }) => [key, value()[key]])));
      // Only another change in the form brings it back once it was forgotten.
      untracked(() => drafts.write(place(), draft));
    });
  }

  /** Files of the form: one that failed has to be sent again or taken away before the form is saved. */
  expect(uploads: Pick<UploadList<unknown>, 'all'>): void {
    this.uploads.push(uploads);
  }

  /**
   * Fetches the record to edit. Without it there is nothing to save, and the dialog closes. Where somebody else changes
   * one of its `texts` before it is saved, the user decides whose counts.
   */
  async load<Value extends object>(
    request: Observable<Value | null>,
    texts: readonly (keyof Value)[] = [],
  ): Promise<Value | undefined> {
    const failure = 'Erro ao carregar dados';
    this.loading.set(true);
    const answer = await this.busy.run(request, failure);
    if (answer.ok && answer.value) {
      const loaded = answer.value;
      if (texts.length) this.mayReplace = () => this.askToReplace(request, loaded, texts);
      this.loading.set(false);
      return loaded;
    }
    if (answer.ok) void this.messages.presentToast(failure, 'danger');
    await this.leave();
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
   * Sends the form, and closes with true once the server has taken it. While the server keeps the user waiting, another
   * try waits along: sent again, what is new would be there twice.
   */
  async send<Answer>(
    request: Observable<Answer>,
    failure: string | ((error: unknown) => string) = 'Erro ao salvar',
    { result = () => true, isThere }: Sending<Answer> = {},
  ): Promise<boolean> {
    if (this.sending) {
      await this.busy.run(this.sending);
      return false;
    }
    if (this.isAsking) return false;
    if (this.mayReplace) {
      this.isAsking = true;
      const isAllowed = await this.mayReplace();
      this.isAsking = false;
      if (!isAllowed) return false;
    }
    const arriving = defer(() => (this.isUncertain && isThere ? isThere() : of(false))).pipe(
      switchMap((hasArrived) => (hasArrived ? of(undefined as Answer) : request)),
    );
    const sending = firstValueFrom(arriving, { defaultValue: undefined as Answer });
    this.sending = sending;
    const answer = await this.busy.run(sending, failure);
    this.sending = undefined;
    if (answer.ok) await this.close(result(answer.value));
    else this.isUncertain ||= isUnreachable(answer.error);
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
    await this.leave(result);
  }

  private async leave(result?: unknown): Promise<void> {
    // Whoever has left already may have another dialog open.
    if (!this.destroyRef.destroyed) await this.navigation.close(result);
  }

  /** The fields of the form by their names. */
  private fieldsOf<Value>(): Record<keyof Value, FieldTree<unknown>> | undefined {
    return this.form() as unknown as Record<keyof Value, FieldTree<unknown>> | undefined;
  }

  private async askToReplace<Value extends object>(
    request: Observable<Value | null>,
    loaded: Value,
    texts: readonly (keyof Value)[],
  ): Promise<boolean> {
    const current = await this.busy.run(request);
    if (!current.ok && isMissing(current.error)) {
      await this.messages.presentSimpleAlert(
        'Atenção',
        'Outra pessoa excluiu este texto enquanto você escrevia. Copie o que quiser guardar.',
      );
      return false;
    }
    // Whatever else is wrong shows when the form is sent.
    if (!current.ok || !current.value) return true;
    const { value } = current;
    const form = this.fieldsOf<Value>();
    // What is there already may have come from here, where only the answer got lost.
    const isMine = (text: keyof Value) => value[text] === form?.[text]?.().value();
    if (texts.every((text) => value[text] === loaded[text] || isMine(text))) return true;
    return this.messages.presentQuestion(
      'Atenção',
      'Outra pessoa alterou este texto enquanto você escrevia. Se você salvar, a alteração dela se perde.',
      'Salvar assim mesmo',
      'Cancelar',
    );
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
