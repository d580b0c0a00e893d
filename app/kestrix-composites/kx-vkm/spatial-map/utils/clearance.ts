import type { Pixels } from './projection.ts';

/** Area of a control in front of the map, in pixels from the middle of the map. */
export type Area = Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>;

export interface MapSize {
  readonly width: number;
  readonly height: number;
}

/** Size of a pin above its tip, with a margin. */
const pin = { width: 36, height: 42 };
/** Distances that the map can move in each direction, in pixels. */
const steps = Array.from({ length: 17 }, (_, index) => 12 * (index - 8));
const moves: readonly Pixels[] = steps
  .flatMap((x) => steps.map((y) => ({ x, y })))
  .sort((one, other) => Math.hypot(one.x, one.y) - Math.hypot(other.x, other.y));

/** Whether one of these controls covers the pin with this tip, or a part of it. */
export const isCovered = ({ x, y }: Pixels, controls: readonly Area[]): boolean =>
  controls.some(
    ({ left, right, top, bottom }) =>
      x + pin.width / 2 > left && x - pin.width / 2 < right && y > top && y - pin.height < bottom,
  );

export const isVisible = ({ x, y }: Pixels, { width, height }: MapSize): boolean =>
  Math.abs(x) < width / 2 && Math.abs(y - pin.height / 2) < height / 2;

/**
 * Returns the shortest distance to move the pins so that controls cover as few of them as possible, and none leaves the
 * map. The pins are given by their tips.
 */
export function findClearance(tips: readonly Pixels[], controls: readonly Area[], size: MapSize): Pixels {
  const visibleTips = tips.filter((tip) => isVisible(tip, size));
  let best: Pixels = { x: 0, y: 0 };
  let bestCount = -1;
  for (const move of moves) {
    const movedTips = visibleTips.map(({ x, y }) => ({ x: x + move.x, y: y + move.y }));
    const count = movedTips.filter((tip) => isVisible(tip, size) && !isCovered(tip, controls)).length;
    if (count > bestCount) [best, bestCount] = [move, count];
  }
  return best;
}
