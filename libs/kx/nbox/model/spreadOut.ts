import type { Rectangle } from '../../plx/geom/rectangle.ts';

export interface Square {
  /** Center of the square. */
  readonly x: number;
  readonly y: number;
  readonly side: number;
}

const GAP = 2;
/**
 * Maximum number of squares to move apart. The time grows with the cube of their number, and all further squares are
 * small.
 */
const MAX_SQUARES = 100;

/** Tolerates half a pixel, so that squares side by side don't overlap because of rounding. */
const overlaps = (one: Square, other: Square) =>
  Math.max(Math.abs(one.x - other.x), Math.abs(one.y - other.y)) < (one.side + other.side) / 2 + GAP - 0.5;

/**
 * Returns the nearest position at which a square doesn't overlap others. If there is none, the square stays where it
 * is.
 */
function findFreePlace(square: Square, others: readonly Square[], area: Rectangle): Square {
  const half = square.side / 2;
  const findCandidates = (axis: 'x' | 'y', start: number, end: number) => {
    const edges = others.flatMap((other) => {
      const minDistance = half + other.side / 2 + GAP;
      return [other[axis] - minDistance, other[axis] + minDistance];
    });
    return [square[axis], ...edges].filter((position) => position >= start + half && position <= end - half);
  };
  let [best, leastDistance] = [square, Number.POSITIVE_INFINITY];
  const rows = findCandidates('y', area.y, area.y + area.h);
  for (const x of findCandidates('x', area.x, area.x + area.w)) {
    for (const y of rows) {
      const distance = Math.hypot(x - square.x, y - square.y);
      const place = { x, y, side: square.side };
      if (distance < leastDistance && !others.some((other) => overlaps(place, other)))
        [best, leastDistance] = [place, distance];
    }
  }
  return best;
}

/** Moves each square that overlaps an earlier one to a free position. All others stay where they are. */
export function spreadOut(squares: readonly Square[], area: Rectangle): readonly Square[] {
  const placed: Square[] = [];
  for (const square of squares) {
    const isFree = placed.length >= MAX_SQUARES || !placed.some((other) => overlaps(square, other));
    placed.push(isFree ? square : findFreePlace(square, placed, area));
  }
  return placed;
}
