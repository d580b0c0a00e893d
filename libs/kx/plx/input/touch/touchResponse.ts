/** When items answer to a finger: at once, when it has rested on them, or as the page around them has it. */
export type TouchResponse = 'touchStart' | 'touchHold' | 'auto';

/** Less than this is no scrolling. */
const OVERFLOW = 10;

/** Whether the user could want to scroll by a finger that comes down on the element. */
export function isInScrollingPage(element: Element | null): boolean {
  // How long the page around a frame is can't be seen from here.
  if (window.parent !== window) return true;
  for (let at = element; at; at = at.parentElement) {
    const { overflowX, overflowY } = getComputedStyle(at);
    if (overflowX !== 'hidden' && at.scrollWidth > at.clientWidth + OVERFLOW) return true;
    if (overflowY !== 'hidden' && at.scrollHeight > at.clientHeight + OVERFLOW) return true;
  }
  return false;
}
