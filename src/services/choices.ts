import { inject, Service } from '@angular/core';
import { addIcons } from 'ionicons';
import { close, trash } from 'ionicons/icons';
import { PLATFORM } from '../platform/platform';
import { Messages } from './messages';
import { isDesk, Overlays, swallowSecondClicks } from './overlays';

interface Choice<Value> {
  text: string;
  value: Value;
  destructive?: boolean;
  /** Left out on iOS, whose sheets have none. */
  icon?: string;
}

addIcons({ close, trash });

/** Room for one of them, in pixels. */
const ROW = 56;

/** In a window choices open at the button that was pressed. Answers where, as a value of `inset`. */
function besideButton(rows: number): string | undefined {
  const button = document.activeElement?.closest('button, ion-button, ion-item-option, ion-item');
  if (!button || !isDesk()) return undefined;
  const { top, bottom, right, left } = button.getBoundingClientRect();
  const across = left < innerWidth / 2 ? ['auto', `${left}px`] : [`${innerWidth - right}px`, 'auto'];
  const [above, below] =
    bottom + Math.min(rows * ROW, innerHeight / 2) < innerHeight
      ? [`${bottom + 4}px`, 'auto']
      : ['auto', `${innerHeight - top + 4}px`];
  return [above, across[0], below, across[1]].join(' ');
}

/** Choices from the foot of the screen, or at their button. Texts are translated here. */
@Service()
export class Choices {
  private readonly overlays = inject(Overlays);
  private readonly messages = inject(Messages);
  private readonly isIos = inject(PLATFORM) === 'ios';

  /** The chosen value, or nothing. */
  async choose<Value>(choices: Choice<Value>[], header?: string): Promise<Value | undefined> {
    const opened = await this.overlays.openChoice(() => this.open<Value>(choices, header));
    if (!opened) return undefined;
    const letClicksPass = swallowSecondClicks();
    const { data } = await opened.outcome;
    letClicksPass();
    return data;
  }

  /** Asks before something is removed. */
  async confirm(text: string, header?: string): Promise<boolean> {
    return (await this.choose([{ text, value: true, destructive: true, icon: 'trash' }], header)) ?? false;
  }

  /** The chosen one of those among which one may count already, or nothing. */
  async select<Value>(
    choices: readonly { text: string; value: Value }[],
    header: string,
    { current, missing }: { current?: Value; missing?: string } = {},
  ): Promise<Value | undefined> {
    const opened = await this.overlays.openChoice(async () => {
      const alerts = await this.overlays.alerts();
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

  /** Only the sheet's coming is waited for. */
  private async open<Value>(
    choices: Choice<Value>[],
    header?: string,
  ): Promise<{ outcome: Promise<{ data?: Value }> }> {
    const inset = besideButton(choices.length + (header ? 1 : 0));
    const hasIcons = !this.isIos && choices.some(({ icon }) => icon);
    const actionSheets = await this.overlays.actionSheets();
    const sheet = await actionSheets.create({
      // An empty one would have a line of its own.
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
