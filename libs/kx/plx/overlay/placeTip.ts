import { Point } from '../geom/point.ts';
import type { Rectangle } from '../geom/rectangle.ts';

export type TipKind = 'tooltip' | 'datatip' | 'touch';

/** From the pointer to the corner of a tip of this size: above a finger, below a mouse, beside what a datatip describes. */
export function offsetOfTip(
  kind: TipKind,
  { w, h }: { readonly w: number; readonly h: number },
  isRtl: boolean,
): Point {
  if (kind === 'touch') return new Point(-w / 2, -30 - h);
  const [x, y] = kind === 'tooltip' ? [0, 22] : [8, -8 - h];
  return new Point(isRtl ? -x - w : x, y);
}

/** Where a box stands that shall be at (x, y), but inside the room. One that is too large begins at its top, and ends at its right. */
export function placeInside(room: Rectangle, box: Rectangle): Point {
  return new Point(
    Math.min(Math.max(box.x, room.x), room.x + room.w - box.w),
    Math.max(Math.min(box.y, room.y + room.h - box.h), room.y),
  );
}
