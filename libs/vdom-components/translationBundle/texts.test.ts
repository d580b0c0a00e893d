import { expect, test } from 'vitest';
import { bundleLocales, loadComponentTexts } from './index.ts';

test.each([
  [null, 'No matches found', '3 characters left.'],
  ['en-GB', 'No matches found', '3 characters left.'],
  ['de', 'Keine Treffer gefunden', 'Noch 3 Zeichen übrig.'],
  ['ar', 'لم يتم العثور على نتائج مطابقة', 'عدد الأحرف المتبقية: 3.'],
  ['nb', 'Fant ingen treff', 'Tegn igjen: 3.'],
  ['ar-XB', '[\u200f\u202eNo matches found\u202c\u200f]', '[\u200f\u202e3 characters left.\u202c\u200f]'],
])('texts for %s', async (locale, noMatches, remaining) => {
  const texts = await loadComponentTexts(locale);
  expect(texts.select_noMatchesFound()).toBe(noMatches);
  expect(texts.formControl_maxLengthRemaining({ CHARACTER_COUNT: '3' })).toBe(remaining);
  expect(texts.selectMultiple_countPlus({ COUNT: '99' })).toBe('99+');
  expect(texts.selector_selected()).toBe('Checkbox checked');
});

test('every locale answers all 25 keys, and all but those with English texts in words of its own', async () => {
  const english = await loadComponentTexts(null);
  const keys = Object.keys(english).toSorted();
  expect(keys).toHaveLength(25);
  for (const locale of bundleLocales) {
    const texts = await loadComponentTexts(locale);
    expect(Object.keys(texts).toSorted(), locale).toEqual(keys);
    const isEnglish = texts.select_noMatchesFound() === english.select_noMatchesFound();
    expect(isEnglish, locale).toBe(locale.startsWith('en'));
  }
});
