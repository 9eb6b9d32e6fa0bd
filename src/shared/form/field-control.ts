import { computed, Directive, input } from '@angular/core';
import type { ValidationError } from '@angular/forms/signals';
import { injectErrorTranslator } from './error-text';

/** The base class of custom form fields, with the inputs that Angular's forms set. */
@Directive()
export abstract class FormFieldControl {
  readonly disabled = input(false);
  readonly invalid = input(false);
  readonly dirty = input(false);
  readonly required = input(false);
  readonly errors = input<readonly ValidationError.WithOptionalFieldTree[]>([]);

  protected readonly errorText = injectErrorTranslator();
  protected readonly isWrong = computed(() => this.dirty() && this.invalid());
  protected readonly displayedErrorText = computed(() =>
    this.isWrong() ? this.errorText(this.errors()) : '',
  );
}
