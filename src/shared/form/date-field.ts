import { booleanAttribute, Component, computed, inject, input, model, signal } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { today } from '../../records/day';
import { Messages } from '../../services/messages';
import { ui } from '../ui';
import { FieldControl } from './field-control';
import { Wheels } from './wheels';

/**
 * A calendar day, "YYYY-MM-DD", with an hour a moment that names its time zone, or only an hour, "HH:mm". Picked on
 * wheels: far years are as near as this one, and hours are counted alike in every browser.
 */
@Component({
  selector: 'app-date-field',
  imports: [ui, TranslatePipe],
  template: `
    <ion-input
      aria-haspopup="dialog"
      fill="outline"
      labelPlacement="stacked"
      [isWrong]="isWrong()"
      [required]="required()"
      [readonly]="true"
      [disabled]="disabled()"
      [label]="label() | translate"
      [placeholder]="placeholder() | translate"
      [errorText]="problem()"
      [value]="text()"
      (click)="show()"
      (keydown.enter)="$event.preventDefault(); show()"
      (keydown.space)="$event.preventDefault(); show()"
    />
    <ion-popover
      role="dialog"
      [attr.aria-label]="(open() ? label() : 'Selecionar') | translate"
      [isOpen]="open()"
      (didPresent)="prepareWheels($event.target)"
      (didDismiss)="open.set(false)"
    >
      <ng-template>
        <ion-datetime
          [presentation]="onlyHour() ? 'time' : withHour() ? 'date-time' : 'date'"
          hourCycle="h23"
          size="cover"
          [preferWheel]="true"
          [value]="shown()"
          [min]="firstDay()"
          [max]="lastDay()"
          [locale]="language()"
          (ionChange)="pick($event.detail.value)"
        >
          <ion-buttons slot="buttons">
            @if (clearText(); as text) {
              <ion-button color="primary" (click)="clear()">{{ text | translate }}</ion-button>
            }
            <ion-button color="primary" (click)="open.set(false)">{{ 'Cancelar' | translate }}</ion-button>
            <ion-button color="primary" strong (click)="confirm($event.target)">
              {{ 'Selecionar' | translate }}
            </ion-button>
          </ion-buttons>
        </ion-datetime>
      </ng-template>
    </ion-popover>
  `,
  styles: `
    ion-popover {
      --width: min(360px, 94vw);
    }
    ion-buttons {
      flex-wrap: wrap;
      justify-content: end;
    }
    ion-buttons ion-button {
      min-height: 44px;
    }
    ion-input {
      cursor: pointer;
    }
  `,
})
export class DateField extends FieldControl implements FormValueControl<string> {
  readonly value = model('');
  readonly label = input.required<string>();
  readonly placeholder = input('Selecione a data');
  readonly withHour = input(false, { transform: booleanAttribute });
  readonly onlyHour = input(false, { transform: booleanAttribute });
  /** The first and the last day that can be picked, "YYYY-MM-DD". */
  readonly firstDay = input<string>();
  /** Left to themselves, the wheels end with this year. */
  readonly lastDay = input('2099-12-31');
  /** Where the wheels stand while there is no value; else at this moment. */
  readonly startAt = input<string>();
  /** The button that empties the field; without a text there is none. */
  readonly clearText = input('');

  protected readonly open = signal(false);
  private readonly messages = inject(Messages);
  private readonly texts = inject(TranslateService);
  protected readonly language = this.texts.currentLang;
  private readonly wheels = new Wheels((phrase) => this.texts.instant(phrase) as string);
  /** The wheels know no time zones: they show the moment as this device's clock does. */
  protected readonly shown = computed(() => {
    const value = this.value() || this.startAt();
    if (value && this.onlyHour()) return `${today()}T${value}`;
    return value && this.withHour() ? dayjs(value).format('YYYY-MM-DDTHH:mm') : value;
  });
  protected readonly text = computed(() => {
    const value = this.value();
    this.language();
    if (this.onlyHour()) return value;
    return value && dayjs(value).format(this.withHour() ? 'D MMM YYYY HH:mm' : 'D MMM YYYY');
  });

  protected show(): void {
    if (this.disabled()) return;
    const isNone = (this.firstDay() ?? '') > this.lastDay();
    if (isNone) void this.messages.presentToast('Não há datas disponíveis', 'info');
    else this.open.set(true);
  }

  protected prepareWheels(popover: EventTarget | null): void {
    const picker = (popover as HTMLElement).querySelector('ion-datetime');
    if (picker) this.wheels.prepare(picker, () => void this.confirm(picker));
  }

  protected pick(value: string | string[] | null | undefined): void {
    // Cleared means none: "Selecionar" can still be pressed while the wheels go.
    if (!this.open() || typeof value !== 'string') return;
    const day = value.slice(0, 10);
    this.value.set(this.onlyHour() ? value.slice(11, 16) : this.withHour() ? dayjs(value).format() : day);
  }

  protected clear(): void {
    this.value.set('');
    this.open.set(false);
  }

  protected async confirm(button: EventTarget | null): Promise<void> {
    const picker = (button as HTMLElement).closest('ion-datetime');
    await this.wheels.rest();
    await picker?.confirm();
    this.open.set(false);
  }
}
