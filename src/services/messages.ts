import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { outcomeOf, Overlays, swallowSecondClicks } from './overlays';

export type ToastKind = 'success' | 'danger' | 'info' | 'chat';

const toastClasses: Record<ToastKind, string[]> = {
  success: ['toast-success'],
  danger: ['toast-danger'],
  info: ['toast-info'],
  chat: ['toast-info', 'avatar'],
};

interface Told {
  toast?: HTMLIonToastElement;
  end?: ReturnType<typeof setTimeout>;
  isOutOfDate?: boolean;
}

/** It stands long enough to be read, from now on. */
function letStand(told: Told): void {
  clearTimeout(told.end);
  told.end = setTimeout(() => void told.toast?.dismiss(), 5_000);
}

/** Fills the places of a phrase: "{{name}}". */
type Values = Record<string, string | number>;

/** Messages appear below the header on show, whose buttons stay within reach. */
export function headerOnShow(): HTMLElement | undefined {
  const headers = document.querySelectorAll<HTMLElement>('.ion-page:not(.ion-page-hidden) ion-header');
  return [...headers].filter(({ offsetHeight }) => offsetHeight > 0).at(-1);
}

/** What has worked mostly closes its dialog: a message below its header would be left in mid-air. */
const dialogMayClose = () =>
  Promise.race([
    headerOnShow()?.closest('ion-modal')?.onDidDismiss(),
    new Promise((resolve) => setTimeout(resolve, 500)),
  ]);

export interface Prompt {
  header: string;
  placeholder?: string;
  value?: string;
  /** The most characters that the field takes. */
  longest?: number;
  yes: string;
  /** Said when the field is empty; without it, an empty text is an answer too. */
  missing?: string;
}

/** What the app says and asks beside its screens. Takes phrases, and says them in the user's language. */
@Service()
export class Messages {
  private readonly overlays = inject(Overlays);
  private readonly texts = inject(TranslateService);
  /** What is being told. */
  private readonly told = new Map<string, Told>();

  /** Whether the session has ended, once a call was refused. Whatever fails with it is no news beside that. */
  isSessionOver?: Promise<boolean>;

  /** Those that wait for an answer. */
  private readonly questions = new Set<string>();

  async presentToast(phrase: string, kind: ToastKind, values?: Values): Promise<void> {
    if (kind === 'danger' && this.isSessionOver && (await this.isSessionOver)) return;
    const message = this.translate(phrase, values);
    // What fails for the same reason many times is said once, until a while after the last time.
    const known = this.told.get(message);
    if (known) return letStand(known);
    // Below other news, a failure told again would not be seen.
    if (kind !== 'danger') {
      for (const { toast } of this.told.values()) void toast?.dismiss();
      this.told.clear();
    }
    const told: Told = {};
    if (kind === 'danger' || kind === 'info') this.told.set(message, told);
    const forget = () => {
      if (this.told.get(message) === told) this.told.delete(message);
    };
    try {
      if (kind === 'success') await dialogMayClose();
      this.endNews('.toast-success, ion-toast.avatar');
      const toasts = await this.overlays.toasts();
      told.toast = await toasts.create({
        message,
        position: 'top',
        positionAnchor: headerOnShow(),
        cssClass: toastClasses[kind],
        buttons: [{ text: 'OK', role: 'cancel' }],
      });
    } catch (error) {
      // Its code did not come. Once it is there, the message is news again.
      forget();
      throw error;
    }
    if (told.isOutOfDate) return told.toast.remove();
    // Below a header that is gone, it would lie over another one.
    if (kind === 'success')
      void headerOnShow()
        ?.closest('ion-modal')
        ?.onWillDismiss()
        .then(() => told.toast?.dismiss());
    void told.toast.onDidDismiss().then(forget);
    // Who taps it wants what lies below it.
    told.toast.addEventListener('click', () => void told.toast?.dismiss());
    // While it slides in, the button that has led to it can be pressed again.
    void told.toast.present();
    letStand(told);
  }

  /** What went well before is no news beside something newer, and would be seen around it. */
  endNews(kinds = '.toast-success'): void {
    for (const toast of document.querySelectorAll<HTMLIonToastElement>(kinds)) void toast.dismiss();
  }

  /** What was said is out of date, such as after another try that has worked. */
  withdraw(phrase: string): void {
    const message = this.translate(phrase);
    const told = this.told.get(message);
    if (!told) return;
    // Should it fail again before this one has faded, it is told again.
    this.told.delete(message);
    told.isOutOfDate = true;
    void told.toast?.dismiss();
  }

  /** Settles when the alert has been closed, in whatever way. */
  async presentSimpleAlert(header: string, message: string, button = 'OK'): Promise<void> {
    const alerts = await this.overlays.alerts();
    const alert = await alerts.create({
      header: this.translate(header),
      message: this.translate(message),
      buttons: [this.translate(button)],
    });
    // While it fades, what lies below it can be used again.
    const closing = alert.onWillDismiss();
    void closing.then(() => swallowSecondClicks()());
    await alert.present();
    await closing;
  }

  /** Whether the user chose the one button that goes ahead. */
  async presentQuestion(header: string, message: string, yes: string, no: string): Promise<boolean> {
    // After a double tap two questions would lie over each other, and two yeses send twice.
    const question = header + message;
    if (this.questions.has(question)) return false;
    this.questions.add(question);
    try {
      const alerts = await this.overlays.alerts();
      const alert = await alerts.create({
        header: this.translate(header),
        message: this.translate(message),
        buttons: [
          { text: this.translate(no), role: 'cancel' },
          { text: this.translate(yes), role: 'yes' },
        ],
      });
      void alert.onWillDismiss().then(() => swallowSecondClicks()());
      return (await outcomeOf(alert)).role === 'yes';
    } finally {
      this.questions.delete(question);
    }
  }

  /** Asks for a short text; nothing when the user changes their mind. */
  async presentPrompt({
    header,
    placeholder = '',
    value,
    longest,
    yes,
    missing,
  }: Prompt): Promise<string | undefined> {
    const take = ({ text }: { text: string }) => {
      if (!missing) return true;
      if (text.trim()) this.withdraw(missing);
      else void this.presentToast(missing, 'danger');
      return !!text.trim();
    };
    const alerts = await this.overlays.alerts();
    const alert = await alerts.create({
      header: this.translate(header),
      inputs: [
        {
          name: 'text',
          value,
          placeholder: this.translate(placeholder),
          attributes: { 'aria-label': this.translate(header), maxlength: longest },
        },
      ],
      buttons: [
        { text: this.translate('Cancelar'), role: 'cancel' },
        { text: this.translate(yes), role: 'yes', handler: take },
      ],
      // Escape or a tap beside the dialog would lose what was typed.
      backdropDismiss: !value,
    });
    alert.addEventListener('input', ({ target }) => {
      alert.backdropDismiss = !(target as HTMLInputElement).value;
    });
    alert.addEventListener('keydown', (event) => {
      const { key, target, isComposing } = event;
      if (key === 'Escape' && !alert.backdropDismiss)
        void this.presentToast('Toque em Cancelar para sair sem salvar', 'info');
      if (key !== 'Enter' || isComposing || !(target instanceof HTMLInputElement)) return;
      // The key would also press the button that asked, as soon as that has the focus again.
      event.preventDefault();
      alert.querySelector<HTMLElement>('.alert-button-role-yes')?.click();
    });
    const { role, data } = await outcomeOf<{ values: { text: string } }>(alert);
    return role === 'yes' ? data?.values.text : undefined;
  }

  /** The phrase in the app's current language; text that is no phrase of the app stays as it is. */
  translate(phrase: string, values: Values = {}): string {
    const text = phrase && (this.texts.instant(phrase) as string);
    return text.replace(/\{\{(\w+)\}\}/g, (place, name: string) => String(values[name] ?? place));
  }
}
