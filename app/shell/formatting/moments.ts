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

/**
 * Returns when an appointment ends if the user has entered only the time of its end, in minutes since midnight.
 * `isHalfOpen` is true if the time can also mean 12 hours earlier or later: after 17:45, "6.30" means 18:30. Undefined if
 * there's no such time in the next hours.
 */
export function findTimeAfter(start: Date, time: number, isHalfOpen: boolean): Date | undefined {
  const minutesOfStart = start.getHours() * 60 + start.getMinutes();
  const length = (time - minutesOfStart + 2 * halfDay) % (isHalfOpen ? halfDay : 2 * halfDay);
  // After 11:30, "11" is more likely a mistake than 23:00.
  if (length > halfDay - 60) return undefined;
  const end = new Date(start);
  end.setMinutes(end.getMinutes() + length, 0, 0);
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
