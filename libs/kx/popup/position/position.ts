import { getCSSLengthAsFloat } from '../../kernel/dom/cssLength.ts';
import { isPageEvent, measureArea, measureElement, measurePopup, measureTarget } from './measure.ts';
import { place } from './place.ts';
import type { EnginePosition } from './types.ts';

/** Moves a popup beside its target. Does nothing if there is no target, or if it isn't in the page. */
export function position(popup: HTMLElement, wanted: EnginePosition): void {
  const { of, using } = wanted;
  const target = typeof of === 'string' ? (document.querySelector(of) ?? undefined) : of;
  const targetBox = target ? measureTarget(target) : undefined;
  if (!targetBox) return;
  const size = measurePopup(popup);
  const request = isPageEvent(target) ? { ...wanted, at: 'left top' } : wanted;
  const placement = place(request, targetBox, size, measureArea(wanted.within));
  const { left, top, horizontal, vertical, important } = placement;
  const now = measureElement(popup);
  const styles = getComputedStyle(popup);
  const moved = {
    left: getCSSLengthAsFloat(styles.left) + left - now.left,
    top: getCSSLengthAsFloat(styles.top) + top - now.top,
  };
  if (!using) {
    Object.assign(popup.style, { left: `${moved.left}px`, top: `${moved.top}px` });
    return;
  }
  using(moved, {
    target: { element: target, ...targetBox },
    element: { element: popup, left, top, width: size.width, height: size.height },
    horizontal,
    vertical,
    important,
  });
}
