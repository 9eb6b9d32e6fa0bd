import type { MarkType, NodeType, ResolvedPos } from 'prosemirror-model';
import { type EditorState, SelectionRange, TextSelection } from 'prosemirror-state';

/** Returns true if the text at the cursor, or a part of the selected text, has the format. */
export const hasMark =
  (type: MarkType) =>
  ({ selection: { empty, $from, from, to }, storedMarks, doc }: EditorState): boolean =>
    empty ? !!type.isInSet(storedMarks ?? $from.marks()) : doc.rangeHasMark(from, to, type);

/** Finds the innermost element of this type around the position. */
export function findEnclosingNode(type: NodeType, $position: ResolvedPos) {
  for (let { depth } = $position; depth; depth--)
    if ($position.node(depth).type === type)
      return { node: $position.node(depth), pos: $position.before(depth) };
  return undefined;
}

/** A selection across several table cells. Deleting or replacing the selected text keeps the cells. */
export class MultiCellSelection extends TextSelection {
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
