import {
  baseKeymap,
  chainCommands,
  createParagraphNear,
  deleteSelection,
  joinBackward,
  joinForward,
  joinTextblockBackward,
  joinTextblockForward,
  liftEmptyBlock,
  selectNodeBackward,
  selectNodeForward,
  splitBlockAs,
  toggleMark,
} from 'prosemirror-commands';
import { gapCursor } from 'prosemirror-gapcursor';
import { history, redo, undo } from 'prosemirror-history';
import { keymap } from 'prosemirror-keymap';
import { Fragment, type MarkType, Slice } from 'prosemirror-model';
import { liftListItem, splitListItemKeepMarks, wrapInList } from 'prosemirror-schema-list';
import {
  type Command,
  type EditorState,
  Plugin,
  Selection,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';
import { isInTable, tableEditing } from 'prosemirror-tables';
import { ReplaceAroundStep } from 'prosemirror-transform';
import type { EditorView } from 'prosemirror-view';
import { schema } from './rich-text';

const { nodes, marks } = schema;

interface Format {
  name: string;
  /** Without a sign, the name's first letter stands for it, in each language. */
  sign?: string;
  look?: string;
  change: Command;
  isOn: (state: EditorState) => boolean;
}

/** Whether the words at the cursor, or some of those that are chosen, have the format. */
const hasMark =
  (type: MarkType) =>
  ({ selection: { empty, $from, from, to }, storedMarks, doc }: EditorState): boolean =>
    empty ? !!type.isInSet(storedMarks ?? $from.marks()) : doc.rangeHasMark(from, to, type);

/** The innermost list around the cursor. */
function listAround({ selection: { $from } }: EditorState) {
  for (let depth = $from.depth; depth; depth--) {
    const node = $from.node(depth);
    if (node.type === nodes.list) return { tag: node.attrs.tag as string, pos: $from.before(depth) };
  }
  return undefined;
}

/** Lists among the lines that became one give it their items. */
function flatten(change: Transaction): Transaction {
  const { from, to } = change.selection;
  const wrappers: number[] = [];
  change.doc.nodesBetween(from, to, (node, pos) => {
    if (node.type === nodes.item && node.childCount === 1 && node.firstChild?.type === nodes.list)
      wrappers.unshift(pos);
  });
  for (const pos of wrappers) {
    const end = pos + change.doc.nodeAt(pos)!.nodeSize;
    change.step(new ReplaceAroundStep(pos, end, pos + 2, end - 2, Slice.empty, 0));
  }
  return change;
}

/** Makes lines a list, a list one of the other kind, or its items lines again. */
const toggleList =
  (tag: string): Command =>
  (state, dispatch) => {
    const list = listAround(state);
    if (!list)
      return wrapInList(nodes.list, { tag })(state, dispatch && ((change) => dispatch(flatten(change))));
    if (list.tag === tag) return liftListItem(nodes.item)(state, dispatch);
    dispatch?.(state.tr.setNodeAttribute(list.pos, 'tag', tag));
    return true;
  };

const wordFormat = (type: MarkType) => ({ change: toggleMark(type), isOn: hasMark(type) });
const listFormat = (tag: string) => ({
  change: toggleList(tag),
  isOn: (state: EditorState) => listAround(state)?.tag === tag,
});

export const formats: readonly Format[] = [
  { name: 'Negrito', look: 'bold', ...wordFormat(marks.bold) },
  { name: 'Itálico', look: 'italic', ...wordFormat(marks.italic) },
  { name: 'Sublinhado', look: 'underline', ...wordFormat(marks.underline) },
  { name: 'Lista', sign: '•', ...listFormat('ul') },
  { name: 'Lista numerada', sign: '1.', ...listFormat('ol') },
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
    const html = { href, target: '_blank', rel: 'noopener noreferrer' };
    change.addMark(from, end, marks.link.create({ html }));
    dispatch?.(change.setSelection(TextSelection.create(change.doc, end)));
    return true;
  };

/** Takes away the links that are chosen, or the one at the cursor. */
export const removeLink: Command = (state, dispatch) => {
  const { empty, $from, from, to } = state.selection;
  const link = marks.link.isInSet($from.marks());
  dispatch?.(
    empty && link
      ? state.tr.removeMark($from.start(), $from.end(), link)
      : state.tr.removeMark(from, to, marks.link),
  );
  return true;
};

/** A new line looks like the one before it, unless that is a heading. */
const newLine: Command = (state, dispatch) => {
  const { $from, $to } = state.selection;
  const formats = state.storedMarks ?? ($to.parentOffset ? $from.marks() : []);
  return splitBlockAs(({ type, attrs }) => (type === nodes.line ? { type, attrs } : null))(
    state,
    dispatch && ((change) => dispatch(change.ensureMarks(formats))),
  );
};

const lineBreak: Command = (state, dispatch) => {
  dispatch?.(state.tr.replaceSelectionWith(nodes.break.create()).scrollIntoView());
  return true;
};

/** An empty item ends the list. */
const leaveItem: Command = (state, dispatch) => {
  const { $from, empty } = state.selection;
  const isEmptyItem =
    empty &&
    !$from.parent.content.size &&
    $from.depth > 1 &&
    $from.node(-1).type === nodes.item &&
    $from.node(-1).childCount === 1;
  return isEmptyItem && liftListItem(nodes.item)(state, dispatch);
};

/** The text of a line goes up into the list above it, and does not become an item of its own. */
const joinItem: Command = (state, dispatch, view) => {
  const { $from } = state.selection;
  const above = $from.depth && state.doc.resolve($from.before()).nodeBefore;
  return !!above && above.type === nodes.list && joinTextblockBackward(state, dispatch, view);
};

/** An empty line goes as a whole, and the one below keeps its form. */
const dropLine: Command = ({ selection: { $from, empty }, tr }, dispatch) => {
  let depth = $from.depth;
  const isAlone = () => $from.node(depth - 1).childCount === 1;
  while (depth > 1 && isAlone() && !$from.node(depth - 1).type.spec.isolating) depth--;
  if (!empty || !depth || $from.parent.content.size || isAlone()) return false;
  tr.delete($from.before(depth), $from.after(depth));
  dispatch?.(tr.setSelection(Selection.near(tr.doc.resolve($from.before(depth)))).scrollIntoView());
  return true;
};

/** At its end, an empty line leads out of a list, a quote or the like. */
const leaveBox: Command = (state, dispatch) => {
  const { $from } = state.selection;
  return $from.depth > 1 && $from.after() === $from.end(-1) && liftEmptyBlock(state, dispatch);
};

/** What is pasted takes the form that its place has. */
export function fitPasted(slice: Slice, { state }: EditorView): Slice {
  const { content, openStart, openEnd } = slice;
  const { firstChild: first, lastChild: last } = content;
  if (last?.type === nodes.table)
    return isInTable(state) && first === last
      ? new Slice(Fragment.from(last.lastChild), 0, 0)
      : // Who pastes a table goes on below it.
        new Slice(content.addToEnd(nodes.line.create()), openStart, 1);
  const lines = content.content.filter(({ childCount }) => childCount);
  if (first === last || !listAround(state) || !lines.every(({ type }) => type === nodes.line)) return slice;
  const items = lines.map((line) => nodes.item.create(null, line));
  return new Slice(Fragment.from(nodes.list.create(null, items)), openStart + 2, openEnd + 2);
}

const keys: Record<string, Command> = {
  ...baseKeymap,
  'Mod-b': toggleMark(marks.bold),
  'Mod-i': toggleMark(marks.italic),
  'Mod-u': toggleMark(marks.underline),
  'Mod-z': undo,
  'Mod-y': redo,
  'Shift-Mod-z': redo,
  Enter: chainCommands(splitListItemKeepMarks(nodes.item), createParagraphNear, leaveBox, newLine),
  'Shift-Enter': lineBreak,
  Backspace: chainCommands(deleteSelection, leaveItem, joinItem, joinBackward, selectNodeBackward),
  Delete: chainCommands(deleteSelection, dropLine, joinTextblockForward, joinForward, selectNodeForward),
};

/** Keyboards on the screen may not tell the key, but what it does. */
const meant: Record<string, Command | undefined> = {
  deleteContentBackward: keys.Backspace,
  deleteContentForward: keys.Delete,
  insertParagraph: keys.Enter,
  insertLineBreak: keys['Shift-Enter'],
};

let isKeyTold = true;

const screenKeys = new Plugin({
  props: {
    handleDOMEvents: {
      keydown: (_, { key }) => {
        isKeyTold = key !== 'Unidentified';
      },
      beforeinput: (view, event) => {
        if (isKeyTold || view.composing) return;
        const isDone = meant[event.inputType]?.(view.state, (change) => view.dispatch(change), view);
        if (isDone) event.preventDefault();
      },
    },
  },
});

export const plugins = [history(), keymap(keys), screenKeys, gapCursor(), tableEditing()];
