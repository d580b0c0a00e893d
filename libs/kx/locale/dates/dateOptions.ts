import type { IsoFormat } from '../iso/isoText.ts';

/**
 * The form of what is read: "offset" and "zulu" name a moment, "local" and "invariant" a wall time; "auto" is "offset" for a
 * date with a time, and "local" for either alone.
 */
export type IsoStrFormat = IsoFormat | 'auto' | 'invariant';

/** The platform's options, and how texts are read. */
export interface NativeDateTimeOptions extends Intl.DateTimeFormatOptions {
  readonly isoStrFormat?: IsoStrFormat;
  /** Two-digit years are those of the century that begins here: 1950 unless given. */
  readonly twoDigitYearStart?: number;
  /** "full" also reads dates in another form than the expected one. */
  readonly lenientParse?: 'full' | 'none';
  /** Whether an hour that comes twice is the one of summer time. */
  readonly dst?: boolean;
}

/** What the platform made of its options, in words that it takes again. */
export type ResolvedPlatformOptions = Intl.DateTimeFormatOptions &
  Pick<Intl.ResolvedDateTimeFormatOptions, 'locale' | 'calendar' | 'numberingSystem' | 'timeZone'>;

export type ResolvedNativeOptions = ResolvedPlatformOptions &
  Required<Pick<NativeDateTimeOptions, 'isoStrFormat' | 'twoDigitYearStart' | 'lenientParse'>> &
  Pick<NativeDateTimeOptions, 'dst'> & {
    /** The Unicode LDML pattern that comes closest to the options. */
    readonly patternFromOptions: string;
  };

export function resolvedPlatformOptions(formatter: Intl.DateTimeFormat): ResolvedPlatformOptions {
  // TypeScript only knows that these are texts; the standard names the ones that it takes.
  return formatter.resolvedOptions() as ResolvedPlatformOptions;
}
