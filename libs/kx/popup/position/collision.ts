import type { Side } from './alignment.ts';

/** Position of a popup along one axis of the page. All values are in pixels of the page. */
export interface Axis {
  readonly targetSize: number;
  readonly size: number;
  readonly nearMargin: number;
  /** Size of the popup with its margins, plus the scroll bar of the area. */
  readonly collisionSize: number;
  readonly offset: number;
  /** Side of the popup that is aligned with the side `at` of the target. */
  readonly my: Side;
  readonly at: Side;
  readonly area: {
    /** Start of the area. */
    readonly near: number;
    readonly size: number;
    /** Start of the area, plus the scroll position of its own content. */
    readonly scrolledNear: number;
  };
  readonly isVertical: boolean;
}

type Rule = (position: number, axis: Axis) => number;

/** Returns how far the popup extends beyond each end of the area. Negative values are free space. */
function overflow(position: number, { nearMargin, collisionSize, area }: Axis): { near: number; far: number } {
  const popupStart = position - nearMargin;
  return { near: area.near - popupStart, far: popupStart + collisionSize - area.size - area.near };
}

/** Returns the amount as a movement from a side toward the opposite one. */
const awayFrom = (side: Side, amount: number) => ({ near: amount, center: 0, far: -amount })[side];

const flip: Rule = (position, axis) => {
  const { my, at, size, targetSize, nearMargin, collisionSize, area, isVertical } = axis;
  const { near, far } = overflow(position, axis);
  const flipped = position + awayFrom(at, targetSize) - awayFrom(my, size) - 2 * axis.offset;
  if (near > 0) {
    const flippedFar = flipped + collisionSize - area.size - area.scrolledNear;
    // A popup above its target moves below it only if there is more room.
    return flippedFar < near && (!isVertical || (far < 0 && -near > far)) ? flipped : position;
  }
  const flippedNear = area.near - (flipped - nearMargin);
  return far > 0 && flippedNear < far ? flipped : position;
};

const fit: Rule = (position, axis) => {
  const { collisionSize, area, nearMargin } = axis;
  const { near, far } = overflow(position, axis);
  const lastFitting = area.near + area.size - collisionSize;
  let fitted: number;
  if (collisionSize > area.size) fitted = near > 0 && (far <= 0 || near > far) ? lastFitting : area.near;
  else if (near > 0) fitted = position + near;
  else if (far > 0) fitted = position - far;
  else fitted = Math.max(position, nearMargin);
  return Math.max(0, fitted);
};

const sticksOut = (position: number, axis: Axis) => {
  const { near, far } = overflow(position, axis);
  return near > 0 || far > 0;
};

/** Covers the target if there isn't enough room on either side. */
const flipCenter: Rule = (position, axis) => {
  const flipped = flip(position, axis);
  if (!sticksOut(flipped, axis)) return flipped;
  const { my, at, size, targetSize, area } = axis;
  const centered = position + awayFrom(at, targetSize / 2) - awayFrom(my, size / 2);
  const fits = centered >= area.near && centered + size <= area.near + area.size;
  return Math.max(0, fits ? centered : fit(flipped, axis));
};

const rules: ReadonlyMap<string, Rule> = new Map<string, Rule>([
  ['flip', flip],
  ['fit', fit],
  ['flipfit', (position, axis) => fit(flip(position, axis), axis)],
  ['flipcenter', flipCenter],
]);

/** Moves a popup that doesn't fit into its area. Without a known rule, the position stays the same. */
export function avoidCollision(rule: string, position: number, axis: Axis): number {
  return rules.get(rule)?.(position, axis) ?? position;
}
