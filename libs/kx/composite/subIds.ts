import { getElementState, isComposite } from '../elements/registry.ts';

/** Identifies a node inside a component, for automated tests. Components can add details that they need to find it. */
export interface SubIdLocator {
  readonly subId: string;
  readonly [detail: string]: unknown;
}

/** A component inside a view that can find its own nodes. */
interface Locating {
  getNodeBySubId?(locator: SubIdLocator): Node | null;
  getSubIdByNode?(node: Node): SubIdLocator | null;
}

const nameAttribute = 'data-kx-subid';
/** Contains JSON that maps an inner component's names for its nodes to the composite's names for them. */
const mapAttribute = 'data-kx-subid-map';

export function getNodeBySubId(composite: Element, locator: Partial<SubIdLocator> | null): Node | null {
  if (!locator?.subId) return composite;
  for (const element of composite.querySelectorAll(`[${nameAttribute}], [${mapAttribute}]`)) {
    if (getContainingComposite(element) !== composite) continue;
    if (element.getAttribute(nameAttribute) === locator.subId) return element;
    const inner = Object.entries(readMap(element)).find(([, name]) => name === locator.subId);
    if (inner) return askForNode(element, { ...locator, subId: inner[0] });
  }
  return null;
}

export function getSubIdByNode(composite: Element, node: Node): SubIdLocator | null {
  const own = findInView(composite, node);
  if (!own) return null;
  // Only the inner composite knows its name for the node.
  if (own !== node) return translate(own, node);
  for (let at: Node | null = node; at && at !== composite; at = at.parentNode) {
    if (!(at instanceof Element) || getContainingComposite(at) !== composite) continue;
    const subId = at.getAttribute(nameAttribute);
    if (subId) return { subId };
    if (at.hasAttribute(mapAttribute)) return translate(at, node);
  }
  return null;
}

/**
 * Returns the node if it belongs to the composite's own view. If it belongs to an inner composite, returns that
 * composite.
 */
function findInView(composite: Element, node: Node): Node | null {
  let own: Node = node;
  for (;;) {
    const owner = getContainingComposite(own);
    if (!owner) return null;
    if (owner === composite) return own;
    own = owner;
  }
}

/** Returns the composite whose view created the node. Composites that only show the node in a slot don't count. */
export function getContainingComposite(node: Node): Element | null {
  const passed: Node[] = [node];
  for (let parent = node.parentElement; parent; parent = parent.parentElement) {
    const slotNodes = isComposite(parent.tagName) && getElementState(parent)?.getSlotSet();
    if (slotNodes && !passed.some((inner) => slotNodes.has(inner))) return parent;
    passed.push(parent);
  }
  return null;
}

function translate(inner: Node, node: Node): SubIdLocator | null {
  const { getSubIdByNode: ask }: Node & Locating = inner;
  const answer = ask?.call(inner, node);
  const subId = answer && inner instanceof Element && readMap(inner)[answer.subId];
  return subId ? { ...answer, subId } : null;
}

function askForNode(inner: Element & Locating, locator: SubIdLocator): Node | null {
  return inner.getNodeBySubId?.(locator) ?? null;
}

function readMap(element: Element): Readonly<Record<string, string>> {
  return JSON.parse(element.getAttribute(mapAttribute) ?? '{}');
}
