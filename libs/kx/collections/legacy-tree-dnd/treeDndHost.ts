import type { DropPosition } from '../dnd/dropPosition.ts';

/** Gives drag and drop access to a tree of nested lists, whose nodes are list items with the class "kx-tree-node". */
export interface TreeDndHost {
  /** Has the class "kx-tree". */
  readonly element: HTMLElement;
  readonly options: { dnd?: unknown };
  /** List of the top-level nodes. */
  readonly list: HTMLElement;
  readonly isDisabled: boolean;
  readonly isRtl: boolean;
  /** Height of a node's row, in pixels. */
  readonly nodeHeight: number;
  readonly selectedNodes: readonly HTMLElement[];
  isLeaf(node: HTMLElement): boolean;
  isExpanded(node: HTMLElement): boolean;
  /** Whether the node's children are loaded. */
  isLoaded(node: HTMLElement): boolean;
  /** Whether nodes of this type can be moved at all. */
  canMove(node: HTMLElement): boolean;
  checkMove(nodes: readonly HTMLElement[], target: HTMLElement, position: DropPosition): boolean;
  move(nodes: readonly HTMLElement[], target: HTMLElement, position: DropPosition): void;
  expand(node: HTMLElement): void;
}
