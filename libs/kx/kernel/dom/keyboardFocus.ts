import { focusable, isTabbable, tabbable } from 'tabbable';

/** Holds the "tabindex" that an element had before it was taken out of the tab order, "" for none. */
const mark = 'data-kx-tabindex';

/**
 * Takes what is inside an element out of the tab order, so that the Tab key goes from one item of a list or table to the
 * next and not through all their controls.
 */
export function disableAllFocusableElements(element: Element): void {
  // Also what is hidden now, or is an option that the Tab key reaches only when it is chosen.
  for (const control of focusable(element, { displayCheck: 'none' })) {
    if (control.tabIndex < 0) continue;
    control.setAttribute(mark, control.getAttribute('tabindex') ?? '');
    control.tabIndex = -1;
  }
}

/** Puts them back, and returns them. */
export function enableAllFocusableElements(element: Element): Element[] {
  const controls = [...element.querySelectorAll(`[${mark}]`)];
  for (const control of controls) {
    const before = control.getAttribute(mark);
    if (before) control.setAttribute('tabindex', before);
    else control.removeAttribute('tabindex');
    control.removeAttribute(mark);
  }
  return controls;
}

/** What the Tab key reaches inside an element now. */
export function getFocusableElementsInNode(element: Element): (HTMLElement | SVGElement)[] {
  return tabbable(element);
}

/** Whether the user acts on this element, also while it is out of the tab order. */
export function isActionableElement(element: Element): boolean {
  return element.hasAttribute(mark) || isTabbable(element);
}

export function getActionableElementsInNode(element: Element): Element[] {
  return focusable(element).filter(isActionableElement);
}
