import { getElementState, isComposite } from '../elements/registry.ts';

/** Identifies a node inside a component, for automated tests. Components can add details that they need to find it. */
export interface SubIdLocator {
  readonly subId: string;
  readonly [detail: string]: unknown;
}

/** A component inside a view that can find its own nodes. */
interface SubIdMethods {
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
    const mapEntry = Object.entries(readMap(element)).find(([, name]) => name === locator.subId);
    if (mapEntry) return askForNode(element, { ...locator, subId: mapEntry[0] });
  }
  return null;
}

export function getSubIdByNode(composite: Element, node: Node): SubIdLocator | null {
  const viewNode = findInView(composite, node);
  if (!viewNode) return null;
  // Only the inner composite knows its name for the node.
  if (viewNode !== node) return translate(viewNode, node);
  for (let ancestor: Node | null = node; ancestor && ancestor !== composite; ancestor = ancestor.parentNode) {
    if (!(ancestor instanceof Element) || getContainingComposite(ancestor) !== composite) continue;
    const subId = ancestor.getAttribute(nameAttribute);
    if (subId) return { subId };
    if (ancestor.hasAttribute(mapAttribute)) return translate(ancestor, node);
  }
  return null;
}

/**
 * Returns the node if it belongs to the composite's own view. If it belongs to an inner composite, returns that
 * composite.
 */
function findInView(composite: Element, node: Node): Node | null {
  let viewNode: Node = node;
  for (;;) {
    const owner = getContainingComposite(viewNode);
    if (!owner) return null;
    if (owner === composite) return viewNode;
    viewNode = owner;
  }
}

/** Returns the composite whose view created the node. Composites that only show the node in a slot don't count. */
export function getContainingComposite(node: Node): Element | null {
  const descendants: Node[] = [node];
  for (let parent = node.parentElement; parent; parent = parent.parentElement) {
    const slotNodes = isComposite(parent.tagName) && getElementState(parent)?.getSlotSet();
    if (slotNodes && !descendants.some((inner) => slotNodes.has(inner))) return parent;
    descendants.push(parent);
  }
  return null;
}

function translate(inner: Node, node: Node): SubIdLocator | null {
  const { getSubIdByNode: getInnerSubId }: Node & SubIdMethods = inner;
  const answer = getInnerSubId?.call(inner, node);
  const subId = answer && inner instanceof Element && readMap(inner)[answer.subId];
  return subId ? { ...answer, subId } : null;
}

function askForNode(inner: Element & SubIdMethods, locator: SubIdLocator): Node | null {
  return inner.getNodeBySubId?.(locator) ?? null;
}

function readMap(element: Element): Readonly<Record<string, string>> {
  return JSON.parse(element.getAttribute(mapAttribute) ?? '{}');
}
