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
import Squire from 'squire-rte';
import { typedAddress } from '../../platform/browser';
import { Messages } from '../../services/messages';
import { markupOf, safeHtml } from '../text/safe-html';
import { ui } from '../ui';
import { FieldControl } from './field-control';

addIcons({ link, list });

/** What counts as content although it has no text. */
const PICTURED = 'img, hr, table, video';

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

/** Where one line ends and the next begins. */
const LINE_ENDS =
  /(\s*<\/?(br|p|div|[uo]l|li|h\d|blockquote|pre|table|tbody|thead|tfoot|tr|td|th)\b[^>]*>\s*)+/gi;

const around = (node: Node | null | undefined, what: string) =>
  (node instanceof Element ? node : node?.parentElement)?.closest(what);

/** Whether a table is what comes next. */
function isBesideTable(selection: Selection, isBack: boolean): boolean {
  const { anchorNode, anchorOffset } = selection;
  selection.modify('extend', isBack ? 'backward' : 'forward', 'character');
  const { focusNode, focusOffset } = selection;
  selection.collapse(anchorNode, anchorOffset);
  const next = focusNode?.childNodes[focusOffset - Number(isBack)] as Node | undefined;
  return !!around(next ?? focusNode, 'table');
}

/** What is pasted takes the font of the text around it. */
function dropFonts(fragment: DocumentFragment): void {
  for (const { style } of fragment.querySelectorAll<HTMLElement>('[style]')) style.removeProperty('font');
}

class Editor extends Squire {
  /** Left to itself, it would delete the edges of a table's cells, too. */
  override handleEvent(event: Event): void {
    const { type, key, isComposing, ctrlKey, metaKey } = event as KeyboardEvent;
    const selection = getSelection();
    const isDeletion = /^(Backspace|Delete)$/.test(key);
    const isTyping = key?.length === 1 && !selection?.isCollapsed && !ctrlKey && !metaKey;
    if (type !== 'keydown' || isComposing || !selection || !(isDeletion || isTyping))
      return super.handleEvent(event);
    const root = this.getRoot();
    const [cell, other] = root.querySelectorAll('td, th, img');
    // Of a text that was deleted whole, the cell that it began in is left.
    if (!root.textContent.trim() && cell?.matches('td, th') && !other) {
      root.replaceChildren(this.createDefaultBlock());
      this.moveCursorToStart();
      event.preventDefault();
      this.fireEvent('input');
    }
    // Within them the browser knows what to do.
    else if (around(selection.anchorNode, 'td, th') ?? around(selection.focusNode, 'td, th'))
      this.saveUndoState();
    else if (!selection.isCollapsed) super.handleEvent(event);
    else if (isBesideTable(selection, key === 'Backspace')) event.preventDefault();
    else super.handleEvent(event);
  }

  /** What it takes out of a table to make a list of it does not fit back in. */
  override modifyBlocks(modify: (blocks: DocumentFragment) => Node, range = this.getSelection()): Squire {
    const isInTable = around(range.commonAncestorContainer, 'table');
    return isInTable || range.cloneContents().querySelector('table')
      ? this
      : super.modifyBlocks(modify, range);
  }

  /** Left to itself, it would part a table at the cell that takes more than a line. */
  override insertHTML(html: string, isPaste?: boolean): Squire {
    const range = this.getSelection();
    if (!around(range.commonAncestorContainer, 'td, th')) return super.insertHTML(html, isPaste);
    const lines = safeHtml(html).replace(LINE_ENDS, '<br>');
    // What that has changed must be safe, too.
    const safe = safeHtml(lines.replace(/^<br>|<br>$/g, ''));
    const fragment = document.createRange().createContextualFragment(safe);
    dropFonts(fragment);
    this.saveUndoState(range);
    range.deleteContents();
    range.insertNode(fragment);
    range.collapse(false);
    return this.setSelection(range);
  }

  /** Nobody could write below a table that ends the text. */
  override _ensureBottomLine(): void {
    super._ensureBottomLine();
    const root = this.getRoot();
    if (root.lastElementChild?.matches('table')) root.appendChild(this.createDefaultBlock());
  }

  /** Each line that is pasted into a list becomes an item of it. */
  override insertPlainText(text: string, isPaste: boolean): Squire {
    const place = around(this.getSelection().startContainer, 'li, pre, td, th');
    if (place?.nodeName !== 'LI') return super.insertPlainText(text, isPaste);
    const [first = '', ...lines] = text.split(/\s*\n\s*/).filter(Boolean);
    const last = lines.pop();
    super.insertPlainText(first, isPaste);
    if (!last) return this;
    this.splitBlock(false);
    super.insertPlainText(last, isPaste);
    const between = document.createDocumentFragment();
    for (const line of lines) between.appendChild(document.createElement('li')).textContent = line;
    this.addDetectedLinks(between, between);
    around(this.getSelection().startContainer, 'li')?.before(between);
    return this;
  }

  /** Browsers show no line after a break that ends its block, and type before it: it takes a second one. */
  override splitBlock(isLineBreak: boolean, range?: Range): Squire {
    const off = ['B', 'I', 'U'].filter((tag) => !this.hasFormat(tag));
    super.splitBlock(isLineBreak, range);
    // What was switched off just before stays off.
    for (const tag of off) if (this.hasFormat(tag)) this.changeFormat(null, { tag });
    const { endContainer, endOffset } = this.getSelection();
    const lineBreak = endContainer.childNodes[endOffset - 1] as ChildNode | undefined;
    const block = lineBreak?.parentElement?.closest('p, li, td, th, h1, h2, h3, h4, h5, h6, blockquote, div');
    if (lineBreak?.nodeName !== 'BR' || !block || !(isLineBreak || block.matches('td, th'))) return this;
    const rest = document.createRange();
    rest.setStartAfter(lineBreak);
    rest.setEndAfter(block.lastChild!);
    if (!rest.toString() && !rest.cloneContents().querySelector('br, img'))
      lineBreak.after(document.createElement('br'));
    return this;
  }
}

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
            [disabled]="disabled()"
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
  private editor?: Squire;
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
    // What is typed next follows the link, and does not take its place.
    getSelection()?.collapseToEnd();
  }

  private show(value: string, root: HTMLElement): void {
    this.editor ??= this.start(root);
    if (value === this.written) return;
    this.written = value;
    this.editor.setHTML(safeHtml(markupOf(value)));
    if (root.lastElementChild?.matches('table')) this.editor._ensureBottomLine();
    this.came = { value, html: this.editor.getHTML() };
  }

  private start(root: HTMLElement): Squire {
    const editor = new Editor(root, {
      blockTag: 'P',
      sanitizeToDOMFragment: (html) => document.createRange().createContextualFragment(safeHtml(html)),
    });
    editor.addEventListener('input', () => {
      clearTimeout(this.waiting);
      if (root.textContent.length < LONG) this.read();
      else this.waiting = setTimeout(() => this.read(), PAUSE);
      // Browsers bring into sight what they write themselves, but not a line that the editor begins.
      const { focusNode, focusOffset } = getSelection() ?? {};
      if (root.matches(':focus') && !focusOffset)
        around(focusNode, '*')?.scrollIntoView({ block: 'nearest' });
    });
    editor.addEventListener('willPaste', (event) => {
      const { fragment } = (event as CustomEvent<{ fragment?: DocumentFragment }>).detail;
      if (fragment) dropFonts(fragment);
    });
    // The page keeps its keys, and the pictures theirs: handles to resize them would take them all.
    for (const key of ['PageUp', 'PageDown', 'Tab', 'Shift-Tab', 'Ctrl-d', 'Meta-d'])
      editor.setKeyHandler(key, null);
    editor._imageResizer.destroy();
    for (const moved of ['pathChange', 'cursor', 'select'])
      editor.addEventListener(moved, () => this.tell(editor));
    return editor;
  }

  /** The buttons show what holds at the cursor. */
  private tell(editor: Squire): void {
    this.active.set([...formats.map(({ tag }) => tag), 'A'].filter((tag) => editor.hasFormat(tag)));
  }

  protected read(): void {
    clearTimeout(this.waiting);
    this.waiting = undefined;
    const root = this.text().nativeElement;
    const isEmpty = !root.textContent.trim() && !root.querySelector(PICTURED);
    const html = this.editor?.getHTML();
    const isAsItCame = html === this.came.html;
    this.written = isAsItCame ? this.came.value : isEmpty ? '' : safeHtml(html);
    this.value.set(this.written);
  }
}
