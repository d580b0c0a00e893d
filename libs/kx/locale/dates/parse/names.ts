import type { CalendarNode, NamesInContext, NameWidth } from '../../data/localeElements.ts';
import { unifyCharacters } from '../../text/unifyCharacters.ts';
import { chineseAfternoons, chineseMornings } from '../pattern/dateTimePatternTables.ts';

/** A normalized name, and its position in the year or week. */
type Named = readonly [name: string, index: number];

interface FoundName {
  readonly index: number;
  /** The text without the name. */
  readonly rest: string;
}

/**
 * Normalizes a text, so that upper and lower case, similar characters and the period of an abbreviation don't matter.
 */
function folded(text: string): string {
  return unifyCharacters(text).toUpperCase().trim().replace(/\.$/, '');
}

function namesOf(names: NamesInContext<string>, width: NameWidth): readonly Named[] {
  return [names.format, names['stand-alone']].flatMap((context) =>
    Object.values(context[width]).map((name, index) => [folded(name), index] as const),
  );
}

/** Returns the position of the name that equals the text, or -1. A number also matches a name that starts with it. */
export function positionOf(text: string, names: NamesInContext<string>): number {
  const wanted = folded(text);
  const isNumber = /^\d+$/.test(wanted);
  const isWanted = ([name]: Named) => name === wanted || (isNumber && Number.parseInt(name, 10) === Number(wanted));
  return (namesOf(names, 'wide').find(isWanted) ?? namesOf(names, 'abbreviated').find(isWanted))?.[1] ?? -1;
}

/** Escapes a text for use in a regular expression. */
export const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

const longestFirst = (names: readonly Named[]) => names.toSorted(([first], [second]) => second.length - first.length);

/** Matches one of the names or, if there is none, as little text as possible. */
export function nameExpression(names: NamesInContext<string>): string {
  const known = longestFirst([...namesOf(names, 'wide'), ...namesOf(names, 'abbreviated')]);
  return `((?:${known.map(([name]) => escaped(name)).join('|')})\\.?|.+?)`;
}

/**
 * Removes a name from a normalized text. Tries the longest names first, because Pazartesi contains Pazar, and 11月
 * contains 1月.
 */
function take(text: string, names: readonly Named[], expression: (name: string) => string): FoundName | undefined {
  for (const [name, index] of longestFirst(names)) {
    const match = new RegExp(expression(escaped(name)), 'u').exec(text);
    if (match) return { index, rest: `${text.slice(0, match.index)} ${text.slice(match.index + match[0].length)}` };
  }
  return undefined;
}

/** Full names can have endings, or belong to a script without spaces. */
const anywhere = (name: string) => name;
const alone = (name: string) => `(?<![\\p{L}\\p{M}\\p{N}])${name}(?![\\p{L}\\p{M}\\p{N}])\\.?`;
/** Finds the month in "5NOV2023" and "2023年11月5日", but not in "Market". */
const besideNumbers = (name: string) =>
  `(?<!${/^\d/.test(name) ? '\\d' : '[\\p{L}\\p{M}]'})${name}(?!${/\d$/.test(name) ? '\\d' : '[\\p{L}\\p{M}]'})\\.?`;

/** Recognizes both "Sep" and "Sept", regardless of which one the locale uses. */
function extractAbbreviatedMonth(
  text: string,
  months: readonly Named[],
  days: readonly Named[],
): FoundName | undefined {
  const thatBeginWith = (word: string, names: readonly Named[]) =>
    new Set(names.filter(([name]) => name.startsWith(word)).map(([, index]) => index));
  for (const [word] of text.matchAll(/[\p{L}\p{M}]{3,}/gu)) {
    const [month, ...others] = thatBeginWith(word, months);
    const isClear = others.length === 0 && thatBeginWith(word, days).size === 0;
    if (month !== undefined && isClear) return take(text, [[word, month]], besideNumbers);
  }
  return undefined;
}

interface DateNames {
  /** Both start at 0. */
  readonly month?: number | undefined;
  readonly weekday?: number | undefined;
  /** The text without the names. */
  readonly rest: string;
}

/** Finds a month and a weekday anywhere in a text. */
export function extractNames(text: string, { months, days }: CalendarNode): DateNames {
  const typed = folded(text);
  if (!/\p{L}/u.test(typed)) return { rest: typed };
  const [fullDays, fullMonths] = [namesOf(days, 'wide'), namesOf(months, 'wide')];
  const shortDays = namesOf(days, 'abbreviated');
  const shortMonths = namesOf(months, 'abbreviated');
  // If "mar" means both Tuesday and March, it's the month only if the text has no other month.
  const isDay = ([name]: Named) => shortDays.some(([day]) => day === name);
  // Full weekdays are removed first, because they can contain a month: Cumartesi contains Mart.
  const fullDay = take(typed, fullDays, anywhere);
  const dayless = fullDay?.rest ?? typed;
  const month =
    take(dayless, fullMonths, anywhere) ??
    take(
      dayless,
      shortMonths.filter((name) => !isDay(name)),
      besideNumbers,
    ) ??
    take(dayless, shortMonths.filter(isDay), besideNumbers) ??
    extractAbbreviatedMonth(dayless, fullMonths, fullDays);
  const monthless = month?.rest ?? dayless;
  const shortDay = fullDay ? undefined : take(monthless, shortDays, alone);
  return { month: month?.index, weekday: (fullDay ?? shortDay)?.index, rest: shortDay?.rest ?? monthless };
}

/**
 * Finds a word regardless of how its letters are separated, as in "p. m." and "pm". Chinese words have no spaces around
 * them.
 */
function hasWord(text: string, word: string): boolean {
  const letters = Array.from(word.replace(/[^\p{L}\p{M}]/gu, '')).join('[.\\s]*');
  const isAlone = !/\p{Script=Han}/u.test(word);
  return new RegExp(isAlone ? `(?<![\\p{L}\\p{M}])${letters}(?![\\p{L}\\p{M}])` : letters, 'iu').test(text);
}

/** Returns the half of the day that a text contains, in the calendar's words, or as AM and PM in any language. */
export function dayPeriodIn(text: string, { locale, dayPeriods }: CalendarNode): 'am' | 'pm' | undefined {
  const letters = text.replace(/\P{L}/gu, '').toLowerCase();
  if (letters === '') return undefined;
  const { am, pm } = dayPeriods.format.wide;
  const has = (...words: readonly string[]) => words.some((word) => hasWord(text, word));
  const isChinese = locale.startsWith('zh');
  if (has(pm, ...(isChinese ? chineseAfternoons : []))) return 'pm';
  if (has(am, ...(isChinese ? chineseMornings : []))) return 'am';
  if (letters === 'p' || has('PM')) return 'pm';
  return letters === 'a' || has('AM') ? 'am' : undefined;
}
