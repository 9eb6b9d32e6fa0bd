import { Directive, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';

const FIELDS_REACHED_BY_ENTER_SELECTOR = 'ion-input, ion-textarea, [role=textbox]';

/** Pressing Enter moves the focus to the next field. In the last field, Enter submits the form. */
@Directive({
  selector: 'ion-input[formField], ion-input[tabindex]',
  host: { '(keydown.enter)': 'onInputChange($event)' },
})
export class NextInputDirective {
  private readonly host = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;

  protected onInputChange(event: Event): void {
    // In these cases, Enter has another effect: it presses a button inside the field, or opens the list or picker of a
    // read-only field.
    if ((event.target as Element).closest('button, ion-button') || this.host.readonly) return;
    const form = this.host.closest('form, ion-content');
    const fields = [...(form?.querySelectorAll<HTMLElement>(FIELDS_REACHED_BY_ENTER_SELECTOR) ?? [])];
    const next = fields[fields.indexOf(this.host) + 1] as HTMLElement | undefined;
    if (!next) return;
    event.preventDefault();
    if ('setFocus' in next) void (next as HTMLIonInputElement).setFocus();
    else next.focus();
  }
}
