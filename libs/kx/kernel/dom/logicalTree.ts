/** Launchers by open popup. Popups are in a separate layer, so the DOM doesn't show which element opened them. */
const launchers = new Map<Element, Element>();

/** Links an open popup to its launcher, unless the launcher is inside the popup. Without a parent, removes the link. */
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

/** Like `isAncestorOrSelf`, but treats popups as part of their launchers. */
export function isLogicalAncestorOrSelf(ancestor: Node, node: Node): boolean {
  if (ancestor.contains(node)) return true;
  const [, launcher] = [...launchers].find(([popup]) => popup.contains(node)) ?? [];
  return !!launcher && isLogicalAncestorOrSelf(ancestor, launcher);
}

/** Returns the popup that was opened last from inside an element, or null. */
export function getLogicalChildPopup(element: Element): Element | null {
  return [...launchers].findLast(([, launcher]) => element.contains(launcher))?.[0] ?? null;
}
