/*
 * Formats dates by mask, by options or in a default form, and compares them by calendar day.
 */
import dateFormat from 'dateformat';

export interface TimestampFormat {
  /** A mask such as "dd.mm.yyyy HH:MM", or options for the platform's date formatting. */
  readonly pattern?: string | Intl.DateTimeFormatOptions | undefined;
  readonly locale: string;
}

/**
 * Compares local days, so 00:01 and 23:59 match; undefined matches no date.
 */
export const isSameDay = (one: Date | undefined, other: Date): boolean => one?.toDateString() === other.toDateString();

function formatByDefault(date: Date, locale: string): string {
  const day = date.toLocaleDateString(locale, { weekday: 'short', month: 'short', day: 'numeric' });
  const time = date.toLocaleTimeString(locale, { hour: 'numeric', minute: 'numeric', hour12: true });
  return `${day.replaceAll(',', '')}, ${time}`;
}

export function formatDate(date: Date | string, { pattern, locale }: TimestampFormat): string {
  const parsed = new Date(date);
  if (typeof pattern === 'object') return parsed.toLocaleString(locale, pattern);
  if (!pattern) return formatByDefault(parsed, locale);
  // An invalid date makes the mask throw, and the default form then gives "Invalid Date, Invalid
  // Date".
  try {
    return dateFormat(parsed, pattern);
  } catch {
    return formatByDefault(parsed, locale);
  }
}
