import { afterNextRender, booleanAttribute, Directive, ElementRef, inject, input } from '@angular/core';
import type {} from '@ionic/core';
import { removeNonDigits } from '../../records/cpf';

/** In a mask such as "***-**", each "*" stands for a typed character. The mask inserts all other characters. */
const isInsertedByMask = (pattern: string, position: number) =>
  position < pattern.length && pattern[position] !== '*';

/** `deletedAt` is the position at which the user has just deleted a character with the Backspace key. */
export function formatTextWithMask(
  pattern: string,
  text: string,
  deletedAt?: number,
  onlyDigits = false,
): string {
  if (deletedAt !== undefined)
    text = deleteCharactersInsertedByMask(pattern, text.slice(0, deletedAt)) + text.slice(deletedAt);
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
  host: { '(beforeinput)': 'rememberText($any($event.target))', '(input)': 'updateMask()' },
})
export class MaskDirective {
  readonly mask = input.required<string>();
  /** Removes all characters except digits. */
  readonly onlyDigits = input(false, { transform: booleanAttribute });
  private readonly host = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;

  /**
   * The text and the cursor's position before the last key press. They show what was deleted: many phone keyboards don't
   * report which key was pressed.
   */
  private previousText = '';
  private previousCaret = 0;

  constructor() {
    afterNextRender(() => void this.updateMask());
  }

  protected rememberText({ value, selectionEnd }: HTMLInputElement): void {
    this.previousText = value;
    this.previousCaret = selectionEnd ?? value.length;
  }

  protected async updateMask(): Promise<void> {
    const field = (await this.host.getInputElement()) as HTMLInputElement | undefined;
    // Ionic has not created the input element yet.
    if (!field) return;
    const caret = field.selectionStart ?? field.value.length;
    const isDeletion =
      this.previousCaret === caret + 1 &&
      this.previousText.slice(0, caret) + this.previousText.slice(caret + 1) === field.value;
    const format = (text: string) =>
      formatTextWithMask(this.mask(), text, isDeletion ? caret : undefined, this.onlyDigits());
    const masked = format(field.value);
    if (masked === field.value) return;
    const isInside = caret < field.value.length;
    const caretAfter = format(field.value.slice(0, caret)).length;
    this.previousText = field.value = masked;
    if (isInside) field.setSelectionRange(caretAfter, caretAfter);
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
}
