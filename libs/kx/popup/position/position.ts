import { getCSSLengthAsFloat } from '../../kernel/dom/cssLength.ts';
import { isPageEvent, measureArea, measureElement, measurePopup, measureTarget, toPageBox } from './measure.ts';
import { place } from './place.ts';
import { findFollower } from './targetFollower.ts';
import type { EnginePosition } from './types.ts';

/** Moves a popup beside its target. Does nothing without a target, or if its selector finds nothing. */
export function position(popup: HTMLElement, requested: EnginePosition): void {
  const { of, using } = requested;
  const target = typeof of === 'string' ? (document.querySelector(of) ?? undefined) : of;
  const follower = findFollower(popup);
  const targetBox =
    follower && target instanceof Element
      ? toPageBox(follower.measure(typeof of === 'string' ? of : target, target))
      : target && measureTarget(target);
  if (!targetBox) return;
  // A popup stays where it is while its target is hidden. With `using`, the owner is notified anyway, and can close the
  // popup.
  const isPlaced = popup.style.top !== '' && popup.style.top !== 'auto';
  if (!using && isPlaced && target instanceof Element && !target.checkVisibility()) return;
  const size = measurePopup(popup);
  const request = isPageEvent(target) ? { ...requested, at: 'left top' } : requested;
  const placement = place(request, targetBox, size, measureArea(requested.within));
  const { left, top, horizontal, vertical, important } = placement;
  const current = measureElement(popup);
  const styles = getComputedStyle(popup);
  const newStyles = {
    left: getCSSLengthAsFloat(styles.left) + left - current.left,
    top: getCSSLengthAsFloat(styles.top) + top - current.top,
  };
  if (!using) {
    Object.assign(popup.style, { left: `${newStyles.left}px`, top: `${newStyles.top}px` });
    return;
  }
  using(newStyles, {
    target: { element: target, ...targetBox },
    element: { element: popup, left, top, width: size.width, height: size.height },
    horizontal,
    vertical,
    important,
  });
}
