import { Directive, ElementRef, inject } from '@angular/core';
import type {} from '@ionic/core';

/** The fields that Enter moves to. A date field contains an `ion-input`, too. */
const FIELD_SELECTOR = 'ion-input, ion-textarea, [role=textbox]';

/** Enter moves the focus to the next field. In the last field the browser submits the form. */
@Directive({
  selector: 'ion-input[formField], ion-input[tabindex]',
  host: { '(keydown.enter)': 'onInputChange($event)' },
})
export class NextInputDirective {
  private readonly host = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;

  protected onInputChange(event: Event): void {
    // Buttons inside the field handle Enter themselves. In a read-only field, Enter opens a list or a picker.
    if ((event.target as Element).closest('button, ion-button') || this.host.readonly) return;
    const form = this.host.closest('form, ion-content');
    const fields = [...(form?.querySelectorAll<HTMLElement>(FIELD_SELECTOR) ?? [])];
    const next = fields[fields.indexOf(this.host) + 1] as HTMLElement | undefined;
    if (!next) return;
    event.preventDefault();
    if ('setFocus' in next) void (next as HTMLIonInputElement).setFocus();
    else next.focus();
  }
}
