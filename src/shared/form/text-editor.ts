import Squire from 'squire-rte';
import { safeHtml } from '../text/safe-html';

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

/** Each line that is pasted into a list becomes an item of it. */
function makeItems(fragment: DocumentFragment, list: Element): void {
  const items = list.cloneNode() as Element;
  let item: Element | undefined;
  for (const node of [...fragment.childNodes]) {
    const isLine = /^(P|DIV)$/.test(node.nodeName);
    item ??= items.appendChild(document.createElement('li'));
    item.append(...(isLine ? node.childNodes : [node]));
    if (isLine) item = undefined;
  }
  for (const empty of items.querySelectorAll('li:not(:has(img))'))
    if (!empty.textContent.trim()) empty.remove();
  fragment.replaceChildren(items);
}

/** The editing library, where it would tear tables apart or leave the writer without a line to go on in. */
export class TextEditor extends Squire {
  constructor(root: HTMLElement) {
    super(root, {
      blockTag: 'P',
      sanitizeToDOMFragment: (html) => document.createRange().createContextualFragment(safeHtml(html)),
    });
    // The page keeps its keys, and the pictures theirs: handles to resize them would take them all.
    for (const key of ['PageUp', 'PageDown', 'Tab', 'Shift-Tab', 'Ctrl-d', 'Meta-d'])
      this.setKeyHandler(key, null);
    this._imageResizer.destroy();
    this.watchText(root);
    this.addEventListener('willPaste', (event) => {
      const { fragment } = (event as CustomEvent<{ fragment?: DocumentFragment }>).detail;
      if (!fragment) return;
      dropFonts(fragment);
      const place = this.getSelection().startContainer;
      const list = around(place, 'ul, ol');
      if (list && !fragment.querySelector('h1, h2, h3, h4, h5, h6, ul, ol, table, pre, blockquote'))
        makeItems(fragment, list);
      // Tables that touch would become one.
      const line = around(place, 'p');
      const [first, last] = [fragment.firstElementChild, fragment.lastElementChild];
      if (last?.matches('table') && !line?.nextElementSibling?.matches(':not(table)'))
        fragment.append(this.createDefaultBlock());
      if (first?.matches('table') && line?.previousElementSibling?.matches('table'))
        fragment.prepend(this.createDefaultBlock());
    });
    // Three clicks choose a line, but browsers go on to the start of the next one.
    this.addEventListener('click', (event) => {
      const selection = getSelection();
      if ((event as MouseEvent).detail === 3 && !selection?.isCollapsed && !selection?.focusOffset)
        selection?.modify('extend', 'backward', 'character');
    });
    this.addEventListener('input', () => {
      if (root.matches(':focus') && !getSelection()?.focusOffset) this.showLine();
    });
  }

  /** What the field says of itself, such as its hint, is no change that can be undone. */
  private watchText(root: HTMLElement): void {
    this._mutation.disconnect();
    this._mutation = new MutationObserver((changes) => {
      if (changes.some(({ type, target }) => type !== 'attributes' || target !== root)) this._docWasChanged();
    });
    this.modifyDocument(() => undefined);
  }

  /** Browsers bring into sight what they write themselves, but not what the editor writes. */
  private showLine(): void {
    around(getSelection()?.focusNode, '*')?.scrollIntoView({ block: 'nearest' });
  }

  /** Left to itself, it would delete the edges of a table's cells, too. */
  override handleEvent(event: Event): void {
    const { type, key, isComposing, ctrlKey, metaKey } = event as KeyboardEvent;
    const isDeletion = /^(Backspace|Delete)$/.test(key);
    const isTyping = /^(.|Enter)$/.test(key) && !ctrlKey && !metaKey;
    if (type === 'cut' && this.isAllChosen()) {
      super.handleEvent(event);
      return this.clear();
    }
    // Over several cells the browser leaves each its edges.
    if (type === 'cut' && this.cellsChosen()) return void this.saveUndoState();
    if (type !== 'keydown' || isComposing || !(isDeletion || isTyping)) return super.handleEvent(event);
    if (this._isInUndoState) this.markPlace();
    const selection = getSelection();
    if (this.isAllChosen()) {
      this.clear();
      if (isDeletion) event.preventDefault();
    } else if (!selection || (isTyping && selection.isCollapsed)) super.handleEvent(event);
    // Within them the browser knows what to do.
    else if (around(selection.anchorNode, 'td, th') ?? around(selection.focusNode, 'td, th'))
      this.saveUndoState();
    else if (!selection.isCollapsed) super.handleEvent(event);
    else if (!isBesideTable(selection, key === 'Backspace')) super.handleEvent(event);
    else {
      event.preventDefault();
      // An empty line goes from both its ends.
      const isEmpty = !around(selection.focusNode, 'p')?.textContent;
      if (key === 'Backspace' && isEmpty && !isBesideTable(selection, false)) {
        this.saveUndoState();
        document.execCommand('forwardDelete');
      }
    }
  }

  /** Whether a text that begins with a table is chosen whole: deleted, it would leave the cell that it began in. */
  private isAllChosen(): boolean {
    const [range, root] = [this.getSelection(), this.getRoot()];
    return (
      !range.collapsed &&
      !!root.firstElementChild?.matches('table') &&
      !around(range.endContainer, 'table') &&
      range.toString().trim() === root.textContent.trim() &&
      range.cloneContents().querySelectorAll('img').length === root.querySelectorAll('img').length
    );
  }

  private clear(): void {
    this.saveUndoState();
    this.getRoot().replaceChildren(this.createDefaultBlock());
    this.moveCursorToStart();
  }

  /** What takes the place of several cells leaves each its edges, too. */
  private makeRoom(): void {
    if (this.isAllChosen()) this.clear();
    else if (this.cellsChosen()) {
      this.saveUndoState();
      document.execCommand('delete');
    }
  }

  private cellsChosen(): boolean {
    const selection = getSelection();
    return around(selection?.anchorNode, 'td, th') !== around(selection?.focusNode, 'td, th');
  }

  /** Who takes back what comes next is where they are now, and not where the text was opened. */
  private markPlace(): void {
    this._undoStackLength = this._undoIndex--;
    this._isInUndoState = false;
    this.saveUndoState();
  }

  /** What is typed next follows the link, and does not take its place. */
  override makeLink(url: string, attributes?: Record<string, string>): Squire {
    super.makeLink(url, attributes);
    getSelection()?.collapseToEnd();
    return this;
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
    this.makeRoom();
    const range = this.getSelection();
    if (!around(range.commonAncestorContainer, 'td, th')) {
      super.insertHTML(html, isPaste);
      this.showLine();
      return this;
    }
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

  /** Browsers show no line after a break that ends its block, and type before it: it takes a second one. */
  override splitBlock(isLineBreak: boolean, range?: Range): Squire {
    this.makeRoom();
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
