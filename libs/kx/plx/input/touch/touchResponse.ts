/**
 * When items respond to a finger: immediately, after it has rested on them, or depending on whether the page can
 * scroll.
 */
export type TouchResponse = 'touchStart' | 'touchHold' | 'auto';

/** Overflow up to which an element doesn't count as scrollable, in pixels. */
const OVERFLOW = 10;

/** Whether the user might want to scroll by touching this element. */
export function isInScrollingPage(element: Element | null): boolean {
  // A frame can't measure the page around it.
  if (window.parent !== window) return true;
  for (let current = element; current; current = current.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(current);
    if (overflowX !== 'hidden' && current.scrollWidth > current.clientWidth + OVERFLOW) return true;
    if (overflowY !== 'hidden' && current.scrollHeight > current.clientHeight + OVERFLOW) return true;
  }
  return false;
}
