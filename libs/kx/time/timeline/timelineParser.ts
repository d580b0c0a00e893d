import type { TimeProperties } from '../timeOptions.ts';
import { toTime } from '../times.ts';
import type { TimelineItemRecord, TimelineOptions, TimelineSeriesRecord } from './timelineOptions.ts';

export interface TimelineProperties extends TimeProperties {
  readonly isVertical: boolean;
  readonly isDiscrete: boolean;
  readonly hasOverview: boolean;
  /** The dates of the reference objects. */
  readonly referenceObjects: readonly number[];
}

/** Converts dates to milliseconds. Invalid ones count as missing. */
export function parseTimelineOptions(options: TimelineOptions): TimelineProperties {
  const { start, end, viewportStart, viewportEnd, orientation, referenceObjects = [] } = options;
  const [viewStart, viewEnd] = [toTime(viewportStart), toTime(viewportEnd)];
  const isVertical = orientation === 'vertical';
  return {
    start: toTime(start),
    end: toTime(end),
    viewStart,
    viewEnd,
    isVertical,
    // The initial viewport determines the length of the pages.
    isDiscrete:
      options.viewportNavigationMode === 'discrete' && !isVertical && viewStart !== undefined && viewEnd !== undefined,
    hasOverview: options.overview?.rendered === 'on',
    referenceObjects: referenceObjects.flatMap(({ value }) => toTime(value) ?? []),
  };
}

/** Whether the item has a start, and doesn't end before it. Invalid ends are ignored. */
export function isValidItem({ start, end }: TimelineItemRecord): boolean {
  const [from, to] = [toTime(start), toTime(end)];
  return from !== undefined && (to === undefined || to >= from);
}

/** Whether at least one item is valid, or there are none. */
export function hasValidSeriesItems(series: readonly TimelineSeriesRecord[]): boolean {
  const items = series.flatMap(({ items: own = [] }) => own);
  return items.length === 0 || items.some(isValidItem);
}
