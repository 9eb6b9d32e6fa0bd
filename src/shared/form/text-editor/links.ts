import { isHistoryTransaction } from 'prosemirror-history';
import type { Mark, Node } from 'prosemirror-model';
import { type Command, Plugin, TextSelection, type Transaction } from 'prosemirror-state';
import type { EditorView } from 'prosemirror-view';
import { createElementFromNode, readLinkAttributes, schema } from './editor-document';
import { hasMark } from './selection';

const { marks } = schema;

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

export const findLinkMarkOfNode = (part: Node | null) => marks.link.isInSet(part?.marks ?? []);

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
export const linkPlugin = new Plugin({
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
  props: {
    handleTextInput: keepTypedTextOutsideLink,
    handleDOMEvents: {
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
    },
  },
});
