import { Component, computed, inject, input, output, signal } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { getToday } from '../../../records/day';
import { ui } from '../../ui';
import { DatePickerWheels } from './date-picker-wheels';

/** "day" is a date ("YYYY-MM-DD"), "hour" a time ("HH:mm"), and "moment" both (ISO 8601 with the time zone). */
export type DateKind = 'day' | 'moment' | 'hour';

const IONIC_PRESENTATION_BY_DATE_KIND = { day: 'date', moment: 'date-time', hour: 'time' } as const;

/** A popover with wheels for choosing a date. */
@Component({
  selector: 'app-date-picker',
  imports: [ui, TranslatePipe],
  template: `
    <ion-popover
      role="dialog"
      [attr.aria-label]="(isPickerOpen() ? heading() : 'Selecionar') | translate"
      [isOpen]="isPickerOpen()"
      (didPresent)="enableKeyboardAndMouse($event.target)"
      (willDismiss)="isPickerOpen.set(false)"
    >
      <ng-template>
        <ion-datetime
          [presentation]="ionicPresentation()"
          hourCycle="h23"
          size="cover"
          [preferWheel]="true"
          [value]="initialPickerDate()"
          [min]="firstDay()"
          [max]="lastDay()"
          [locale]="language()"
          (ionChange)="emitPickedDate($event.detail.value)"
        >
          <ion-buttons slot="buttons">
            @if (clearText(); as text) {
              <ion-button color="primary" (click)="removeDate()">{{ text | translate }}</ion-button>
            }
            <ion-button color="primary" (click)="isPickerOpen.set(false)">{{
              'Cancelar' | translate
            }}</ion-button>
            <ion-button color="primary" strong (click)="confirmPickedDate($event.target)">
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
  `,
})
export class DatePicker {
  readonly heading = input.required<string>();
  readonly kind = input.required<DateKind>();
  readonly value = input.required<string>();
  /** The date that the wheels show while `value` is empty. The default is now. */
  readonly startAt = input<string>();
  readonly firstDay = input<string>();
  readonly lastDay = input<string>();
  /** The label of the button that removes the date. Without a label, the button is hidden. */
  readonly clearText = input('');
  /** Emits the chosen date, or an empty text when the user removes the date. */
  readonly picked = output<string>();

  protected readonly isPickerOpen = signal(false);
  private readonly translations = inject(TranslateService);
  protected readonly language = this.translations.currentLang;
  private readonly wheels = new DatePickerWheels((phrase) => this.translations.instant(phrase) as string);

  protected readonly ionicPresentation = computed(() => IONIC_PRESENTATION_BY_DATE_KIND[this.kind()]);
  /** Ionic's date picker ignores time zones, so it gets the date in local time. */
  protected readonly initialPickerDate = computed(() => {
    const date = this.value() || this.startAt();
    if (date && this.kind() === 'hour') return `${getToday()}T${date}`;
    return date && this.kind() === 'moment' ? dayjs(date).format('YYYY-MM-DDTHH:mm') : date;
  });

  openPopover(): void {
    this.isPickerOpen.set(true);
  }

  protected enableKeyboardAndMouse(popover: EventTarget | null): void {
    const datetime = (popover as HTMLElement).querySelector('ion-datetime');
    if (datetime)
      this.wheels.enableKeyboardAndMouseOnWheels(datetime, () => void this.confirmPickedDate(datetime));
  }

  protected emitPickedDate(date: string | string[] | null | undefined): void {
    // The user may press "Selecionar" just after removing the date, while the popover closes. The date then stays
    // removed.
    if (!this.isPickerOpen() || typeof date !== 'string') return;
    const formats = { day: 'YYYY-MM-DD', moment: undefined, hour: 'HH:mm' };
    this.picked.emit(dayjs(date).format(formats[this.kind()]));
  }

  protected removeDate(): void {
    this.picked.emit('');
    this.isPickerOpen.set(false);
  }

  protected async confirmPickedDate(target: EventTarget | null): Promise<void> {
    const datetime = (target as HTMLElement).closest('ion-datetime');
    await this.wheels.waitUntilWheelsStop();
    await datetime?.confirm();
    this.isPickerOpen.set(false);
  }
}
