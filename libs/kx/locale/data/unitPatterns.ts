/*
 * Derives the narrow patterns of digital units, one for each plural category, by formatting sample
 * numbers and replacing the digits with a placeholder.
 */
import { lazyTable } from './lazy.ts';
import type { UnitPatterns } from './localeElements.ts';

const units = ['bit', 'byte'].flatMap((unit) => ['', 'kilo', 'mega', 'giga', 'tera'].map((size) => `${size}${unit}`));

/** Together, these numbers cover every plural category of every language. Some languages have one for fractions. */
const samples = [...Array(101).keys(), 1.5, 1e6];

function unitPattern(locale: string, unit: string): UnitPatterns {
  const rules = new Intl.PluralRules(locale);
  const formatter = new Intl.NumberFormat(locale, { style: 'unit', unit, unitDisplay: 'narrow' });
  const patterns: Record<string, string> = {};
  for (const sample of samples) {
    const key = `unitPattern-count-${rules.select(sample)}`;
    // The first sample of a category decides. In English, 0 gives "other", 1 gives "one", and
    // later samples are skipped.
    if (patterns[key] !== undefined) continue;
    const parts = formatter.formatToParts(sample);
    // The number 1.5 has three parts (integer, decimal sign, fraction). They become three adjacent
    // null characters, which the next step replaces with a single {0}.
    const inUnit = parts.map(({ type, value }) => (type === 'unit' || type === 'literal' ? value : '\0')).join('');
    patterns[key] = inUnit.replace(/\0+/, '{0}');
  }
  return patterns;
}

export function unitPatterns(locale: string): Readonly<Record<`digital-${string}`, UnitPatterns>> {
  return lazyTable(
    units.map((unit) => `digital-${unit}`),
    (key) => unitPattern(locale, key.slice('digital-'.length)),
  );
}
