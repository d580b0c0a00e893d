import { getGetOption } from '../converter/optionReader.ts';
import { languageTag } from '../data/languageTag.ts';

/**
 * Where a text first holds another one, by the rules of a locale: the index of its first and of its last character. One
 * character more or less may match, since some locales read two letters as one.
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
