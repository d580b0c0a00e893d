import { expect, test } from 'vitest';
import { filterOptions } from './offeredTexts.ts';

const countries = ['Algeria', 'Georgia', 'Germany', 'Niger', 'Nigeria'].map((label) => ({ value: label, label }));

test.for([
  ['ger', ['Germany', 'Algeria', 'Niger', 'Nigeria']],
  ['Ge', ['Georgia', 'Germany', 'Algeria', 'Niger', 'Nigeria']],
  ['', ['Algeria', 'Georgia', 'Germany', 'Niger', 'Nigeria']],
] as const)('"%s" finds first what begins with it, in the order of the list', ([text, labels]) => {
  expect(filterOptions(countries, text).map(({ label }) => label)).toEqual(labels);
});
