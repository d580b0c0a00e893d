import type { CompactPatterns } from './localeElements.ts';

/** Short and long forms start at a thousand, and use thousands, millions, billions and trillions. */
const bases = [1e3, 1e6, 1e9, 1e12];

/** Returns the smallest number of each plural category, among those with as many digits as `from`. */
function pluralSamples(tag: Intl.Locale, from: number): ReadonlyMap<string, number> {
  const rules = new Intl.PluralRules(tag);
  const samples = new Map<string, number>();
  // Plural rules use the last two digits, so a hundred numbers contain every category.
  for (let number = from; number < Math.min(from * 10, from + 100); number++) {
    const category = rules.select(number);
    if (!samples.has(category)) samples.set(category, number);
  }
  return samples;
}

export function compactPatterns(tag: Intl.Locale, compactDisplay: 'short' | 'long'): CompactPatterns {
  const formatter = new Intl.NumberFormat(tag, {
    notation: 'compact',
    compactDisplay,
    useGrouping: false,
    maximumFractionDigits: 0,
  });
  const patternOf = (value: number) => {
    const parts = formatter.formatToParts(value);
    if (!parts.some(({ type }) => type === 'compact')) return '0';
    return parts
      .map((part) => (part.type === 'integer' ? '0'.repeat([...part.value].length) : part.value.replaceAll('.', "'.'")))
      .join('');
  };
  const patterns: Record<string, string> = {};
  for (const factor of [1, 10, 100]) {
    const samples = pluralSamples(tag, factor);
    for (const base of bases) {
      for (const [category, sample] of samples) {
        patterns[`${factor * base}-count-${category}`] = patternOf(sample * base);
      }
      // Used for categories without an entry.
      patterns[`${factor * base}-count-other`] ??= patternOf(factor * base);
    }
  }
  return patterns;
}
