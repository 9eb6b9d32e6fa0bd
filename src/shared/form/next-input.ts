import { Directive, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';

/** Where one types, or opens a choice: a date's field is an input, too. */
const FIELDS = 'ion-input, ion-textarea, [role=textbox]';

/** Enter moves to the next field of the form; in the last one it is left to the form. */
@Directive({
  selector: 'ion-input[formField], ion-input[tabindex]',
  host: { '(keydown.enter)': 'onInputChange($event)' },
})
export class NextInputDirective {
  private readonly host = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;

  protected onInputChange(event: Event): void {
    // The field's own buttons handle Enter themselves. A field that can't be typed in opens its choice.
    if ((event.target as Element).closest('button, ion-button') || this.host.readonly) return;
    const form = this.host.closest('form, ion-content');
    const fields = [...(form?.querySelectorAll<HTMLElement>(FIELDS) ?? [])];
    const next = fields[fields.indexOf(this.host) + 1] as HTMLElement | undefined;
    if (!next) return;
    event.preventDefault();
    if ('setFocus' in next) void (next as HTMLIonInputElement).setFocus();
    else next.focus();
  }
}
