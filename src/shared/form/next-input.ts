import type {} from '@ionic/core';
import { Directive, ElementRef, inject } from '@angular/core';

/** Enter moves to the next field of the form; in the last one it is left to the form. */
@Directive({ selector: 'ion-input[tabindex]', host: { '(keydown.enter)': 'onInputChange($event)' } })
export class NextInputDirective {
  private readonly host = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;

  protected onInputChange(event: Event): void {
    const form = this.host.closest('form, ion-content');
    const fields = [...(form?.querySelectorAll<HTMLIonInputElement>('ion-input') ?? [])];
    const next = fields[fields.indexOf(this.host) + 1];
    if (!next) return;
    event.preventDefault();
    void next.setFocus();
  }
}
