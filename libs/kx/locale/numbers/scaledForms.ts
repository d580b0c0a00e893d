import type { CompactPatterns } from '../data/localeElements.ts';
import { magnitudeText, roundedMagnitude, shiftPoint } from './decimalText.ts';
import { plainForm } from './plainForm.ts';
import type { NumberSettings } from './settings.ts';

const pluralRules = new Map<string, Intl.PluralRules>();

function pluralCategory(locale: string, value: number): Intl.LDMLPluralRule {
  let rules = pluralRules.get(locale);
  if (!rules) {
    rules = new Intl.PluralRules(locale);
    pluralRules.set(locale, rules);
  }
  return rules.select(value);
}

const unitPrefixes = ['', 'kilo', 'mega', 'giga', 'tera'];

/** Returns the number as it appears after rounding, without its sign. */
function roundForDisplay(value: number, { maximumFractionDigits, roundingMode }: NumberSettings): number {
  return Number(roundedMagnitude(value, maximumFractionDigits, roundingMode));
}

/** Formats bytes or bits in the largest unit in which the number is at least 1: 1536 is "1.5kB". */
export function unitForm(value: number, settings: NumberSettings): string {
  let prefixIndex = Math.max(
    unitPrefixes.findLastIndex((_, power) => Math.abs(value) >= 1024 ** power),
    0,
  );
  // A number that is rounded up to 1024 belongs to the next unit.
  const isNext = roundForDisplay(value / 1024 ** prefixIndex, settings) >= 1024;
  if (isNext && prefixIndex < unitPrefixes.length - 1) prefixIndex += 1;
  const scaled = value / 1024 ** prefixIndex;
  const unit = `digital-${unitPrefixes[prefixIndex] ?? ''}${settings.unit}`;
  const category = pluralCategory(settings.bundleLocale, Math.abs(scaled));
  const pattern = settings.unitPatterns?.[unit]?.[`unitPattern-count-${category}`];
  if (pattern === undefined) throw new Error(`The locale bundle has no pattern for "${unit}".`);
  return pattern.replace('{0}', plainForm(scaled, settings));
}

/** The largest power of ten in the tables of compact patterns. */
const largestPower = 14;

interface CompactPattern {
  readonly prefix: string;
  readonly suffix: string;
  /** Power of ten by which the number is multiplied. */
  readonly places: number;
}

/**
 * Returns the pattern for numbers with a power of ten, such as "0K" for 3. Numbers below a thousand aren't shortened.
 */
function compactPatternFor(
  value: number,
  power: number,
  patterns: CompactPatterns,
  settings: NumberSettings,
): CompactPattern {
  if (power < 3) return { prefix: '', suffix: '', places: 0 };
  const threshold = `1${'0'.repeat(power)}`;
  const category = pluralCategory(settings.bundleLocale, Math.floor(Math.abs(value) / 10 ** (power - (power % 3))));
  // Some languages have a word without digits for exactly a thousand, which can't be used for 1500.
  const pattern =
    [category, 'other'].map((count) => patterns[`${threshold}-count-${count}`]).find((found) => found?.includes('0')) ??
    '0';
  const [, prefix = '', zeros = '', suffix = ''] = /^([^0]*)(0*)(.*)$/.exec(pattern) ?? [];
  return { prefix, suffix: suffix.replaceAll("'.'", '.'), places: pattern === zeros ? 0 : zeros.length - 1 - power };
}

/** Returns the largest power of ten in a number: 3 for 1500. */
function powerOf(value: number): number {
  const [whole = ''] = magnitudeText(value).split('.');
  return Math.min(whole.length - 1, largestPower);
}

/** Returns "1.5K" for 1500. */
export function compactForm(value: number, patterns: CompactPatterns, settings: NumberSettings): string {
  const power = powerOf(value);
  let pattern = compactPatternFor(value, power, patterns, settings);
  // Rounding can lead to the next pattern: 999,999 is "1M", not "1,000K".
  const rounded = shiftPoint(roundForDisplay(shiftPoint(value, pattern.places), settings), -pattern.places);
  if (powerOf(rounded) > power) pattern = compactPatternFor(rounded, powerOf(rounded), patterns, settings);
  return `${pattern.prefix}${plainForm(shiftPoint(value, pattern.places), settings)}${pattern.suffix}`;
}
