import { isoToDate } from '../locale/iso/isoDate.ts';

/** Milliseconds, or ISO text. Text without a zone is local time. */
export type TimeValue = string | number | Date;

/** In milliseconds. Undefined for what is no time; 0 is one. */
export function toTime(value: unknown): number | undefined {
  const time = typeof value === 'string' ? isoToDate(value) : value;
  const milliseconds = time instanceof Date ? time.getTime() : time;
  return typeof milliseconds === 'number' && Number.isFinite(milliseconds) ? milliseconds : undefined;
}
