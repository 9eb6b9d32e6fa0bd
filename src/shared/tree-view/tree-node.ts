import { Directive, inject, input, TemplateRef } from '@angular/core';

export interface TreeNode {
  readonly id: number;
  readonly children: readonly this[];
}

/** The nodes of a tree, and the template that displays each node: `*treeNode="let team of teams()"`. */
@Directive({ selector: '[treeNode][treeNodeOf]' })
export class TreeNodeTemplate<Node extends TreeNode = TreeNode> {
  readonly treeNodeOf = input.required<readonly Node[]>();
  readonly template = inject<TemplateRef<{ $implicit: Node }>>(TemplateRef);

  static ngTemplateContextGuard<Node extends TreeNode>(
    _directive: TreeNodeTemplate<Node>,
    _context: unknown,
  ): _context is { $implicit: Node } {
    return true;
  }
}
