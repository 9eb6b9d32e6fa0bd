import { afterNextRender, booleanAttribute, Directive, ElementRef, inject, input } from '@angular/core';
import type {} from '@ionic/core';

/** In a pattern, "*" stands for a typed character; every other character is a literal that the mask writes. */
const isLiteral = (pattern: string, position: number) =>
  position < pattern.length && pattern[position] !== '*';

/** The typed text in the form of the pattern. */
export function applyMask(pattern: string, text: string, isDeletion = false, onlyDigits = false): string {
  if (isDeletion) text = deleteIntoLiterals(pattern, text);
  // Pasted numbers are grouped in many ways.
  if (onlyDigits) text = text.replace(/\D/g, '');
  const literals = new Set(pattern.replaceAll('*', ''));
  let masked = '';
  let position = 0;
  const writeLiterals = () => {
    while (isLiteral(pattern, position)) masked += pattern[position++];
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

/** Deleting an automatic literal also deletes the character before it, or it would come straight back. */
function deleteIntoLiterals(pattern: string, text: string): string {
  if (!text) return text;
  while (text && isLiteral(pattern, text.length)) text = text.slice(0, -1);
  return pattern.slice(0, text.length).includes('*') ? text : text.slice(0, -1);
}

/** Writes what is typed in the form of a pattern, such as "***.***.***-**" for a CPF. */
@Directive({
  selector: 'ion-input[mask]',
  host: { '(beforeinput)': 'before = $any($event.target).value', '(input)': 'updateMask()' },
})
export class MaskDirective {
  readonly mask = input.required<string>();
  /** Nothing but digits counts as typed. */
  readonly digits = input(false, { transform: booleanAttribute });
  private readonly host = inject<ElementRef<HTMLIonInputElement>>(ElementRef).nativeElement;

  /** What stood there: many keyboards on phones name neither their keys nor what they do. */
  protected before = '';

  constructor() {
    afterNextRender(() => void this.updateMask());
  }

  protected async updateMask(): Promise<void> {
    const field = (await this.host.getInputElement()) as HTMLInputElement | undefined;
    // It waits for its place on the screen; its value comes in form.
    if (!field) return;
    const isShorter = field.value.length < this.before.length;
    const isDeletion = isShorter && this.before.slice(0, -1) === field.value;
    const masked = applyMask(this.mask(), field.value, isDeletion, this.digits());
    if (masked === field.value) return;
    const caret = field.selectionStart ?? field.value.length;
    const isInside = caret < field.value.length;
    const typed = field.value.slice(0, caret);
    this.before = field.value = masked;
    const place = isShorter ? caret : applyMask(this.mask(), typed, false, this.digits()).length;
    if (isInside) field.setSelectionRange(place, place);
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  }
}
