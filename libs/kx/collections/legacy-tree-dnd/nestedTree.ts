/*
 * Lets a TreeDndContext work on nested ul and li elements by answering its questions about nodes
 * and carrying out its moves. The DOM holds the state: classes tell which nodes are selected or
 * expanded, and a child ul makes a node a parent.
 */
import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import type { DropPosition } from '../dnd/dropPosition.ts';
import { TreeDndContext } from './treeDndContext.ts';
import type { TreeDndHost } from './treeDndHost.ts';

const childrenOf = (node: Element) => node.querySelector<HTMLElement>(':scope > ul');

/** Turns nested lists into a tree with draggable nodes. Expanded nodes have the class "kx-tree-open". */
export class NestedTree implements TreeDndHost {
  readonly isDisabled = false;
  readonly #dnd = new TreeDndContext(this);

  constructor(
    readonly element: HTMLElement,
    readonly options: { dnd?: unknown },
  ) {
    element.classList.add('kx-tree');
    for (const node of element.querySelectorAll('li')) node.classList.add('kx-tree-node');
    this.applyOptions();
  }

  /** Call this after changing the options. */
  applyOptions(): void {
    this.#dnd.handleDnDOptionChange();
  }

  /**
   * Without a ul directly below it, the element itself is taken as the list.
   */
  get list(): HTMLElement {
    return childrenOf(this.element) ?? this.element;
  }

  get isRtl(): boolean {
    return getReadingDirection() === 'rtl';
  }

  get nodeHeight(): number {
    return this.list.querySelector('a')?.offsetHeight ?? 0;
  }

  get selectedNodes(): readonly HTMLElement[] {
    return [...this.element.querySelectorAll<HTMLElement>('li.kx-selected')];
  }

  /**
   * A node with an empty ul isn't a leaf, so it can still take nodes inside.
   */
  isLeaf(node: HTMLElement): boolean {
    return childrenOf(node) === null;
  }

  isExpanded(node: HTMLElement): boolean {
    return node.classList.contains('kx-tree-open');
  }

  isLoaded(): boolean {
    return true;
  }

  canMove(): boolean {
    return true;
  }

  /** A node can't be moved into itself. */
  checkMove(nodes: readonly HTMLElement[], target: HTMLElement, position: DropPosition): boolean {
    const isInto = position === 'inside' || position === 'first';
    // A node contains itself too, so dropping it on itself is refused. Leaves have no list to drop
    // into.
    return !nodes.some((node) => node.contains(target)) && !(isInto && this.isLeaf(target));
  }

  move(nodes: readonly HTMLElement[], target: HTMLElement, position: DropPosition): void {
    // Passing all nodes in one call keeps their order. Without a child list, the last two cases do
    // nothing.
    if (position === 'before') target.before(...nodes);
    else if (position === 'after') target.after(...nodes);
    else if (position === 'first') childrenOf(target)?.prepend(...nodes);
    else childrenOf(target)?.append(...nodes);
  }

  expand(node: HTMLElement): void {
    node.classList.add('kx-tree-open');
  }

  destroy(): void {
    this.#dnd._reset();
  }
}
