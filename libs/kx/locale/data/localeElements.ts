/** What converters know of a locale, in the shape of the Unicode CLDR's JSON. Parts are made when they are first read. */
export interface LocaleElements {
  /** One member: the locale's data under its language tag. */
  readonly main: Readonly<Record<string, LocaleNode>>;
  readonly supplemental: SupplementalData;
  /** From a time zone's id to the one that its data were stored under; there once the time zones' module is loaded. */
  readonly links?: Readonly<Record<string, string>>;
}

export interface LocaleNode {
  readonly numbers: NumberData;
  readonly units: { readonly narrow: Readonly<Record<`digital-${string}`, UnitPatterns>> };
  readonly dates: { readonly calendars: Readonly<Record<string, CalendarNode>> };
}

export type NumberData = {
  /** "latn", or the key of the digits that the locale writes with. */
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
  /** Some locales write amounts of money with separators of their own. */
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

/** By threshold and plural category: "1000-count-one" has "0K". */
export type CompactPatterns = Readonly<Record<string, string>>;

/** By plural category: "unitPattern-count-one" has "{0}kB". */
export type UnitPatterns = Readonly<Record<string, string>>;

export type NameWidth = 'wide' | 'abbreviated' | 'narrow';
export type DayKey = 'sun' | 'mon' | 'tue' | 'wed' | 'thu' | 'fri' | 'sat';

/** Names as they stand within a date ("format"), and alone. */
export interface NamesInContext<Key extends string> {
  readonly format: Readonly<Record<NameWidth, Readonly<Record<Key, string>>>>;
  readonly 'stand-alone': Readonly<Record<NameWidth, Readonly<Record<Key, string>>>>;
}

export interface CalendarNode {
  readonly locale: string;
  /** "1" for January. */
  readonly months: NamesInContext<string>;
  readonly days: NamesInContext<DayKey>;
  readonly dayPeriods: { readonly format: { readonly wide: { readonly am: string; readonly pm: string } } };
  readonly eras: { readonly eraAbbr: { readonly 0: string; readonly 1: string } };
}

/** Days from 0 for Sunday, by region code; "001" serves every region without an entry. */
export type DayByRegion = Readonly<Record<string, number>> & { readonly '001': number };

export interface SupplementalData {
  readonly weekData: {
    readonly firstDay: DayByRegion;
    readonly weekendStart: DayByRegion;
    readonly weekendEnd: DayByRegion;
  };
  readonly defaultRegion: Readonly<Record<string, string>>;
  /** Only currencies whose amounts have other than two digits after the separator need an entry. */
  readonly currencyData: { readonly fractions: Readonly<Record<string, { readonly _digits: string } | undefined>> };
}
