import { disableAllFocusableElements } from '../../kernel/dom/keyboardFocus.ts';
import { findControl } from '../../kernel/dom/press.ts';
import type { DataProvider } from '../../providers/contract.ts';

export {
  disableAllFocusableElements,
  enableAllFocusableElements,
  getFocusableElementsInNode,
} from '../../kernel/dom/keyboardFocus.ts';
export { CHECKVIEWPORT_THRESHOLD } from '../loading/domScroller.ts';
export { getEventDetail } from './eventDetail.ts';
export * from './keyLists.ts';
export * from './keyPredicates.ts';
export { handleActionablePrevTab, handleActionableTab } from './tabCycle.ts';

type FocusHandler = (element: Element) => void;

/** Returns the width of a vertical scroll bar in this element, in pixels. The element's styles can change it. */
export function getDefaultScrollBarWidth(element: HTMLElement | null | undefined): number | undefined {
  if (!element?.style) return undefined;
  const { style } = element;
  const { visibility, position, overflowY, height, width } = style;
  Object.assign(style, {
    visibility: 'hidden',
    position: 'absolute',
    overflowY: 'hidden',
    height: '50px',
    width: '50px',
  });
  const border = element.offsetWidth - element.clientWidth;
  style.overflowY = 'scroll';
  const barWidth = element.offsetWidth - element.clientWidth - border;
  Object.assign(style, { width, height, overflowY, position, visibility });
  return barWidth;
}

/**
 * True if iterators that have reached the end can't be used again. Rows that are added later then need a new iterator.
 */
export function isIterateAfterDoneNotAllowed(provider: Pick<DataProvider, 'getCapability'>): boolean {
  return provider.getCapability('fetchFirst')?.iterateAfterDone === 'notAllowed';
}

export function isRequestIdleCallbackSupported(): boolean {
  return 'requestIdleCallback' in globalThis;
}

/** Whether an event comes from the checkbox that selects a row. */
export function isFromDefaultSelector({ target }: Event): boolean {
  return target instanceof Element && target.closest('kx-selector') !== null;
}

/**
 * Whether the user has tapped a field, a button or another control in a row. Such taps must not toggle the row's
 * selection.
 */
export function isTapOnControl(event: Event, row: Element): boolean {
  const isTap = event instanceof PointerEvent && event.pointerType === 'touch' && event.target instanceof Element;
  const control = isTap ? findControl(event.target) : undefined;
  return control !== undefined && control !== row && row.contains(control);
}

/** Whether the event comes from content that the collection's click handling must ignore. */
export function isEventClickthroughDisabled({ target }: Event, root: Element): boolean {
  const barrier = target instanceof Element ? target.closest('[data-kx-clickthrough="disabled"]') : null;
  return barrier !== null && root.contains(barrier);
}

export function applyMergedInlineStyles(
  element: HTMLElement,
  first: string | null | undefined,
  second: string | null | undefined,
): void {
  element.style.cssText = [first, second].filter(Boolean).join(';');
}

export function getNoJQFocusHandlers(focusIn: FocusHandler, focusOut: FocusHandler) {
  return { focusIn, focusOut };
}

/** Removes the browser's outline around the whole collection, because the focused row or cell has its own. */
export function disableDefaultBrowserStyling(root: HTMLElement): void {
  root.style.outline = 'none';
}

/** Removes an element and everything inside it from the tab order. */
export function disableElement(element: HTMLElement): void {
  disableAllFocusableElements(element);
  element.tabIndex = -1;
}

/** Whether any part of the element is visible in its scroller. */
export function isElementIntersectingScrollerBounds(element: Element, scroller: Element): boolean {
  const box = element.getBoundingClientRect();
  const isRoot = scroller === document.documentElement;
  const view = isRoot ? new DOMRect(0, 0, innerWidth, innerHeight) : scroller.getBoundingClientRect();
  return box.bottom > view.top && box.top < view.bottom && box.right > view.left && box.left < view.right;
}
