import type { TimeProperties } from '../options.ts';
import { toTime } from '../times.ts';
import type { TimelineItemRecord, TimelineOptions, TimelineSeriesRecord } from './options.ts';

export interface TimelineProperties extends TimeProperties {
  readonly isVertical: boolean;
  readonly isDiscrete: boolean;
  readonly hasOverview: boolean;
  /** The dates of the reference objects. */
  readonly referenceObjects: readonly number[];
}

/** Dates by their time. What is no time counts as missing. */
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
    // A page is as long as what is on show at first.
    isDiscrete:
      options.viewportNavigationMode === 'discrete' && !isVertical && viewStart !== undefined && viewEnd !== undefined,
    hasOverview: options.overview?.rendered === 'on',
    referenceObjects: referenceObjects.flatMap(({ value }) => toTime(value) ?? []),
  };
}

/** An end that is no date doesn't count. */
function isValidItem({ start, end }: TimelineItemRecord): boolean {
  const [from, to] = [toTime(start), toTime(end)];
  return from !== undefined && (to === undefined || to >= from);
}

/** Whether each item has a start, and none ends before it. */
export const hasValidSeriesItems = (series: readonly TimelineSeriesRecord[]): boolean =>
  series.every(({ items = [] }) => items.every(isValidItem));
