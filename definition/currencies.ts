export const companyCurrency = 'EUR';

/** Value of one unit of each currency in the demo company's own currency. */
const rates = new Map<unknown, number>([
  [companyCurrency, 1],
  ['GBP', 1.15],
  ['USD', 0.86],
]);

/** The same values by currency code, for scripts. */
export const conversionRates = Object.fromEntries(rates);

/** Returns the rate to the company's currency: 1 without a currency, undefined for an unknown one. */
export const findConversionRate = (currency: unknown): number | undefined => rates.get(currency ?? companyCurrency);

/** Converts an amount to the company's currency, in whole cents. Returns 0 if there's no rate for its currency. */
export const toCompanyCurrency = (amount: unknown, currency: unknown): number =>
  Math.round((Number(amount) || 0) * (findConversionRate(currency) ?? 0) * 100) / 100;
