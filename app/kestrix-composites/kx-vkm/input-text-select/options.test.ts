/*
 * Gives five country names to the option filter and checks which labels come back, and in which
 * order.
 */
import { expect, test } from 'vitest';
import { filterOptions } from './offeredTexts.ts';

const countries = ['Algeria', 'Georgia', 'Germany', 'Niger', 'Nigeria'].map((label) => ({ value: label, label }));

// Every name begins with the empty text, so all rank equally and keep their order.
test.for([
  ['ger', ['Germany', 'Algeria', 'Niger', 'Nigeria']],
  ['Ge', ['Georgia', 'Germany', 'Algeria', 'Niger', 'Nigeria']],
  ['', ['Algeria', 'Georgia', 'Germany', 'Niger', 'Nigeria']],
] as const)(
  'a search for "%s" puts names that begin with the text first, and keeps the order of the others',
  ([text, labels]) => {
    expect(filterOptions(countries, text).map(({ label }) => label)).toEqual(labels);
  },
);
