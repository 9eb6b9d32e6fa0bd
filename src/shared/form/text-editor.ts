import Squire from 'squire-rte';
import { safeHtml } from '../text/safe-html';

/** Where one line ends and the next begins. */
const LINE_ENDS =
  /(\s*<\/?(br|p|div|[uo]l|li|h\d|blockquote|pre|table|tbody|thead|tfoot|tr|td|th)\b[^>]*>\s*)+/gi;

const EMPTY_TABLE_END = /<table[^>]*>(<t(body|head|r|h|d)\b[^>]*>)+(<br>)?(<\/t\w+>)+$/;

const around = (node: Node | null | undefined, what: string) =>
  (node instanceof Element ? node : node?.parentElement)?.closest(what);

const HEADINGS = 'h1, h2, h3, h4, h5, h6';
const lineOf = (node: Node) =>
  around(node, 'li') ?? around(node, `p, ${HEADINGS}, pre, div:not([contenteditable])`);

/** What a key deletes where nothing is chosen. */
function reach(selection: Selection, isBack: boolean): Range {
  const { anchorNode, anchorOffset } = selection;
  selection.modify('extend', isBack ? 'backward' : 'forward', 'character');
  const range = selection.getRangeAt(0);
  selection.collapse(anchorNode, anchorOffset);
  return range;
}

/** Whether a table is what comes next. */
function isBesideTable(range: Range, isBack: boolean): boolean {
  const [node, offset] = isBack
    ? [range.startContainer, range.startOffset - 1]
    : [range.endContainer, range.endOffset];
  return !!around(node.childNodes[offset] ?? node, 'table');
}

function isAtStart(line: Node, node: Node, offset: number): boolean {
  const before = document.createRange();
  before.setStart(line, 0);
  before.setEnd(node, offset);
  return !before.toString() && !before.cloneContents().querySelector('br, img');
}

/** The first line that a range takes whole, and the one after the last, if it ends where that begins. */
function wholeLines({ startContainer, startOffset, endContainer, endOffset }: Range): Element[] {
  const [first, next] = [lineOf(startContainer), around(endContainer, 'table') ?? lineOf(endContainer)];
  const isWhole =
    first &&
    next &&
    !first.contains(next) &&
    !around(first, 'table') &&
    // Two tables stay apart.
    !(next.matches('table') && first.previousElementSibling?.matches('table')) &&
    isAtStart(first, startContainer, startOffset) &&
    isAtStart(next, endContainer, endOffset);
  return isWhole ? [first, next] : [];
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
      // Pasted, a word would lose the space at its end, and lines would bring a bit of the table below them.
      willCutCopy: (html) =>
        html
          .replace(/^((<[^>]+>)*) /, '$1&nbsp;')
          .replace(/ ((<[^>]+>)*)$/, '&nbsp;$1')
          .replace(EMPTY_TABLE_END, '<p></p>'),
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
      for (const frame of fragment.querySelectorAll('div:has(table)')) frame.replaceWith(...frame.childNodes);
      const place = this.getSelection().startContainer;
      const list = around(place, 'ul, ol');
      if (list && !fragment.querySelector(`${HEADINGS}, ul, ol, table, pre, blockquote`))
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

  override handleEvent(event: Event): void {
    const { type, key, isComposing, altKey, ctrlKey, metaKey } = event as KeyboardEvent;
    const selection = getSelection();
    if (!selection) return super.handleEvent(event);
    if (type === 'cut' && !selection.isCollapsed) {
      this.fireEvent('copy', event);
      if (this.deleteChosen()) return;
    }
    const isDeletion = /^(Backspace|Delete)$/.test(key);
    const isTyping = /^(.|Enter)$/.test(key) && !altKey && !ctrlKey && !metaKey;
    if (type !== 'keydown' || isComposing || !(isDeletion || isTyping)) return super.handleEvent(event);
    if (this._isInUndoState) this.markPlace();
    if (isTyping && (selection.isCollapsed || key === 'Enter')) super.handleEvent(event);
    // Within a cell the browser knows what to do.
    else if (around(selection.anchorNode, 'td, th') && !this.cellsChosen()) this.saveUndoState();
    else if (
      selection.isCollapsed ? this.deleteBeside(selection, key === 'Backspace') : this.deleteChosen()
    ) {
      if (isDeletion) event.preventDefault();
    } else super.handleEvent(event);
  }

  /**
   * Deletes what is chosen where the library would tear a table apart, or give a line the form of one that goes.
   * Answers whether it did.
   */
  private deleteChosen(): boolean {
    const [first, next] = wholeLines(this.getSelection());
    if (this.isAllChosen()) {
      this.saveUndoState();
      this.getRoot().replaceChildren(this.createDefaultBlock());
      this.moveCursorToStart();
    } else if (first) this.deleteLines(first, next);
    else if (this.cellsChosen()) {
      this.saveUndoState();
      // Over several cells the browser leaves each its edges.
      document.execCommand('delete');
    } else return false;
    return true;
  }

  /** An empty line goes as a whole, and a table stays. Answers whether there was one or the other. */
  private deleteBeside(selection: Selection, isBack: boolean): boolean {
    const range = reach(selection, isBack);
    const isBeside = isBesideTable(range, isBack);
    const [first, next] = wholeLines(isBeside && isBack ? reach(selection, false) : range);
    if (first) this.deleteLines(first, next);
    return isBeside || !!first;
  }

  private deleteLines(first: Element, next: Element): void {
    this.saveUndoState();
    const range = document.createRange();
    range.setStartBefore(first);
    range.setEndBefore(next);
    range.deleteContents();
    range.setStart(next.querySelector('td, th') ?? next, 0);
    range.collapse(true);
    this.setSelection(range);
    this.dropEmptyLists();
  }

  private dropEmptyLists(): void {
    for (const list of this.getRoot().querySelectorAll('ul:empty, ol:empty')) list.remove();
  }

  /** A text that does not begin with a plain line: something of it would be left. */
  private isAllChosen(): boolean {
    const [range, root] = [this.getSelection(), this.getRoot()];
    return (
      !range.collapsed &&
      !root.firstElementChild?.matches('p') &&
      !around(range.endContainer, 'table') &&
      range.toString().trim() === root.textContent.trim() &&
      range.cloneContents().querySelectorAll('img').length === root.querySelectorAll('img').length
    );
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
    this.deleteChosen();
    const range = this.getSelection();
    if (!around(range.commonAncestorContainer, 'td, th')) {
      const line = lineOf(range.startContainer);
      const isHeading = /^(\s|<!--.*?-->|<meta[^>]*>)*<h\d/.test(html) && !line?.matches('li');
      // Put before a line, a heading stays one.
      if (isHeading && line?.textContent && isAtStart(line, range.startContainer, range.startOffset)) {
        this.saveUndoState();
        const place = this.createDefaultBlock();
        line.before(place);
        range.setStart(place, 0);
        range.collapse(true);
        this.setSelection(range);
        html = html.replace(/<p>(<br>)?<\/p>$/, '');
      }
      super.insertHTML(html, isPaste);
      this.dropEmptyLists();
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

  override setHTML(html: string): Squire {
    super.setHTML(html);
    this.leaveLine();
    return this;
  }

  override _ensureBottomLine(): void {
    super._ensureBottomLine();
    this.leaveLine();
  }

  /** Nobody could write below a table that ends the text. */
  private leaveLine(): void {
    const root = this.getRoot();
    if (root.lastElementChild?.matches('table, :has(> table:last-child)'))
      root.appendChild(this.createDefaultBlock());
  }

  /** Browsers show no line after a break that ends its block, and type before it: it takes a second one. */
  override splitBlock(isLineBreak: boolean, range?: Range): Squire {
    this.deleteChosen();
    const { startContainer, startOffset } = this.getSelection();
    const heading = around(startContainer, HEADINGS);
    // What comes before a heading is not one.
    if (!isLineBreak && heading?.textContent && isAtStart(heading, startContainer, startOffset)) {
      this.saveUndoState();
      heading.before(this.createDefaultBlock());
      return this;
    }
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
