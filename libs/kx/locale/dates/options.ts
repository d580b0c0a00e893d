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

export interface ResolvedNativeOptions extends Intl.ResolvedDateTimeFormatOptions {
  readonly isoStrFormat: IsoStrFormat;
  readonly twoDigitYearStart: number;
  readonly lenientParse: 'full' | 'none';
  readonly dst?: boolean;
  /** The Unicode LDML pattern that comes closest to the options. */
  readonly patternFromOptions: string;
}
