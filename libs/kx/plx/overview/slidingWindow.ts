import { OverviewUtils } from './overviewUtils.ts';

export type TimeRange = readonly [from: number, to: number];

/** Track on which the window moves in one direction. All values except the range are in pixels. */
export interface Track {
  readonly range: TimeRange;
  readonly length: number;
  /** True if times increase from right to left. */
  readonly isMirrored: boolean;
  /** Limits for the position of the window. */
  readonly from: number;
  readonly to: number;
  readonly minSize: number;
}

/** Position of the window in one direction, in pixels. */
export interface Span {
  readonly start: number;
  readonly size: number;
}

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(max, value));

export function toPosition({ range: [min, max], length, isMirrored }: Track, time: number): number {
  const position = OverviewUtils.getDatePosition(min, max, time, length);
  return isMirrored ? length - position : position;
}

/** Returns the times that the window shows. */
export function toRange({ range: [min, max], length, isMirrored }: Track, { start, size }: Span): TimeRange {
  const timeAt = (position: number) => OverviewUtils.getPositionDate(min, max, position, length);
  return isMirrored ? [timeAt(length - start - size), timeAt(length - start)] : [timeAt(start), timeAt(start + size)];
}

/**
 * Returns the position of a window that shows this range. If it's smaller than the minimum size, it grows from its
 * start time. Undefined for an empty range.
 */
export function toSpan(track: Track, [from, to]: TimeRange): Span | undefined {
  const positions = [toPosition(track, from), toPosition(track, to)] as const;
  const [first, last] = track.isMirrored ? [positions[1], positions[0]] : positions;
  if (last <= first) return undefined;
  const start = Math.max(track.from, first);
  const end = Math.min(track.to, last);
  const size = Math.min(Math.max(end - start, track.minSize), track.to - track.from);
  return moveTo(track, { start: track.isMirrored ? end - size : start, size });
}

/** Moves the window to `position`, or as close as its limits allow. Without `position`, only applies the limits. */
export function moveTo(track: Track, { start, size }: Span, position = start): Span {
  return { start: clamp(position, track.from, track.to - size), size };
}

/** Moves one edge, up to the end of the range or the minimum size. */
export function moveEdge(track: Track, { start, size }: Span, edge: 'first' | 'last', step: number): Span {
  const end = start + size;
  if (edge === 'last') return { start, size: clamp(end + step, start + track.minSize, track.to) - start };
  const newStart = clamp(start + step, track.from, end - track.minSize);
  return { start: newStart, size: end - newStart };
}
