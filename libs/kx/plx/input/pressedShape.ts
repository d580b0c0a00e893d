import { clickPressedItem } from '../../kernel/dom/clickPressedItem.ts';
import { compareValues } from '../../kernel/equality.ts';
import type { Id } from '../component/contract.ts';
import { Container } from '../scene/container.ts';
import type { Displayable } from '../scene/displayable.ts';
import { findOwner } from '../scene/owners.ts';
import { type Association, getAssociations } from './associations.ts';

/** A node that represents an item. */
export interface ItemShape {
  readonly node: Displayable;
  readonly items: readonly { readonly owner: unknown; readonly peer: unknown; readonly id: Id }[];
  /** Selects the items that are out of view now. */
  selectUndrawn(isAdding: boolean): void;
}

/**
 * Describes a peer by classes instead of instances, because parts of a component, such as its legend, can get a new
 * event manager with each render.
 */
const describe = ({ owner, peer }: Association) => ({
  owner: owner.constructor,
  peer: peer.constructor,
  id: peer.getId?.(),
});

/**
 * Returns the shape that contains a node. Call this before the data changes, because some items read their IDs from the
 * current data.
 */
export function findShape(target: Displayable | undefined): ItemShape | undefined {
  for (let node = target; node; node = node.getParent()) {
    const associations = getAssociations(node);
    const items = associations.map(describe);
    const selectUndrawn = (isAdding: boolean) => {
      for (const [index, { owner }] of associations.entries()) owner.selectUndrawn(items[index]?.id, isAdding);
    };
    if (items.length > 0) return { node, items, selectUndrawn };
  }
  return undefined;
}

/** Returns the first nodes that represent the same item. */
function findAgain(
  root: Displayable,
  shape: ItemShape,
  maxCount: number,
  isCandidate: (node: Displayable) => boolean,
): readonly Displayable[] {
  const isSame =
    isCandidate(root) &&
    getAssociations(root)
      .map(describe)
      .some(({ owner, peer, id }) =>
        shape.items.some((item) => item.owner === owner && item.peer === peer && compareValues(item.id, id)),
      );
  if (isSame) return [root];
  const found: Displayable[] = [];
  if (!(root instanceof Container)) return found;
  for (let index = 0; index < root.getNumChildren() && found.length < maxCount; index++) {
    const child = root.getChildAt(index);
    if (child) found.push(...findAgain(child, shape, maxCount - found.length, isCandidate));
  }
  return found;
}

/**
 * Returns the node that represents the same item now. Undefined if the item no longer exists. Items without an ID, such
 * as buttons, can only be found again if there's a single one of their kind.
 */
export function findCurrentNode(stage: Displayable, shape: ItemShape): Displayable | undefined {
  if (shape.node.isDescendantOf(stage)) return shape.node;
  const isSameKind = (node: Displayable) => node.constructor === shape.node.constructor;
  if (shape.items.some(({ id }) => id !== undefined)) {
    // An item can be drawn in another way now, for example with its label beside it.
    return findAgain(stage, shape, 1, isSameKind)[0] ?? findAgain(stage, shape, 1, () => true)[0];
  }
  const [found, other] = findAgain(stage, shape, 2, isSameKind);
  return found && !other ? found : shape.node;
}

/** Lets clicks in a drawing reach the pressed items, even if new data moves or redraws them before the release. */
export function followPressedItems(container: HTMLElement, stage: Displayable, signal: AbortSignal): void {
  const findKey = (target: EventTarget | null) => findShape(target instanceof Node ? findOwner(target) : undefined);
  const findElement = (shape: ItemShape) => {
    const node = findCurrentNode(stage, shape);
    return node?.isDescendantOf(stage) ? node.getElem() : undefined;
  };
  const clickUndrawn = (shape: ItemShape, { ctrlKey, metaKey }: PointerEvent) =>
    shape.selectUndrawn(ctrlKey || metaKey);
  const items = { findKey, findElement, clickUndrawn };
  // There can be hundreds of drawings on a page, and users point at few of them.
  container.addEventListener('pointerover', () => clickPressedItem(container, items, signal), {
    capture: true,
    once: true,
    signal,
  });
}
