import { getReadingDirection } from '../../kernel/dom/readingDirection.ts';
import { isTouchSupported } from '../../kernel/dom/recentInput.ts';
import { measureBars } from './measure.ts';
import type { PositionFeedback } from './types.ts';

type Edges = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

export interface Clipping {
  readonly edges: Edges;
  readonly clipsAcross: boolean;
  readonly clipsDown: boolean;
  readonly verticalBar: number;
  readonly horizontalBar: number;
  readonly isRtl: boolean;
}

/** Whether anything of an element can be seen in what clips it. */
export function isSeenIn(element: Edges, clipping: Clipping): boolean {
  const { edges, clipsAcross, clipsDown, verticalBar, horizontalBar, isRtl } = clipping;
  const left = edges.left + (isRtl ? verticalBar : 0);
  const right = edges.right - (isRtl ? 0 : verticalBar);
  const isOutAcross = element.right - left < -1 || element.left - right > -1;
  const isOutDown = element.bottom - edges.top < -1 || edges.bottom - horizontalBar - element.top < 1;
  return !(clipsAcross && isOutAcross) && !(clipsDown && isOutDown);
}

/** The elements around one that clip it, and not only what is between them and it. */
function* findClippings(element: Element): Iterable<Clipping> {
  let { position } = getComputedStyle(element);
  for (let around = element.parentElement; around && around !== document.body; around = around.parentElement) {
    if (position === 'fixed') return;
    const styles = getComputedStyle(around);
    if (position === 'absolute' && styles.position === 'static') continue;
    position = styles.position;
    const clipsAcross = styles.overflowX !== 'visible';
    const clipsDown = styles.overflowY !== 'visible';
    const edges = around.getBoundingClientRect();
    if ((!clipsAcross && !clipsDown) || edges.width <= 0 || edges.height <= 0) continue;
    const { vertical: verticalBar, horizontal: horizontalBar } = measureBars(around);
    yield { edges, clipsAcross, clipsDown, verticalBar, horizontalBar, isRtl: getReadingDirection() === 'rtl' };
  }
}

/** Whether the surroundings of an element let it be seen. */
export function isWithinViewport(element: Element | Window | null | undefined): boolean {
  if (!(element instanceof Element)) return element === window;
  const edges = element.getBoundingClientRect();
  for (const clipping of findClippings(element)) if (!isSeenIn(edges, clipping)) return false;
  return true;
}

/** While the user types on a phone, the keyboard and not the user may have moved the lower part of the page out of sight. */
function isTyping(): boolean {
  return isTouchSupported() && !!document.activeElement?.matches('input, textarea, [contenteditable]');
}

function isInWindow(element: Element): boolean {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  const { clientWidth, clientHeight } = document.documentElement;
  return right > 0 && left < clientWidth && bottom > 0 && (top < clientHeight || isTyping());
}

/** Whether what a popup stands beside has gone: removed, hidden, or scrolled out of sight. */
export function isAligningPositionClipped({ target }: Pick<PositionFeedback, 'target'>): boolean {
  const { element } = target;
  if (!(element instanceof Element)) return false;
  return !element.checkVisibility() || !isInWindow(element) || !isWithinViewport(element);
}
