import type { DropPosition } from '../dnd/dropPosition.ts';

/** What drag and drop needs of a tree of nested lists, whose nodes are list items with the class "kx-tree-node". */
export interface TreeDndHost {
  /** Bears the class "kx-tree". */
  readonly element: HTMLElement;
  readonly options: { dnd?: unknown };
  /** The list of the nodes at the top. */
  readonly list: HTMLElement;
  readonly isDisabled: boolean;
  readonly isRtl: boolean;
  /** Of the row of a node, in pixels. */
  readonly nodeHeight: number;
  readonly selectedNodes: readonly HTMLElement[];
  isLeaf(node: HTMLElement): boolean;
  isExpanded(node: HTMLElement): boolean;
  /** Whether the nodes below are there. */
  isLoaded(node: HTMLElement): boolean;
  /** Whether nodes of its type may be moved at all. */
  canMove(node: HTMLElement): boolean;
  checkMove(nodes: readonly HTMLElement[], target: HTMLElement, position: DropPosition): boolean;
  move(nodes: readonly HTMLElement[], target: HTMLElement, position: DropPosition): void;
  expand(node: HTMLElement): void;
}
