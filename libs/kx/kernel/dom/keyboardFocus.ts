import { focusable, isTabbable, tabbable } from 'tabbable';
import { recentTouchEnd } from './recentInput.ts';

/** Stores the original "tabindex" of an element that was removed from the tab order. Empty if it had none. */
const savedTabIndexAttribute = 'data-kx-tabindex';

/**
 * Removes all controls inside an element from the tab order. In lists and tables, the Tab key then moves from item to
 * item, not through the controls of each item.
 */
export function disableAllFocusableElements(element: Element): void {
  // Includes controls that are currently hidden, and options that the Tab key reaches only if they are selected.
  for (const control of focusable(element, { displayCheck: 'none' })) {
    if (control.tabIndex < 0) continue;
    control.setAttribute(savedTabIndexAttribute, control.getAttribute('tabindex') ?? '');
    control.tabIndex = -1;
  }
}

/**
 * Like `disableAllFocusableElements`, for elements whose controls are still being created. If the user presses the Tab
 * key in the meantime, it already skips them. `isInUse` excludes elements whose controls must stay in the tab order.
 */
export async function disableControlsWhenDrawn(
  elements: readonly Element[],
  drawing: Promise<unknown>,
  isInUse: (element: Element) => boolean,
): Promise<void> {
  const disable = () => {
    for (const element of elements) if (!isInUse(element)) disableAllFocusableElements(element);
  };
  const ended = new AbortController();
  window.addEventListener('keydown', ({ key }) => key === 'Tab' && disable(), { capture: true, signal: ended.signal });
  await drawing.catch(() => {});
  ended.abort();
  disable();
}

/** Restores the controls to the tab order, and returns them. */
export function enableAllFocusableElements(element: Element): Element[] {
  const controls = [...element.querySelectorAll(`[${savedTabIndexAttribute}]`)];
  for (const control of controls) {
    const savedTabIndex = control.getAttribute(savedTabIndexAttribute);
    if (savedTabIndex) control.setAttribute('tabindex', savedTabIndex);
    else control.removeAttribute('tabindex');
    control.removeAttribute(savedTabIndexAttribute);
  }
  return controls;
}

/** Returns the elements inside this one that the Tab key can currently reach. */
export function getFocusableElementsInNode(element: Element): (HTMLElement | SVGElement)[] {
  return tabbable(element);
}

/** Whether the user can interact with the element, even if it was removed from the tab order. */
export function isActionableElement(element: Element): boolean {
  return element.hasAttribute(savedTabIndexAttribute) || isTabbable(element);
}

export function getActionableElementsInNode(element: Element): Element[] {
  return focusable(element).filter(isActionableElement);
}

/**
 * Call this before an element is hidden or removed. If the focus is lost then, the returned function moves it to the
 * next control of the page or, after the last one, to the previous one. Touch users don't need the focus, and it would
 * open the keyboard of a phone.
 */
export function holdFocusNear(element: Element): () => void {
  if (!element.contains(document.activeElement) || recentTouchEnd()) return () => {};
  const others = tabbable(document.body).filter((control) => !element.contains(control));
  const isAfter = (control: Element) =>
    (element.compareDocumentPosition(control) & Node.DOCUMENT_POSITION_FOLLOWING) > 0;
  const nearest = [...others.filter(isAfter), ...others.filter((control) => !isAfter(control)).toReversed()];
  return () => {
    const { activeElement, body } = document;
    if (activeElement === body || !activeElement?.checkVisibility())
      nearest.find((control) => isTabbable(control))?.focus({ preventScroll: true });
  };
}
