import { Fragment, type Node, Slice } from 'prosemirror-model';
import { type EditorState, Plugin, Selection, type Transaction } from 'prosemirror-state';
import { toSafeHtml } from '../../text/safe-html';
import { MENTION_SELECTOR, parseHtmlBody, PLAIN_TEXT_CSS_VALUE_PATTERN, schema } from './editor-document';
import { findLinkMarkOfNode } from './links';
import { findEnclosingNode, MultiCellSelection } from './selection';

const { nodes, marks } = schema;

/** The styles that pasted text keeps. Fonts, colours and all other styles are removed. */
const STYLES_KEPT_ON_PASTE = [
  'font-weight',
  'font-style',
  'text-decoration',
  'text-align',
  'vertical-align',
  'white-space',
  'list-style-type',
];

const readStylesToKeepOnPaste = ({ localName, style, parentElement }: HTMLElement): string => {
  // Values such as "normal" are only needed inside formatted text.
  const isWithin = !!parentElement?.closest('b, strong, i, em, u, [style*="bold"], [style*="italic"]');
  return (
    STYLES_KEPT_ON_PASTE.map((name) => [name, style.getPropertyValue(name)])
      // Headings keep only their alignment, because they are bold without a style.
      .filter(([name]) => name === 'text-align' || !/^h\d$/.test(localName))
      .map(([name, value]) => [name, value.replace(/^[6-9]00$/, 'bold')])
      // Without line breaks, a long line would be wider than a phone's screen.
      .map(([name, value]) => [name, value === 'pre' ? 'pre-wrap' : value.replace('nowrap', 'normal')])
      .filter(([, value]) => value && (isWithin || !PLAIN_TEXT_CSS_VALUE_PATTERN.test(value)))
      .map((part) => part.join(': '))
      .join(';')
  );
};

type HtmlList = HTMLOListElement | HTMLUListElement;

/**
 * Creates a list whose first item has the given bullet or number. Returns undefined for numbers that HTML lists can't
 * display, such as "1.1.".
 */
function createListStartingWith(bulletOrNumber: string): HtmlList | undefined {
  if (/^[^\dA-Z]?$/.test(bulletOrNumber)) return document.createElement('ul');
  const [, number, letter] = /^(?:([1-9]\d*)|([a-z]))[.)]$/i.exec(bulletOrNumber) ?? [];
  if (!number && !letter) return undefined;
  const list = document.createElement('ol');
  if (letter) list.type = letter < 'a' ? 'A' : 'a';
  const start = letter ? parseInt(letter, 36) - 9 : Number(number);
  if (start > 1) list.start = start;
  return list;
}

/** Returns true if the new list continues the numbers of the list above. Its items are then added to the list above. */
const continuesListNumbering = (above: HtmlList | undefined, list: HtmlList): above is HtmlList =>
  above?.localName === list.localName &&
  above.type === list.type &&
  (!('start' in above && 'start' in list) || above.start + above.childElementCount === list.start);

/**
 * Converts lists copied from a word processor, which are paragraphs that begin with a bullet or a number. If a list
 * contains a number that HTML lists can't display, such as "1.1.", all its numbers stay in the text.
 */
function convertPastedParagraphsToLists(body: HTMLElement): void {
  const lines = [...body.querySelectorAll('[style*="mso-list:Ignore"]')].flatMap((sign) => {
    const line = sign.closest('[style*="level"]');
    const [, id, level] = /(\w+)\s+level(\d)/.exec(line?.getAttribute('style') ?? '') ?? [];
    const text = sign.textContent.trim();
    return line ? { sign, line, id, level: Number(level), text, list: createListStartingWith(text) } : [];
  });
  /** The ids of lists with a number that HTML lists can't display. All numbers of these lists stay in the text. */
  const asText = new Set(lines.filter(({ list }) => !list).map(({ id }) => id));
  /** The lists that contain the previous line, from the outermost to the innermost list. */
  const open: (HtmlList | undefined)[] = [];
  for (const { sign, line, id, level, text, list } of lines) {
    if (!list || !line.matches('p') || (list.matches('ol') && asText.has(id))) {
      sign.replaceWith(`${text} `);
      continue;
    }
    if (line.previousElementSibling !== open.find(Boolean)) open.length = 0;
    open.length = level + 1;
    if (!continuesListNumbering(open[level], list)) {
      const item = open.slice(0, level).filter(Boolean).at(-1)?.lastElementChild;
      if (item) item.append(list);
      else line.before(list);
      open[level] = list;
    }
    const item = document.createElement('li');
    sign.remove();
    item.append(...line.childNodes);
    open[level].append(item);
    line.remove();
  }
}

export function cleanPastedHtml(html: string): string {
  const body = parseHtmlBody(toSafeHtml(html));
  const own = body.querySelector<HTMLElement>('[data-pm-slice]');
  if (own) {
    // Text copied from this editor keeps its styles. `data-pm-slice` also lists surrounding elements, which are removed
    // because the editor would not sanitise them.
    own.dataset.pmSlice = own.dataset.pmSlice!.replace(/\[.*/, '[]');
    return body.innerHTML;
  }
  convertPastedParagraphsToLists(body);
  // Safari makes some copied spaces non-breaking. A long line could then not wrap there.
  for (const space of body.querySelectorAll('.Apple-converted-space'))
    if (space.textContent === '\u00a0') space.replaceWith(' ');
  // Classes from other web pages could have a different style in this app.
  for (const element of body.querySelectorAll(`[class]:not(${MENTION_SELECTOR}, .wikipage)`))
    element.removeAttribute('class');
  for (const element of body.querySelectorAll<HTMLElement>('[style]:not(img, svg, svg *), [bgcolor], font')) {
    // Some word processors wrap all copied text in a `<b>` element that is not bold.
    if (
      element.matches('font') ||
      (element.matches('b') && PLAIN_TEXT_CSS_VALUE_PATTERN.test(element.style.fontWeight))
    )
      element.replaceWith(...element.childNodes);
    element.style.cssText = readStylesToKeepOnPaste(element);
    element.removeAttribute('bgcolor');
  }
  return body.innerHTML;
}

/** Returns the selected range. If all cells of a table are selected, the range includes the table itself. */
function getSelectionWithWholeTables({ doc, selection }: EditorState): { from: number; to: number } {
  const range = { from: selection.from, to: selection.to };
  for (const $edge of [selection.$from, selection.$to]) {
    const table = findEnclosingNode(nodes.table, $edge);
    if (!table) continue;
    const end = table.pos + table.node.nodeSize;
    const [first, last] = [Selection.near(doc.resolve(table.pos)), Selection.near(doc.resolve(end), -1)];
    if (selection.from > first.from || selection.to < last.to) continue;
    range.from = Math.min(range.from, table.pos);
    range.to = Math.max(range.to, end);
  }
  return range;
}

/**
 * Returns true if pasted cells replace the text of existing cells. This is the case if several cells are selected, or
 * if the cursor is in an empty cell.
 */
const shouldPasteReplaceCellTexts = ({ selection }: EditorState): boolean =>
  selection instanceof MultiCellSelection ||
  findEnclosingNode(nodes.cell, selection.$from)?.node.content.size === 2;

/** Writes the text of the pasted cells into the table, from the first selected cell on. Adds missing rows and cells. */
function replaceCellTextsWithPastedCells(
  { selection: { $from }, tr }: EditorState,
  { content }: Slice,
): Transaction | undefined {
  const [table, cell] = [findEnclosingNode(nodes.table, $from), findEnclosingNode(nodes.cell, $from)];
  if (!table || !cell) return undefined;
  const column = tr.doc.resolve(cell.pos).index();
  const rows: { node: Node; end: number }[] = [];
  table.node.descendants((node, pos) => {
    const end = table.pos + 1 + pos + node.nodeSize;
    if (node.type === nodes.row && end > cell.pos) rows.push({ node, end });
    return node.type !== nodes.row;
  });
  const last = rows.at(-1)!;
  let cursor = 0;
  content.descendants((pasted) => {
    if (pasted.type !== nodes.row) return true;
    const row = rows.shift();
    const { node, end } = row ?? last;
    const cells = node.children.map((cell) => (row ? cell : cell.type.createAndFill(cell.attrs)!));
    pasted.children.forEach((cell, i) =>
      cells.splice(column + i, 1, (cells.at(column + i) ?? cell).copy(cell.content)),
    );
    const to = tr.mapping.map(end);
    const from = row ? to - node.nodeSize : to;
    tr.replaceWith(from, to, node.copy(Fragment.from(cells)));
    cursor = from + 1 + Fragment.from(cells.slice(0, column + pasted.childCount)).size;
    return false;
  });
  return tr.setSelection(Selection.near(tr.doc.resolve(cursor), -1));
}

/** Adapts pasted content to the cursor's position, for example inside a table or a list. */
function convertPasteForListOrTable(slice: Slice, { state }: { state: EditorState }): Slice {
  const { content, openStart, openEnd } = slice;
  const { firstChild: first, lastChild: last } = content;
  const position = state.selection.$from;
  const lines: Node[] = [];
  content.descendants((node) => void (node.isTextblock && lines.push(node)));
  const isTorn = (openStart && first?.type.spec.isolating) || (openEnd && last?.type.spec.isolating);
  const hasTable = content.content.some(({ type }) => type === nodes.table);
  if (isTorn || hasTable) {
    // Several cells are inserted by `pasteTableCells`. A single cell is pasted as text.
    if (lines.length > 1 && shouldPasteReplaceCellTexts(state)) return slice;
    if (isTorn || lines.length === 1 || findEnclosingNode(nodes.cell, position))
      return new Slice(Fragment.from(lines), 1, 1);
  }
  // Adds a line below the pasted table, so that the user can continue typing.
  if (last?.type === nodes.table) return new Slice(content.addToEnd(nodes.line.create()), openStart, 1);
  if (!findEnclosingNode(nodes.list, position)) {
    // If a list is pasted into a line with text, the list begins in a new line. Otherwise its first item would lose its
    // number.
    const isJoined = first?.type === nodes.list && first.childCount > 1 && position.parentOffset > 0;
    return isJoined ? new Slice(content, 0, openEnd) : slice;
  }
  if (content.content.some(({ type }) => type !== nodes.line)) return slice;
  const items = lines.filter(({ childCount }) => childCount).map((line) => nodes.item.create(null, line));
  return new Slice(Fragment.from(nodes.list.create(null, items)), openStart + 2, openEnd + 2);
}

/**
 * If all cells of a table are selected, a pasted table replaces the whole table. Otherwise pasted cells only replace
 * the text of the selected cells.
 */
function pasteTableCells(state: EditorState, slice: Slice): Transaction | undefined {
  const types = slice.content.content.map(({ type }) => type);
  const { from, to } = getSelectionWithWholeTables(state);
  const isWhole = from < state.selection.from || to > state.selection.to;
  if (isWhole && types.includes(nodes.table)) {
    const change = state.tr.replaceRange(from, to, slice);
    const end = change.mapping.map(to);
    if (!change.doc.resolve(end).nodeAfter) change.insert(end, nodes.line.create());
    return change.setSelection(Selection.near(change.doc.resolve(end)));
  }
  return types.every(({ spec }) => spec.isolating) && shouldPasteReplaceCellTexts(state)
    ? replaceCellTextsWithPastedCells(state, slice)
    : undefined;
}

/** Adds pasted list items to the list at the cursor. */
function pasteListItems({ selection, tr }: EditorState, slice: Slice): Transaction | undefined {
  if (slice.content.firstChild?.type !== nodes.list || !findEnclosingNode(nodes.list, selection.$from))
    return undefined;
  tr.replace(selection.from, selection.to, slice);
  return tr.setSelection(Selection.near(tr.doc.resolve(tr.mapping.map(selection.to)), -1));
}

export const pastingPlugin = new Plugin({
  props: {
    transformPastedHTML: cleanPastedHtml,
    transformPasted: convertPasteForListOrTable,
    clipboardTextParser: (text, position) => {
      // A blank line separates paragraphs. Inside a list, each line becomes a list item.
      const blocks = text
        .replace(/\r\n?/g, '\n')
        .split(findEnclosingNode(nodes.list, position) ? '\n' : /\n\s*\n/);
      const parts = (block: string) => block.split(/(\n)/).filter(Boolean);
      // Text pasted before or after a link stays outside the link.
      const isInLink = findLinkMarkOfNode(position.nodeBefore) && findLinkMarkOfNode(position.nodeAfter);
      const formats = isInLink ? position.marks() : marks.link.removeFromSet(position.marks());
      const nodeOf = (part: string) => (part === '\n' ? nodes.break.create() : schema.text(part, formats));
      const lines = blocks.map((block) => nodes.line.create(null, parts(block).map(nodeOf)));
      return new Slice(Fragment.from(lines), 1, 1);
    },
    handlePaste: (view, _event, slice) => {
      const change = pasteTableCells(view.state, slice) ?? pasteListItems(view.state, slice);
      if (change) view.dispatch(change.scrollIntoView());
      return !!change;
    },
  },
});
