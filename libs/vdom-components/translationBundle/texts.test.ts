/*
 * Loads real bundles through the public entry point and checks both the wording and the filling in
 * of parameters. The second test compares each locale with the English texts, which null selects.
 */
import { expect, test } from 'vitest';
import { bundleLocales, loadComponentTexts } from './index.ts';

test.each([
  [null, 'Checkbox checked', '3 characters left.'],
  ['en-GB', 'Checkbox checked', '3 characters left.'],
  ['de', 'Kontrollkästchen aktiviert', 'Noch 3 Zeichen übrig.'],
  ['ar', 'خانة الاختيار محددة', 'عدد الأحرف المتبقية: 3.'],
  ['nb', 'Avmerkingsboksen er merket av', 'Tegn igjen: 3.'],
  ['ar-XB', '[\u200f\u202eCheckbox checked\u202c\u200f]', '[\u200f\u202e3 characters left.\u202c\u200f]'],
])('loads the texts for %s', async (locale, selected, remaining) => {
  const texts = await loadComponentTexts(locale);
  expect(texts.selector_selected()).toBe(selected);
  expect(texts.formControl_maxLengthRemaining({ CHARACTER_COUNT: '3' })).toBe(remaining);
  expect(texts.selectMultiple_countPlus({ COUNT: '99' })).toBe('99+');
});

// The 25 keys are the 24 texts to translate plus the one that is the same everywhere.
test('all locales have all 25 texts, and only English locales have the English ones', async () => {
  const english = await loadComponentTexts(null);
  const keys = Object.keys(english).toSorted();
  expect(keys).toHaveLength(25);
  for (const locale of bundleLocales) {
    const texts = await loadComponentTexts(locale);
    expect(Object.keys(texts).toSorted(), locale).toEqual(keys);
    // The brackets and direction marks of "ar-XB" make its text differ, so it counts as not
    // English.
    const isEnglish = texts.selector_unselected() === english.selector_unselected();
    expect(isEnglish, locale).toBe(locale.startsWith('en'));
  }
});
