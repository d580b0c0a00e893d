import { findLogicalPlace, getLogicalChildPopup, isLogicalAncestorOrSelf } from './logicalTree.ts';
import { findControl, getPressedElement, whenReleased } from './press.ts';

/** Whether the target is a text field or another form field, which handles clicks and keys itself. */
export const isFormFieldTarget = (target: EventTarget | null): boolean =>
  target instanceof Element &&
  target.closest('input, textarea, select, [contenteditable=""], [contenteditable="true"]') !== null;

/** Fields that hold unfinished input: a typed text, a slider between two keys, or the open list of a native select. */
const fields =
  'input:not([type="checkbox"], [type="radio"], [type="button"]), select, textarea, [role="slider"], [contenteditable=""], [contenteditable="true"]';

/** The focused element, or the next one while the focus is moving. */
let focused: EventTarget | null = null;

// These listeners are never removed, because callers only ask while the focus is moving.
if (typeof window !== 'undefined') {
  window.addEventListener('focusin', ({ target }) => (focused = target), true);
  window.addEventListener('focusout', ({ relatedTarget }) => (focused = relatedTarget), true);
}

/**
 * Returns the focused element. Fields report their value while the focus is moving, when the browser returns the body.
 */
function getFocusedElement(): Element | null {
  const { activeElement, body } = document;
  if (activeElement !== body || !(focused instanceof Element && focused.isConnected)) return activeElement;
  setTimeout(forgetLostFocus);
  return focused;
}

/** An element that is moved within the page loses the focus without an event. */
function forgetLostFocus(): void {
  if (document.activeElement === document.body) focused = null;
}

/**
 * Returns the control that the user is using inside an element: the focused field, the control from which the focused
 * popup was opened, such as a menu or a calendar, or the pressed control. If the control is drawn again, the rest of the
 * input is lost.
 */
export function findUsedControl(element: Element): Node | undefined {
  const focusedElement = getFocusedElement();
  const isUsed = focusedElement && (!element.contains(focusedElement) || focusedElement.matches(fields));
  return (isUsed ? findLogicalPlace(element, focusedElement) : undefined) ?? findPressedControl(element);
}

function findPressedControl(element: Element): Element | undefined {
  const pressed = getPressedElement();
  const control = pressed && findControl(pressed);
  return control && control !== element && element.contains(control) ? control : undefined;
}

/** Like `findUsedControl`, but also returns anything else that the user is pressing inside an element. */
export function findUsedNode(element: Element): Node | undefined {
  const pressed = getPressedElement();
  return findUsedControl(element) ?? (pressed && element.contains(pressed) ? pressed : undefined);
}

const isPressed = (element: Element) => element.contains(getPressedElement() ?? null);

/** Whether the user is in a field inside an element, or in a popup that was opened from it. */
export function isTypingIn(element: Element): boolean {
  return findUsedControl(element) !== undefined;
}

/**
 * Whether the user is typing in an element, or pressing it. A pressed element must not be drawn again, because the user
 * may be about to drag it.
 */
export function isInUse(element: Element): boolean {
  return isTypingIn(element) || isPressed(element);
}

/** Whether the focus is still in a field, or on one of its buttons. */
const isPartOfField = (focusedElement: Element) =>
  focusedElement.matches(fields) || focusedElement.closest('.kx-text-field-container') !== null;

/**
 * Calls back when the user has stopped typing in an element. The focus may still be on another control of the element.
 */
export function whenTypingEnded(element: Element, callback: () => void): void {
  whenLeft(element, callback, isPartOfField);
}

/**
 * Calls back when the user has released an element, and the focus has left it and the popups that were opened from it.
 * `isStillUsed` returns whether the user is still using the element while the focus is on a part of it.
 */
export function whenLeft(
  element: Element,
  callback: () => void,
  isStillUsed: (part: Element) => boolean = () => true,
): void {
  const ended = new AbortController();
  const isInside = (node: EventTarget | null, { currentTarget }: Pick<Event, 'currentTarget'>) => {
    // After a menu has closed, the focus returns to its button. Nothing is being entered there.
    if (node instanceof Element && element.contains(node))
      return currentTarget === element ? isStillUsed(node) : node.matches(fields);
    return node instanceof Node && isLogicalAncestorOrSelf(element, node);
  };
  const handleBlur = (event: Event) => {
    listenToPopup();
    // The focus may move on to a popup that was opened from another popup.
    const next = event instanceof FocusEvent ? event.relatedTarget : null;
    if (next instanceof Element && !element.contains(next) && isInside(next, event)) listenTo(next);
    // The focus may only have moved within the element, or to another window.
    if (
      isInside(document.activeElement, event) ||
      (event instanceof FocusEvent && isInside(event.relatedTarget, event))
    )
      return;
    if (isPressed(element)) whenReleased(handleRelease);
    // The next element must have the focus before the callback may draw it again. If there is none, the focus may return
    // at once: a calendar loses it when it shows another month.
    else if (next) setTimeout(end);
    else setTimeout(handleDroppedFocus, 0, { currentTarget: event.currentTarget });
  };
  const handleDroppedFocus = (part: Pick<Event, 'currentTarget'>) => {
    const { activeElement } = document;
    if (!isInside(activeElement, part)) end();
    else if (activeElement && !element.contains(activeElement)) listenTo(activeElement);
  };
  const handleRelease = () => {
    if (isTypingIn(element)) listenToPopup();
    else end();
  };
  const handleLostFocus = () => {
    if (document.activeElement === document.body) end();
  };
  const end = () => {
    if (ended.signal.aborted) return;
    ended.abort();
    callback();
  };
  const listenTo = (part: Element) => part.addEventListener('focusout', handleBlur, { signal: ended.signal });
  const listenToPopup = () => {
    const popup = getLogicalChildPopup(element);
    if (popup) listenTo(popup);
  };
  listenTo(element);
  listenToPopup();
  if (isPressed(element)) whenReleased(handleRelease);
  else if (document.activeElement === document.body) setTimeout(handleLostFocus);
}
