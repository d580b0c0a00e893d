export { Timeline } from './timeline.ts';
export type { TimelineItemRecord, TimelineOptions, TimelineSeriesRecord } from './timelineOptions.ts';
