const dayOnly = /^(\d{4})-(\d{2})-(\d{2})$/;
const msPerDay = 86_400_000;

/** Dates without a time are local dates. JavaScript itself would use midnight in UTC. */
export function toMoment(value: string | number | Date): Date {
  if (typeof value !== 'string') return new Date(value);
  const [, year, month, day] = dayOnly.exec(value) ?? [];
  if (year && month && day) return new Date(Number(year), Number(month) - 1, Number(day));
  return new Date(value.replace(/([+-]\d{2})(\d{2})$/, '$1:$2'));
}

/** Returns the number of calendar days, regardless of daylight saving time. */
export function daysBetween(from: Date, to: Date): number {
  const [first, last] = [from, to].map((date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()));
  return ((last ?? 0) - (first ?? 0)) / msPerDay;
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Returns the date in the format of form fields: local time without a time zone. */
export function toLocalIso(date: Date): string {
  const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');
  return `${day}T${[date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(':')}`;
}

/** In minutes. */
const halfDay = 12 * 60;

/** Returns the local date, such as "2027-01-15". */
export const toDay = (date: Date): string => toLocalIso(date).slice(0, 'yyyy-mm-dd'.length);

/** Returns the last day of an appointment. Midnight is the end of a day. */
export const getLastDay = (end: Date): string => toDay(new Date(end.getTime() - 1));

/** The end of an appointment as the user has typed it. */
export interface TypedEnd {
  /** In minutes since midnight. */
  readonly time: number;
  /** True if the time can also mean 12 hours earlier or later, as in "6.30". */
  readonly isHalfOpen: boolean;
  /** Such as "2027-01-15". Undefined if the user has typed only a time. */
  readonly day: string | undefined;
}

/**
 * Returns the usual meaning of a time without "am" or "pm", in minutes since midnight: between 6:00 and 17:59. Must
 * match `readTypedMoment`.
 */
export const toUsualTime = (time: number): number => (time % halfDay) + (time % halfDay < halfDay / 2 ? halfDay : 0);

/**
 * Returns the maximum length of an appointment whose end can also mean 12 hours earlier. After 13:20, "12:00" is more
 * likely noon than midnight, since users may type the new end before the new start. All values are in minutes.
 */
function findMaximumLength(minutesOfStart: number): number {
  const [usualStart, usualEnd] = [18 * 60, 20 * 60];
  const untilEvening = Math.max(halfDay / 2, usualEnd - minutesOfStart);
  return Math.min(halfDay - 60, minutesOfStart < usualStart ? untilEvening : halfDay);
}

/** Returns the first such time after the start. Undefined if the appointment would be implausibly long. */
function findTimeAfter(start: Date, { time, isHalfOpen }: TypedEnd): Date | undefined {
  const period = isHalfOpen ? halfDay : 2 * halfDay;
  const minutesOfStart = start.getHours() * 60 + start.getMinutes();
  const length = (time - minutesOfStart + 2 * halfDay) % period || period;
  if (length > (isHalfOpen ? findMaximumLength(minutesOfStart) : halfDay)) return undefined;
  const end = new Date(start);
  end.setMinutes(end.getMinutes() + length, 0, 0);
  return end;
}

/**
 * Returns the first such time after the start of an appointment, if it's on the typed day and at most 12 hours later:
 * after 17:45, "6.30" means 18:30. Otherwise, returns exactly what the user has typed, on the day of the start unless
 * they have typed another one. Midnight is the end of a day, so "15 Jan 12:00" is noon.
 */
export function findEnd(start: Date, typed: TypedEnd): Date {
  const next = findTimeAfter(start, typed);
  if (next && (!typed.day || typed.day === getLastDay(next))) return next;
  const end = typed.day ? toMoment(typed.day) : new Date(start);
  end.setHours(0, typed.time, 0, 0);
  return end;
}

/**
 * Returns the time between two moments: in minutes or hours if it's less than a day, otherwise in calendar days.
 * Undefined from a week on.
 */
export function distanceOf(date: Date, now: Date): readonly [number, Intl.RelativeTimeFormatUnit] | undefined {
  const minutes = Math.trunc((date.getTime() - now.getTime()) / 60_000);
  if (minutes === 0) return [0, 'second'];
  if (Math.abs(minutes) < 60) return [minutes, 'minute'];
  if (Math.abs(minutes) < 24 * 60) return [Math.trunc(minutes / 60), 'hour'];
  const days = daysBetween(now, date);
  return Math.abs(days) < 7 ? [days, 'day'] : undefined;
}

const midwinter = new Date(2026, 0);
const midsummer = new Date(2026, 6);

/** Returns a number that changes when the device moves to a time zone with different offsets. */
export const readZoneOffsets = (): number => midwinter.getTimezoneOffset() * 10_000 + midsummer.getTimezoneOffset();
