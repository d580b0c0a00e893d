/**
 * Locale data for converters, in the format of the Unicode CLDR's JSON files. Parts are created when they are first
 * read.
 */
export interface LocaleElements {
  /** Has one member: the data of the locale, under its language tag. */
  readonly main: Readonly<Record<string, LocaleNode>>;
  readonly supplemental: SupplementalData;
  /**
   * Maps ids of time zones to ids of other time zones, under which their data was once stored. Undefined until the time
   * zone module is loaded.
   */
  readonly links?: Readonly<Record<string, string>>;
}

export interface LocaleNode {
  readonly numbers: NumberData;
  readonly units: { readonly narrow: Readonly<Record<`digital-${string}`, UnitPatterns>> };
  readonly dates: { readonly calendars: Readonly<Record<string, CalendarNode>> };
}

export type NumberData = {
  /** Key of the digits that the locale uses, such as "latn". */
  readonly defaultNumberingSystem: string;
  readonly currencies: Readonly<Record<string, { readonly displayName: string; readonly symbol: string }>>;
} & {
  readonly [key in `symbols-numberSystem-${string}`]?: NumberSymbols;
} & {
  readonly [key in `decimalFormats-numberSystem-${string}`]?: DecimalFormats;
} & {
  readonly [key in `currencyFormats-numberSystem-${string}` | `percentFormats-numberSystem-${string}`]?: {
    readonly standard: string;
  };
};

export interface NumberSymbols {
  readonly decimal: string;
  readonly group: string;
  /** Some locales have different separators for amounts of money. */
  readonly currencyDecimal?: string;
  readonly currencyGroup?: string;
  readonly minusSign: string;
  readonly plusSign: string;
  readonly exponential: string;
  readonly percentSign: string;
  readonly perMille: string;
  readonly infinity: string;
}

export interface DecimalFormats {
  readonly standard: string;
  readonly short: { readonly decimalFormat: CompactPatterns };
  readonly long: { readonly decimalFormat: CompactPatterns };
}

/** By threshold and plural category: "1000-count-one" is "0K". */
export type CompactPatterns = Readonly<Record<string, string>>;

/** By plural category: "unitPattern-count-one" is "{0}kB". */
export type UnitPatterns = Readonly<Record<string, string>>;

export type NameWidth = 'wide' | 'abbreviated' | 'narrow';
export type DayKey = 'sun' | 'mon' | 'tue' | 'wed' | 'thu' | 'fri' | 'sat';

/** Names within a date ("format"), and on their own ("stand-alone"). */
export interface NamesInContext<Key extends string> {
  readonly format: Readonly<Record<NameWidth, Readonly<Record<Key, string>>>>;
  readonly 'stand-alone': Readonly<Record<NameWidth, Readonly<Record<Key, string>>>>;
}

export interface CalendarNode {
  readonly locale: string;
  /** The key of January is "1". */
  readonly months: NamesInContext<string>;
  readonly days: NamesInContext<DayKey>;
  readonly dayPeriods: { readonly format: { readonly wide: { readonly am: string; readonly pm: string } } };
  readonly eras: { readonly eraAbbr: { readonly 0: string; readonly 1: string } };
}

/** Days by region code, from 0 for Sunday. "001" applies to all regions without an entry. */
export type DayByRegion = Readonly<Record<string, number>> & { readonly '001': number };

export interface SupplementalData {
  readonly weekData: {
    readonly firstDay: DayByRegion;
    readonly weekendStart: DayByRegion;
    readonly weekendEnd: DayByRegion;
  };
  readonly defaultRegion: Readonly<Record<string, string>>;
  /** Contains only currencies whose amounts don't have two fraction digits. */
  readonly currencyData: { readonly fractions: Readonly<Record<string, { readonly _digits: string } | undefined>> };
}
