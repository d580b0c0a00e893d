/*
 * Derives a pattern from what a formatter really shows: it formats a fixed sample and translates
 * each part into pattern letters. The number of digits in a part determines the length of most
 * numeric runs.
 */
import { resolvedPlatformOptions } from '../dateOptions.ts';
import { instantOf } from '../isoMoment.ts';
import { CrvTimeZone } from '../zone/crvTimeZone.ts';
import { hourLetters } from './dateTimePatternTables.ts';
import { quoted } from './patternPieces.ts';

/**
 * Every field that can have two digits needs only one here, so the formatted text shows whether the formatter adds a
 * zero.
 */
const sample = { wallTime: Date.UTC(2000, 0, 2, 3, 4, 5), offset: undefined };

/** Returns the pattern of a formatter, based on a formatted sample. */
export function patternFromOptions(
  formatter: Intl.DateTimeFormat,
  options = resolvedPlatformOptions(formatter),
): string {
  // `dateStyle` supplies the width of month and weekday if they have no option of their own, so it
  // must be destructured first.
  const { dateStyle, month = dateStyle, weekday = dateStyle, hourCycle = 'h23' } = options;
  const isLong = (width: string | undefined) => width === 'long' || width === 'full';

  function tokenOf({ type, value }: Intl.DateTimeFormatPart): string {
    // Counts digits of every script by code point, since some take two UTF-16 units. Names give 0,
    // so "01" becomes "MM" and "Jan" becomes "MMM".
    const digits = /^\p{Nd}+$/u.test(value) ? Array.from(value).length : 0;
    switch (type) {
      case 'era':
        return 'G';
      case 'year':
        return digits === 2 ? 'yy' : 'y';
      case 'month':
        return digits ? 'M'.repeat(digits) : isLong(month) ? 'MMMM' : 'MMM';
      case 'day':
        return 'd'.repeat(digits);
      case 'weekday':
        return isLong(weekday) ? 'EEEE' : 'EEE';
      case 'dayPeriod':
        return 'a';
      case 'hour':
        return hourLetters[hourCycle].repeat(digits);
      case 'minute':
        return 'm'.repeat(digits);
      case 'second':
        return 's'.repeat(digits);
      case 'fractionalSecond':
        return 'S'.repeat(digits);
      case 'timeZoneName':
        return 'z';
      default:
        return quoted(value);
    }
  }
  // The sample must show 3 o'clock in the formatter's own zone. Read as UTC, it would be 12
  // o'clock at UTC+9, and a missing zero would go unnoticed.
  const zone = CrvTimeZone.getInstance().getZone(options.timeZone);
  return formatter.formatToParts(instantOf(sample, zone)).map(tokenOf).join('');
}
