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

/**
 * Returns the element itself if it's inside the ancestor. If it's in a popup, returns the launcher inside the ancestor.
 */
export function findLogicalPlace(ancestor: Node, element: Node): Node | undefined {
  if (ancestor.contains(element)) return element;
  const [, launcher] = [...launchers].find(([popup]) => popup.contains(element)) ?? [];
  return launcher && findLogicalPlace(ancestor, launcher);
}

/** Like `isAncestorOrSelf`, but treats popups as part of their launchers. */
export function isLogicalAncestorOrSelf(ancestor: Node, node: Node): boolean {
  return findLogicalPlace(ancestor, node) !== undefined;
}

/** Whether the focus is in an element, or in a popup that was opened from it. */
export function containsFocus(element: Node): boolean {
  const { activeElement } = document;
  return activeElement !== null && isLogicalAncestorOrSelf(element, activeElement);
}

/** Returns the popup that was opened last from inside an element, or null. */
export function getLogicalChildPopup(element: Element): Element | null {
  return [...launchers].findLast(([, launcher]) => element.contains(launcher))?.[0] ?? null;
}

/**
 * Whether the focus is in a popup that was opened from inside an element, or on its way there or back. A popup that
 * closes may remove the focused element without any event, so check again later.
 */
export function mayFocusBeInPopupOf(element: Element): boolean {
  const { activeElement, body } = document;
  const isElsewhere =
    activeElement !== null && activeElement !== body && !isLogicalAncestorOrSelf(element, activeElement);
  return !isElsewhere && getLogicalChildPopup(element) !== null;
}
