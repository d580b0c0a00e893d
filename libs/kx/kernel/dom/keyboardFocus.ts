import { focusable, isTabbable, tabbable } from 'tabbable';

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
