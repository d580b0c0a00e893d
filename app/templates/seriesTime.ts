import { daysBetween, toLocalIso } from '../shell/formatting/moments.ts';
import { isEmpty, type Values } from './record.ts';
import { findEndDate } from './seriesRule.ts';
import { readWholeDays } from './values/activityDates.ts';

/*
 * A series keeps the time zone in which it was planned, since its weekdays and summer time depend on it. Rules count
 * local days, so they get local dates that show the same time as a clock in the zone of the series.
 */

/** Returns the time zone of a series. Undefined if it's the device's, if it's unknown, and for whole days. */
export function findSeriesZone(series: Values): string | undefined {
  const { RecurTimeZone: timeZone } = series;
  if (typeof timeZone !== 'string' || readWholeDays('appointments', series).AllDayFlag === true) return undefined;
  try {
    const { timeZone: own } = new Intl.DateTimeFormat().resolvedOptions();
    return new Intl.DateTimeFormat('en', { timeZone }).resolvedOptions().timeZone === own ? undefined : timeZone;
  } catch {
    return undefined;
  }
}

const readClock = (moment: Date, timeZone: string) => moment.toLocaleString('sv', { timeZone }).replace(' ', 'T');

/** Returns the local date that shows what a clock in the time zone shows at this moment. */
export const toSeriesTime = (moment: Date, timeZone: string | undefined): Date =>
  timeZone && !Number.isNaN(moment.getTime()) ? new Date(readClock(moment, timeZone)) : moment;

/** Returns the moment at which a clock in the time zone shows the same as this local date. */
export function fromSeriesTime(clock: Date, timeZone: string | undefined): Date {
  if (!timeZone) return clock;
  const time = Date.parse(`${toLocalIso(clock)}Z`);
  const offsetAt = (moment: number) => Date.parse(`${readClock(new Date(moment), timeZone)}Z`) - moment;
  // The first offset can be wrong in the night when the clocks change, so it's calculated again for the result.
  return new Date(time - offsetAt(time - offsetAt(time)));
}

/** Returns the last day on which a series can have appointments, in the time of the series. */
export function readLastDay({ RecurEndDate }: Values, timeZone: string | undefined): Date | undefined {
  if (isEmpty(RecurEndDate)) return undefined;
  const text = String(RecurEndDate);
  // A date without a time includes the whole day.
  const isDay = /^\d{4}-\d\d-\d\d$/.test(text);
  return isDay ? new Date(`${text}T23:59:59`) : toSeriesTime(new Date(text), timeZone);
}

/** Whether a series has no appointments, because its last day is before the first day that matches its rule. */
export function endsBeforeFirst(series: Values): boolean {
  const timeZone = findSeriesZone(series);
  const { ActivityStartDate, RecurFrequency } = readWholeDays('appointments', series);
  const start = toSeriesTime(new Date(String(ActivityStartDate)), timeZone);
  const first = findEndDate({ values: series, start, frequency: Math.max(1, Number(RecurFrequency) || 1) }, 1);
  const lastDay = readLastDay(series, timeZone);
  return first !== undefined && lastDay !== undefined && daysBetween(lastDay, first) > 0;
}
