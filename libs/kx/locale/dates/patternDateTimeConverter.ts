import { Config } from '../../kernel/l10n/config.ts';
import { getCalendar } from '../calendarUtils.ts';
import type { NativeDateTimeOptions, ResolvedNativeOptions } from './dateOptions.ts';
import { NativeDateTimeConverter } from './nativeDateTimeConverter.ts';
import { type DateTimePattern, splitPattern } from './pattern/patternPieces.ts';
import { writeField } from './pattern/writeField.ts';
import { CrvTimeZone } from './zone/crvTimeZone.ts';

export interface PatternDateTimeOptions extends NativeDateTimeOptions {
  /** A Unicode LDML date pattern, such as "MM/dd/yy hh:mm:ss a". */
  readonly pattern: string;
}

/** Converts the fields of the pattern to options of `Intl`. Other options for fields and styles have no effect. */
function toNativeOptions(patternOptions: PatternDateTimeOptions, { pieces }: DateTimePattern): NativeDateTimeOptions {
  const { timeZone, hour12, isoStrFormat, twoDigitYearStart, lenientParse, dst } = patternOptions;
  const options: NativeDateTimeOptions = {
    calendar: 'gregory',
    numberingSystem: 'latn',
    ...(timeZone !== undefined && { timeZone }),
    ...(hour12 !== undefined && { hour12 }),
    ...(isoStrFormat !== undefined && { isoStrFormat }),
    ...(twoDigitYearStart !== undefined && { twoDigitYearStart }),
    ...(lenientParse !== undefined && { lenientParse }),
    ...(dst !== undefined && { dst }),
  };
  for (const piece of pieces) if (typeof piece !== 'string') Object.assign(options, piece.options);
  return options;
}

/** Formats dates with a pattern, the names of the locale, and Latin digits. */
export class PatternDateTimeConverter extends NativeDateTimeConverter {
  readonly #pattern: DateTimePattern;

  constructor(options: PatternDateTimeOptions) {
    const pattern = splitPattern(options.pattern);
    super(toNativeOptions(options, pattern));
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

  /** Dates that contain only digits have the order of the pattern, not the order of the locale. */
  protected override _getDigitPattern(): string {
    return this.#pattern.text;
  }
}
