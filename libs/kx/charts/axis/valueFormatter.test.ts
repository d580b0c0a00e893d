import { expect, test } from 'vitest';
import { LinearScaleAxisValueFormatter } from './valueFormatter.ts';

test.each([
  ['before the number', (value: number) => `€${value}`, '€2K'],
  ['after the number', (value: number) => `${value} €`, '2K €'],
])('adds the abbreviated scale to the number, with the currency %s', (_, format, expected) => {
  const formatter = new LinearScaleAxisValueFormatter(0, 10_000, 2000);
  expect(formatter.format(2000, { format: (value) => format(Number(value)) })).toBe(expected);
});
