import { getGetOption } from '../converter/optionReader.ts';
import { languageTag } from '../data/languageTag.ts';

/**
 * Finds the first match of a text in another one, by the rules of a locale. Returns the index of its first and last
 * character. The match can be one character shorter or longer than the search text, since some locales treat two
 * letters as one.
 */
export function matchString(
  text: string,
  search: string,
  locale: string,
  options: Intl.CollatorOptions = {},
): readonly [number, number] | null {
  const getOption = getGetOption(options, 'CrvI18nUtils.matchString');
  options.usage = getOption('usage', 'string', ['sort', 'search'], 'sort');
  options.sensitivity = getOption('sensitivity', 'string', ['base', 'accent', 'case', 'variant'], 'base');
  const { compare } = new Intl.Collator(languageTag(locale), options);
  const lengths = [search.length - 1, search.length, search.length + 1].filter((length) => length > 0);
  for (let start = 0; start < text.length; start++) {
    for (const length of lengths) {
      const candidate = text.slice(start, start + length);
      if (compare(candidate, search) === 0) return [start, start + candidate.length - 1];
    }
  }
  return null;
}
