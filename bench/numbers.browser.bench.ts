/*
 * Compares a converter with the platform's own number formatter, for euros and for percentages.
 * The converter is created in prepare and handed to the work, while the baseline creates its
 * formatter itself.
 */
import { IntlNumberConverter } from 'kxs/kxconverter-number';
import { measure } from './harness.ts';

/**
 * Runs from -50,000 to about 1,184,437. The first 406 amounts are negative, so both signs are
 * formatted.
 */
const amounts = Array.from({ length: 10_000 }, (_, index) => index * 123.456 - 50_000);

// Baseline: one formatter of the platform for all values.
measure({
  name: 'inputs/format 10,000 amounts of money',
  goal: 1.5,
  prepare: () => new IntlNumberConverter({ style: 'currency', currency: 'EUR' }),
  work: (converter) => amounts.map((amount) => converter.format(amount)),
  baseline: () => {
    const formatter = new Intl.NumberFormat('en', { style: 'currency', currency: 'EUR' });
    return amounts.map((amount) => formatter.format(amount));
  },
});

measure({
  name: 'inputs/format 10,000 percentages',
  goal: 1.5,
  prepare: () => new IntlNumberConverter({ style: 'percent', maximumFractionDigits: 2 }),
  work: (converter) => amounts.map((amount) => converter.format(amount / 1000)),
  baseline: () => {
    const formatter = new Intl.NumberFormat('en', { style: 'percent', maximumFractionDigits: 2 });
    return amounts.map((amount) => formatter.format(amount / 1000));
  },
});
