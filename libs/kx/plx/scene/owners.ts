import type { Displayable } from './displayable.ts';

const owners = new WeakMap<Node, Displayable>();

/** Lets events that meet the element find what it draws. */
export function setOwner(element: SVGElement, owner: Displayable): void {
  owners.set(element, owner);
}

export function ownerOf(element: Node): Displayable | undefined {
  return owners.get(element);
}

/** What a node of the page belongs to: itself or the nearest node around it that stands for something drawn. */
export function findOwner(node: Node | null): Displayable | undefined {
  for (let at = node; at; at = at.parentNode) {
    const owner = owners.get(at);
    if (owner) return owner;
  }
  return undefined;
}
