import { LocaleData } from '../localeData.ts';

/** Milliseconds, or another value from which a date can be created. */
export type TimeValue = number | string | Date;

/** A time span that a chart highlights, with ISO texts. */
export interface ReferenceArea {
  readonly type: 'area';
  readonly start: string;
  readonly end: string;
}

const oneDay = 86_400_000;

const millisecondsOf = (time: TimeValue) => new Date(time).getTime();

/** Returns the position of a time on an axis that is `width` pixels wide and goes from `start` to `end`. */
export function getPosition(time: TimeValue, start: TimeValue, end: TimeValue, width: number): number {
  const from = millisecondsOf(start);
  const distance = (millisecondsOf(time) - from) * width;
  const span = millisecondsOf(end) - from;
  return distance === 0 || span === 0 ? 0 : distance / span;
}

export function getLength(
  startTime: TimeValue,
  endTime: TimeValue,
  start: TimeValue,
  end: TimeValue,
  width: number,
): number {
  return getPosition(endTime, start, end, width) - getPosition(startTime, start, end, width);
}

/** Returns the time at a position on such an axis. */
export function getDate(position: number, start: TimeValue, end: TimeValue, width: number): number {
  const from = millisecondsOf(start);
  const distance = position * (millisecondsOf(end) - from);
  return distance === 0 || width === 0 ? from : distance / width + from;
}

/** Returns the weekends that start between two times, as areas that a chart can highlight. */
export function getWeekendReferenceObjects(start: TimeValue, end: TimeValue): readonly ReferenceArea[] {
  const endTime = millisecondsOf(end);
  if (endTime <= millisecondsOf(start)) return [];
  const [firstDay, lastDay] = [LocaleData.getWeekendStart(), LocaleData.getWeekendEnd()];
  const duration = (((lastDay - firstDay + 7) % 7) + 1) * oneDay;
  const weekendStart = new Date(start);
  weekendStart.setHours(0, 0, 0, 0);
  weekendStart.setDate(weekendStart.getDate() + ((firstDay - weekendStart.getDay() + 7) % 7));
  const areas: ReferenceArea[] = [];
  for (let from = weekendStart.getTime(); from <= endTime; from += 7 * oneDay) {
    areas.push({
      type: 'area',
      start: new Date(from).toISOString(),
      end: new Date(from + duration - 1).toISOString(),
    });
  }
  return areas;
}
