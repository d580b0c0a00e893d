import { expect, test } from 'vitest';
import { LinearScaleAxisValueFormatter } from './valueFormatter.ts';

test.each([
  ['before the number', (value: number) => `€${value}`, '€2K'],
  ['after it', (value: number) => `${value} €`, '2K €'],
])('the size of a value stands at its number, with the currency %s', (_, format, expected) => {
  const formatter = new LinearScaleAxisValueFormatter(0, 10_000, 2000);
  expect(formatter.format(2000, { format: (value) => format(Number(value)) })).toBe(expected);
});
