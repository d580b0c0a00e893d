import type { CalendarNode, NamesInContext, NameWidth } from '../../data/localeElements.ts';
import { unifyCharacters } from '../../text/unifyCharacters.ts';
import { chineseAfternoons, chineseMornings } from '../pattern/dateTimePatternTables.ts';

/** A normalized name, and its position in the year or week. */
type IndexedName = readonly [name: string, index: number];

interface FoundName {
  readonly index: number;
  /** The text without the name. */
  readonly remainingText: string;
}

/**
 * Normalizes a text, so that upper and lower case, similar characters and the period of an abbreviation don't matter.
 */
function normalize(text: string): string {
  return unifyCharacters(text).toUpperCase().trim().replace(/\.$/, '');
}

function namesOf(names: NamesInContext<string>, width: NameWidth): readonly IndexedName[] {
  return [names.format, names['stand-alone']].flatMap((context) =>
    Object.values(context[width]).map((name, index) => [normalize(name), index] as const),
  );
}

/** Returns the position of the name that equals the text, or -1. A number also matches a name that starts with it. */
export function positionOf(text: string, names: NamesInContext<string>): number {
  const normalizedText = normalize(text);
  const isNumber = /^\d+$/.test(normalizedText);
  const isMatch = ([name]: IndexedName) =>
    name === normalizedText || (isNumber && Number.parseInt(name, 10) === Number(normalizedText));
  return (namesOf(names, 'wide').find(isMatch) ?? namesOf(names, 'abbreviated').find(isMatch))?.[1] ?? -1;
}

/** Escapes a text for use in a regular expression. */
export const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

const longestFirst = (names: readonly IndexedName[]) =>
  names.toSorted(([first], [second]) => second.length - first.length);

/** Matches one of the names or, if there is none, as little text as possible. */
export function nameExpression(names: NamesInContext<string>): string {
  const sortedNames = longestFirst([...namesOf(names, 'wide'), ...namesOf(names, 'abbreviated')]);
  return `((?:${sortedNames.map(([name]) => escaped(name)).join('|')})\\.?|.+?)`;
}

/**
 * Removes a name from a normalized text. Tries the longest names first, because Pazartesi contains Pazar, and 11月
 * contains 1月.
 */
function removeName(
  text: string,
  names: readonly IndexedName[],
  expression: (name: string) => string,
): FoundName | undefined {
  for (const [name, index] of longestFirst(names)) {
    const match = new RegExp(expression(escaped(name)), 'u').exec(text);
    if (match)
      return { index, remainingText: `${text.slice(0, match.index)} ${text.slice(match.index + match[0].length)}` };
  }
  return undefined;
}

/** Expression for a full name anywhere in the text: it can have an ending, or belong to a script without spaces. */
const anywhere = (name: string) => name;
const asSeparateWord = (name: string) => `(?<![\\p{L}\\p{M}\\p{N}])${name}(?![\\p{L}\\p{M}\\p{N}])\\.?`;
/** Finds the month in "5NOV2023" and "2023年11月5日", but not in "Market". */
const besideNumbers = (name: string) =>
  `(?<!${/^\d/.test(name) ? '\\d' : '[\\p{L}\\p{M}]'})${name}(?!${/\d$/.test(name) ? '\\d' : '[\\p{L}\\p{M}]'})\\.?`;

/** Recognizes both "Sep" and "Sept", regardless of which one the locale uses. */
function extractAbbreviatedMonth(
  text: string,
  months: readonly IndexedName[],
  days: readonly IndexedName[],
): FoundName | undefined {
  const findIndexesByStart = (word: string, names: readonly IndexedName[]) =>
    new Set(names.filter(([name]) => name.startsWith(word)).map(([, index]) => index));
  for (const [word] of text.matchAll(/[\p{L}\p{M}]{3,}/gu)) {
    const [month, ...others] = findIndexesByStart(word, months);
    const isUnambiguous = others.length === 0 && findIndexesByStart(word, days).size === 0;
    if (month !== undefined && isUnambiguous) return removeName(text, [[word, month]], besideNumbers);
  }
  return undefined;
}

interface DateNames {
  /** Both numbers start at 0, for January and Sunday. */
  readonly month?: number | undefined;
  readonly weekday?: number | undefined;
  /** The text without the names. */
  readonly remainingText: string;
}

/** Finds a month and a weekday anywhere in a text. */
export function extractNames(text: string, { months, days }: CalendarNode): DateNames {
  const normalizedText = normalize(text);
  if (!/\p{L}/u.test(normalizedText)) return { remainingText: normalizedText };
  const [fullDays, fullMonths] = [namesOf(days, 'wide'), namesOf(months, 'wide')];
  const shortDays = namesOf(days, 'abbreviated');
  const shortMonths = namesOf(months, 'abbreviated');
  // If "mar" means both Tuesday and March, it's the month only if the text has no other month.
  const isAlsoDay = ([name]: IndexedName) => shortDays.some(([day]) => day === name);
  // Full weekdays are removed first, because they can contain a month: Cumartesi contains Mart.
  const fullDay = removeName(normalizedText, fullDays, anywhere);
  const textWithoutDay = fullDay?.remainingText ?? normalizedText;
  const month =
    removeName(textWithoutDay, fullMonths, anywhere) ??
    removeName(
      textWithoutDay,
      shortMonths.filter((name) => !isAlsoDay(name)),
      besideNumbers,
    ) ??
    removeName(textWithoutDay, shortMonths.filter(isAlsoDay), besideNumbers) ??
    extractAbbreviatedMonth(textWithoutDay, fullMonths, fullDays);
  const textWithoutMonth = month?.remainingText ?? textWithoutDay;
  const shortDay = fullDay ? undefined : removeName(textWithoutMonth, shortDays, asSeparateWord);
  return {
    month: month?.index,
    weekday: (fullDay ?? shortDay)?.index,
    remainingText: shortDay?.remainingText ?? textWithoutMonth,
  };
}

/**
 * Finds a word regardless of how its letters are separated, as in "p. m." and "pm". Chinese words have no spaces around
 * them.
 */
function hasWord(text: string, word: string): boolean {
  const letters = Array.from(word.replace(/[^\p{L}\p{M}]/gu, '')).join('[.\\s]*');
  const isSeparateWord = !/\p{Script=Han}/u.test(word);
  return new RegExp(isSeparateWord ? `(?<![\\p{L}\\p{M}])${letters}(?![\\p{L}\\p{M}])` : letters, 'iu').test(text);
}

/** Returns whether a text contains a word for AM or PM, in the calendar's language or in English. */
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
