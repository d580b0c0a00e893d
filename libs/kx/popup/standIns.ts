/**
 * Renderers keep in order what they have made, and know nothing of a popup that is in its layer. While it is there, what
 * they put before it comes before its place, and where they move it, its place goes.
 */
const places = new Map<Node, Element>();

const resolve = <T extends Node | null>(node: T): T | Element => (node && places.get(node)) ?? node;

const { insertBefore } = Node.prototype;
const { moveBefore } = Element.prototype;
/** Who looks for it must not find it in browsers that do without. */
const canMoveBefore = 'moveBefore' in Element.prototype;

function patch(): void {
  Node.prototype.insertBefore = function <T extends Node>(this: Node, node: T, before: Node | null): T {
    insertBefore.call(this, resolve(node), resolve(before));
    return node;
  };
  if (!canMoveBefore) return;
  Element.prototype.moveBefore = function (this: Element, node: Element | CharacterData, before: Node | null): void {
    moveBefore.call(this, resolve(node), resolve(before));
  };
}

function restore(): void {
  Object.assign(Node.prototype, { insertBefore });
  if (canMoveBefore) Object.assign(Element.prototype, { moveBefore });
}

/** Lets an element stand for an open popup before renderers. */
export function standIn(popup: Element, place: Element): void {
  if (places.size === 0) patch();
  places.set(popup, place);
  Object.defineProperty(popup, 'nextSibling', { configurable: true, get: () => place.nextSibling });
}

export function endStandIn(popup: Element): void {
  if (!places.delete(popup)) return;
  Reflect.deleteProperty(popup, 'nextSibling');
  if (places.size === 0) restore();
}
