import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, contentChild, ElementRef, input, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Row } from '../lists/virtual-rows';
import { type TreeNode, TreeNodeTemplate } from './tree-node';

interface Card {
  id: number;
  node: TreeNode;
  /** The ids of the parent node, its parent and so on, beginning at the top of the tree. */
  above: readonly number[];
  /** The position among its siblings. The first one has position 1. */
  place: number;
  siblings: number;
  isOpen: boolean;
}

/** The duration of the animation when a node opens or closes, in milliseconds. The styles contain the same value. */
const MOTION = 200;

/**
 * A tree of cards with any number of levels. At first, all nodes are closed.
 * The arrow keys move between the visible nodes. Enter and the space bar open and close a node.
 * The CSS variable `--indent` is the indentation of each level. With 0, all cards are aligned.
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
  /** The node that is being opened or closed, until its animation ends. */
  private readonly moving = signal<{ id: number; as: 'opening' | 'closing' } | undefined>(undefined);
  /** The visible nodes from top to bottom. Children of closed nodes are left out. */
  protected readonly rows = computed(() => this.walk(this.card().treeNodeOf()));

  protected readonly reached = signal<number | undefined>(undefined);
  /**
   * The node to which the keys apply. The focus stays on the tree element, because the node's own element is removed
   * when it is scrolled out of the viewport.
   */
  protected readonly current = computed(
    () => this.rows().find(({ id }) => id === this.reached()) ?? this.rows().at(0),
  );

  protected motionOf({ above: ancestorIds }: Card): string {
    const { id = 0, as: direction = '' } = this.moving() ?? {};
    return ancestorIds.includes(id) ? direction : '';
  }

  protected toggle({ id, isOpen }: Card): void {
    this.settle();
    this.moving.set({ id, as: isOpen ? 'closing' : 'opening' });
    if (!isOpen) this.open.update((open) => new Set(open).add(id));
    requestAnimationFrame(() => setTimeout(() => this.settle(), MOTION));
  }

  private settle(): void {
    const { id, as: direction } = this.moving() ?? {};
    this.moving.set(undefined);
    if (direction === 'closing')
      this.open.update((open) => new Set([...open].filter((openId) => openId !== id)));
  }

  protected press(event: KeyboardEvent): void {
    const row = this.current();
    if (!row) return;
    const rows = this.rows();
    const index = rows.indexOf(row);
    const canOpen = row.node.children.length > 0;
    switch (event.key) {
      case 'ArrowDown':
        this.go(index + 1);
        break;
      case 'ArrowUp':
        this.go(index - 1);
        break;
      case 'Home':
        this.go(0);
        break;
      case 'End':
        this.go(rows.length - 1);
        break;
      case 'ArrowRight':
        if (row.isOpen) this.go(index + 1);
        else if (canOpen) this.toggle(row);
        break;
      case 'ArrowLeft':
        if (row.isOpen) this.toggle(row);
        else this.go(rows.findIndex(({ id }) => id === row.above.at(-1)));
        break;
      case 'Enter':
      case ' ':
        // The key was pressed on a button inside the card, which handles it.
        if (!(event.target as Element).matches('[role^=tree]')) return;
        if (canOpen) this.toggle(row);
        break;
      case 'Tab':
        // Focuses the current card, so that the Tab key goes to a button in this card and not in the first one.
        if (event.target === event.currentTarget && !event.shiftKey)
          document.getElementById(`node-${row.id}`)?.focus({ preventScroll: true });
        return;
      default:
        return;
    }
    event.preventDefault();
  }

  private go(index: number): void {
    const row = this.rows()[index] as Card | undefined;
    if (!row) return;
    this.tree().nativeElement.focus({ preventScroll: true });
    this.reached.set(row.id);
    void this.list().show(index);
  }

  private walk(nodes: readonly TreeNode[], ancestorIds: readonly number[] = []): Card[] {
    return nodes.flatMap((node, index) => {
      const { id, children } = node;
      const isOpen = this.open().has(id);
      const card: Card = { id, node, above: ancestorIds, place: index + 1, siblings: nodes.length, isOpen };
      return [card, ...(isOpen ? this.walk(children, [...ancestorIds, id]) : [])];
    });
  }
}
