import { NgTemplateOutlet } from '@angular/common';
import {
  afterRenderEffect,
  Component,
  computed,
  contentChild,
  ElementRef,
  inject,
  input,
  signal,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { type TreeNode, TreeNodeTemplate } from './tree-node';

interface Row {
  node: TreeNode;
  parent?: TreeNode;
  level: number;
  isOpen: boolean;
}

/** How many cards are drawn at once. */
const PORTION = 10;

/**
 * A tree of cards, any number of levels deep; every node starts closed.
 * The arrow keys walk through the open part, Enter and the blank open and close.
 * Each level stands in by `--indent`; 0 puts all cards in one column.
 */
@Component({
  selector: 'app-tree-view',
  imports: [NgTemplateOutlet, TranslatePipe],
  templateUrl: './tree-view.html',
  styleUrl: './tree-view.scss',
})
export class TreeView {
  readonly label = input.required<string>();

  protected readonly card = contentChild.required(TreeNodeTemplate);
  private readonly open = signal<ReadonlySet<number>>(new Set());
  /** Of the node that was opened last; its other children follow while the first are being read. */
  private readonly unfolding = signal<{ node?: TreeNode; shown: number }>({ shown: PORTION });
  /** The cards on show, from top to bottom. */
  protected readonly rows = computed(() => this.walk(this.card().treeNodeOf()));

  private readonly focused = signal<number | undefined>(undefined);
  /** The one card that the Tab key reaches. */
  protected readonly current = computed(() => {
    const ids = this.rows().map(({ node }) => node.id);
    return ids.find((id) => id === this.focused()) ?? ids[0];
  });
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    afterRenderEffect(() => {
      const { node, shown } = this.unfolding();
      if (shown >= (node?.children ?? this.card().treeNodeOf()).length) return;
      setTimeout(() =>
        this.unfolding.update((now) => (now.node === node ? { node, shown: shown + PORTION } : now)),
      );
    });
  }

  protected toggle({ node, isOpen }: Row): void {
    if (!isOpen) this.unfolding.set({ node, shown: PORTION });
    this.open.update(
      (open) => new Set(isOpen ? [...open].filter((id) => id !== node.id) : [...open, node.id]),
    );
  }

  protected press(event: KeyboardEvent, row: Row): void {
    const { node, parent, isOpen } = row;
    const rows = this.rows();
    const position = rows.indexOf(row);
    const canOpen = node.children.length > 0;
    // A tap on a button in the card is not one on the card.
    const isOwn = event.target === event.currentTarget;
    switch (event.key) {
      case 'ArrowDown':
        this.focus(rows[position + 1]?.node);
        break;
      case 'ArrowUp':
        this.focus(rows[position - 1]?.node);
        break;
      case 'Home':
        this.focus(rows[0].node);
        break;
      case 'End':
        this.focus(rows.at(-1)?.node);
        break;
      case 'ArrowRight':
        if (isOpen) this.focus(node.children[0]);
        else if (canOpen) this.toggle(row);
        break;
      case 'ArrowLeft':
        if (isOpen) this.toggle(row);
        else this.focus(parent);
        break;
      case 'Enter':
      case ' ':
        if (!isOwn) return;
        if (canOpen) this.toggle(row);
        break;
      default:
        return;
    }
    event.preventDefault();
  }

  protected reach({ node }: Row): void {
    this.focused.set(node.id);
  }

  private focus(node?: TreeNode): void {
    if (node) this.host.querySelector<HTMLElement>(`[data-node="${node.id}"]`)?.focus();
  }

  private walk(nodes: readonly TreeNode[], level = 1, parent?: TreeNode): Row[] {
    const { node, shown } = this.unfolding();
    return (parent === node ? nodes.slice(0, shown) : nodes).flatMap((node) => {
      const isOpen = this.open().has(node.id);
      return [{ node, parent, level, isOpen }, ...(isOpen ? this.walk(node.children, level + 1, node) : [])];
    });
  }
}
