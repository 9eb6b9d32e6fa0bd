import { computed, Directive, input } from '@angular/core';
import type { ValidationError } from '@angular/forms/signals';
import { injectErrorText } from './error-text';

/** The inputs that Signal Forms sets on each custom field. Fields add their `value`. */
@Directive()
export abstract class FormFieldControl {
  readonly disabled = input(false);
  readonly invalid = input(false);
  readonly dirty = input(false);
  readonly required = input(false);
  readonly errors = input<readonly ValidationError.WithOptionalFieldTree[]>([]);

  protected readonly errorText = injectErrorText();
  protected readonly isWrong = computed(() => this.dirty() && this.invalid());
  protected readonly problem = computed(() => (this.isWrong() ? this.errorText(this.errors()) : ''));
}
