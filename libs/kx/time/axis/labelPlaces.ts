import type { ScaleLabelPosition } from '../scales.ts';

/** Section of the content between two positions. */
export type Stretch = readonly [from: number, to: number];

interface Label {
  readonly interval: Stretch;
  /** Length along the axis. */
  readonly size: number;
  readonly position: ScaleLabelPosition;
}

/** How much longer than expected a label may be, in pixels. The axis only measures a sample of them. */
const TOLERANCE = 4;

/**
 * Returns the start of a label. If only a part of its interval is visible, the label moves there, as long as the
 * interval has room for it. Undefined if the interval isn't visible or is too short, as it can be at the ends of the
 * range.
 */
export function placeLabel({ interval, size, position }: Label, view: Stretch, padding: number): number | undefined {
  const [from, to] = interval;
  if (to - from + TOLERANCE < size + 2 * padding) return undefined;
  const [visibleFrom, visibleTo] = [Math.max(from, view[0]), Math.min(to, view[1])];
  if (visibleTo <= visibleFrom) return undefined;
  const preferred = position === 'center' ? (visibleFrom + visibleTo - size) / 2 : visibleFrom + padding;
  return Math.max(from + padding, Math.min(to - padding - size, preferred));
}
