import { isoToDate } from '../locale/iso/isoDate.ts';

/** Milliseconds, a date or ISO text. Text without a time zone is local time. */
export type TimeValue = string | number | Date;

/** Converts to milliseconds. Undefined if the value isn't a valid time. 0 is valid. */
export function toTime(value: unknown): number | undefined {
  const time = typeof value === 'string' ? isoToDate(value) : value;
  const milliseconds = time instanceof Date ? time.getTime() : time;
  return typeof milliseconds === 'number' && Number.isFinite(milliseconds) ? milliseconds : undefined;
}
