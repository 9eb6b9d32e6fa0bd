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
import { cleanPasted, elementOf, schema } from './rich-text';

const { nodes, marks } = schema;

/** Whether the words at the cursor, or some of those that are chosen, have the format. */
const hasMark =
  (type: MarkType) =>
  ({ selection: { empty, $from, from, to }, storedMarks, doc }: EditorState): boolean =>
    empty ? !!type.isInSet(storedMarks ?? $from.marks()) : doc.rangeHasMark(from, to, type);

/** The innermost element of a kind around a place. */
function around(type: NodeType, $place: ResolvedPos) {
  for (let { depth } = $place; depth; depth--)
    if ($place.node(depth).type === type) return { node: $place.node(depth), pos: $place.before(depth) };
  return undefined;
}

/** The beginning of its tag tells a list with numbers from one with dots. */
const kindOf = (list?: Node) => String(list?.attrs.html).slice(0, 3);

/** Lists of one kind that come to stand side by side are one: else its numbers would begin anew. */
const joinLists = (change: Command): Command =>
  autoJoin(change, (list, next) => list.type === nodes.list && kindOf(list) === kindOf(next));

const listFormat = (html: string) => {
  /** The first of the chosen lines speaks for all. */
  const isOn = ({ selection }: EditorState) =>
    kindOf(around(nodes.list, Selection.near(selection.$from).$from)?.node) === html.slice(0, 3);
  /** Makes each line an item, its list one of the other kind, or the items lines again. */
  const change: Command = (state, dispatch) => {
    const { doc, selection, tr } = state;
    const move = isOn(state) ? liftListItem(nodes.item) : wrapInList(nodes.list, { html });
    doc.nodesBetween(selection.from, selection.to, ({ isTextblock }, before) => {
      if (!isTextblock) return;
      const line = TextSelection.create(tr.doc, tr.mapping.map(before + 1));
      const list = around(nodes.list, line.$from);
      const now = EditorState.create({ doc: tr.doc, selection: line });
      if (list && !isOn(state)) tr.setNodeAttribute(list.pos, 'html', html);
      else move(now, ({ steps }) => steps.forEach((step) => tr.step(step)));
    });
    dispatch?.(tr);
    return true;
  };
  return { change: joinLists(change), isOn };
};

const wordFormat = (type: MarkType) => ({ change: toggleMark(type), isOn: hasMark(type) });

/** Without a sign, the name's first letter stands for it, in each language. */
export const formats = [
  { name: 'Negrito', sign: '', look: 'bold', ...wordFormat(marks.bold) },
  { name: 'Itálico', sign: '', look: 'italic', ...wordFormat(marks.italic) },
  { name: 'Sublinhado', sign: '', look: 'underline', ...wordFormat(marks.underline) },
  { name: 'Lista', sign: '•', look: '', ...listFormat('<ul></ul>') },
  { name: 'Lista numerada', sign: '1.', look: '', ...listFormat('<ol></ol>') },
];

export const hasLink = { isOn: hasMark(marks.link) };

/** A link to the address, with the other attributes of the link that it replaces. */
function linkTo(href: string, former?: Mark): Mark {
  const link = former ? elementOf(former) : document.createElement('a');
  Object.assign(link, { href, target: '_blank', rel: 'noopener noreferrer' });
  return marks.link.create({ html: link.outerHTML });
}

/** Sets a link on the chosen words, or writes its address. What is typed next follows it. */
export const addLink =
  (href: string): Command =>
  (state, dispatch) => {
    const { from, empty } = state.selection;
    const change = state.tr;
    if (empty) change.insertText(href.replace(/^\w+:\/*/, ''));
    const end = change.selection.to;
    change.addMark(from, end, linkTo(href));
    dispatch?.(change.setSelection(TextSelection.create(change.doc, end)).removeStoredMark(marks.link));
    return true;
  };

/** Takes away the links that are chosen, or the one at the cursor. */
export const removeLink: Command = ({ selection: { empty, $from, from, to }, tr }, dispatch) => {
  const link = marks.link.isInSet($from.marks());
  dispatch?.(empty ? tr.removeMark($from.start(), $from.end(), link) : tr.removeMark(from, to, marks.link));
  return true;
};

const lineBreak: Command = (state, dispatch) => {
  dispatch?.(state.tr.replaceSelectionWith(nodes.break.create()).scrollIntoView());
  return true;
};

/** An empty item ends the list. */
const leaveItem: Command = (state, dispatch) => {
  const { $from } = state.selection;
  return $from.depth > 1 && $from.node(-1).childCount === 1 && liftEmptyBlock(state, dispatch);
};

/** The text of a line goes up into the list above it, and does not become an item of its own. */
const joinItem: Command = (state, dispatch, view) => {
  const { $from } = state.selection;
  const above = $from.depth && state.doc.resolve($from.before()).nodeBefore;
  return !!above && above.type === nodes.list && joinTextblockBackward(state, dispatch, view);
};

/** The picture that was clicked. Chosen as a whole, it would give way to what is written next. */
const clicked: Plugin<number | undefined> = new Plugin<number | undefined>({
  state: {
    init: () => undefined,
    apply: (change, place) =>
      change.docChanged || change.selectionSet ? (change.getMeta(clicked) as number | undefined) : place,
  },
  props: {
    handleClickOn: (view, _place, { type }, before) => {
      const { doc, tr } = view.state;
      if (type === nodes.thing)
        view.dispatch(tr.setSelection(TextSelection.create(doc, before + 1)).setMeta(clicked, before));
      return type === nodes.thing;
    },
    decorations: (state) => {
      const place = clicked.getState(state);
      if (place === undefined) return null;
      return DecorationSet.create(state.doc, [
        Decoration.node(place, place + 1, { class: 'ProseMirror-selectednode' }),
      ]);
    },
  },
});

const dropPicture: Command = (state, dispatch) => {
  const place = clicked.getState(state);
  if (place !== undefined) dispatch?.(state.tr.delete(place, place + 1));
  return place !== undefined;
};

/** Copies the clicked picture, or cuts it out. */
function takePicture(view: EditorView, event: ClipboardEvent): void {
  const place = clicked.getState(view.state);
  if (place === undefined) return;
  const { dom } = view.serializeForClipboard(view.state.doc.slice(place, place + 1));
  event.clipboardData?.setData('text/html', dom.innerHTML);
  event.preventDefault();
  if (event.type === 'cut') dropPicture(view.state, view.dispatch);
}

/** A table that holds nothing goes as a whole. */
const dropTable: Command = ({ selection: { $from }, tr }, dispatch) => {
  const table = around(nodes.table, $from);
  const things = ({ isInline }: Node) => (isInline ? '-' : '');
  if (!table || table.node.textBetween(0, table.node.content.size, '', things)) return false;
  dispatch?.(tr.delete(table.pos, table.pos + table.node.nodeSize).scrollIntoView());
  return true;
};

/** An empty line goes as a whole, and the one below keeps its form. */
const dropLine: Command = ({ selection: { $from, empty }, tr }, dispatch) => {
  if (!empty || !$from.depth || $from.parent.content.size) return false;
  tr.deleteRange($from.before(), $from.after());
  const $place = tr.doc.resolve(tr.mapping.map($from.before(), -1));
  dispatch?.(tr.setSelection(Selection.near($place)).scrollIntoView());
  return true;
};

/** At its end, an empty line leads out of a list, a quote or the like. */
const leaveBox: Command = (state, dispatch) => {
  const { $from } = state.selection;
  return $from.depth > 1 && $from.after() === $from.end(-1) && liftEmptyBlock(state, dispatch);
};

/** A new line looks like the one before it, unless that is a heading or a caption. */
const newLine: Command = (state, dispatch) =>
  chainCommands(
    splitListItem(nodes.item),
    createParagraphNear,
    leaveBox,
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
          // Links lead to the old line.
          .replace(/ id="[^"]*"/, '');
        change.setNodeAttribute($new.before(), 'html', html);
        const formats = state.storedMarks ?? ($to.parentOffset ? $from.marks() : []);
        dispatch(change.ensureMarks(marks.link.removeFromSet(formats)));
      }),
  );

const keys: Record<string, Command> = {
  ...baseKeymap,
  'Mod-b': toggleMark(marks.bold),
  'Mod-i': toggleMark(marks.italic),
  'Mod-u': toggleMark(marks.underline),
  'Mod-z': undo,
  'Mod-y': redo,
  // Where nothing is left to do again, a small "z" would undo.
  'Shift-Mod-z': (...editor) => redo(...editor) || true,
  Enter: newLine,
  'Shift-Enter': lineBreak,
  Backspace: joinLists(chainCommands(dropTable, leaveItem, joinItem, baseKeymap.Backspace)),
  Delete: joinLists(chainCommands(dropPicture, dropTable, dropLine, joinTextblockForward, baseKeymap.Delete)),
};

/** Words that are chosen across a cell's edge: without them, the cells stay as they are. */
class AcrossCells extends TextSelection {
  override readonly ranges = this.lines();

  override get $to() {
    return this.ranges.at(-1)!.$to;
  }

  private lines(): SelectionRange[] {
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

const countCells = (doc: Node, from: number, to: number): number => {
  let count = 0;
  doc.nodesBetween(from, to, ({ type }) => void (type === nodes.cell && count++));
  return count;
};

/**
 * If all cells of a table are selected, from the first one to the last: the selected range with the whole table. A pasted
 * table takes its place.
 */
function rangeWithTable({ doc, selection }: EditorState): { from: number; to: number } | undefined {
  if (!(selection instanceof AcrossCells)) return undefined;
  let { from, to } = selection;
  for (const $edge of [selection.$from, selection.$to]) {
    const table = around(nodes.table, $edge);
    if (!table) continue;
    const end = table.pos + table.node.nodeSize;
    const selected = countCells(doc, Math.max(from, table.pos), Math.min(to, end));
    if (selected === countCells(doc, table.pos, end))
      [from, to] = [Math.min(from, table.pos), Math.max(to, end)];
  }
  return from < selection.from || to > selection.to ? { from, to } : undefined;
}

const hasTable = ({ content }: Slice) => content.content.some(({ type }) => type === nodes.table);

/** What is pasted takes the form that its place has. */
function fitPasted(slice: Slice, { state }: { state: EditorState }): Slice {
  const { content, openStart, openEnd } = slice;
  const { firstChild: first, lastChild: last } = content;
  const range = rangeWithTable(state);
  const place = state.selection.$from;
  const lines: Node[] = [];
  content.descendants((node) => void (node.isTextblock && lines.push(node)));
  const isTorn = (openStart && first?.type.spec.isolating) || (openEnd && last?.type.spec.isolating);
  // A single cell is copied for what stands in it.
  if (isTorn || (hasTable(slice) && (lines.length === 1 || (!range && around(nodes.cell, place)))))
    return new Slice(Fragment.from(lines), 1, 1);
  // Who pastes a table goes on below it.
  if (last?.type === nodes.table && !(range && state.doc.nodeAt(range.to)?.isBlock))
    return new Slice(content.addToEnd(nodes.line.create()), openStart, 1);
  if (!around(nodes.list, place)) {
    // Joined with the words before the cursor, the first of several items would lose its number.
    const isJoined = first?.type === nodes.list && first.childCount > 1 && place.parentOffset > 0;
    return isJoined ? new Slice(content, 0, openEnd) : slice;
  }
  if (content.content.some(({ type }) => type !== nodes.line)) return slice;
  const items = lines.filter(({ childCount }) => childCount).map((line) => nodes.item.create(null, line));
  return new Slice(Fragment.from(nodes.list.create(null, items)), openStart + 2, openEnd + 2);
}

const linkOf = (part: Node | null) => marks.link.isInSet(part?.marks ?? []);

/** A link goes on with the letters of its last word; what else is typed at its edges stands beside it. */
function leaveLink(view: EditorView, from: number, to: number, text: string, write: () => Transaction) {
  const { nodeBefore, nodeAfter } = view.state.doc.resolve(from);
  const [before, after] = [!!linkOf(nodeBefore), !!linkOf(nodeAfter)];
  if (from < to || before === after || (before && /^[\p{L}\p{N}]/u.test(text))) return false;
  view.dispatch(write().removeMark(from, from + text.length, marks.link));
  return true;
}

/** Finds the same addresses as the server does in plain text: the sign that ends a sentence is not part of them. */
const ADDRESS = /https?:\/\/[^\s<]*[^\s<.,;:!?)]/g;

/**
 * The scheme that a link's text leaves out of its address, such as "mailto:". Empty if the text is the whole address, and
 * `undefined` if the text is something else.
 */
function missingScheme(link: Mark, line: Node): string | undefined {
  const parts = line.children.filter((part) => link.isInSet(part.marks));
  const text = parts.map(({ textContent }) => textContent).join('');
  const address = elementOf(link).getAttribute('href') ?? '';
  if (!text || !address.endsWith(text)) return undefined;
  return /^(\w+:\/*)?$/.exec(address.slice(0, -text.length))?.[0];
}

/** Typed and pasted addresses become links. A link whose text is its address follows each change of the text. */
const addressLinks = new Plugin({
  appendTransaction: ([change], before, { doc, tr }) => {
    const range = isHistoryTransaction(change) ? null : change.changedRange();
    if (!range) return null;
    const oldLine = before.doc.resolve(range.from).parent;
    doc.nodesBetween(range.from, range.to, (line, pos) => {
      if (!line.isTextblock) return;
      const start = pos + 1;
      const isOutdated = (link: Mark) =>
        missingScheme(link, oldLine) !== undefined && missingScheme(link, line) === undefined;
      line.forEach((part, offset) => {
        const link = linkOf(part);
        if (!link || !isOutdated(link)) return;
        const [from, to] = [start + offset, start + offset + part.nodeSize];
        tr.removeMark(from, to, link);
        // An address without its scheme, or a phone number.
        const [scheme, text] = [missingScheme(link, oldLine), part.textContent];
        if (scheme && /^\S*[\d.@]\S*$/.test(text)) tr.addMark(from, to, linkTo(scheme + text, link));
      });
      for (const { 0: address, index } of line.textBetween(0, line.content.size, '', ' ').matchAll(ADDRESS)) {
        const [from, to] = [start + index, start + index + address.length];
        const link = linkOf(doc.nodeAt(from));
        // A pasted link may show a shortened address.
        const isPasted = !!link && !oldLine.children.some((part) => link.isInSet(part.marks));
        const isChanged = (from < range.to && to > range.from) || (!!link && isOutdated(link));
        if (isChanged && !isPasted) tr.addMark(from, to, linkTo(address, link));
      }
    });
    return tr.docChanged ? tr : null;
  },
});

const manners = new Plugin({
  props: {
    transformPastedHTML: cleanPasted,
    transformPasted: fitPasted,
    clipboardTextParser: (text, place) => {
      // A blank line separates paragraphs. In a list, each line becomes an item.
      const blocks = text.replace(/\r\n?/g, '\n').split(around(nodes.list, place) ? '\n' : /\n\s*\n/);
      const parts = (block: string) => block.split(/(\n)/).filter(Boolean);
      const nodeOf = (part: string) =>
        part === '\n' ? nodes.break.create() : schema.text(part, place.marks());
      const lines = blocks.map((block) => nodes.line.create(null, parts(block).map(nodeOf)));
      return new Slice(Fragment.from(lines), 1, 1);
    },
    clipboardTextSerializer: ({ content }) =>
      content.textBetween(0, content.size, '\n', ({ type }) => (type === nodes.break ? '\n' : '')),
    adjustSelectionFromDOM: (_, selection) => {
      const [start, end] = [selection.$anchor, selection.$head];
      const isAcross = around(nodes.cell, start)?.pos !== around(nodes.cell, end)?.pos;
      return isAcross ? new AcrossCells(start, end) : selection;
    },
    handleTextInput: leaveLink,
    handlePaste: (view, _event, slice) => {
      const { selection, tr } = view.state;
      const range = hasTable(slice) ? rangeWithTable(view.state) : undefined;
      // Items come into a list as such, and not as a list of their own.
      const isList = slice.content.firstChild?.type === nodes.list && !!around(nodes.list, selection.$from);
      if (!range && !isList) return false;
      const { from, to } = range ?? selection;
      if (range) tr.replaceRange(from, to, slice);
      else tr.replace(from, to, slice);
      const end = tr.doc.resolve(tr.mapping.map(to));
      view.dispatch(tr.setSelection(Selection.near(end, range ? 1 : -1)).scrollIntoView());
      return true;
    },
    handleDOMEvents: {
      copy: takePicture,
      cut: takePicture,
      // The browser would write what is composed in a link's place beside it, and then once more.
      compositionstart: (view) => {
        const { selection, tr } = view.state;
        const { nodeAfter, parent } = selection.$from;
        const link = linkOf(nodeAfter);
        if (selection.empty || !nodeAfter || !link) return;
        const isAddress = missingScheme(link, parent) !== undefined;
        const formats = isAddress ? link.removeFromSet(nodeAfter.marks) : nodeAfter.marks;
        view.dispatch(tr.deleteSelection().setStoredMarks(formats));
      },
      // Keyboards on the screen may not tell this key, and the browser would tear lists and tables.
      beforeinput: (view, event) => {
        if (event.inputType !== 'deleteContentBackward' || view.composing) return;
        const isDone = keys.Backspace(view.state, (change) => view.dispatch(change), view);
        if (isDone || view.endOfTextblock('backward')) event.preventDefault();
      },
    },
  },
});

/** Undoing takes back a word at a time, however fast it was typed. */
export const byWords = (change: Transaction): Transaction =>
  change.selection.$head.nodeBefore?.text?.endsWith(' ') ? closeHistory(change) : change;

export const plugins = [history(), keymap(keys), clicked, manners, addressLinks, gapCursor()];
