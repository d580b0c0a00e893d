/**
 * Surrogates of open popups. Renderers keep the order of the elements that they have created, and don't know that a
 * popup has moved to its layer. While it's there, nodes that they insert before the popup are inserted before its
 * surrogate, and moving the popup moves its surrogate.
 */
const surrogates = new Map<Node, Element>();

const surrogateOr = <T extends Node | null>(node: T): T | Element => (node && surrogates.get(node)) ?? node;

const { insertBefore } = Node.prototype;
const { moveBefore } = Element.prototype;
/** Renderers check whether the method exists, so it must not be added to browsers without it. */
const canMoveBefore = 'moveBefore' in Element.prototype;

function patch(): void {
  Node.prototype.insertBefore = function <T extends Node>(this: Node, node: T, before: Node | null): T {
    insertBefore.call(this, surrogateOr(node), surrogateOr(before));
    return node;
  };
  if (!canMoveBefore) return;
  Element.prototype.moveBefore = function (this: Element, node: Element | CharacterData, before: Node | null): void {
    moveBefore.call(this, surrogateOr(node), surrogateOr(before));
  };
}

function restore(): void {
  Object.assign(Node.prototype, { insertBefore });
  if (canMoveBefore) Object.assign(Element.prototype, { moveBefore });
}

/** Makes renderers use an element in place of an open popup. */
export function redirectToSurrogate(popup: Element, surrogate: Element): void {
  if (surrogates.size === 0) patch();
  surrogates.set(popup, surrogate);
  Object.defineProperty(popup, 'nextSibling', { configurable: true, get: () => surrogate.nextSibling });
}

export function endRedirect(popup: Element): void {
  if (!surrogates.delete(popup)) return;
  Reflect.deleteProperty(popup, 'nextSibling');
  if (surrogates.size === 0) restore();
}
