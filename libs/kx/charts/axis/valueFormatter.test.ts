/*
 * Checks how axis values are abbreviated when a converter of the application formats the number,
 * both where the scale goes in the text and when it has to be dropped.
 */
import { expect, test } from 'vitest';
import { IntlNumberConverter } from '../../locale/numbers/intlNumberConverter.ts';
import { LinearScaleAxisValueFormatter } from './valueFormatter.ts';

test.each([
  ['before the number', (value: number) => `€${value}`, '€2K'],
  ['after the number', (value: number) => `${value} €`, '2K €'],
])('adds the abbreviated scale to the number, with the currency %s', (_, format, expected) => {
  // The maximum of 10,000 selects thousands, so the converter receives 2, not 2000.
  const formatter = new LinearScaleAxisValueFormatter(0, 10_000, 2000);
  expect(formatter.format(2000, { format: (value) => format(Number(value)) })).toBe(expected);
});

test('writes whole amounts if the converter of the application would round abbreviated ones', () => {
  const converter = new IntlNumberConverter({ style: 'currency', currency: 'USD', maximumFractionDigits: 0 });
  const textsFor = (step: number) => {
    const formatter = new LinearScaleAxisValueFormatter(0, 10_000, step);
    return [step, 2 * step].map((value) => formatter.format(value, converter));
  };
  // Steps of 1500 would need one decimal in thousands, as in 1.5K, but the converter allows none.
  expect([textsFor(2000), textsFor(1500)]).toEqual([
    ['$2K', '$4K'],
    ['$1,500', '$3,000'],
  ]);
});
