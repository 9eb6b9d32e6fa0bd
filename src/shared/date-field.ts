import { Component, computed, inject, input, model, signal } from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import dayjs from 'dayjs';
import { ui } from './ui';

/** A calendar day, "YYYY-MM-DD", picked on wheels: far years are as near as this one. */
@Component({
  selector: 'app-date-field',
  imports: [ui, TranslatePipe],
  template: `
    <ion-input
      fill="outline"
      labelPlacement="stacked"
      [class.ion-invalid]="isWrong()"
      [class.ion-touched]="isWrong()"
      [readonly]="true"
      [label]="label() | translate"
      [placeholder]="placeholder() | translate"
      [errorText]="errorText() | translate"
      [value]="text()"
      (click)="open.set(true)"
      (keydown.enter)="$event.preventDefault(); open.set(true)"
      (keydown.space)="$event.preventDefault(); open.set(true)"
    />
    <ion-popover [isOpen]="open()" (didDismiss)="open.set(false)">
      <ng-template>
        <ion-datetime
          presentation="date"
          [preferWheel]="true"
          [value]="value() || undefined"
          [max]="lastDay()"
          [locale]="language()"
          [showDefaultButtons]="true"
          [doneText]="'Selecionar' | translate"
          [cancelText]="'Cancelar' | translate"
          (ionChange)="pick($event.detail.value)"
        />
      </ng-template>
    </ion-popover>
  `,
  styles: `
    ion-popover {
      --width: min(340px, 94vw);
    }
    ion-input {
      cursor: pointer;
    }
  `,
})
export class DateField implements FormValueControl<string> {
  readonly value = model('');
  readonly invalid = input(false);
  readonly dirty = input(false);
  readonly label = input.required<string>();
  readonly placeholder = input('');
  readonly errorText = input('');
  /** The last day that can be picked. */
  readonly lastDay = input<string>();

  protected readonly open = signal(false);
  protected readonly language = inject(TranslateService).currentLang;
  protected readonly isWrong = computed(() => this.dirty() && this.invalid());
  protected readonly text = computed(() => {
    const value = this.value();
    return value && dayjs(value).format('D MMM YYYY');
  });

  protected pick(value: string | string[] | null | undefined): void {
    if (typeof value === 'string') this.value.set(value.slice(0, 10));
  }
}
