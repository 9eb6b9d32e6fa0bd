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
import type { MarkType, Node } from 'prosemirror-model';
import { liftListItem, splitListItem, wrapInList } from 'prosemirror-schema-list';
import {
  type Command,
  EditorState,
  Plugin,
  Selection,
  TextSelection,
  type Transaction,
} from 'prosemirror-state';
import { Decoration, DecorationSet, type EditorView } from 'prosemirror-view';
import { schema } from './editor-document';
import { linkPlugin } from './links';
import { pastingPlugin } from './pasting';
import { findEnclosingNode, hasMark, MultiCellSelection } from './selection';

const { nodes, marks } = schema;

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

const isIos = navigator.vendor.startsWith('Apple') && navigator.maxTouchPoints > 0;

const inputPlugin = new Plugin({
  props: {
    clipboardTextSerializer: ({ content }) =>
      content.textBetween(0, content.size, '\n', ({ type }) => (type === nodes.break ? '\n' : '')),
    adjustSelectionFromDOM: (_, selection) => {
      const [start, end] = [selection.$anchor, selection.$head];
      const isAcross = findEnclosingNode(nodes.cell, start)?.pos !== findEnclosingNode(nodes.cell, end)?.pos;
      return isAcross ? new MultiCellSelection(start, end) : selection;
    },
    handleDOMEvents: {
      copy: copyClickedPicture,
      cut: copyClickedPicture,
      // On iOS, ProseMirror lets the browser handle Enter. But ProseMirror replaces the text node of a new line's first
      // letter, and WebKit then ignores Enter until the cursor is set again, even if its position stays the same.
      keydown: (_, { key }) => {
        const cursor = getSelection();
        if (isIos && key === 'Enter' && cursor?.isCollapsed && cursor.anchorNode instanceof Element)
          cursor.collapse(cursor.anchorNode, cursor.anchorOffset);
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
  pastingPlugin,
  inputPlugin,
  linkPlugin,
  gapCursor(),
];
