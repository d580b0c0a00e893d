import type { Displayable } from './displayable.ts';

const owners = new WeakMap<Node, Displayable>();

/** Lets event handlers find the node to which an element belongs. */
export function setOwner(element: SVGElement, owner: Displayable): void {
  owners.set(element, owner);
}

export function ownerOf(element: Node): Displayable | undefined {
  return owners.get(element);
}

/** Returns the `Displayable` that owns a DOM node or, if there is none, its nearest ancestor with an owner. */
export function findOwner(node: Node | null): Displayable | undefined {
  for (let ancestor = node; ancestor; ancestor = ancestor.parentNode) {
    const owner = owners.get(ancestor);
    if (owner) return owner;
  }
  return undefined;
}
