import { Point } from '../geom/point.ts';
import type { Rectangle } from '../geom/rectangle.ts';

export type TipKind = 'tooltip' | 'datatip' | 'touch';

/**
 * Returns the offset from the pointer to the corner of a tooltip with this size: above a finger, below a mouse, or
 * beside the item that a datatip describes.
 */
export function offsetOfTip(
  kind: TipKind,
  { w, h }: { readonly w: number; readonly h: number },
  isRtl: boolean,
): Point {
  if (kind === 'touch') return new Point(-w / 2, -30 - h);
  const [x, y] = kind === 'tooltip' ? [0, 22] : [8, -8 - h];
  return new Point(isRtl ? -x - w : x, y);
}

/**
 * Returns the position closest to (x, y) at which a box is inside the bounds. If the box is too large, its top and its
 * right edge are inside.
 */
export function placeInside(bounds: Rectangle, box: Rectangle): Point {
  return new Point(
    Math.min(Math.max(box.x, bounds.x), bounds.x + bounds.w - box.w),
    Math.max(Math.min(box.y, bounds.y + bounds.h - box.h), bounds.y),
  );
}
