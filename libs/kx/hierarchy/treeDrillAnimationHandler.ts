import { compareValues } from '../kernel/equality.ts';
import { DataAnimationHandler } from '../plx/anim/dataAnimationHandler.ts';
import type { Id, Peer } from '../plx/component/contract.ts';
import { idOfOptions, TreeViewDataUtils } from './treeData.ts';
import type { TreeNodeOptions } from './treeOptions.ts';

interface Node<Self> extends Peer {
  getId(): Id;
  getChildNodes(): readonly Self[];
}

type Ancestors = readonly TreeNodeOptions[];

const includesId = (ancestors: Ancestors, id: Id) =>
  ancestors.some((ancestor) => compareValues(idOfOptions(ancestor), id));

/**
 * Animates the change from one tree to another. When the user drills, nodes are matched by ID even if their level
 * changes.
 */
export class TreeDrillAnimationHandler extends DataAnimationHandler {
  #isDrill = false;
  #oldRootId: Id;
  #oldAncestors: Ancestors = [];

  animate<Self extends Node<Self>>(
    old: Self | undefined,
    next: Self | undefined,
    oldAncestors: Ancestors,
    ancestors: Ancestors,
  ): void {
    this.#isDrill = !!old && !!next && (includesId(ancestors, old.getId()) || includesId(oldAncestors, next.getId()));
    this.#oldRootId = old?.getId();
    this.#oldAncestors = oldAncestors;
    const listNodes = (root: Self | undefined) => {
      const [first, ...below] = TreeViewDataUtils.getAllNodes(root);
      return first ? [...below, first] : [];
    };
    if (this.#isDrill) this.constructAnimation(listNodes(old), listNodes(next));
    else this.constructAnimation([old], [next]);
  }

  isDrillAnimation(): boolean {
    return this.#isDrill;
  }

  /**
   * Whether the node appears because the user drilled up. The node then contains the tree that was displayed before.
   */
  isAncestorInsert(node: Node<unknown>): boolean {
    const id = node.getId();
    return this.#isDrill && (compareValues(id, this.#oldRootId) || includesId(this.#oldAncestors, id));
  }
}

export const isDrillAnimation = (handler: DataAnimationHandler): boolean =>
  handler instanceof TreeDrillAnimationHandler && handler.isDrillAnimation();
