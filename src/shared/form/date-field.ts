import {
  afterRenderEffect,
  booleanAttribute,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  model,
  signal,
  viewChild,
} from '@angular/core';
import { type FormValueControl, type ParseResult, transformedValue } from '@angular/forms/signals';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { addIcons } from 'ionicons';
import { calendarOutline, timeOutline } from 'ionicons/icons';
import { hasKeys } from '../../platform/keys';
import { today } from '../../records/day';
import { Messages } from '../../services/messages';
import { ui } from '../ui';
import { FieldControl } from './field-control';
import { NextInputDirective } from './next-input';
import { readDay, readHour, readMoment } from './typed-date';
import { Wheels } from './wheels';

const displayDay = (day: string) => dayjs(day).format('D MMM YYYY');
const NO_DAYS = 'Não há datas disponíveis';

addIcons({ calendarOutline, timeOutline });

/**
 * A calendar day, "YYYY-MM-DD", with an hour a moment that names its time zone, or only an hour, "HH:mm".
 *
 * With a keyboard, the date is typed in any usual form. The text is read when the user leaves the field, and then displayed
 * like all dates. A text that is no allowed date stays as it is and makes the field invalid: the value is then empty.
 * Without a keyboard, the field only opens the picker.
 */
@Component({
  selector: 'app-date-field',
  imports: [ui, NextInputDirective, TranslatePipe],
  template: `
    <ion-input
      #field
      tabindex="0"
      fill="outline"
      labelPlacement="stacked"
      autocomplete="off"
      [attr.aria-haspopup]="canType ? null : 'dialog'"
      [isWrong]="isWrong() || isUnreadable()"
      [required]="required()"
      [readonly]="!canType"
      [disabled]="disabled()"
      [label]="label() | translate"
      [placeholder]="placeholder() | translate"
      [errorText]="isUnreadable() ? errorText(text.parseErrors()) : problem()"
      (ionInput)="isUnreadable() && text.set(typedIn(field))"
      (ionChange)="read(field)"
      (mousedown)="takeFocus($event)"
      (focusin)="selectText($event)"
      (click)="canType || show()"
      (keydown)="press($event, field)"
    >
      @if (canType) {
        <button
          slot="end"
          type="button"
          tabindex="-1"
          aria-haspopup="dialog"
          [disabled]="disabled()"
          [attr.aria-label]="(onlyHour() ? 'Escolher hora' : 'Escolher data') | translate"
          (click)="show()"
        >
          <ion-icon [name]="onlyHour() ? 'time-outline' : 'calendar-outline'" />
        </button>
      }
    </ion-input>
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
    ion-input[readonly] {
      cursor: pointer;
    }
    ion-input button {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      margin-inline-end: -12px;
      font-size: 22px;
      color: var(--muted);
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

  protected readonly canType = hasKeys();
  protected readonly open = signal(false);
  private readonly messages = inject(Messages);
  private readonly texts = inject(TranslateService);
  protected readonly language = this.texts.currentLang;
  private readonly wheels = new Wheels((phrase) => this.texts.instant(phrase) as string);
  /** The picker knows no time zones: it shows the moment as this device's clock does. */
  protected readonly shown = computed(() => {
    const value = this.value() || this.startAt();
    if (value && this.onlyHour()) return `${today()}T${value}`;
    return value && this.withHour() ? dayjs(value).format('YYYY-MM-DDTHH:mm') : value;
  });
  /** The value as the field displays it, or a typed text that is no allowed date. */
  protected readonly text = transformedValue(this.value, {
    format: (value: string) => this.display(value),
    parse: (text: string) => this.parse(text),
  });
  protected readonly isUnreadable = computed(() => this.text.parseErrors().length > 0);
  private readonly range = computed(() => ({ first: this.firstDay() || '1900-01-01', last: this.lastDay() }));
  private readonly hasNoDays = computed(() => this.range().first > this.range().last);

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly field = viewChild.required(IonInput);
  /** The text that the field displayed before the user typed in it. */
  private written = '';

  constructor() {
    super();
    afterRenderEffect(() => this.write(this.text()));
  }

  /** Displays a text, but never in place of one that is being typed: the form may change its dates at the same time. */
  private write(text: string): void {
    const field = this.field();
    const input = this.host.querySelector('input');
    const hasFocus = !!input && input === document.activeElement;
    if (hasFocus && this.typedIn(field) !== this.written) return;
    this.written = text;
    if (this.typedIn(field) === text) return;
    field.value = text;
    // The browser has put the cursor behind the new text, and the next typed date would be added to it.
    if (hasFocus) input.select();
  }

  /** Takes the typed text over as the value. */
  protected read(field: IonInput): void {
    this.text.set(this.typedIn(field));
    if (!this.isUnreadable()) this.text.set(this.display(this.value()));
    this.written = this.typedIn(field);
    this.write(this.text());
  }

  protected typedIn = ({ value }: IonInput): string => `${value ?? ''}`;

  /** A typed date replaces the former one. Browsers select the text only for the Tab key. */
  protected selectText({ target }: Event): void {
    if (this.canType && target instanceof HTMLInputElement) target.select();
  }

  /** The browser would put the cursor into the selected text. */
  protected takeFocus(event: Event): void {
    const { target } = event;
    if (!this.canType || !(target instanceof HTMLInputElement) || target === document.activeElement) return;
    event.preventDefault();
    // If the page scrolled now, the button would be released over another element, and there would be no click.
    target.focus({ preventScroll: true });
  }

  protected press(event: KeyboardEvent, field: IonInput): void {
    const opening = this.canType ? ['ArrowDown'] : ['Enter', ' '];
    if (!opening.includes(event.key)) return;
    event.preventDefault();
    if (this.canType) this.read(field);
    this.show();
  }

  protected show(): void {
    if (this.disabled()) return;
    if (this.hasNoDays()) void this.messages.presentToast(NO_DAYS, 'info');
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
    this.text.set('');
    this.open.set(false);
  }

  protected async confirm(button: EventTarget | null): Promise<void> {
    const picker = (button as HTMLElement).closest('ion-datetime');
    await this.wheels.rest();
    await picker?.confirm();
    this.open.set(false);
  }

  private display(value: string): string {
    this.language();
    if (this.onlyHour() || !value) return value;
    return this.withHour() ? dayjs(value).format('D MMM YYYY HH:mm') : displayDay(value);
  }

  private parse(text: string): ParseResult<string> {
    const value = text.trim() && this.toValue(text);
    return value === undefined ? { value: '', error: this.explain() } : { value };
  }

  private toValue(text: string): string | undefined {
    if (this.onlyHour()) return readHour(text);
    const value = this.value();
    if (!this.withHour()) return readDay(text, this.range(), value || today());
    const moment = readMoment(text, this.range(), value || today(), value && dayjs(value).format('HH:mm'));
    return moment && dayjs(moment).format();
  }

  /** The error of a text that is no allowed date. */
  private explain() {
    if (this.onlyHour()) return { kind: 'date', message: 'Digite uma hora, como 14:30' };
    if (this.hasNoDays()) return { kind: 'date', message: NO_DAYS };
    const { first, last } = this.range();
    const limits = { kind: 'date', first: displayDay(first), last: displayDay(last) };
    return this.withHour()
      ? { ...limits, message: 'Digite data e hora entre {{first}} e {{last}}' }
      : { ...limits, message: 'Digite uma data entre {{first}} e {{last}}' };
  }
}
