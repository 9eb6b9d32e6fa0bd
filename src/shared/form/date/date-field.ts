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
import { hasPhysicalKeyboard } from '../../../platform/keyboard';
import { Messages } from '../../../services/overlays/messages';
import { ui } from '../../ui';
import { FormFieldControl } from '../field-control';
import { NextInputDirective } from '../next-input';
import { type DateKind, DatePicker } from './date-picker';
import { readTypedDay, readTypedDayAndHour, readTypedHour, type TypedDate } from './typed-date';

const DATE_DISPLAY_FORMATS = { day: 'D MMM YYYY', moment: 'D MMM YYYY HH:mm' };
const NO_DATES_AVAILABLE_TEXT = 'Não há datas disponíveis';

addIcons({ calendarOutline, timeOutline });

/**
 * A form field for a day, for a day with its hour (`withHour`), or for an hour alone (`onlyHour`).
 *
 * A tap opens the date picker. On devices with a keyboard, users can also type the date. A typed text that is not an
 * allowed date stays in the field, and the field shows an error. The form can't be saved then, and its value keeps the
 * last allowed date.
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
      [isWrong]="isWrong() || isTypedDateInvalid()"
      [required]="required()"
      [readonly]="!canType"
      [disabled]="disabled()"
      [label]="label() | translate"
      [placeholder]="placeholder() | translate"
      [errorText]="isTypedDateInvalid() ? errorText(parsedText.parseErrors()) : displayedErrorText()"
      [value]="displayedDateText()"
      (ionInput)="storeTypedDate($event.detail.value)"
      (mousedown)="focusFieldWithoutMovingCursor($event)"
      (focusin)="selectWholeDate($event)"
      (focusout)="setValueToTypedDate()"
      (click)="canType || openDatePicker()"
      (keydown)="openPickerOrApplyDateByKey($event)"
    >
      @if (canType && !disabled()) {
        <button
          slot="end"
          type="button"
          tabindex="-1"
          aria-haspopup="dialog"
          [attr.aria-label]="(onlyHour() ? 'Escolher hora' : 'Escolher data') | translate"
          (click)="openDatePicker()"
        >
          <ion-icon [name]="onlyHour() ? 'time-outline' : 'calendar-outline'" />
        </button>
      }
    </ion-input>
    <app-date-picker
      [heading]="label()"
      [kind]="dateKind()"
      [value]="value()"
      [startAt]="startAt()"
      [firstDay]="firstDay()"
      [lastDay]="lastDay()"
      [clearText]="clearText()"
      (picked)="setValueToPickedDate($event)"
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
  /** The first allowed day, for example "2026-12-29". */
  readonly firstDay = input<string>();
  /** The last allowed day, for example "2026-12-29". */
  readonly lastDay = input('2099-12-31');
  /** The date that the picker shows while the field is empty. The default is now. */
  readonly startAt = input<string>();
  /** The label of the picker's button that empties the field. Without a label, the button is hidden. */
  readonly clearText = input('');

  protected readonly canType = hasPhysicalKeyboard();
  protected readonly dateKind = computed<DateKind>(() =>
    this.onlyHour() ? 'hour' : this.withHour() ? 'moment' : 'day',
  );
  private readonly allowedDays = computed(() => ({
    first: this.firstDay() || '1900-01-01',
    last: this.lastDay(),
  }));
  private readonly isNoDayAllowed = computed(() => this.allowedDays().first > this.allowedDays().last);

  /**
   * The text that the user is typing, and the value before that. Undefined after the user has left the field or pressed
   * Enter.
   */
  private readonly typing = signal<{ text: string; dateBefore: string } | undefined>(undefined);
  /**
   * The last text that was converted to a date. Setting this text also sets the value of the field. If the text is not
   * an allowed date, the value becomes the date before typing, and the field shows an error.
   */
  protected readonly parsedText = transformedValue(this.value, {
    format: (value: string) => value,
    parse: (text: string) => this.parseTypedDate(text),
  });
  protected readonly isTypedDateInvalid = computed(() => this.parsedText.parseErrors().length > 0);
  protected readonly displayedDateText = computed(
    () =>
      this.typing()?.text ??
      (this.isTypedDateInvalid() ? this.parsedText() : this.formatDateForDisplay(this.value())),
  );

  /** True if the field has got the focus without a click, for example because the form has refused its date. */
  private isFocusedWithoutClick = false;

  private readonly messages = inject(Messages);
  private readonly language = inject(TranslateService).currentLang;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly field = viewChild.required(IonInput);
  private readonly picker = viewChild.required(DatePicker);

  constructor() {
    super();
    // Selects the whole date when another field changes it while the user is in this field. Otherwise the browser would
    // append the next typed date to the old one.
    afterRenderEffect(() => {
      this.displayedDateText();
      const input = this.host.querySelector('input');
      if (!this.typing() && input === document.activeElement) input?.select();
    });
  }

  protected storeTypedDate(text: string | null | undefined): void {
    this.typing.set({ text: text ?? '', dateBefore: this.typing()?.dateBefore ?? this.value() });
    if (this.invalid() || this.isTypedDateInvalid()) this.parsedText.set(text ?? '');
  }

  protected setValueToTypedDate(): void {
    const typing = this.typing();
    if (!typing) return;
    this.parsedText.set(typing.text);
    this.typing.set(undefined);
    // If the displayed text is the same as before, Angular would leave the typed text in the field.
    this.field().value = this.displayedDateText();
  }

  protected setValueToPickedDate(date: string): void {
    // Choosing the same date as before must also remove an invalid text and its error message, so `parsedText` is set
    // instead of `value`.
    this.parsedText.set(this.formatDateForDisplay(date));
  }

  /** Selects the whole date, so that typing replaces it. */
  protected selectWholeDate({ target }: Event): void {
    if (!this.canType || !(target instanceof HTMLInputElement)) return;
    target.select();
    this.isFocusedWithoutClick = true;
  }

  /** Sets the focus by code: on a mouse click, the browser would place the cursor and remove the selection. */
  protected focusFieldWithoutMovingCursor(event: Event): void {
    const { target } = event;
    if (!this.canType || !(target instanceof HTMLInputElement)) return;
    const isRefusedDateSelected = this.isFocusedWithoutClick && this.isWrong() && !this.typing();
    if (target === document.activeElement && !isRefusedDateSelected) return;
    event.preventDefault();
    // Scrolling would move the field away from the mouse pointer before the button is released, and the click would be
    // lost.
    target.focus({ preventScroll: true });
    this.isFocusedWithoutClick = false;
  }

  protected openPickerOrApplyDateByKey(event: KeyboardEvent): void {
    const { key } = event;
    // While the user types a date, Escape ends the typing and does not close the form.
    if (key === 'Escape' && this.typing()) event.stopPropagation();
    if (['Enter', 'Escape', 'ArrowDown'].includes(key)) this.setValueToTypedDate();
    if (!(this.canType ? ['ArrowDown'] : ['Enter', ' ']).includes(key)) return;
    event.preventDefault();
    this.openDatePicker();
  }

  protected openDatePicker(): void {
    if (this.disabled()) return;
    if (this.isNoDayAllowed()) void this.messages.presentToast(NO_DATES_AVAILABLE_TEXT, 'info');
    else this.picker().openPopover();
  }

  private formatDateForDisplay(date: string): string {
    this.language();
    const kind = this.dateKind();
    return date && kind !== 'hour' ? dayjs(date).format(DATE_DISPLAY_FORMATS[kind]) : date;
  }

  private parseTypedDate(text: string): ParseResult<string> {
    if (!text.trim()) return { value: '' };
    const dateBefore = this.typing()?.dateBefore ?? this.value();
    const { value, problem } = this.readTypedDate(text, dateBefore);
    return problem ? { value: dateBefore, error: this.createInvalidDateError(problem) } : { value };
  }

  /** A text without a year or hour takes them from `dateBefore`. */
  private readTypedDate(text: string, dateBefore: string): TypedDate {
    const limits = { ...this.allowedDays(), allowsMonthFirst: this.language() === 'en' };
    const referenceDate = dayjs(dateBefore || undefined);
    switch (this.dateKind()) {
      case 'hour': {
        const value = readTypedHour(text);
        return value ? { value } : { problem: 'unreadable' };
      }
      case 'day': {
        const day = readTypedDay(text, limits, referenceDate);
        if (day.problem !== 'unreadable' || readTypedHour(text)) return day;
        // The user may also have typed an hour, which this field does not need.
        const dayAndHour = readTypedDayAndHour(text, limits, referenceDate);
        return dayAndHour.value ? { value: dayAndHour.value.slice(0, 10) } : dayAndHour;
      }
      case 'moment':
        return readTypedDayAndHour(text, limits, referenceDate);
    }
  }

  private createInvalidDateError(problem: NonNullable<TypedDate['problem']>) {
    if (this.onlyHour()) return { kind: 'date', message: 'Digite uma hora, como 14:30' };
    if (this.isNoDayAllowed()) return { kind: 'date', message: NO_DATES_AVAILABLE_TEXT };
    if (problem === 'nonexistent') return { kind: 'date', message: 'Esta data não existe' };
    if (problem === 'unreadable') {
      const example = dayjs().format(this.withHour() ? '31/12/YYYY 14:30' : '31/12/YYYY');
      return { kind: 'date', example, message: 'Digite uma data, como {{example}}' };
    }
    const [first, last] = [this.allowedDays().first, this.allowedDays().last].map((day) =>
      dayjs(day).format(DATE_DISPLAY_FORMATS.day),
    );
    return { kind: 'date', first, last, message: 'Digite uma data entre {{first}} e {{last}}' };
  }
}
