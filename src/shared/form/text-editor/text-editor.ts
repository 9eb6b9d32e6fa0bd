import {
  autoJoin,
  baseKeymap,
  chainCommands,
  createParagraphNear,
  joinTextblockBackward,
  joinTextblockForward,
  liftEmptyBlock,
  splitBlock,
  toggleMark,
} from 'prosemirror-commands';
import { gapCursor } from 'prosemirror-gapcursor';
import { closeHistory, history, isHistoryTransaction, redo, undo } from 'prosemirror-history';
import { keymap } from 'prosemirror-keymap';
import {
  Fragment,
  type Mark,
  type MarkType,
  type Node,
  type NodeType,
  type ResolvedPos,
  Slice,
} from 'prosemirror-model';
import { liftListItem, splitListItem, wrapInList } from 'prosemirror-schema-list';
import {
  type Command,
  EditorState,
  Plugin,
  Selection,
  SelectionRange,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';
import { Decoration, DecorationSet, type EditorView } from 'prosemirror-view';
import { cleanPastedHtml, createElementFromNode, readLinkAttributes, schema } from './rich-text';

const { nodes, marks } = schema;

/** Returns true if the text at the cursor, or a part of the selected text, has the format. */
const hasMark =
  (type: MarkType) =>
  ({ selection: { empty, $from, from, to }, storedMarks, doc }: EditorState): boolean =>
    empty ? !!type.isInSet(storedMarks ?? $from.marks()) : doc.rangeHasMark(from, to, type);

/** Finds the innermost element of this type around the position. */
function findEnclosingNode(type: NodeType, $position: ResolvedPos) {
  for (let { depth } = $position; depth; depth--)
    if ($position.node(depth).type === type)
      return { node: $position.node(depth), pos: $position.before(depth) };
  return undefined;
}

/** Returns `<ul` for lists with bullets and `<ol` for numbered lists. */
const getUlOrOlTag = (list?: Node) => String(list?.attrs.html).slice(0, 3);

/** Joins two lists that have become neighbours. Otherwise the numbers of the second list would start at 1. */
const joinListsAfterChange = (change: Command): Command =>
  autoJoin(change, (list, next) => list.type === nodes.list && getUlOrOlTag(list) === getUlOrOlTag(next));

/** Creates the function of a toolbar button for lists. `html` is an empty list with bullets or with numbers. */
const createListFormatToggle = (html: string) => {
  /** True if the first selected line is in a list with the same tag as `html`. */
  const isOn = ({ selection }: EditorState) =>
    getUlOrOlTag(findEnclosingNode(nodes.list, Selection.near(selection.$from).$from)?.node) ===
    html.slice(0, 3);
  /** Turns the selected lines into a list. If they already are a list with the same tag, they become normal lines. */
  const change: Command = (state, dispatch) => {
    const { doc, selection, tr } = state;
    const move = isOn(state) ? liftListItem(nodes.item) : wrapInList(nodes.list, { html });
    doc.nodesBetween(selection.from, selection.to, ({ isTextblock }, before) => {
      if (!isTextblock) return;
      const line = TextSelection.create(tr.doc, tr.mapping.map(before + 1));
      const list = findEnclosingNode(nodes.list, line.$from);
      const now = EditorState.create({ doc: tr.doc, selection: line });
      if (list && !isOn(state)) tr.setNodeAttribute(list.pos, 'html', html);
      else move(now, ({ steps }) => steps.forEach((step) => tr.step(step)));
    });
    dispatch?.(tr);
    return true;
  };
  return { change: joinListsAfterChange(change), isOn };
};

const createTextFormatToggle = (type: MarkType) => ({ change: toggleMark(type), isOn: hasMark(type) });

/** The buttons of the toolbar. A button without a `sign` displays the first letter of its name. */
export const toolbarFormats = [
  { name: 'Negrito', sign: '', look: 'bold', ...createTextFormatToggle(marks.bold) },
  { name: 'Itálico', sign: '', look: 'italic', ...createTextFormatToggle(marks.italic) },
  { name: 'Sublinhado', sign: '', look: 'underline', ...createTextFormatToggle(marks.underline) },
  { name: 'Lista', sign: '•', look: '', ...createListFormatToggle('<ul></ul>') },
  { name: 'Lista numerada', sign: '1.', look: '', ...createListFormatToggle('<ol></ol>') },
];

export const hasLink = { isOn: hasMark(marks.link) };

/** Creates a link. If it replaces an old link, the old link's other attributes are kept. */
function createLinkMark(href: string, text: string, former?: Mark): Mark {
  const link = former ? createElementFromNode(former) : document.createElement('a');
  if (!former) Object.assign(link, { target: '_blank', rel: 'noopener noreferrer' });
  link.setAttribute('href', href);
  link.textContent = text;
  return marks.link.create(readLinkAttributes(link));
}

/** Turns the selected text into a link. Without a selection, inserts the address as a link. */
export const addLink =
  (href: string): Command =>
  (state, dispatch) => {
    const { from, empty } = state.selection;
    const change = state.tr;
    if (empty) change.insertText(href.replace(/^\w+:\/*/, ''));
    const end = change.selection.to;
    change.addMark(from, end, createLinkMark(href, change.doc.textBetween(from, end)));
    dispatch?.(change.setSelection(TextSelection.create(change.doc, end)).removeStoredMark(marks.link));
    return true;
  };

/** Removes all links in the selection, or the link at the cursor. */
export const removeLink: Command = ({ selection: { empty, $from, from, to }, tr }, dispatch) => {
  const link = marks.link.isInSet($from.marks());
  dispatch?.(empty ? tr.removeMark($from.start(), $from.end(), link) : tr.removeMark(from, to, marks.link));
  return true;
};

const insertLineBreak: Command = (state, dispatch) => {
  dispatch?.(state.tr.replaceSelectionWith(nodes.break.create()).scrollIntoView());
  return true;
};

/** Backspace in an empty list item turns the item into a normal line. */
const liftEmptyItem: Command = (state, dispatch) => {
  const { $from } = state.selection;
  return $from.depth > 1 && $from.node(-1).childCount === 1 && liftEmptyBlock(state, dispatch);
};

/**
 * Backspace at the start of a line below a list adds the text to the last list item. ProseMirror would create a new
 * item.
 */
const joinLineWithItem: Command = (state, dispatch, view) => {
  const { $from } = state.selection;
  const above = $from.depth && state.doc.resolve($from.before()).nodeBefore;
  return !!above && above.type === nodes.list && joinTextblockBackward(state, dispatch, view);
};

/**
 * The position of the picture that the user has clicked. ProseMirror must not select the picture, because typing would
 * then replace it.
 */
const clickedPicture: Plugin<number | undefined> = new Plugin<number | undefined>({
  state: {
    init: () => undefined,
    apply: (change, position) =>
      change.docChanged || change.selectionSet
        ? (change.getMeta(clickedPicture) as number | undefined)
        : position,
  },
  props: {
    handleClickOn: (view, _place, { type }, before) => {
      const { doc, tr } = view.state;
      if (type === nodes.embed)
        view.dispatch(tr.setSelection(TextSelection.create(doc, before + 1)).setMeta(clickedPicture, before));
      return type === nodes.embed;
    },
    decorations: (state) => {
      const position = clickedPicture.getState(state);
      if (position === undefined) return null;
      return DecorationSet.create(state.doc, [
        Decoration.node(position, position + 1, { class: 'ProseMirror-selectednode' }),
      ]);
    },
  },
});

const deleteClickedPicture: Command = (state, dispatch) => {
  const position = clickedPicture.getState(state);
  if (position !== undefined) dispatch?.(state.tr.delete(position, position + 1));
  return position !== undefined;
};

/** Copies or cuts the picture that the user has clicked. */
function copyClickedPicture(view: EditorView, event: ClipboardEvent): void {
  const position = clickedPicture.getState(view.state);
  if (position === undefined) return;
  const { dom } = view.serializeForClipboard(view.state.doc.slice(position, position + 1));
  event.clipboardData?.setData('text/html', dom.innerHTML);
  event.preventDefault();
  if (event.type === 'cut') deleteClickedPicture(view.state, view.dispatch);
}

/** Backspace and Delete in an empty table delete the whole table. */
const deleteEmptyTable: Command = ({ selection: { $from }, tr }, dispatch) => {
  const table = findEnclosingNode(nodes.table, $from);
  const toSign = ({ isInline }: Node) => (isInline ? '-' : '');
  if (!table || table.node.textBetween(0, table.node.content.size, '', toSign)) return false;
  dispatch?.(tr.delete(table.pos, table.pos + table.node.nodeSize).scrollIntoView());
  return true;
};

/** Delete in an empty line removes the line. The next line keeps its format. */
const deleteEmptyLine: Command = ({ selection: { $from, empty }, tr }, dispatch) => {
  if (!empty || !$from.depth || $from.parent.content.size) return false;
  tr.deleteRange($from.before(), $from.after());
  const $position = tr.doc.resolve(tr.mapping.map($from.before(), -1));
  dispatch?.(tr.setSelection(Selection.near($position)).scrollIntoView());
  return true;
};

/** Enter in the empty last line of a quote or list item ends the quote or item. The user continues typing below it. */
const liftEmptyLastLine: Command = (state, dispatch) => {
  const { $from } = state.selection;
  return $from.depth > 1 && $from.after() === $from.end(-1) && liftEmptyBlock(state, dispatch);
};

/** Enter begins a new line with the format of the previous line, except after a heading or a caption. */
const insertLine: Command = (state, dispatch) =>
  chainCommands(
    splitListItem(nodes.item),
    createParagraphNear,
    liftEmptyLastLine,
    splitBlock,
  )(
    state,
    dispatch &&
      ((change) => {
        const { $from, $to } = state.selection;
        const $new = change.selection.$from;
        const { attrs } = ($from.parent.type === $new.parent.type ? $from : $new).parent;
        const html = (attrs.html as string)
          .replace(/^<(summary|figcaption).*/s, '<p></p>')
          // Only the old line keeps the id, because links refer to it.
          .replace(/ id="[^"]*"/, '');
        change.setNodeAttribute($new.before(), 'html', html);
        const formats = state.storedMarks ?? ($to.parentOffset ? $from.marks() : []);
        dispatch(change.ensureMarks(marks.link.removeFromSet(formats)));
      }),
  );

const keyBindings: Record<string, Command> = {
  ...baseKeymap,
  'Mod-b': toggleMark(marks.bold),
  'Mod-i': toggleMark(marks.italic),
  'Mod-u': toggleMark(marks.underline),
  'Mod-z': undo,
  'Mod-y': redo,
  // Returns true, because ProseMirror would otherwise run the command for Ctrl+Z and undo a change.
  'Shift-Mod-z': (...editor) => redo(...editor) || true,
  Enter: insertLine,
  'Shift-Enter': insertLineBreak,
  Backspace: joinListsAfterChange(
    chainCommands(deleteEmptyTable, liftEmptyItem, joinLineWithItem, baseKeymap.Backspace),
  ),
  Delete: joinListsAfterChange(
    chainCommands(
      deleteClickedPicture,
      deleteEmptyTable,
      deleteEmptyLine,
      joinTextblockForward,
      baseKeymap.Delete,
    ),
  ),
};

/** A selection across several table cells. Deleting or replacing the selected text keeps the cells. */
class MultiCellSelection extends TextSelection {
  override readonly ranges = this.listSelectedLineRanges();

  override get $to() {
    return this.ranges.at(-1)!.$to;
  }

  private listSelectedLineRanges(): SelectionRange[] {
    const { $anchor, $head } = this;
    const [$start, $end] = [$anchor.min($head), $anchor.max($head)];
    const lines: SelectionRange[] = [];
    $start.doc.nodesBetween($start.pos, $end.pos, (line, before) => {
      const $line = $start.doc.resolve(before + 1);
      if (line.isTextblock)
        lines.push(new SelectionRange($line.max($start), $line.doc.resolve($line.end()).min($end)));
    });
    return lines;
  }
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

const findLinkMarkOfNode = (part: Node | null) => marks.link.isInSet(part?.marks ?? []);

/**
 * Letters and digits typed at the end of a link extend the link. All other text typed at the edge of a link stays
 * outside.
 */
function keepTypedTextOutsideLink(
  view: EditorView,
  from: number,
  to: number,
  text: string,
  write: () => Transaction,
) {
  const { nodeBefore, nodeAfter } = view.state.doc.resolve(from);
  const [before, after] = [!!findLinkMarkOfNode(nodeBefore), !!findLinkMarkOfNode(nodeAfter)];
  if (from < to || before === after || (before && /^[\p{L}\p{N}]/u.test(text))) return false;
  view.dispatch(write().removeMark(from, from + text.length, marks.link));
  return true;
}

/** Finds web addresses in a text, without punctuation at the end. */
const WEB_ADDRESS_PATTERN = /https?:\/\/[^\s<]*[^\s<.,;:!?)]/g;

/**
 * Turns typed and pasted web addresses into links. If a link's text is its own address, editing the text also changes
 * where the link leads.
 */
const addressLinkPlugin = new Plugin({
  appendTransaction: ([change], _, { doc, tr }) => {
    const range = isHistoryTransaction(change) ? null : change.changedRange();
    if (!range) return null;
    doc.nodesBetween(range.from, range.to, (line, pos) => {
      if (!line.isTextblock) return;
      line.forEach((part, offset) => {
        const [from, to, text, link] = [
          pos + 1 + offset,
          pos + 1 + offset + part.nodeSize,
          part.textContent,
          findLinkMarkOfNode(part),
        ];
        // On-screen keyboards add the words typed after an address to the link. The link is then removed and created
        // again.
        if (link?.attrs.scheme === '' && text.replace(WEB_ADDRESS_PATTERN, '')) tr.removeMark(from, to, link);
        // If the user edits an e-mail address or a phone number, the link leads to the new address or number.
        if (!link?.attrs.scheme || !/^\S*[\d.@]\S*$/.test(text)) return;
        if (line.children.filter(({ marks }) => link.isInSet(marks)).length === 1)
          tr.addMark(from, to, createLinkMark(`${link.attrs.scheme}${text}`, text, link));
      });
      for (const { 0: address, index } of line
        .textBetween(0, line.content.size, '', ' ')
        .matchAll(WEB_ADDRESS_PATTERN)) {
        const [from, to] = [pos + 1 + index, pos + 1 + index + address.length];
        const link = findLinkMarkOfNode(doc.nodeAt(from));
        if (link ? link.attrs.scheme === '' : from < range.to && to > range.from)
          tr.addMark(from, to, createLinkMark(address, address, link));
      }
    });
    return tr.docChanged ? tr : null;
  },
});

const inputPlugin = new Plugin({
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
    clipboardTextSerializer: ({ content }) =>
      content.textBetween(0, content.size, '\n', ({ type }) => (type === nodes.break ? '\n' : '')),
    adjustSelectionFromDOM: (_, selection) => {
      const [start, end] = [selection.$anchor, selection.$head];
      const isAcross = findEnclosingNode(nodes.cell, start)?.pos !== findEnclosingNode(nodes.cell, end)?.pos;
      return isAcross ? new MultiCellSelection(start, end) : selection;
    },
    handleTextInput: keepTypedTextOutsideLink,
    handlePaste: (view, _event, slice) => {
      const change = pasteTableCells(view.state, slice) ?? pasteListItems(view.state, slice);
      if (change) view.dispatch(change.scrollIntoView());
      return !!change;
    },
    handleDOMEvents: {
      copy: copyClickedPicture,
      cut: copyClickedPicture,
      // If the user selects a link and types a new word with an on-screen keyboard, the browser would insert the word
      // twice. So the link is deleted before the browser inserts the word.
      compositionstart: (view) => {
        const { selection, tr } = view.state;
        const { nodeAfter } = selection.$from;
        const link = findLinkMarkOfNode(nodeAfter);
        if (selection.empty || !nodeAfter || !link) return;
        const formats = link.attrs.scheme === '' ? link.removeFromSet(nodeAfter.marks) : nodeAfter.marks;
        view.dispatch(tr.deleteSelection().setStoredMarks(formats));
      },
      // Handles Backspace for on-screen keyboards that don't report the key. The browser's own deletion would break
      // lists and tables.
      beforeinput: (view, event) => {
        if (event.inputType !== 'deleteContentBackward' || view.composing) return;
        const isDone = keyBindings.Backspace(view.state, (change) => view.dispatch(change), view);
        if (isDone || view.endOfTextblock('backward')) event.preventDefault();
      },
    },
  },
});

/** Ends an undo step after each word, so that "undo" removes one word at a time. */
export const limitUndoToOneWord = (change: Transaction): Transaction =>
  change.selection.$head.nodeBefore?.text?.endsWith(' ') ? closeHistory(change) : change;

export const editorPlugins = [
  history(),
  keymap(keyBindings),
  clickedPicture,
  inputPlugin,
  addressLinkPlugin,
  gapCursor(),
];
