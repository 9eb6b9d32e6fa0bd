import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, contentChild, ElementRef, input, signal, viewChild } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { Row } from '../lists/virtual-rows';
import { type TreeNode, TreeNodeTemplate } from './tree-node';

interface TreeCard {
  id: number;
  node: TreeNode;
  /** The ids of all nodes above this node, beginning at the top of the tree. */
  ancestorIds: readonly number[];
  /** The position among the nodes with the same parent, beginning with 1. */
  position: number;
  siblingCount: number;
  isOpen: boolean;
}

/** The duration of the animation when a node opens or closes, in milliseconds. The styles contain the same value. */
const NODE_ANIMATION_DURATION_MS = 200;

/**
 * A tree of cards with any number of levels. At first, all nodes are closed. The arrow keys move between the visible
 * nodes. Enter and the space bar open and close a node. The CSS variable `--indent` is the indentation of each level.
 * With 0, all cards are aligned.
 */
@Component({
  selector: 'app-tree-view',
  imports: [NgTemplateOutlet, Row, TranslatePipe],
  templateUrl: './tree-view.html',
  styleUrl: './tree-view.scss',
})
export class TreeView {
  readonly label = input.required<string>();

  protected readonly nodeTemplate = contentChild.required(TreeNodeTemplate);
  private readonly virtualRows = viewChild.required(Row);
  private readonly treeElement = viewChild.required<ElementRef<HTMLElement>>('tree');

  private readonly openNodeIds = signal<ReadonlySet<number>>(new Set());
  /** The node that is being opened or closed, until its animation ends. */
  private readonly animatedNode = signal<{ id: number; direction: 'opening' | 'closing' } | undefined>(
    undefined,
  );
  /** The visible nodes from top to bottom. Children of closed nodes are left out. */
  protected readonly visibleCards = computed(() => this.listVisibleCards(this.nodeTemplate().treeNodeOf()));

  protected readonly selectedCardId = signal<number | undefined>(undefined);
  /** The selected card, which opens or closes when the user presses Enter. */
  protected readonly selectedCard = computed(
    () => this.visibleCards().find(({ id }) => id === this.selectedCardId()) ?? this.visibleCards().at(0),
  );

  protected getCardAnimationCssClass({ ancestorIds }: TreeCard): string {
    const { id = 0, direction = '' } = this.animatedNode() ?? {};
    return ancestorIds.includes(id) ? direction : '';
  }

  protected toggleNode({ id, isOpen }: TreeCard): void {
    this.finishNodeAnimation();
    this.animatedNode.set({ id, direction: isOpen ? 'closing' : 'opening' });
    if (!isOpen) this.openNodeIds.update((open) => new Set(open).add(id));
    requestAnimationFrame(() => setTimeout(() => this.finishNodeAnimation(), NODE_ANIMATION_DURATION_MS));
  }

  private finishNodeAnimation(): void {
    const { id, direction } = this.animatedNode() ?? {};
    this.animatedNode.set(undefined);
    if (direction === 'closing')
      this.openNodeIds.update((open) => new Set([...open].filter((openId) => openId !== id)));
  }

  protected controlTreeByKey(event: KeyboardEvent): void {
    const row = this.selectedCard();
    if (!row) return;
    const rows = this.visibleCards();
    const index = rows.indexOf(row);
    const canOpen = row.node.children.length > 0;
    switch (event.key) {
      case 'ArrowDown':
        this.selectCardAt(index + 1);
        break;
      case 'ArrowUp':
        this.selectCardAt(index - 1);
        break;
      case 'Home':
        this.selectCardAt(0);
        break;
      case 'End':
        this.selectCardAt(rows.length - 1);
        break;
      case 'ArrowRight':
        if (row.isOpen) this.selectCardAt(index + 1);
        else if (canOpen) this.toggleNode(row);
        break;
      case 'ArrowLeft':
        if (row.isOpen) this.toggleNode(row);
        else this.selectCardAt(rows.findIndex(({ id }) => id === row.ancestorIds.at(-1)));
        break;
      case 'Enter':
      case ' ':
        // If a button inside the card has the focus, the key presses this button.
        if (!(event.target as Element).matches('[role^=tree]')) return;
        if (canOpen) this.toggleNode(row);
        break;
      case 'Tab':
        // Focuses the selected card, so that the Tab key moves on to a button in this card.
        if (event.target === event.currentTarget && !event.shiftKey)
          document.getElementById(`node-${row.id}`)?.focus({ preventScroll: true });
        return;
      default:
        return;
    }
    event.preventDefault();
  }

  private selectCardAt(index: number): void {
    const row = this.visibleCards()[index] as TreeCard | undefined;
    if (!row) return;
    this.treeElement().nativeElement.focus({ preventScroll: true });
    this.selectedCardId.set(row.id);
    void this.virtualRows().scrollToRow(index);
  }

  private listVisibleCards(nodes: readonly TreeNode[], ancestorIds: readonly number[] = []): TreeCard[] {
    return nodes.flatMap((node, index) => {
      const { id, children } = node;
      const isOpen = this.openNodeIds().has(id);
      const card: TreeCard = {
        id,
        node,
        ancestorIds,
        position: index + 1,
        siblingCount: nodes.length,
        isOpen,
      };
      return [card, ...(isOpen ? this.listVisibleCards(children, [...ancestorIds, id]) : [])];
    });
  }
}
