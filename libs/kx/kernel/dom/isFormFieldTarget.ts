import { findLogicalPlace, getLogicalChildPopup, isLogicalAncestorOrSelf } from './logicalTree.ts';

/** Whether the target is a text field or another form field, which handles clicks and keys itself. */
export const isFormFieldTarget = (target: EventTarget | null): boolean =>
  target instanceof Element &&
  target.closest('input, textarea, select, [contenteditable=""], [contenteditable="true"]') !== null;

const textFields =
  'input:not([type="checkbox"], [type="radio"], [type="button"]), textarea, [contenteditable=""], [contenteditable="true"]';

/**
 * Returns the control that the user is using inside an element: the focused text field, or the control from which the
 * focused popup was opened, such as a menu or a calendar. If the control is drawn again, the rest of the input is lost.
 */
export function findUsedControl(element: Element): Node | undefined {
  const { activeElement } = document;
  const isUsed = activeElement && (!element.contains(activeElement) || activeElement.matches(textFields));
  return isUsed ? findLogicalPlace(element, activeElement) : undefined;
}

/** Whether the user is in a text field inside an element, or in a popup that was opened from it. */
export function isTypingIn(element: Element): boolean {
  return findUsedControl(element) !== undefined;
}

/** Calls back once the focus has left an element and the popups that were opened from it. */
export function whenLeft(element: Element, callback: () => void): void {
  const ended = new AbortController();
  const isInside = (node: EventTarget | null, { currentTarget }: Event) => {
    // After a menu has closed, the focus returns to its button. Nothing is being entered there.
    if (node instanceof Element && element.contains(node)) return currentTarget === element || node.matches(textFields);
    return node instanceof Node && isLogicalAncestorOrSelf(element, node);
  };
  const handleBlur = (event: Event) => {
    const popup = getLogicalChildPopup(element);
    if (popup) listenTo(popup);
    // The focus may move on to a popup that was opened from another popup.
    const next = event instanceof FocusEvent ? event.relatedTarget : null;
    if (next instanceof Element && !element.contains(next) && isInside(next, event)) listenTo(next);
    // The focus may only have moved within the element, or to another window.
    if (
      isInside(document.activeElement, event) ||
      (event instanceof FocusEvent && isInside(event.relatedTarget, event))
    )
      return;
    ended.abort();
    callback();
  };
  const listenTo = (part: Element) => part.addEventListener('focusout', handleBlur, { signal: ended.signal });
  listenTo(element);
  const openPopup = getLogicalChildPopup(element);
  if (openPopup) listenTo(openPopup);
}
