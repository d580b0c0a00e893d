export { KxTimeline, type KxTimelineElement } from '../time/timeline/elements/kxTimeline.ts';
