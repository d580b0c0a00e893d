import { Config } from '../../kernel/l10n/config.ts';
import { getCalendar } from '../calendarUtils.ts';
import { NativeDateTimeConverter } from './nativeDateTimeConverter.ts';
import type { NativeDateTimeOptions, ResolvedNativeOptions } from './options.ts';
import { type DateTimePattern, splitPattern } from './pattern/patternPieces.ts';
import { writeField } from './pattern/writeField.ts';
import { CrvTimeZone } from './zone/crvTimeZone.ts';

export interface PatternDateTimeOptions extends NativeDateTimeOptions {
  /** A date pattern of the Unicode LDML, such as "MM/dd/yy hh:mm:ss a". */
  readonly pattern: string;
}

const keptOptions = ['timeZone', 'hour12', 'isoStrFormat', 'twoDigitYearStart', 'lenientParse', 'dst'] as const;

/** Which fields the pattern has, in the platform's words. Those and the styles that were given beside it have no effect. */
function nativeOptions(given: PatternDateTimeOptions, { pieces }: DateTimePattern): NativeDateTimeOptions {
  const kept = keptOptions.filter((name) => given[name] !== undefined).map((name) => [name, given[name]]);
  const fields = pieces.map((piece) => (typeof piece === 'string' ? {} : piece.options));
  return Object.assign({ calendar: 'gregory', numberingSystem: 'latn' }, Object.fromEntries(kept), ...fields);
}

/** Writes dates by a pattern, with the locale's names and with Latin digits. */
export class PatternDateTimeConverter extends NativeDateTimeConverter {
  readonly #pattern: DateTimePattern;

  constructor(options: PatternDateTimeOptions) {
    const pattern = splitPattern(options.pattern);
    super(nativeOptions(options, pattern));
    this.#pattern = pattern;
  }

  override format(value: string): string {
    const instant = this._instantOf(value);
    const { timeZone } = super.resolvedOptions();
    const zone = CrvTimeZone.getInstance().getZone(timeZone);
    const offset = 0 - zone.ofset(zone.at(instant));
    const moment = { date: new Date(instant + offset * 60_000), instant, timeZone, offset };
    const names = getCalendar(Config.getLocale(), 'gregory');
    return this.#pattern.pieces
      .map((piece) => (typeof piece === 'string' ? piece : writeField(piece, moment, names)))
      .join('');
  }

  override resolvedOptions(): ResolvedNativeOptions {
    return { ...super.resolvedOptions(), patternFromOptions: this.#pattern.text };
  }
}
