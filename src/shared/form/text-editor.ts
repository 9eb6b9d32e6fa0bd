import Squire from 'squire-rte';
import { safeHtml } from '../text/safe-html';

/** Where one line ends and the next begins. */
const LINE_ENDS =
  /(\s*<\/?(br|p|div|[uo]l|li|h\d|blockquote|pre|table|tbody|thead|tfoot|tr|td|th)\b[^>]*>\s*)+/gi;

const around = (node: Node | null | undefined, what: string) =>
  (node instanceof Element ? node : node?.parentElement)?.closest(what);

/** Lines with a form that others must not take from them. */
const FORMED = 'h1, h2, h3, h4, h5, h6, blockquote';
const LINES = `p, ${FORMED}, pre, div`;
const lineOf = (node?: Node) => around(node, 'li') ?? around(node, `[contenteditable] :is(${LINES})`);
const isWhole = (node: Node) => node instanceof Element && node.matches(`${LINES}, ul, ol, table`);

/** The library keeps places for letters to come. */
const textOf = (range: Range) => range.toString().replaceAll('\u200b', '');
/** Whether there is nothing to see in it. */
const isBare = (range: Range) => !textOf(range) && !range.cloneContents().querySelector('br, img');

const KEYS: Record<string, string> = { deleteContentBackward: 'Backspace', deleteContentForward: 'Delete' };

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
  return isBare(before);
}

/** What is pasted takes the font of the text around it. */
function dropFonts(fragment: DocumentFragment): void {
  for (const { style } of fragment.querySelectorAll<HTMLElement>('[style]')) style.removeProperty('font');
}

/** Loose text becomes lines, too. */
function makeLines(fragment: DocumentFragment): void {
  let line: Element | undefined;
  for (const node of [...fragment.childNodes]) {
    if (isWhole(node)) line = undefined;
    else {
      if (!line) node.before((line = document.createElement('p')));
      line.append(node);
    }
  }
}

/** Each line that is pasted into a list becomes an item of it. */
function makeItems(fragment: DocumentFragment, list: Element): Element {
  makeLines(fragment);
  const items = list.cloneNode() as Element;
  for (const line of [...fragment.children])
    if (line.matches('ul, ol')) items.append(...line.children);
    else items.appendChild(document.createElement('li')).append(...line.childNodes);
  for (const empty of items.querySelectorAll('li:not(:has(img))'))
    if (!empty.textContent.trim()) empty.remove();
  fragment.replaceChildren(items);
  return items;
}

/** What was copied with its last line break ends with a bit of the line after it. Answers whether it did. */
function dropNextLine(fragment: DocumentFragment): boolean {
  const lines = fragment.querySelectorAll(`li, td, th, ${LINES}`);
  let last = lines[lines.length - 1] as Element | undefined;
  const cells = last?.closest('table')?.querySelectorAll('td, th').length ?? 0;
  if (!last || last.textContent || last.querySelector('img') || last === fragment.firstChild || cells > 1)
    return false;
  while (last.parentElement && !last.previousSibling) last = last.parentElement;
  if (last === fragment.firstChild) return false;
  last.remove();
  return true;
}

/** The editing library, where it would tear tables apart or leave the writer without a line to go on in. */
export class TextEditor extends Squire {
  constructor(root: HTMLElement) {
    super(root, {
      blockTag: 'P',
      sanitizeToDOMFragment: (html) => {
        const fragment = document.createRange().createContextualFragment(safeHtml(html));
        // Who leaves such a list would have a paragraph within another one.
        for (const line of fragment.querySelectorAll('li > p:only-child'))
          line.replaceWith(...line.childNodes);
        return fragment;
      },
      // Pasted, a word would lose the space at its end.
      willCutCopy: (html) => html.replace(/^((<[^>]+>)*) /, '$1&nbsp;').replace(/ ((<[^>]+>)*)$/, '&nbsp;$1'),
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
      if (this.arrange(fragment)) event.preventDefault();
    });
    // A heading is more than its words.
    this.addEventListener('copy', (event) => {
      const range = this.getSelection();
      const heading = around(range.commonAncestorContainer, FORMED);
      if (heading?.textContent === range.toString())
        (event as ClipboardEvent).clipboardData?.setData('text/html', heading.outerHTML);
    });
    // Three clicks choose a line, but browsers go on to the start of the next one.
    this.addEventListener('click', (event) => {
      const selection = getSelection();
      if ((event as MouseEvent).detail !== 3 || !selection || selection.isCollapsed) return;
      // Before a table that is the end of the line itself.
      if (!selection.focusOffset || selection.focusNode === root)
        selection.modify('extend', 'backward', 'character');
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

  /** Gives what is pasted the form that fits its place. Answers whether it stands there already. */
  private arrange(fragment: DocumentFragment): boolean {
    for (const frame of fragment.querySelectorAll('div:has(table)')) frame.replaceWith(...frame.childNodes);
    const { startContainer, startOffset, endContainer, endOffset, collapsed } = this.getSelection();
    const line = lineOf(startContainer);
    const isOpen = dropNextLine(fragment);
    const items =
      line?.matches('li') && !fragment.querySelector('table') && makeItems(fragment, line.parentElement!);
    if (isOpen) makeLines(fragment);
    const [first, last] = [fragment.firstElementChild, fragment.lastElementChild];
    // Tables that touch would become one.
    if (first?.matches('table') && line?.previousElementSibling?.matches('table'))
      fragment.prepend(this.createDefaultBlock());
    const rest = document.createRange();
    rest.selectNodeContents(lineOf(endContainer) ?? endContainer);
    rest.setStart(endContainer, endOffset);
    const isFollowed = !!textOf(rest);
    // Whole lines keep their form, and that of the one that they are put before.
    if (
      collapsed &&
      isFollowed &&
      line &&
      isAtStart(line, startContainer, startOffset) &&
      (isOpen || first?.matches(FORMED)) &&
      [...fragment.childNodes].every(isWhole)
    ) {
      line.before(...(items ? items.children : fragment.childNodes));
      return true;
    }
    if (items && isOpen && isFollowed) items.append(document.createElement('li'));
    // Who pastes a table goes on below it.
    else if (last?.matches('table') || (isOpen && isFollowed)) fragment.append(this.createDefaultBlock());
    return false;
  }

  /** Browsers bring into sight what they write themselves, but not what the editor writes. */
  private showLine(): void {
    around(getSelection()?.focusNode, '*')?.scrollIntoView({ block: 'nearest' });
  }

  private isKeyTold = false;

  override handleEvent(event: Event): void {
    const { type, isComposing, altKey, ctrlKey, metaKey } = event as KeyboardEvent;
    // Keyboards on the screen may not tell the key, but what it does.
    if (type === 'keydown') this.isKeyTold = (event as KeyboardEvent).key !== 'Unidentified';
    const isInput = type === 'beforeinput' && !this.isKeyTold;
    const key = isInput ? (KEYS[(event as InputEvent).inputType] ?? '') : (event as KeyboardEvent).key;
    const selection = getSelection();
    if (!selection) return super.handleEvent(event);
    if (type === 'cut' || type === 'paste') this.markPlace();
    if (type === 'cut' && !selection.isCollapsed) {
      this.fireEvent('copy', event);
      if (this.deleteChosen()) return;
    }
    const isDeletion = /^(Backspace|Delete)$/.test(key);
    const isTyping = /^(.|Enter)$/.test(key) && !altKey && !ctrlKey && !metaKey;
    if (!(isInput || type === 'keydown') || isComposing || !(isDeletion || isTyping))
      return super.handleEvent(event);
    this.markPlace();
    if (isTyping && (selection.isCollapsed || key === 'Enter')) return super.handleEvent(event);
    this.saveUndoState();
    // Within a cell the browser knows what to do.
    if (around(selection.anchorNode, 'td, th') && !this.cellsChosen()) return;
    const isDone = selection.isCollapsed
      ? this.deleteBeside(selection, key === 'Backspace')
      : this.deleteChosen();
    if (isDone && isDeletion) event.preventDefault();
    else if (isInput) this._keyHandlers[key]?.(this, event as KeyboardEvent, this.getSelection());
    else if (!isDone) super.handleEvent(event);
  }

  /**
   * Deletes what is chosen where the library would tear a table apart, or give a line the form of one that goes.
   * Answers whether it did.
   */
  private deleteChosen(): boolean {
    this.saveUndoState();
    if (this.isAllChosen()) {
      this.getRoot().replaceChildren(this.createDefaultBlock());
      this.moveCursorToStart();
      return true;
    }
    if (this.deleteLines(this.getSelection())) return true;
    if (!this.cellsChosen()) return false;
    // Over several cells the browser leaves each its edges, and of a table that was chosen whole no line.
    document.execCommand('delete');
    const { startContainer, startOffset } = this.getSelection();
    if (startContainer === this.getRoot()) {
      const next = startContainer.childNodes[startOffset] as ChildNode | undefined;
      const line = this.createDefaultBlock();
      startContainer.insertBefore(line, next ?? null);
      if (next?.nodeName === 'BR') next.remove();
      for (const empty of this.getRoot().querySelectorAll(`:is(${LINES}):empty`)) empty.remove();
      getSelection()?.collapse(line, 0);
    }
    return true;
  }

  /** An empty line goes as a whole, and a table stays. Answers whether there was one or the other. */
  private deleteBeside(selection: Selection, isBack: boolean): boolean {
    const range = reach(selection, isBack);
    const isBeside = isBesideTable(range, isBack);
    return this.deleteLines(isBeside && isBack ? reach(selection, false) : range) || isBeside;
  }

  /** Deletes the lines that a range takes whole, if it ends where the next one begins. Answers whether it did. */
  private deleteLines({ startContainer, startOffset, endContainer, endOffset }: Range): boolean {
    const end = endContainer === this.getRoot() ? endContainer.childNodes[endOffset] : endContainer;
    const [first, next] = [lineOf(startContainer), around(end, 'table') ?? lineOf(end)];
    if (
      !first ||
      !next ||
      first.contains(next) ||
      around(first, 'table') ||
      // Two tables stay apart.
      (next.matches('table') && first.previousElementSibling?.matches('table')) ||
      !isAtStart(first, startContainer, startOffset) ||
      !isAtStart(next, endContainer, endOffset)
    )
      return false;
    // A list or quote goes with its last line.
    let top = first;
    while (!top.previousSibling && !top.parentElement!.contains(next)) top = top.parentElement!;
    const range = document.createRange();
    range.setStartBefore(top);
    range.setEndBefore(next);
    range.deleteContents();
    range.setStart(next.querySelector('td, th') ?? next, 0);
    range.collapse(true);
    this.setSelection(range);
    return true;
  }

  /** A text that does not begin with a plain line: something of it would be left. */
  private isAllChosen(): boolean {
    const [range, root] = [this.getSelection(), this.getRoot()];
    if (range.collapsed || root.firstElementChild?.matches('p')) return false;
    const rest = document.createRange();
    rest.selectNodeContents(root);
    rest.setStart(range.endContainer, range.endOffset);
    return (
      isAtStart(root, range.startContainer, range.startOffset) &&
      !rest.toString().trim() &&
      !rest.cloneContents().querySelector('img, hr, table')
    );
  }

  private cellsChosen(): boolean {
    const selection = getSelection();
    return around(selection?.anchorNode, 'td, th') !== around(selection?.focusNode, 'td, th');
  }

  /** Who takes back what comes next is where they are now, and not where the text was opened. */
  markPlace(): void {
    if (!this._isInUndoState) return;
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
      // With the place that the library keeps there for bold letters, it would not count as empty.
      if (line?.textContent === '\u200b') {
        line.replaceChildren(document.createElement('br'));
        getSelection()?.collapse(line, 0);
      }
      super.insertHTML(html, isPaste);
      // In the place of an only item, a list would leave the former one empty.
      for (const list of this.getRoot().querySelectorAll(':is(ul, ol):not(:has(li))')) list.remove();
      this.showLine();
      return this;
    }
    const lines = safeHtml(html).replace(LINE_ENDS, '<br>');
    // What that has changed must be safe, too.
    const safe = safeHtml(lines.replace(/^<br>|<br>$/g, ''));
    const fragment = document.createRange().createContextualFragment(safe);
    dropFonts(fragment);
    range.deleteContents();
    range.insertNode(fragment);
    range.collapse(false);
    return this.setSelection(range);
  }

  /** A word keeps the space before it. */
  override insertPlainText(text: string, isPaste: boolean): Squire {
    return super.insertPlainText(text.replace(/^ /, '\u00a0'), isPaste);
  }

  override setHTML(html: string): Squire {
    super.setHTML(html);
    this._ensureBottomLine();
    return this;
  }

  /** Nobody could write below a table that ends the text. */
  override _ensureBottomLine(): void {
    super._ensureBottomLine();
    const root = this.getRoot();
    if (root.lastElementChild?.matches('table, :has(> table:last-child)'))
      root.appendChild(this.createDefaultBlock());
  }

  /** Browsers show no line after a break that ends its block, and type before it: it takes a second one. */
  override splitBlock(isLineBreak: boolean): Squire {
    this.deleteChosen();
    const { commonAncestorContainer, startContainer, startOffset } = this.getSelection();
    const formed = !isLineBreak && around(commonAncestorContainer, FORMED);
    // What comes before a heading or quote is none.
    if (formed && isAtStart(formed, startContainer, startOffset)) {
      getSelection()?.deleteFromDocument();
      if (formed.textContent) {
        formed.before(this.createDefaultBlock());
        return this;
      }
    }
    const off = ['B', 'I', 'U'].filter((tag) => !this.hasFormat(tag));
    super.splitBlock(isLineBreak);
    // What was switched off just before stays off.
    for (const tag of off) if (this.hasFormat(tag)) this.changeFormat(null, { tag });
    const { endContainer, endOffset } = this.getSelection();
    const lineBreak = endContainer.childNodes[endOffset - 1] as ChildNode | undefined;
    const block = lineBreak?.parentElement?.closest(`p, li, td, th, ${FORMED}, div`);
    if (lineBreak?.nodeName !== 'BR' || !block || !(isLineBreak || block.matches('td, th'))) return this;
    const rest = document.createRange();
    rest.setStartAfter(lineBreak);
    rest.setEndAfter(block.lastChild!);
    if (isBare(rest)) lineBreak.after(document.createElement('br'));
    return this;
  }
}
