import { isValidScaleName, type TimeScale, type TimeScaleName, VALID_SCALES } from '../scales.ts';
import type { TimeAxisCalendar } from './timeAxisCalendar.ts';

/** Time after which labels repeat. Times of day don't include the date, and dates don't include the year. */
const periods: Readonly<Partial<Record<TimeScaleName, 'days' | 'years'>>> = {
  seconds: 'days',
  minutes: 'days',
  hours: 'days',
  days: 'years',
  weeks: 'years',
  months: 'years',
  quarters: 'years',
};

interface Surroundings {
  readonly start: number;
  readonly end: number;
  /** Scale of the axis above or below. If that axis shows each day or year, users can tell equal labels apart. */
  readonly majorScale: TimeScale | undefined;
}

/** Whether labels of a scale would be the same on several days or in several years of the range. */
export function hasRepeatedLabels(
  calendar: TimeAxisCalendar,
  scale: TimeScaleName,
  { start, end, majorScale }: Surroundings,
): boolean {
  const period = periods[scale];
  if (!period) return false;
  const isToldApart =
    majorScale !== undefined &&
    (!isValidScaleName(majorScale) || VALID_SCALES.indexOf(majorScale) <= VALID_SCALES.indexOf(period));
  if (isToldApart) return false;
  const [first, last] = [start, end - 1].map((time) => calendar.adjustDate(time, scale));
  return first !== undefined && last !== undefined && calendar.getAdjacentDate(first, period, 'next') <= last;
}
