import type { CompactPatterns } from '../data/localeElements.ts';
import { magnitudeText, shiftPoint } from './decimalText.ts';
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

/** Formats bytes or bits in the largest unit in which the number is at least 1: 1536 is "1.5kB". */
export function unitForm(value: number, settings: NumberSettings): string {
  const prefixIndex = unitPrefixes.findLastIndex((_, power) => Math.abs(value) >= 1024 ** power);
  const scaled = value / 1024 ** Math.max(prefixIndex, 0);
  const unit = `digital-${unitPrefixes[prefixIndex] ?? ''}${settings.unit}`;
  const category = pluralCategory(settings.bundleLocale, Math.abs(scaled));
  const pattern = settings.unitPatterns?.[unit]?.[`unitPattern-count-${category}`];
  if (pattern === undefined) throw new Error(`The locale bundle has no pattern for "${unit}".`);
  return pattern.replace('{0}', plainForm(scaled, settings));
}

/** The largest power of ten in the tables of compact patterns. */
const largestPower = 14;

/**
 * Returns "1.5K" for 1500, with the pattern for numbers of this size, such as "0K". Numbers below a thousand aren't
 * shortened.
 */
export function compactForm(value: number, patterns: CompactPatterns, settings: NumberSettings): string {
  const [whole = ''] = magnitudeText(value).split('.');
  const power = Math.min(whole.length - 1, largestPower);
  if (power < 3) return plainForm(value, settings);
  const threshold = `1${'0'.repeat(power)}`;
  const category = pluralCategory(settings.bundleLocale, Math.floor(Math.abs(value) / 10 ** (power - (power % 3))));
  // Some languages have a word without digits for exactly a thousand, which can't be used for 1500.
  const pattern =
    [category, 'other'].map((count) => patterns[`${threshold}-count-${count}`]).find((found) => found?.includes('0')) ??
    '0';
  const [, prefix = '', zeros = '', suffix = ''] = /^([^0]*)(0*)(.*)$/.exec(pattern) ?? [];
  const places = pattern === zeros ? 0 : zeros.length - 1 - power;
  return `${prefix}${plainForm(shiftPoint(value, places), settings)}${suffix.replaceAll("'.'", '.')}`;
}
