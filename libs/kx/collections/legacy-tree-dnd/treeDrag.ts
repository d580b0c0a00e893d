/*
 * Holds the nodes that a tree is dragging, from an accepted `dragstart` until `end`. `start`
 * checks whether the node may move, fills the data transfer, asks the application's callback, and
 * only then stores the nodes, so `isUnderWay` stays false for a refused drag. `end` can be called
 * at any time, and also removes the drag image from the page.
 */
import { isMetaKeyPressed } from '../../kernel/dom/domUtils.ts';
import { copyAppearance } from '../../widget/gestures/dragImage.ts';
import { writeRows } from '../dnd/dragData.ts';
import type { TreeDndHost } from './treeDndHost.ts';
import type { TreeDnd } from './treeDndOption.ts';

/** Data types that mark drags from trees. Other trees refuse drags of the type `reorder`. */
export const treeTypes = { nodes: 'text/kx-tree-nodes', reorder: 'text/kx-tree-reorder' } as const;

const unsetEffects: readonly string[] = ['uninitialized', 'none'];

/** The nodes of a tree that are being dragged. */
export class TreeDrag {
  #nodes: readonly HTMLElement[] = [];
  #image: HTMLElement | undefined;

  constructor(private readonly host: TreeDndHost) {}

  get nodes(): readonly HTMLElement[] {
    return this.#nodes;
  }

  get isUnderWay(): boolean {
    return this.#nodes.length > 0;
  }

  start(event: DragEvent, node: HTMLElement, { isReordering, drag }: TreeDnd): void {
    const { host } = this;
    const { dataTransfer } = event;
    this.end();
    const mayMove = !host.isDisabled && !node.classList.contains('kx-disabled') && host.canMove(node);
    if (!dataTransfer || !mayMove || (!isReordering && !drag)) {
      event.preventDefault();
      return;
    }
    const { selectedNodes } = host;
    const nodes = selectedNodes.includes(node) ? selectedNodes : [node];
    // Drags without drag options get the type that other trees refuse. The value is a list of ids
    // such as "Kerry Clare".
    dataTransfer.setData(drag ? treeTypes.nodes : treeTypes.reorder, nodes.map(({ id }) => id).join(' '));
    writeRows(dataTransfer, drag?.dataTypes, nodes);
    if (nodes.length > 1) this.#showImage(dataTransfer, nodes);
    // Counted after the tree has written its own types, so that a higher count below means that
    // `dragStart` added data. Without such data, data types or reordering, the drag would have no
    // use and is cancelled.
    const typeCount = dataTransfer.types.length;
    let answer: unknown;
    try {
      answer = drag?.dragStart?.(event, { item: nodes });
    } catch (error) {
      // The drag image may already be in the page, although no nodes are stored yet.
      this.end();
      throw error;
    }
    const hasData = drag?.dataTypes || dataTransfer.types.length > typeCount;
    if (answer === false || event.defaultPrevented || (!hasData && !isReordering)) {
      event.preventDefault();
      this.end();
      return;
    }
    this.#nodes = nodes;
    // An effect that `dragStart` has chosen is kept.
    if (unsetEffects.includes(dataTransfer.effectAllowed)) {
      dataTransfer.effectAllowed = drag && isMetaKeyPressed(event) ? 'copy' : 'move';
    }
  }

  end(): void {
    this.#nodes = [];
    this.#image?.remove();
    this.#image = undefined;
  }

  /** Creates the drag image for several nodes. For a single one, browsers do that themselves. */
  #showImage(dataTransfer: DataTransfer, nodes: readonly HTMLElement[]): void {
    const list = document.createElement('ul');
    for (const node of nodes) {
      const copy = copyAppearance(node);
      Object.assign(copy.style, { marginInlineStart: '0', paddingInlineStart: '0' });
      list.append(copy);
    }
    // The list must be in the document to serve as a drag image, so it's placed out of view rather
    // than hidden.
    Object.assign(list.style, { position: 'fixed', top: '-10000px', margin: '0', padding: '0' });
    document.body.append(list);
    dataTransfer.setDragImage(list, 0, 0);
    this.#image = list;
  }
}
