import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, contentChild, ElementRef, input, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Row } from '../lists/virtual-rows';
import { type TreeNode, TreeNodeTemplate } from './tree-node';

interface Card {
  id: number;
  node: TreeNode;
  /** The ids of the nodes that it belongs to, from the top. */
  above: readonly number[];
  /** Counted from 1, among its siblings. */
  place: number;
  siblings: number;
  isOpen: boolean;
}

/** How long cards are on their way, in milliseconds; as in the styles. */
const MOTION = 200;

/**
 * A tree of cards, any number of levels deep; every node starts closed.
 * The arrow keys walk through the open part, Enter and the blank open and close.
 * Each level stands in by `--indent`; 0 puts all cards in one column.
 */
@Component({
  selector: 'app-tree-view',
  imports: [NgTemplateOutlet, Row, TranslatePipe],
  templateUrl: './tree-view.html',
  styleUrl: './tree-view.scss',
})
export class TreeView {
  readonly label = input.required<string>();

  protected readonly card = contentChild.required(TreeNodeTemplate);
  private readonly list = viewChild.required(Row);
  private readonly tree = viewChild.required<ElementRef<HTMLElement>>('tree');

  private readonly open = signal<ReadonlySet<number>>(new Set());
  /** The node whose children are coming or going. */
  private readonly moving = signal<{ id: number; as: 'opening' | 'closing' } | undefined>(undefined);
  /** The open part, from top to bottom. */
  protected readonly rows = computed(() => this.walk(this.card().treeNodeOf()));

  protected readonly reached = signal<number | undefined>(undefined);
  /** Where the keys are. The focus itself stays with the tree: a card may be scrolled away. */
  protected readonly current = computed(
    () => this.rows().find(({ id }) => id === this.reached()) ?? this.rows().at(0),
  );

  protected motionOf({ above }: Card): string {
    const { id = 0, as = '' } = this.moving() ?? {};
    return above.includes(id) ? as : '';
  }

  protected toggle({ id, isOpen }: Card): void {
    this.settle();
    this.moving.set({ id, as: isOpen ? 'closing' : 'opening' });
    if (!isOpen) this.open.update((open) => new Set(open).add(id));
    requestAnimationFrame(() => setTimeout(() => this.settle(), MOTION));
  }

  private settle(): void {
    const { id, as } = this.moving() ?? {};
    this.moving.set(undefined);
    if (as === 'closing') this.open.update((open) => new Set([...open].filter((other) => other !== id)));
  }

  protected press(event: KeyboardEvent): void {
    const row = this.current();
    if (!row) return;
    const rows = this.rows();
    const place = rows.indexOf(row);
    const canOpen = row.node.children.length > 0;
    switch (event.key) {
      case 'ArrowDown':
        this.go(place + 1);
        break;
      case 'ArrowUp':
        this.go(place - 1);
        break;
      case 'Home':
        this.go(0);
        break;
      case 'End':
        this.go(rows.length - 1);
        break;
      case 'ArrowRight':
        if (row.isOpen) this.go(place + 1);
        else if (canOpen) this.toggle(row);
        break;
      case 'ArrowLeft':
        if (row.isOpen) this.toggle(row);
        else this.go(rows.findIndex(({ id }) => id === row.above.at(-1)));
        break;
      case 'Enter':
      case ' ':
        // A key for a button in the card is not one for the card.
        if (!(event.target as Element).matches('[role^=tree]')) return;
        if (canOpen) this.toggle(row);
        break;
      case 'Tab':
        // Leads on to the buttons of this card, and not of the first one.
        if (event.target === event.currentTarget && !event.shiftKey)
          document.getElementById(`node-${row.id}`)?.focus({ preventScroll: true });
        return;
      default:
        return;
    }
    event.preventDefault();
  }

  private go(place: number): void {
    const row = this.rows()[place] as Card | undefined;
    if (!row) return;
    this.tree().nativeElement.focus({ preventScroll: true });
    this.reached.set(row.id);
    void this.list().show(place);
  }

  private walk(nodes: readonly TreeNode[], above: readonly number[] = []): Card[] {
    return nodes.flatMap((node, i) => {
      const { id, children } = node;
      const isOpen = this.open().has(id);
      const card = { id, node, above, place: i + 1, siblings: nodes.length, isOpen };
      return [card, ...(isOpen ? this.walk(children, [...above, id]) : [])];
    });
  }
}
