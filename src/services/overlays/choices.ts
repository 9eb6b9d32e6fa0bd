import { inject, Service } from '@angular/core';
import { addIcons } from 'ionicons';
import { close, trash } from 'ionicons/icons';
import { hasPhysicalKeyboard } from '../../platform/keyboard';
import { PLATFORM } from '../../platform/platform';
import { getClickedButtonArea, ignoreSecondClickOfDoubleClicks } from './click-blocking';
import { Messages } from './messages';
import { isLargeWindow, Overlays } from './overlays';

interface Choice<Value> {
  text: string;
  value: Value;
  destructive?: boolean;
  /** Not displayed on iOS, where action sheets have no icons. */
  icon?: string;
}

addIcons({ close, trash });

/** The height of one choice in an action sheet. Used to check whether there is enough room below the pressed button. */
const ACTION_SHEET_ROW_HEIGHT_PX = 56;

/** On desktop an action sheet opens next to the pressed button. Returns its position as a CSS `inset` value. */
function getActionSheetPositionNextToButton(rowCount: number): string | undefined {
  const focusedButton = document.activeElement?.closest('button, ion-button, ion-item-option, ion-item');
  const buttonArea =
    focusedButton?.getBoundingClientRect() ??
    // On a Mac, Safari doesn't focus a clicked button.
    (hasPhysicalKeyboard() ? getClickedButtonArea() : undefined);
  if (!buttonArea || !isLargeWindow()) return undefined;
  const { top, bottom, right, left } = buttonArea;
  const sideInsets = left < innerWidth / 2 ? ['auto', `${left}px`] : [`${innerWidth - right}px`, 'auto'];
  const [topInset, bottomInset] =
    bottom + Math.min(rowCount * ACTION_SHEET_ROW_HEIGHT_PX, innerHeight / 2) < innerHeight
      ? [`${bottom + 4}px`, 'auto']
      : ['auto', `${innerHeight - top + 4}px`];
  return [topInset, sideInsets[0], bottomInset, sideInsets[1]].join(' ');
}

/** Lets the user choose from an action sheet or from radio buttons. Translates the texts. */
@Service()
export class Choices {
  private readonly overlays = inject(Overlays);
  private readonly messages = inject(Messages);
  private readonly isIos = inject(PLATFORM) === 'ios';

  /**
   * Opens an action sheet. Returns the chosen value when the sheet has closed, or undefined if the user cancels.
   *
   * `onTap` receives the chosen value during the tap. Safari opens file choosers and windows, and copies texts, only
   * during a tap. After the closing animation it is too late.
   */
  async letUserChoose<Value>(
    choices: Choice<Value>[],
    header?: string,
    onTap?: (value: Value) => unknown,
  ): Promise<Value | undefined> {
    const opened = await this.overlays.openChoiceDialog(() =>
      this.openActionSheet<Value>(choices, header, onTap),
    );
    if (!opened) return undefined;
    const acceptSecondClicks = ignoreSecondClickOfDoubleClicks();
    const { data } = await opened.outcome;
    acceptSecondClicks();
    return data;
  }

  /** `text` is the label of the button that deletes. Returns false if the user cancels. */
  async confirmDeletion(text: string, header?: string): Promise<boolean> {
    return (
      (await this.letUserChoose([{ text, value: true, destructive: true, icon: 'trash' }], header)) ?? false
    );
  }

  /**
   * Opens a dialog with radio buttons. The value `current` is selected at first. Returns undefined if the user cancels
   * the dialog or selects nothing. If the user confirms without a selection, `missing` is shown as an error message.
   */
  async letUserChooseWithRadioButtons<Value>(
    choices: readonly { text: string; value: Value }[],
    header: string,
    { current, missing }: { current?: Value; missing?: string } = {},
  ): Promise<Value | undefined> {
    const opened = await this.overlays.openChoiceDialog(async () => {
      const alerts = await this.overlays.getAlertController();
      const alert = await alerts.create({
        header: this.messages.translate(header),
        inputs: choices.map(({ text, value }) => ({
          type: 'radio',
          label: this.messages.translate(text),
          value,
          checked: value === current,
        })),
        buttons: [
          { text: this.messages.translate('Cancelar'), role: 'cancel' },
          { text: this.messages.translate('Selecionar'), role: 'select' },
        ],
      });
      const outcome = alert.onDidDismiss<{ values?: Value }>();
      await alert.present();
      return { outcome };
    });
    const { role, data } = (await opened?.outcome) ?? {};
    if (role !== 'select') return undefined;
    if (missing && data?.values === undefined) void this.messages.presentToast(missing, 'danger');
    return data?.values;
  }

  /** Resolves when the action sheet is displayed. `outcome` resolves when the action sheet has closed. */
  private async openActionSheet<Value>(
    choices: Choice<Value>[],
    header?: string,
    onTap?: (value: Value) => unknown,
  ): Promise<{ outcome: Promise<{ data?: Value }> }> {
    const inset = getActionSheetPositionNextToButton(choices.length + (header ? 1 : 0));
    const hasIcons = !this.isIos && choices.some(({ icon }) => icon);
    const actionSheets = await this.overlays.getActionSheetController();
    const sheet = await actionSheets.create({
      // Ionic displays an empty header as an empty line.
      header: header ? this.messages.translate(header) : undefined,
      htmlAttributes: header ? undefined : { 'aria-label': this.messages.translate('Opções') },
      cssClass: inset && 'at-button',
      animated: !inset,
      buttons: [
        ...choices.map(({ text, value, destructive, icon }) => ({
          text: this.messages.translate(text),
          role: destructive ? 'destructive' : undefined,
          icon: hasIcons ? icon : undefined,
          data: value,
          // If a handler returned false, the sheet would stay open.
          handler: () => void onTap?.(value),
        })),
        {
          text: this.messages.translate('Cancelar'),
          role: 'cancel',
          icon: hasIcons ? 'close' : undefined,
        },
      ],
    });
    if (inset) sheet.style.setProperty('--inset', inset);
    const outcome = sheet.onDidDismiss<Value>();
    await sheet.present();
    return { outcome };
  }
}
