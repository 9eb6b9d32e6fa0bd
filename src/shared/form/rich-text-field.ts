import {
  Component,
  DestroyRef,
  effect,
  type ElementRef,
  inject,
  input,
  model,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { FormValueControl } from '@angular/forms/signals';
import { TranslatePipe } from '@ngx-translate/core';
import { addIcons } from 'ionicons';
import { link, list } from 'ionicons/icons';
import { typedAddress } from '../../platform/browser';
import { Messages } from '../../services/messages';
import { markupOf, safeHtml } from '../text/safe-html';
import { ui } from '../ui';
import { FieldControl } from './field-control';
import { TextEditor } from './text-editor';

addIcons({ link, list });

/** What counts as content although it has no text. */
const PICTURED = 'img, hr, table, video';

/** The lines that the writer could have gone on in. */
const EMPTY_END = /(<(p|div)><br><\/\2>)+$/;

/** Reading a text as long as this takes so much time that it waits for a pause in the typing. */
const LONG = 10_000;
const PAUSE = 400;

/** Without a sign, the name's first letter stands for it, in each language. */
const formats = [
  { tag: 'B', name: 'Negrito', sign: '', set: 'bold', unset: 'removeBold' },
  { tag: 'I', name: 'Itálico', sign: '', set: 'italic', unset: 'removeItalic' },
  { tag: 'U', name: 'Sublinhado', sign: '', set: 'underline', unset: 'removeUnderline' },
  { tag: 'UL', name: 'Lista', sign: '•', set: 'makeUnorderedList', unset: 'removeList' },
  { tag: 'OL', name: 'Lista numerada', sign: '1.', set: 'makeOrderedList', unset: 'removeList' },
] as const;

/** Rich text as HTML. It holds nothing that the app would not show again; a text nobody edits stays as it came. */
@Component({
  selector: 'app-rich-text-field',
  imports: [ui, TranslatePipe],
  template: `
    <fieldset [class.wrong]="isWrong()">
      <legend>
        {{ label() | translate }}
        @if (required()) {
          <span aria-hidden="true">*</span>
        }
      </legend>
      <div
        #text
        class="text"
        [attr.data-hint]="value() ? null : (placeholder() | translate)"
        [attr.aria-placeholder]="placeholder() | translate"
        role="textbox"
        tabindex="0"
        aria-multiline="true"
        [attr.aria-label]="label() | translate"
        [attr.aria-invalid]="isWrong()"
        [attr.aria-required]="required()"
        (blur)="waiting && read()"
      ></div>
      <!-- The Tab key leads from the field before into the text. -->
      <div role="toolbar" [attr.aria-label]="'Formatação' | translate">
        @for (format of formats; track format.tag) {
          <button
            type="button"
            [disabled]="disabled() || (format.unset === 'removeList' && active().includes('TABLE'))"
            [class]="format.tag"
            [attr.data-sign]="format.sign || (format.name | translate).charAt(0)"
            [attr.aria-label]="format.name | translate"
            [attr.aria-pressed]="active().includes(format.tag)"
            (mousedown)="$event.preventDefault()"
            (click)="apply(format)"
          ></button>
        }
        <button
          type="button"
          [disabled]="disabled()"
          [attr.aria-label]="'Link' | translate"
          [attr.aria-pressed]="active().includes('A')"
          (mousedown)="$event.preventDefault()"
          (click)="changeLink()"
        >
          <ion-icon name="link" aria-hidden="true" />
        </button>
      </div>
    </fieldset>
    @if (problem(); as text) {
      <p role="alert">{{ text }}</p>
    }
  `,
  styleUrl: './rich-text-field.scss',
})
export class RichTextField extends FieldControl implements FormValueControl<string> {
  readonly value = model('');
  readonly label = input.required<string>();
  readonly placeholder = input('Digite...');

  private readonly messages = inject(Messages);
  private readonly text = viewChild.required<ElementRef<HTMLElement>>('text');
  private editor?: TextEditor;
  /** What the editor holds, as it was told to the form. */
  private written?: string;
  /** A text that came, and how the editor writes it. */
  private came = { value: '', html: '' };
  /** There are changes that the form does not know yet. */
  protected waiting?: ReturnType<typeof setTimeout>;

  protected readonly formats = formats;
  protected readonly active = signal<readonly string[]>([]);

  constructor() {
    super();
    effect(() => {
      const [value, root] = [this.value(), this.text().nativeElement];
      untracked(() => this.show(value, root));
    });
    effect(() => this.text().nativeElement.setAttribute('contenteditable', String(!this.disabled())));
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.waiting);
      this.editor?.destroy();
    });
  }

  focus(): void {
    this.editor?.focus();
  }

  protected apply({ tag, set, unset }: (typeof formats)[number]): void {
    const { editor } = this;
    if (!editor) return;
    editor.markPlace();
    editor[editor.hasFormat(tag) ? unset : set]();
    editor.focus();
    this.tell(editor);
  }

  protected async changeLink(): Promise<void> {
    const { editor } = this;
    if (!editor) return;
    if (editor.hasFormat('A')) {
      editor.removeLink();
      return;
    }
    const selection = editor.getSelection();
    const typed = await this.messages.presentPrompt({
      header: 'Inserir Link',
      placeholder: 'https://',
      yes: 'Adicionar',
    });
    if (typed === undefined) return;
    const address = typedAddress(typed);
    if (!address) return this.messages.presentToast('Este endereço não é válido', 'danger');
    editor.setSelection(selection);
    editor.makeLink(address, { target: '_blank', rel: 'noopener noreferrer' });
    editor.focus();
  }

  private show(value: string, root: HTMLElement): void {
    this.editor ??= this.start(root);
    if (value === this.written) return;
    this.written = value;
    this.editor.setHTML(safeHtml(markupOf(value)));
    this.came = { value, html: this.editor.getHTML() };
  }

  private start(root: HTMLElement): TextEditor {
    const editor = new TextEditor(root);
    editor.addEventListener('input', () => {
      clearTimeout(this.waiting);
      if (root.textContent.length < LONG) this.read();
      else this.waiting = setTimeout(() => this.read(), PAUSE);
    });
    for (const moved of ['pathChange', 'cursor', 'select'])
      editor.addEventListener(moved, () => this.tell(editor));
    return editor;
  }

  /** The buttons show what holds at the cursor. */
  private tell(editor: TextEditor): void {
    this.active.set([...formats.map(({ tag }) => tag), 'A', 'TABLE'].filter((tag) => editor.hasFormat(tag)));
  }

  protected read(): void {
    clearTimeout(this.waiting);
    this.waiting = undefined;
    const root = this.text().nativeElement;
    const isEmpty = !root.textContent.trim() && !root.querySelector(PICTURED);
    const html = this.editor?.getHTML();
    const isAsItCame = html === this.came.html;
    this.written = isAsItCame ? this.came.value : isEmpty ? '' : safeHtml(html).replace(EMPTY_END, '');
    this.value.set(this.written);
  }
}
