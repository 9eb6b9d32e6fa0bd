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
  /** More of its siblings come once the reader is near. */
  isCut: boolean;
}

/** How many cards are drawn at once. */
const PORTION = 10;
/** This far below the screen cards are there before they are seen. */
const MARGIN = 1_000;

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
  /** How many children each open node shows. What stands on the first level has no parent. */
  private readonly open = signal<ReadonlyMap<number | undefined, number>>(new Map([[undefined, PORTION]]));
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
    afterRenderEffect((onCleanup) => {
      for (const { node, parent } of this.rows().filter(({ isCut }) => isCut))
        onCleanup(this.whenNear(this.cardOf(node)!, () => this.showMore(parent)));
    });
  }

  protected toggle({ node, isOpen }: Row): void {
    this.open.update((open) => {
      const others = [...open].filter(([id]) => id !== node.id);
      return new Map(isOpen ? others : [...others, [node.id, PORTION]]);
    });
  }

  private showMore(parent?: TreeNode): void {
    this.open.update((open) => new Map(open).set(parent?.id, (open.get(parent?.id) ?? 0) + PORTION));
  }

  /** Runs once the card stands near the screen. Answers how to give that up. */
  private whenNear(card: Element, run: () => void): () => void {
    let observer: IntersectionObserver | undefined;
    let isOver = false;
    const watch = async () => {
      const root = await this.host.closest('ion-content')?.getScrollElement();
      // Until they have unfolded, all cards are near.
      await Promise.allSettled(card.getAnimations().map(({ finished }) => finished));
      if (isOver) return;
      observer = new IntersectionObserver((entries) => entries.at(-1)?.isIntersecting && run(), {
        root,
        rootMargin: `${MARGIN}px`,
      });
      observer.observe(card);
    };
    void watch();
    return () => {
      isOver = true;
      observer?.disconnect();
    };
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
    if (node) this.cardOf(node)?.focus();
  }

  private cardOf({ id }: TreeNode): HTMLElement | null {
    return this.host.querySelector(`[data-node="${id}"]`);
  }

  private walk(nodes: readonly TreeNode[], level = 1, parent?: TreeNode): Row[] {
    const shown = this.open().get(parent?.id) ?? 0;
    return nodes.slice(0, shown).flatMap((node, i) => {
      const isOpen = this.open().has(node.id);
      const isCut = i === shown - 1 && shown < nodes.length;
      const row = { node, parent, level, isOpen, isCut };
      return [row, ...(isOpen ? this.walk(node.children, level + 1, node) : [])];
    });
  }
}
