export type { TimelineItemRecord, TimelineOptions, TimelineSeriesRecord } from './options.ts';
export { Timeline } from './timeline.ts';
