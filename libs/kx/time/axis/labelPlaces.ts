import type { ScaleLabelPosition } from '../scales.ts';

/** From one position to another, along the content. */
export type Stretch = readonly [from: number, to: number];

interface Label {
  readonly interval: Stretch;
  /** Along the axis. */
  readonly size: number;
  readonly position: ScaleLabelPosition;
}

/** Labels have exactly the room that was measured for them. */
const TOLERANCE = 0.5;

/**
 * Where a label begins. While only a part of its interval is in view, it stands in that part, as long as the interval has room for it.
 * Undefined for intervals that are too short, as those at the ends of the range can be.
 */
export function placeLabel({ interval, size, position }: Label, view: Stretch, padding: number): number | undefined {
  const [from, to] = interval;
  if (to - from + TOLERANCE < size + 2 * padding) return undefined;
  const [visibleFrom, visibleTo] = [Math.max(from, view[0]), Math.min(to, view[1])];
  if (visibleTo <= visibleFrom) return undefined;
  const wanted = position === 'center' ? (visibleFrom + visibleTo - size) / 2 : visibleFrom + padding;
  return Math.max(from + padding, Math.min(to - padding - size, wanted));
}
