import { inject, Service } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { blockClickedButton, ignoreSecondClickOfDoubleClicks } from './click-blocking';
import { Overlays, presentOverlayUntilClosed } from './overlays';

export type ToastKind = 'success' | 'danger' | 'info';

interface DisplayedToast {
  toast?: HTMLIonToastElement;
  closeTimer?: ReturnType<typeof setTimeout>;
  isOutOfDate?: boolean;
}

function restartToastCloseTimer(displayedToast: DisplayedToast): void {
  clearTimeout(displayedToast.closeTimer);
  displayedToast.closeTimer = setTimeout(() => void displayedToast.toast?.dismiss(), 5_000);
}

/** Values for the placeholders of a phrase, such as "{{name}}". */
type PlaceholderValues = Record<string, string | number>;

/** Returns the topmost visible header. Toasts appear below it, so that they don't cover its buttons. */
export function findTopmostVisiblePageHeader(): HTMLElement | undefined {
  const headers = document.querySelectorAll<HTMLElement>('.ion-page:not(.ion-page-hidden) ion-header');
  return [...headers].filter(({ offsetHeight }) => offsetHeight > 0).at(-1);
}

/**
 * Waits up to 500 ms for the open dialog to close. Forms usually close after a success, and the toast must then appear
 * on the page below.
 */
const waitForDialogToClose = () =>
  Promise.race([
    findTopmostVisiblePageHeader()?.closest('ion-modal')?.onDidDismiss(),
    new Promise((resolve) => setTimeout(resolve, 500)),
  ]);

export interface Prompt {
  header: string;
  placeholder?: string;
  value?: string;
  /** The maximum number of characters. */
  maxLength?: number;
  confirmText: string;
  /** The error message if the user confirms an empty field. Without this message, an empty text is accepted. */
  requiredError?: string;
  /**
   * Stores the text at each change, because the session may end or another page may open before the user answers.
   * "Cancelar" stores an empty text. Without this function, the prompt stays open above the other page.
   */
  storeDraft?: (text: string) => void;
}

/** The class of text prompts that close when another page opens, and whose text is restored later. */
export const RESTORABLE_PROMPT_CLASS = 'restorable';

/** Shows toasts, alerts and questions in the user's language. Phrases are passed in Portuguese. */
@Service()
export class Messages {
  private readonly overlays = inject(Overlays);
  private readonly translations = inject(TranslateService);
  /** The error and info toasts that are displayed, by their text. */
  private readonly displayedToasts = new Map<string, DisplayedToast>();

  /**
   * Set when the server has rejected the session's token. Resolves to true if the session has expired. Errors are then
   * not displayed, because the expired session has caused them.
   */
  hasSessionExpired?: Promise<boolean>;

  private readonly displayedQuestions = new Set<string>();

  async presentToast(phrase: string, kind: ToastKind, values?: PlaceholderValues): Promise<void> {
    if (kind === 'danger' && this.hasSessionExpired && (await this.hasSessionExpired)) return;
    const message = this.translate(phrase, values);
    // If the same error occurs again, its toast stays displayed for longer.
    const displayed = this.displayedToasts.get(message);
    if (displayed) return restartToastCloseTimer(displayed);
    // Closes earlier error messages, because the new toast would cover them.
    if (kind !== 'danger') {
      for (const { toast } of this.displayedToasts.values()) void toast?.dismiss();
      this.displayedToasts.clear();
    }
    const newToast: DisplayedToast = {};
    if (kind !== 'success') this.displayedToasts.set(message, newToast);
    const forget = () => {
      if (this.displayedToasts.get(message) === newToast) this.displayedToasts.delete(message);
    };
    try {
      if (kind === 'success') await waitForDialogToClose();
      this.closeSuccessToasts('.toast-success, ion-toast.avatar');
      const toasts = await this.overlays.getToastController();
      newToast.toast = await toasts.create({
        message,
        position: 'top',
        positionAnchor: findTopmostVisiblePageHeader(),
        cssClass: `toast-${kind}`,
        buttons: [{ text: 'OK', role: 'cancel' }],
      });
    } catch (error) {
      // Without this line, the same error would never be displayed again.
      forget();
      throw error;
    }
    if (newToast.isOutOfDate) return newToast.toast.remove();
    // Closes the toast together with the dialog, because the toast would cover the header of the page below.
    if (kind === 'success')
      void findTopmostVisiblePageHeader()
        ?.closest('ion-modal')
        ?.onWillDismiss()
        .then(() => newToast.toast?.dismiss());
    void newToast.toast.onDidDismiss().then(forget);
    // A tap closes the toast, because the user may want to press a button below it.
    newToast.toast.addEventListener('click', () => void newToast.toast?.dismiss());
    // Not awaited, so that the caller does not have to wait for the animation.
    void newToast.toast.present();
    restartToastCloseTimer(newToast);
  }

  /** Closes success toasts before a new message appears, because the new toast may be too small to cover them. */
  closeSuccessToasts(selector = '.toast-success'): void {
    for (const toast of document.querySelectorAll<HTMLIonToastElement>(selector)) void toast.dismiss();
  }

  /** Closes an error toast that is out of date, such as after a successful second attempt. */
  closeOutdatedToast(phrase: string): void {
    const message = this.translate(phrase);
    const displayed = this.displayedToasts.get(message);
    if (!displayed) return;
    // If the same error occurs while the toast fades out, a new toast must appear.
    this.displayedToasts.delete(message);
    displayed.isOutOfDate = true;
    void displayed.toast?.dismiss();
  }

  /** Resolves when the user has closed the alert. */
  async presentSimpleAlert(header: string, message: string, button = 'OK'): Promise<void> {
    const alerts = await this.overlays.getAlertController();
    const alert = await alerts.create({
      header: this.translate(header),
      message: this.translate(message),
      buttons: [this.translate(button)],
    });
    // Does not wait until the alert has faded out, because the page below can already be used.
    const closing = alert.onWillDismiss();
    void closing.then(() => ignoreSecondClickOfDoubleClicks()());
    await alert.present();
    await closing;
  }

  /** Returns whether the user pressed the button with `confirmText`. */
  async presentQuestion(
    header: string,
    message: string,
    confirmText: string,
    cancelText: string,
  ): Promise<boolean> {
    // A double tap would open two questions, and the user could confirm both.
    const question = header + message;
    if (this.displayedQuestions.has(question)) return false;
    this.displayedQuestions.add(question);
    blockClickedButton();
    try {
      const alerts = await this.overlays.getAlertController();
      const alert = await alerts.create({
        header: this.translate(header),
        message: this.translate(message),
        buttons: [
          { text: this.translate(cancelText), role: 'cancel' },
          { text: this.translate(confirmText), role: 'yes' },
        ],
      });
      void alert.onWillDismiss().then(() => ignoreSecondClickOfDoubleClicks()());
      return (await presentOverlayUntilClosed(alert)).role === 'yes';
    } finally {
      this.displayedQuestions.delete(question);
    }
  }

  /** Asks for a short text. Returns undefined if the user cancels. */
  async presentPrompt({
    header,
    placeholder = '',
    value,
    maxLength,
    confirmText,
    requiredError,
    storeDraft,
  }: Prompt): Promise<string | undefined> {
    const accept = ({ text }: { text: string }) => {
      if (!requiredError) return true;
      if (text.trim()) this.closeOutdatedToast(requiredError);
      else void this.presentToast(requiredError, 'danger');
      return !!text.trim();
    };
    const alerts = await this.overlays.getAlertController();
    const alert = await alerts.create({
      header: this.translate(header),
      inputs: [
        {
          name: 'text',
          value,
          placeholder: this.translate(placeholder),
          attributes: { 'aria-label': this.translate(header), maxlength: maxLength },
        },
      ],
      buttons: [
        { text: this.translate('Cancelar'), role: 'cancel' },
        { text: this.translate(confirmText), role: 'yes', handler: accept },
      ],
      cssClass: storeDraft && RESTORABLE_PROMPT_CLASS,
      // Keeps Escape or a tap outside the dialog from discarding the typed text.
      backdropDismiss: !value,
    });
    alert.addEventListener('input', ({ target }) => {
      const { value } = target as HTMLInputElement;
      alert.backdropDismiss = !value;
      storeDraft?.(value);
    });
    alert.addEventListener('keydown', (event) => {
      const { key, target, isComposing } = event;
      if (key === 'Escape' && !alert.backdropDismiss)
        void this.presentToast('Toque em Cancelar para sair sem salvar', 'info');
      if (key !== 'Enter' || isComposing || !(target instanceof HTMLInputElement)) return;
      // When the alert closes, the button that has opened it gets the focus again. Without this line, the same key
      // press would also press this button.
      event.preventDefault();
      alert.querySelector<HTMLElement>('.alert-button-role-yes')?.click();
    });
    const { role, data } = await presentOverlayUntilClosed<{ values: { text: string } }>(alert);
    if (role === 'yes') return data?.values.text;
    if (role !== 'replaced') storeDraft?.('');
    return undefined;
  }

  /** Returns the phrase in the app's language. A text without a translation stays unchanged. */
  translate(phrase: string, values: PlaceholderValues = {}): string {
    const text = phrase && (this.translations.instant(phrase) as string);
    return text.replace(/\{\{(\w+)\}\}/g, (placeholder, name: string) => String(values[name] ?? placeholder));
  }
}
