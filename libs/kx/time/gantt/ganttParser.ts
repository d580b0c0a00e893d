import type { TimeProperties } from '../timeOptions.ts';
import { toTime } from '../times.ts';
import type { GanttOptions } from './ganttOptions.ts';

export interface GanttProperties extends TimeProperties {
  /** Whether the initial rendering is animated. */
  readonly isIRAnimationEnabled: boolean;
  /** Whether data changes are animated. */
  readonly isDCAnimationEnabled: boolean;
}

/** Converts dates to milliseconds. Invalid ones count as missing. */
export function parseGanttOptions(options: GanttOptions): GanttProperties {
  const { start, end, viewportStart, viewportEnd, animationOnDisplay, animationOnDataChange } = options;
  return {
    start: toTime(start),
    end: toTime(end),
    viewStart: toTime(viewportStart),
    viewEnd: toTime(viewportEnd),
    isIRAnimationEnabled: animationOnDisplay === 'auto',
    isDCAnimationEnabled: animationOnDataChange === 'auto',
  };
}
