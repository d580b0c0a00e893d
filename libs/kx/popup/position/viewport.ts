import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { isTouchSupported } from '../../kernel/dom/recentInput.ts';
import { measureBars } from './measure.ts';
import type { PositionFeedback } from './types.ts';

type Edges = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

export interface Clipping {
  readonly edges: Edges;
  readonly clipsHorizontally: boolean;
  readonly clipsVertically: boolean;
  readonly verticalBar: number;
  readonly horizontalBar: number;
  readonly isRtl: boolean;
}

/** Whether any part of an element is visible inside an ancestor that clips it. */
export function isVisibleIn(element: Edges, clipping: Clipping): boolean {
  const { edges, clipsHorizontally, clipsVertically, verticalBar, horizontalBar, isRtl } = clipping;
  const left = edges.left + (isRtl ? verticalBar : 0);
  const right = edges.right - (isRtl ? 0 : verticalBar);
  const isOutsideHorizontally = element.right - left < -1 || element.left - right > -1;
  const isOutsideVertically = element.bottom - edges.top < -1 || edges.bottom - horizontalBar - element.top < 1;
  return !(clipsHorizontally && isOutsideHorizontally) && !(clipsVertically && isOutsideVertically);
}

/**
 * Returns the ancestors that clip an element. Some ancestors only clip their other content, because the element is
 * positioned outside them.
 */
function* findClippings(element: Element): Iterable<Clipping> {
  let { position } = getComputedStyle(element);
  for (
    let ancestor = element.parentElement;
    ancestor && ancestor !== document.body;
    ancestor = ancestor.parentElement
  ) {
    if (position === 'fixed') return;
    const styles = getComputedStyle(ancestor);
    if (position === 'absolute' && styles.position === 'static') continue;
    position = styles.position;
    const clipsHorizontally = styles.overflowX !== 'visible';
    const clipsVertically = styles.overflowY !== 'visible';
    const edges = ancestor.getBoundingClientRect();
    if ((!clipsHorizontally && !clipsVertically) || edges.width <= 0 || edges.height <= 0) continue;
    const { vertical: verticalBar, horizontal: horizontalBar } = measureBars(ancestor);
    yield {
      edges,
      clipsHorizontally,
      clipsVertically,
      verticalBar,
      horizontalBar,
      isRtl: getReadingDirection() === 'rtl',
    };
  }
}

/** Whether an element is visible inside all ancestors that clip it. */
export function isWithinViewport(element: Element | Window | null | undefined): boolean {
  return element instanceof Element ? isUnclipped(element, element.getBoundingClientRect()) : element === window;
}

function isUnclipped(element: Element, edges: Edges): boolean {
  for (const clipping of findClippings(element)) if (!isVisibleIn(edges, clipping)) return false;
  return true;
}

/**
 * Whether the user is typing on a touch device. The keyboard may then have moved the lower part of the page out of
 * view.
 */
function isTyping(): boolean {
  return isTouchSupported() && !!document.activeElement?.matches('input, textarea, [contenteditable]');
}

function isInWindow({ left, right, top, bottom }: Edges): boolean {
  const { clientWidth, clientHeight } = document.documentElement;
  return right > 0 && left < clientWidth && bottom > 0 && (top < clientHeight || isTyping());
}

/**
 * Whether a popup's target is no longer visible: removed, hidden, or scrolled out of view. If the popup doesn't follow
 * its target, only the target's former place must be visible.
 */
export function isAligningPositionClipped({ target }: Pick<PositionFeedback, 'target'>): boolean {
  const { element, width, height } = target;
  if (!(element instanceof Element)) return false;
  const edges = new DOMRect(target.left - window.scrollX, target.top - window.scrollY, width, height);
  return !element.checkVisibility() || !isInWindow(edges) || !isUnclipped(element, edges);
}
