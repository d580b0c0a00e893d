import type { NameWidth } from '../../data/localeElements.ts';

/** Meaning of a run of pattern letters. */
export type FieldKind =
  | 'era'
  | 'year'
  | 'month'
  | 'monthName'
  | 'day'
  | 'weekday'
  | 'dayPeriod'
  | 'hour'
  | 'minute'
  | 'second'
  | 'fraction'
  | 'zoneName'
  | 'zoneId'
  /** Offsets such as +0530, +05:30 and +05. */
  | 'tzhm'
  | 'tzhsepm'
  | 'tzh';

export interface PatternField {
  readonly kind: FieldKind;
  /** The letters in the pattern, such as "MMM". */
  readonly run: string;
  /** Options with which `Intl.DateTimeFormat` shows the same field. */
  readonly options: Intl.DateTimeFormatOptions;
}

const runs: readonly (readonly [FieldKind, string, Intl.DateTimeFormatOptions?])[] = [
  ['era', 'G GG GGG', { era: 'short' }],
  ['era', 'GGGG', { era: 'long' }],
  ['year', 'y yyyy', { year: 'numeric' }],
  ['year', 'yy', { year: '2-digit' }],
  ['month', 'M L', { month: 'numeric' }],
  ['month', 'MM LL', { month: '2-digit' }],
  ['monthName', 'MMM LLL', { month: 'short' }],
  ['monthName', 'MMMM LLLL', { month: 'long' }],
  ['monthName', 'MMMMM LLLLL', { month: 'narrow' }],
  ['day', 'd', { day: 'numeric' }],
  ['day', 'dd', { day: '2-digit' }],
  ['weekday', 'E EE EEE ccc', { weekday: 'short' }],
  ['weekday', 'EEEE cccc', { weekday: 'long' }],
  ['weekday', 'EEEEE ccccc', { weekday: 'narrow' }],
  ['dayPeriod', 'a'],
  ['hour', 'K', { hour: 'numeric', hourCycle: 'h11' }],
  ['hour', 'KK', { hour: '2-digit', hourCycle: 'h11' }],
  ['hour', 'h', { hour: 'numeric', hourCycle: 'h12' }],
  ['hour', 'hh', { hour: '2-digit', hourCycle: 'h12' }],
  ['hour', 'H', { hour: 'numeric', hourCycle: 'h23' }],
  ['hour', 'HH', { hour: '2-digit', hourCycle: 'h23' }],
  ['hour', 'k', { hour: 'numeric', hourCycle: 'h24' }],
  ['hour', 'kk', { hour: '2-digit', hourCycle: 'h24' }],
  ['minute', 'm', { minute: 'numeric' }],
  ['minute', 'mm', { minute: '2-digit' }],
  ['second', 's', { second: 'numeric' }],
  ['second', 'ss', { second: '2-digit' }],
  ['fraction', 'S', { fractionalSecondDigits: 1 }],
  ['fraction', 'SS', { fractionalSecondDigits: 2 }],
  ['fraction', 'SSS', { fractionalSecondDigits: 3 }],
  ['zoneName', 'z zz zzz', { timeZoneName: 'short' }],
  ['zoneName', 'zzzz', { timeZoneName: 'long' }],
  ['zoneId', 'VV'],
  ['tzhm', 'Z ZZ ZZZ XX'],
  ['tzhsepm', 'ZZZZZ XXX'],
  ['tzh', 'X'],
];

/** Fields by their letters in Unicode LDML patterns, such as "MMM". */
export const patternFields: ReadonlyMap<string, PatternField> = new Map(
  runs.flatMap(([kind, letters, options = {}]) => letters.split(' ').map((run) => [run, { kind, run, options }])),
);

/** Hour letter by hour cycle. */
export const hourLetters = { h11: 'K', h12: 'h', h23: 'H', h24: 'k' } as const;

/** In Chinese, `Intl` has several names for parts of the afternoon and the morning. The first list starts at noon. */
export const chineseAfternoons = ['中午', '下午', '晚上'];
export const chineseMornings = ['凌晨', '清晨', '早上', '上午'];

/** Returns the width of the names for a run of letters. */
export function widthOf(run: string): NameWidth {
  return run.length === 5 ? 'narrow' : run.length === 4 ? 'wide' : 'abbreviated';
}
