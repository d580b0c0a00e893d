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

const sizes = ['', 'kilo', 'mega', 'giga', 'tera'];

/** Bytes or bits in the largest size that leaves at least one: 1536 is "1.5kB". */
export function unitForm(value: number, settings: NumberSettings): string {
  const size = sizes.findLastIndex((_, power) => Math.abs(value) >= 1024 ** power);
  const scaled = value / 1024 ** Math.max(size, 0);
  const unit = `digital-${sizes[size] ?? ''}${settings.unit}`;
  const category = pluralCategory(settings.bundleLocale, Math.abs(scaled));
  const pattern = settings.unitPatterns?.[unit]?.[`unitPattern-count-${category}`];
  if (pattern === undefined) throw new Error(`The locale bundle has no pattern for "${unit}".`);
  return pattern.replace('{0}', plainForm(scaled, settings));
}

/** The largest power of ten that the tables of compact patterns know. */
const largestPower = 14;

/** "1.5K" for 1500: what the pattern of the number's size says, such as "0K". Below a thousand all is written out. */
export function compactForm(value: number, patterns: CompactPatterns, settings: NumberSettings): string {
  const [whole = ''] = magnitudeText(value).split('.');
  const power = Math.min(whole.length - 1, largestPower);
  if (power < 3) return plainForm(value, settings);
  const threshold = `1${'0'.repeat(power)}`;
  const category = pluralCategory(settings.bundleLocale, Math.floor(Math.abs(value) / 10 ** (power - (power % 3))));
  // Some languages have a word for exactly a thousand, without digits, which cannot serve for 1500.
  const pattern =
    [category, 'other'].map((count) => patterns[`${threshold}-count-${count}`]).find((found) => found?.includes('0')) ??
    '0';
  const [, prefix = '', zeros = '', suffix = ''] = /^([^0]*)(0*)(.*)$/.exec(pattern) ?? [];
  const places = pattern === zeros ? 0 : zeros.length - 1 - power;
  return `${prefix}${plainForm(shiftPoint(value, places), settings)}${suffix.replaceAll("'.'", '.')}`;
}
