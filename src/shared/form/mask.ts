import { afterNextRender, booleanAttribute, Directive, ElementRef, inject, input } from '@angular/core';
import type {} from '@ionic/core';
import { removeNonDigits } from '../../records/cpf';

/** In a mask such as "***-**", each "*" stands for a typed character. The mask inserts all other characters. */
const isInsertedByMask = (pattern: string, position: number) =>
  position < pattern.length && pattern[position] !== '*';

export function formatTextWithMask(
  pattern: string,
  text: string,
  isDeletion = false,
  onlyDigits = false,
): string {
  if (isDeletion) text = deleteCharactersInsertedByMask(pattern, text);
  // Pasted numbers may contain other separators than the mask, so only the digits are kept.
  if (onlyDigits) text = removeNonDigits(text);
  const literals = new Set(pattern.replaceAll('*', ''));
  let masked = '';
  let position = 0;
  const writeLiterals = () => {
    while (isInsertedByMask(pattern, position)) masked += pattern[position++];
  };
  for (const character of text.slice(0, pattern.length)) {
    if (character === pattern[position]) {
      masked += character;
      position++;
    } else if (!literals.has(character)) {
      writeLiterals();
      masked += character;
      position++;
      writeLiterals();
    }
  }
  return masked.slice(0, pattern.length);
}

/**
 * When the user deletes a separator, also deletes the character before it. Otherwise the mask would insert the
 * separator again.
 */
function deleteCharactersInsertedByMask(pattern: string, text: string): string {
  if (!text) return text;
  while (text && isInsertedByMask(pattern, text.length)) text = text.slice(0, -1);
  return pattern.slice(0, text.length).includes('*') ? text : text.slice(0, -1);
}

/** Formats the text of a field while the user types, for example as "123.456.789-01" for a CPF. */
@Directive({
  selector: 'ion-input[mask]',
  host: { '(beforeinput)': 'previousText = $any($event.target).value', '(input)': 'updateMask()' },
})
export class MaskDirective {
  readonly mask = input.required<string>();
  /** Removes all characters except digits. */
  readonly onlyDigits = input(false, { transform: booleanAttribute });
  private readonly host = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;

  /**
   * The text before the last key press. A shorter text afterwards means a deletion: many phone keyboards don't report
   * which key was pressed.
   */
  protected previousText = '';

  constructor() {
    afterNextRender(() => void this.updateMask());
  }

  protected async updateMask(): Promise<void> {
    const field = (await this.host.getInputElement()) as HTMLInputElement | undefined;
    // Ionic has not created the input element yet.
    if (!field) return;
    const isShorter = field.value.length < this.previousText.length;
    const isDeletion = isShorter && this.previousText.slice(0, -1) === field.value;
    const masked = formatTextWithMask(this.mask(), field.value, isDeletion, this.onlyDigits());
    if (masked === field.value) return;
    const caret = field.selectionStart ?? field.value.length;
    const isInside = caret < field.value.length;
    const typed = field.value.slice(0, caret);
    this.previousText = field.value = masked;
    const caretAfter = isShorter
      ? caret
      : formatTextWithMask(this.mask(), typed, false, this.onlyDigits()).length;
    if (isInside) field.setSelectionRange(caretAfter, caretAfter);
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
}
