import type { IsoFormat } from '../iso/isoText.ts';

/**
 * Format of parsed values: "offset" and "zulu" define a moment, "local" and "invariant" a wall time. "auto" is "offset"
 * for a date with a time, and "local" for a date or a time alone.
 */
export type IsoStrFormat = IsoFormat | 'auto' | 'invariant';

/** Options of `Intl.DateTimeFormat`, and options for parsing. */
export interface NativeDateTimeOptions extends Intl.DateTimeFormatOptions {
  readonly isoStrFormat?: IsoStrFormat;
  /** Two-digit years are in the hundred years that start with this year. Default: 1950. */
  readonly twoDigitYearStart?: number;
  /** "full" also reads dates in another format than the expected one. */
  readonly lenientParse?: 'full' | 'none';
  /** Whether an hour that occurs twice is in daylight saving time. */
  readonly dst?: boolean;
}

/** Resolved options of `Intl`, with types that it accepts as options again. */
export type ResolvedPlatformOptions = Intl.DateTimeFormatOptions &
  Pick<Intl.ResolvedDateTimeFormatOptions, 'locale' | 'calendar' | 'numberingSystem' | 'timeZone'>;

export type ResolvedNativeOptions = ResolvedPlatformOptions &
  Required<Pick<NativeDateTimeOptions, 'isoStrFormat' | 'twoDigitYearStart' | 'lenientParse'>> &
  Pick<NativeDateTimeOptions, 'dst'> & {
    /** The Unicode LDML pattern that is closest to the options. */
    readonly patternFromOptions: string;
  };

export function resolvedPlatformOptions(formatter: Intl.DateTimeFormat): ResolvedPlatformOptions {
  // TypeScript only knows that these are strings. According to the standard, all of them are valid options.
  return formatter.resolvedOptions() as ResolvedPlatformOptions;
}
