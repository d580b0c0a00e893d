import { ResizeTracker } from './resizeTracker.ts';
import type { ResizeListener } from './throttledListener.ts';

const trackers = new WeakMap<Element, ResizeTracker>();

/**
 * Calls the listener with the new width and height whenever the element's size changes. With an interval in
 * milliseconds, changes within it are merged into one call. With `useObserver`, the listener also receives the initial
 * size.
 */
export function addResizeListener(
  element: HTMLElement,
  listener: ResizeListener,
  interval?: number,
  useObserver = false,
): void {
  const existing = trackers.get(element);
  const tracker = existing ?? new ResizeTracker(element, useObserver);
  tracker.addListener(listener, interval);
  if (existing) return;
  trackers.set(element, tracker);
  tracker.start();
}

export function removeResizeListener(element: HTMLElement, listener: ResizeListener): void {
  const tracker = trackers.get(element);
  if (!tracker) return;
  tracker.removeListener(listener);
  if (!tracker.isEmpty()) return;
  trackers.delete(element);
  tracker.stop();
}

/** Reports sizes that changed while the subtree was hidden or not in the page. */
export function fixResizeListeners(subtree: Element): void {
  for (const { parentElement } of subtree.querySelectorAll('.kx-helper-detect-expansion')) {
    if (parentElement) trackers.get(parentElement)?.initialize();
  }
}
