import type { OverviewTick } from '../../../plx/overview/overviewParser.ts';
import { countIntervals } from '../../axis/labelledIntervals.ts';
import { isValidScaleName } from '../../scales.ts';
import type { Timeline } from '../timeline.ts';

/** In pixels. Nearer to each other no labels have room. */
const LEAST_DISTANCE = 32;

/** Those of the major axis, as many as the strip has room for. */
export function getOverviewTicks(timeline: Timeline, length: number): readonly OverviewTick[] {
  const axis = timeline.getMajorAxis();
  const scale = axis?.getScale();
  const [start, end] = [timeline.getStartTime(), timeline.getEndTime()];
  if (!axis || !scale || (isValidScaleName(scale) && countIntervals(end - start, scale) > 10_000)) return [];
  const dates = axis.getViewportDates(scale, start, end).filter((date) => date.getTime() < end);
  const stride = Math.max(1, Math.ceil((dates.length * LEAST_DISTANCE) / Math.max(1, length)));
  const shown = dates.filter((_, index) => index % stride === 0);
  const labels = axis.getDateLabelTexts(shown, scale);
  return shown.map((date, index) => ({ time: Math.max(start, date.getTime()), label: labels[index] ?? '' }));
}
