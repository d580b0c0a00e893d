import { OverviewUtils } from './overviewUtils.ts';

/** From one time to another. */
export type TimeRange = readonly [from: number, to: number];

/** A direction in which the window moves. All but the range is in pixels. */
export interface Track {
  readonly range: TimeRange;
  readonly length: number;
  /** Time runs against the pixels: from right to left. */
  readonly isMirrored: boolean;
  /** Between these the window may stand. */
  readonly from: number;
  readonly to: number;
  readonly minSize: number;
}

/** The window in one direction, in pixels. */
export interface Span {
  readonly start: number;
  readonly size: number;
}

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));

export function toPosition({ range: [min, max], length, isMirrored }: Track, time: number): number {
  const position = OverviewUtils.getDatePosition(min, max, time, length);
  return isMirrored ? length - position : position;
}

/** The times between which the window shows them. */
export function toRange({ range: [min, max], length, isMirrored }: Track, { start, size }: Span): TimeRange {
  const timeAt = (position: number) => OverviewUtils.getPositionDate(min, max, position, length);
  return isMirrored ? [timeAt(length - start - size), timeAt(length - start)] : [timeAt(start), timeAt(start + size)];
}

/** Never smaller than a finger can handle: then it grows from its start in time. Undefined for a range without extent. */
export function toSpan(track: Track, [from, to]: TimeRange): Span | undefined {
  const ends = [toPosition(track, from), toPosition(track, to)] as const;
  const [first, last] = track.isMirrored ? [ends[1], ends[0]] : ends;
  if (last <= first) return undefined;
  const start = Math.max(track.from, first);
  const end = Math.min(track.to, last);
  const size = Math.min(Math.max(end - start, track.minSize), track.to - track.from);
  return moveTo(track, { start: track.isMirrored ? end - size : start, size });
}

/** Puts the window there, or as near as it may come. Without a place it stays where it is, if that is allowed. */
export function moveTo(track: Track, { start, size }: Span, place = start): Span {
  return { start: clamp(place, track.from, track.to - size), size };
}

/** Moves one edge, as far as the end of the range, or the other edge, lets it. */
export function moveEdge(track: Track, { start, size }: Span, edge: 'first' | 'last', step: number): Span {
  const end = start + size;
  if (edge === 'last') return { start, size: clamp(end + step, start + track.minSize, track.to) - start };
  const next = clamp(start + step, track.from, end - track.minSize);
  return { start: next, size: end - next };
}
