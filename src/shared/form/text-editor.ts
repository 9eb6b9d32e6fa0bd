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
import { closeHistory, history, redo, undo } from 'prosemirror-history';
import { keymap } from 'prosemirror-keymap';
import {
  Fragment,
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
import { cleanPasted, schema } from './rich-text';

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

/** Sets a link on the chosen words, or writes its address. What is typed next follows it. */
export const addLink =
  (href: string): Command =>
  (state, dispatch) => {
    const { from, empty } = state.selection;
    const change = state.tr;
    if (empty) change.insertText(href.replace(/^\w+:\/*/, ''));
    const end = change.selection.to;
    const link = document.createElement('a');
    Object.assign(link, { href, target: '_blank', rel: 'noopener noreferrer' });
    change.addMark(from, end, marks.link.create({ html: link.outerHTML }));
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

/** What is pasted takes the form that its place has. */
function fitPasted(slice: Slice, { state }: { state: EditorState }): Slice {
  const { content, openStart, openEnd } = slice;
  const { firstChild: first, lastChild: last } = content;
  const place = state.selection.$from;
  const lines: Node[] = [];
  content.descendants((node) => void (node.isTextblock && lines.push(node)));
  const isTorn = (openStart && first?.type.spec.isolating) || (openEnd && last?.type.spec.isolating);
  const hasTable = content.content.some(({ type }) => type === nodes.table);
  // A single cell is copied for what stands in it.
  if (isTorn || (hasTable && (lines.length === 1 || around(nodes.cell, place))))
    return new Slice(Fragment.from(lines), 1, 1);
  // Who pastes a table goes on below it.
  if (last?.type === nodes.table) return new Slice(content.addToEnd(nodes.line.create()), openStart, 1);
  const isText = content.content.every(({ type }) => type === nodes.line);
  if (!isText || !around(nodes.list, place)) return slice;
  const items = lines.filter(({ childCount }) => childCount).map((line) => nodes.item.create(null, line));
  return new Slice(Fragment.from(nodes.list.create(null, items)), openStart + 2, openEnd + 2);
}

/** A link goes on with the letters of its last word; what else is typed at its edges stands beside it. */
function leaveLink(view: EditorView, from: number, to: number, text: string, write: () => Transaction) {
  const { nodeBefore, nodeAfter } = view.state.doc.resolve(from);
  const [before, after] = [nodeBefore, nodeAfter].map((node) => !!marks.link.isInSet(node?.marks ?? []));
  if (from < to || before === after || (before && /^[\p{L}\p{N}]/u.test(text))) return false;
  view.dispatch(write().removeMark(from, from + text.length, marks.link));
  return true;
}

const manners = new Plugin({
  props: {
    transformPastedHTML: cleanPasted,
    transformPasted: fitPasted,
    clipboardTextParser: (text, place) => {
      const words = (line: string) => (line ? schema.text(line, place.marks()) : null);
      const lines = text.split(/\r\n?|\n/).map((line) => nodes.line.create(null, words(line)));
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
    // Items come into a list as such, and not as a list of their own.
    handlePaste: (view, _event, slice) => {
      const { selection, tr } = view.state;
      if (slice.content.firstChild?.type !== nodes.list || !around(nodes.list, selection.$from)) return false;
      tr.replace(selection.from, selection.to, slice);
      const end = tr.doc.resolve(tr.mapping.map(selection.to));
      view.dispatch(tr.setSelection(Selection.near(end, -1)).scrollIntoView());
      return true;
    },
    handleDOMEvents: {
      copy: takePicture,
      cut: takePicture,
      // The browser would write what is composed in a link's place beside it, and then once more.
      compositionstart: (view) => {
        const { selection, tr } = view.state;
        const replaced = selection.empty ? undefined : selection.$from.nodeAfter?.marks;
        if (replaced && marks.link.isInSet(replaced))
          view.dispatch(tr.deleteSelection().setStoredMarks(replaced));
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

export const plugins = [history(), keymap(keys), clicked, manners, gapCursor()];
