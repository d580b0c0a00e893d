import { isValidScaleName, type TimeScale, type TimeScaleName } from '../scales.ts';

export type Direction = 'next' | 'previous';

/** Units of constant length, in milliseconds. Longer ones depend on the calendar and the time zone. */
const lengths: Readonly<Partial<Record<TimeScaleName, number>>> = {
  seconds: 1000,
  minutes: 60_000,
  hours: 3_600_000,
};

const steps = {
  days: { days: 1, months: 0 },
  weeks: { days: 7, months: 0 },
  months: { days: 0, months: 1 },
  quarters: { days: 0, months: 3 },
  years: { days: 0, months: 12 },
} as const;

type CalendarScale = keyof typeof steps;

const isCalendarScale = (name: TimeScaleName): name is CalendarScale => Object.hasOwn(steps, name);

function nameOf(scale: TimeScale): TimeScaleName {
  const name = typeof scale === 'string' ? scale : scale.name;
  return isValidScaleName(name) ? name : 'days';
}

/** Calculates the intervals of scales in the user's time zone and calendar. */
export class TimeAxisCalendar {
  #firstDayOfWeek = 0;

  /** 0 is Sunday. */
  setFirstDayOfWeek(day: number): void {
    this.#firstDayOfWeek = day;
  }

  getFirstDayOfWeek(): number {
    return this.#firstDayOfWeek;
  }

  /** Returns the start of the interval that contains the time. */
  adjustDate(date: Date | number, scale: TimeScale): Date {
    const start = new Date(date);
    const customInterval = getCustomInterval(scale, start.getTime());
    if (customInterval) return new Date(customInterval[0]);
    const name = nameOf(scale);
    if (!isCalendarScale(name)) {
      // When the clocks go back, an hour comes twice. Setting fields such as the minutes would always select the first
      // one.
      const minutes = name === 'hours' ? start.getMinutes() : 0;
      const seconds = name === 'seconds' ? 0 : start.getSeconds();
      return new Date(start.getTime() - minutes * 60_000 - seconds * 1000 - start.getMilliseconds());
    }
    start.setHours(0, 0, 0, 0);
    if (name === 'days') return start;
    if (name === 'weeks') {
      start.setDate(start.getDate() - ((start.getDay() - this.#firstDayOfWeek + 7) % 7));
    } else {
      const { months } = steps[name];
      start.setMonth(Math.floor(start.getMonth() / months) * months, 1);
    }
    // The clocks may have changed at one of the two midnights.
    start.setHours(0, 0, 0, 0);
    return start;
  }

  /** Moves a time forward or back by one interval. Steps of a day or more keep the time of day. */
  getAdjacentDate(time: Date | number, scale: TimeScale, direction: Direction): Date {
    const date = new Date(time);
    const sign = direction === 'next' ? 1 : -1;
    const customInterval = getCustomInterval(scale, date.getTime());
    if (customInterval) return moveByCustomInterval(date.getTime(), customInterval, direction, scale);
    const name = nameOf(scale);
    if (!isCalendarScale(name)) return new Date(date.getTime() + sign * (lengths[name] ?? 0));
    const { days, months } = steps[name];
    const day = date.getDate();
    if (months === 0) {
      date.setDate(day + sign * days);
    } else {
      // One month after January 31 is the last day of February.
      date.setMonth(date.getMonth() + sign * months, 1);
      date.setDate(Math.min(day, getDaysOfMonth(date)));
    }
    return date;
  }

  /** Returns the start of an adjacent interval, even if the clocks change. */
  getAdjacentStart(start: Date | number, scale: TimeScale, direction: Direction): Date {
    const adjacent = this.getAdjacentDate(start, scale, direction);
    if (isCalendarScale(nameOf(scale))) return this.adjustDate(adjacent, scale);
    const minutes = nameOf(scale) === 'hours' ? adjacent.getMinutes() : 0;
    // On Lord Howe Island, the clocks change by half an hour.
    if (minutes > 0) adjacent.setTime(adjacent.getTime() + (direction === 'next' ? 60 - minutes : -minutes) * 60_000);
    return adjacent;
  }

  /** Returns the starts of the intervals that cover the range, and the end of the last one. */
  getStarts(from: number, to: number, scale: TimeScale): readonly number[] {
    let last = this.adjustDate(from, scale).getTime();
    const starts = [last];
    while (last < to) {
      const next = this.getAdjacentStart(last, scale, 'next').getTime();
      // Invalid intervals of a custom scale must not cause an endless loop.
      if (!(next > last)) break;
      starts.push(next);
      last = next;
    }
    return starts;
  }
}

const getDaysOfMonth = (date: Date) => new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate();

/**
 * Undefined for scales without `getInterval`, and for intervals that don't contain the time, which could cause an
 * endless loop.
 */
function getCustomInterval(scale: TimeScale, time: number): readonly [start: number, end: number] | undefined {
  const interval = typeof scale === 'string' ? undefined : scale.getInterval?.(time);
  return interval && interval[0] <= time && interval[1] > time ? interval : undefined;
}

function moveByCustomInterval(
  time: number,
  [start, end]: readonly [number, number],
  direction: Direction,
  scale: TimeScale,
): Date {
  const next = direction === 'next' ? end : (getCustomInterval(scale, start - 1)?.[0] ?? start - (end - start));
  return new Date(next + time - start);
}
