import { Logger } from '../../kernel/logger.ts';

/**
 * Returns the element that scrolls a collection: the collection itself, or the ancestor that the application specifies.
 */
export function findScroller(root: HTMLElement, specified: HTMLElement | string | null | undefined): HTMLElement {
  if (!specified) return root;
  const scroller = typeof specified === 'string' ? document.querySelector(specified) : specified;
  if (!(scroller instanceof HTMLElement)) {
    Logger.error('the css selector string specified in scroller attribute does not resolve to any element');
    return root;
  }
  if (scroller.contains(root)) return scroller;
  Logger.error('the specified scroller must be an ancestor of the component');
  return root;
}
