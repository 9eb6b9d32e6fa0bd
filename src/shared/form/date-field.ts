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
import { hasPhysicalKeyboard } from '../../platform/keyboard';
import { Messages } from '../../services/messages';
import { ui } from '../ui';
import { type DateKind, DatePicker } from './date-picker';
import { FormFieldControl } from './field-control';
import { NextInputDirective } from './next-input';
import { readDay, readHour, readMoment } from './typed-date';

const DISPLAY_FORMATS = { day: 'D MMM YYYY', moment: 'D MMM YYYY HH:mm' };
const NO_DAYS = 'Não há datas disponíveis';

addIcons({ calendarOutline, timeOutline });

/**
 * A form field for a day, a moment (`withHour`) or an hour (`onlyHour`). See `DateKind` for the values.
 *
 * On devices with a keyboard the user types the date, and a button opens the picker. Other devices only open the
 * picker. The typed text is read when the user leaves the field or presses Enter. While the field is invalid, the text
 * is read after each keystroke, so that the form's button can be pressed as soon as the date is right. A text that is
 * not an allowed date stays in the field, makes the field invalid and empties its value.
 */
@Component({
  selector: 'app-date-field',
  imports: [ui, DatePicker, NextInputDirective, TranslatePipe],
  template: `
    <ion-input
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
      [errorText]="isUnreadable() ? errorText(parsedText.parseErrors()) : problem()"
      [value]="displayedText()"
      (ionInput)="keepTyped($event.detail.value)"
      (mousedown)="focusWithoutCursor($event)"
      (focusin)="selectText($event)"
      (focusout)="readTyped()"
      (click)="canType || openPicker()"
      (keydown)="handleKey($event)"
    >
      @if (canType) {
        <button
          slot="end"
          type="button"
          tabindex="-1"
          aria-haspopup="dialog"
          [disabled]="disabled()"
          [attr.aria-label]="(onlyHour() ? 'Escolher hora' : 'Escolher data') | translate"
          (click)="openPicker()"
        >
          <ion-icon [name]="onlyHour() ? 'time-outline' : 'calendar-outline'" />
        </button>
      }
    </ion-input>
    <app-date-picker
      [heading]="label()"
      [kind]="kind()"
      [value]="value()"
      [startAt]="startAt()"
      [firstDay]="firstDay()"
      [lastDay]="lastDay()"
      [clearText]="clearText()"
      (picked)="takePicked($event)"
    />
  `,
  styles: `
    ion-input[readonly] {
      cursor: pointer;
    }
    button {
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
export class DateField extends FormFieldControl implements FormValueControl<string> {
  readonly value = model('');
  readonly label = input.required<string>();
  readonly placeholder = input('Selecione a data');
  readonly withHour = input(false, { transform: booleanAttribute });
  readonly onlyHour = input(false, { transform: booleanAttribute });
  /** The first allowed day, "YYYY-MM-DD". */
  readonly firstDay = input<string>();
  /** The last allowed day, "YYYY-MM-DD". */
  readonly lastDay = input('2099-12-31');
  /** The date that the picker shows while the field is empty. The default is now. */
  readonly startAt = input<string>();
  /** The label of the picker's button that empties the field. Without a label there is no button. */
  readonly clearText = input('');

  protected readonly canType = hasPhysicalKeyboard();
  protected readonly kind = computed<DateKind>(() =>
    this.onlyHour() ? 'hour' : this.withHour() ? 'moment' : 'day',
  );
  private readonly allowedDays = computed(() => ({
    first: this.firstDay() || '1900-01-01',
    last: this.lastDay(),
  }));
  private readonly hasNoDays = computed(() => this.allowedDays().first > this.allowedDays().last);

  /** The text that the user is typing, until it is read. */
  private readonly typed = signal<string | undefined>(undefined);
  /** Setting this text changes the value, or adds an error to the form if the text is not an allowed date. */
  protected readonly parsedText = transformedValue(this.value, {
    format: (value: string) => value,
    parse: (text: string) => this.parse(text),
  });
  protected readonly isUnreadable = computed(() => this.parsedText.parseErrors().length > 0);
  protected readonly displayedText = computed(
    () => this.typed() ?? (this.isUnreadable() ? this.parsedText() : this.format(this.value())),
  );

  private readonly messages = inject(Messages);
  private readonly language = inject(TranslateService).currentLang;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly field = viewChild.required(IonInput);
  private readonly picker = viewChild.required(DatePicker);

  constructor() {
    super();
    // A changed start date may move the end date while the end field already has the focus. The browser then puts the
    // cursor behind the new text, and the next typed date would be appended to it.
    afterRenderEffect(() => {
      this.displayedText();
      const input = this.host.querySelector('input');
      if (this.typed() === undefined && input === document.activeElement) input?.select();
    });
  }

  protected keepTyped(text: string | null | undefined): void {
    this.typed.set(text ?? '');
    if (this.invalid() || this.isUnreadable()) this.parsedText.set(text ?? '');
  }

  protected readTyped(): void {
    const typed = this.typed();
    if (typed === undefined) return;
    this.parsedText.set(typed);
    this.typed.set(undefined);
    // Angular would not restore a text that it has never seen changed.
    this.field().value = this.displayedText();
  }

  protected takePicked(date: string): void {
    // An unreadable text has already emptied the value, and only a new text removes its error.
    if (date) this.value.set(date);
    else this.parsedText.set('');
  }

  /** Selects the whole date, so that typing replaces it. Browsers do this only for the Tab key. */
  protected selectText({ target }: Event): void {
    if (this.canType && target instanceof HTMLInputElement) target.select();
  }

  /** Focuses the field in place of the browser, which would remove the selection by setting the cursor. */
  protected focusWithoutCursor(event: Event): void {
    const { target } = event;
    if (!this.canType || !(target instanceof HTMLInputElement) || target === document.activeElement) return;
    event.preventDefault();
    // If the page scrolled now, the mouse button would be released over another element, and there would be no click.
    target.focus({ preventScroll: true });
  }

  protected handleKey(event: KeyboardEvent): void {
    const { key } = event;
    // The first Escape only ends the typing. It must not close the form and lose the text.
    if (key === 'Escape' && this.typed() !== undefined) event.stopPropagation();
    if (['Enter', 'Escape', 'ArrowDown'].includes(key)) this.readTyped();
    if (!(this.canType ? ['ArrowDown'] : ['Enter', ' ']).includes(key)) return;
    event.preventDefault();
    this.openPicker();
  }

  protected openPicker(): void {
    if (this.disabled()) return;
    if (this.hasNoDays()) void this.messages.presentToast(NO_DAYS, 'info');
    else this.picker().open();
  }

  private format(date: string): string {
    this.language();
    const kind = this.kind();
    return date && kind !== 'hour' ? dayjs(date).format(DISPLAY_FORMATS[kind]) : date;
  }

  private parse(text: string): ParseResult<string> {
    const value = text.trim() && this.readDate(text);
    return value === undefined ? { value: '', error: this.explainFormat() } : { value };
  }

  private readDate(text: string): string | undefined {
    const former = dayjs(this.value() || undefined);
    switch (this.kind()) {
      case 'hour':
        return readHour(text);
      case 'day':
        return readDay(text, this.allowedDays(), former);
      case 'moment':
        return readMoment(text, this.allowedDays(), former)?.format();
    }
  }

  /** The error for a text that is not an allowed date. */
  private explainFormat() {
    if (this.onlyHour()) return { kind: 'date', message: 'Digite uma hora, como 14:30' };
    if (this.hasNoDays()) return { kind: 'date', message: NO_DAYS };
    const [first, last] = [this.allowedDays().first, this.allowedDays().last].map((day) =>
      dayjs(day).format(DISPLAY_FORMATS.day),
    );
    const message = this.withHour()
      ? 'Digite data e hora entre {{first}} e {{last}}'
      : 'Digite uma data entre {{first}} e {{last}}';
    return { kind: 'date', first, last, message };
  }
}
