const dayOnly = /^(\d{4})-(\d{2})-(\d{2})$/;
const msPerDay = 86_400_000;

/** A day without a time is that day here, and not the one on which it begins in Greenwich. */
export function toMoment(value: string | number | Date): Date {
  if (typeof value !== 'string') return new Date(value);
  const [, year, month, day] = dayOnly.exec(value) ?? [];
  if (year && month && day) return new Date(Number(year), Number(month) - 1, Number(day));
  return new Date(value.replace(/([+-]\d{2})(\d{2})$/, '$1:$2'));
}

/** Counts days of the calendar, whatever hours the clocks were changed by. */
export function daysBetween(from: Date, to: Date): number {
  const [first, last] = [from, to].map((date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()));
  return ((last ?? 0) - (first ?? 0)) / msPerDay;
}

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** As forms hold it: the time of the wall clock, without a zone. */
export function toLocalIso(date: Date): string {
  const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join('-');
  return `${day}T${[date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(':')}`;
}

/**
 * How far a moment lies ahead, or behind: in hours while it is less than a day, then in days of the calendar. A week away,
 * nobody counts any more.
 */
export function distanceOf(date: Date, now: Date): readonly [number, Intl.RelativeTimeFormatUnit] | undefined {
  const minutes = Math.trunc((date.getTime() - now.getTime()) / 60_000);
  if (minutes === 0) return [0, 'second'];
  if (Math.abs(minutes) < 60) return [minutes, 'minute'];
  if (Math.abs(minutes) < 24 * 60) return [Math.trunc(minutes / 60), 'hour'];
  const days = daysBetween(now, date);
  return Math.abs(days) < 7 ? [days, 'day'] : undefined;
}
