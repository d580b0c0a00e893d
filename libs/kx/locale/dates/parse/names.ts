import type { CalendarNode, NamesInContext, NameWidth } from '../../data/localeElements.ts';
import { unifyCharacters } from '../../text/unifyCharacters.ts';
import { chineseAfternoons, chineseMornings } from '../pattern/dateTimePatternTables.ts';

/** A name, folded, and its position in the year or week. */
type Named = readonly [name: string, index: number];

interface FoundName {
  readonly index: number;
  /** The text without it. */
  readonly rest: string;
}

/** Upper or lower case, similar characters and the point of an abbreviation make no difference. */
function folded(text: string): string {
  return unifyCharacters(text).toUpperCase().trim().replace(/\.$/, '');
}

function namesOf(names: NamesInContext<string>, width: NameWidth): readonly Named[] {
  return [names.format, names['stand-alone']].flatMap((context) =>
    Object.values(context[width]).map((name, index) => [folded(name), index] as const),
  );
}

/** The position of a name that is the whole text, or -1. A number stands for a name that begins with it. */
export function positionOf(text: string, names: NamesInContext<string>): number {
  const wanted = folded(text);
  const isNumber = /^\d+$/.test(wanted);
  const isWanted = ([name]: Named) => name === wanted || (isNumber && Number.parseInt(name, 10) === Number(wanted));
  return (namesOf(names, 'wide').find(isWanted) ?? namesOf(names, 'abbreviated').find(isWanted))?.[1] ?? -1;
}

/** A text as an expression that matches it. */
export const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');

const longestFirst = (names: readonly Named[]) => names.toSorted(([first], [second]) => second.length - first.length);

/** Matches one of the names, or else any text, as little of it as possible. */
export function nameExpression(names: NamesInContext<string>): string {
  const known = longestFirst([...namesOf(names, 'wide'), ...namesOf(names, 'abbreviated')]);
  return `((?:${known.map(([name]) => escaped(name)).join('|')})\\.?|.+?)`;
}

/** Takes the longest of the names out of a folded text: Pazartesi holds Pazar, and the 11月 holds the 1月. */
function take(text: string, names: readonly Named[], expression: (name: string) => string): FoundName | undefined {
  for (const [name, index] of longestFirst(names)) {
    const match = new RegExp(expression(escaped(name)), 'u').exec(text);
    if (match) return { index, rest: `${text.slice(0, match.index)} ${text.slice(match.index + match[0].length)}` };
  }
  return undefined;
}

/** Full names may have endings, or stand in a script without blanks. */
const anywhere = (name: string) => name;
const alone = (name: string) => `(?<![\\p{L}\\p{M}\\p{N}])${name}(?![\\p{L}\\p{M}\\p{N}])\\.?`;
/** "5NOV2023" and "2023年11月5日", but no month in "Market". */
const besideNumbers = (name: string) =>
  `(?<!${/^\d/.test(name) ? '\\d' : '[\\p{L}\\p{M}]'})${name}(?!${/\d$/.test(name) ? '\\d' : '[\\p{L}\\p{M}]'})\\.?`;

/** "Sep" and "Sept" are the same month, whichever of them the locale writes. */
function takeShortened(text: string, months: readonly Named[], days: readonly Named[]): FoundName | undefined {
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
  /** Both from 0 on. */
  readonly month?: number | undefined;
  readonly weekday?: number | undefined;
  /** The text without them. */
  readonly rest: string;
}

/** Finds a month and a weekday in any place of a text. */
export function takeNames(text: string, { months, days }: CalendarNode): DateNames {
  const typed = folded(text);
  if (!/\p{L}/u.test(typed)) return { rest: typed };
  const [fullDays, fullMonths] = [namesOf(days, 'wide'), namesOf(months, 'wide')];
  const shortDays = namesOf(days, 'abbreviated');
  const shortMonths = namesOf(months, 'abbreviated');
  // Where "mar" is Tuesday as well as March, it is the month only if nothing else is.
  const isDay = ([name]: Named) => shortDays.some(([day]) => day === name);
  // Full weekdays go first, since a month may stand within one: Cumartesi holds Mart.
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
    takeShortened(dayless, fullMonths, fullDays);
  const monthless = month?.rest ?? dayless;
  const shortDay = fullDay ? undefined : take(monthless, shortDays, alone);
  return { month: month?.index, weekday: (fullDay ?? shortDay)?.index, rest: shortDay?.rest ?? monthless };
}

/** Finds a word however its letters are separated: p. m. or pm. Chinese has no blanks around it. */
function hasWord(text: string, word: string): boolean {
  const letters = Array.from(word.replace(/[^\p{L}\p{M}]/gu, '')).join('[.\\s]*');
  const isAlone = !/\p{Script=Han}/u.test(word);
  return new RegExp(isAlone ? `(?<![\\p{L}\\p{M}])${letters}(?![\\p{L}\\p{M}])` : letters, 'iu').test(text);
}

/** Which half of the day a text names: in the calendar's words, or with AM and PM, which are understood everywhere. */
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
