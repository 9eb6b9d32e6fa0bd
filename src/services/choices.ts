import { inject, Service } from '@angular/core';
import { Overlays } from './overlays';
import { UtilServiceProvider } from './util';

interface Choice<Value> {
  text: string;
  value: Value;
  destructive?: boolean;
}

/** Choices from the foot of the screen. Texts are translated here. */
@Service()
export class Choices {
  private readonly overlays = inject(Overlays);
  private readonly util = inject(UtilServiceProvider);

  /** The chosen value, or nothing. */
  async choose<Value>(choices: Choice<Value>[], header?: string): Promise<Value | undefined> {
    const sheet = await (
      await this.overlays.actionSheets()
    ).create({
      header: header && this.util.translate(header),
      buttons: [
        ...choices.map(({ text, value, destructive }) => ({
          text: this.util.translate(text),
          role: destructive ? 'destructive' : undefined,
          data: value,
        })),
        { text: this.util.translate('Cancelar'), role: 'cancel' },
      ],
    });
    await sheet.present();
    return (await sheet.onDidDismiss<Value>()).data;
  }

  async confirm(text: string): Promise<boolean> {
    return (await this.choose([{ text, value: true, destructive: true }])) ?? false;
  }
}
