/** Launchers by the open popup. Popups stand in a layer of their own, far from what opened them. */
const launchers = new Map<Element, Element>();

/** Makes an open popup a part of its launcher, unless that is part of the popup; without a parent, it no longer is. */
export function setLogicalParent(popup: Element, parent: Element | null | undefined): void {
  launchers.delete(popup);
  if (parent && !isLogicalAncestorOrSelf(popup, parent)) launchers.set(popup, parent);
}

export function isAncestorOrSelf(ancestor: Node, node: Node): boolean {
  return ancestor.contains(node);
}

export function isAncestor(ancestor: Node, node: Node): boolean {
  return ancestor !== node && ancestor.contains(node);
}

/** Like `isAncestorOrSelf`, where popups count as parts of their launchers. */
export function isLogicalAncestorOrSelf(ancestor: Node, node: Node): boolean {
  if (ancestor.contains(node)) return true;
  const [, launcher] = [...launchers].find(([popup]) => popup.contains(node)) ?? [];
  return !!launcher && isLogicalAncestorOrSelf(ancestor, launcher);
}

/** The popup opened last from inside an element, or null. */
export function getLogicalChildPopup(element: Element): Element | null {
  return [...launchers].findLast(([, launcher]) => element.contains(launcher))?.[0] ?? null;
}
