/*
 * Finds the mark of a day in nested records, giving undefined as soon as the year, month or day
 * has no entry.
 */
import type { DayMark } from './calendarViews.ts';

/** By year, month from 1 and day. */
export type DayMetaData = Readonly<Record<number, Readonly<Record<number, Readonly<Record<number, DayMark>>>>>>;

export function lookupDayMetaData(
  metaData: DayMetaData,
  { fullYear, month, date }: { readonly fullYear: number; readonly month: number; readonly date: number },
): DayMark | undefined {
  return metaData[fullYear]?.[month]?.[date];
}
