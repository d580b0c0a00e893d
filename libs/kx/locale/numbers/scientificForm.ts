/*
 * Writes a magnitude in scientific notation. It works on the decimal text of the number instead of
 * dividing by a power of ten, which could add errors to the digits.
 */
import type { NumberSettings } from './settings.ts';

/** A magnitude with as many digits before the separator as its pattern has there, and the power of ten that this takes. */
export function scientificForm(value: number, settings: NumberSettings): string {
  const integerDigits = Math.max(settings.minimumIntegerDigits, 1);
  const mostDigits = integerDigits + settings.maximumFractionDigits;
  const [mantissa = '', power = '0'] = String(Math.abs(value)).split('e');
  const leadingZeros = /^0\.0*(?=\d)/.exec(mantissa)?.[0].length;
  const [whole = ''] = mantissa.split('.');

  let digits = mantissa.slice(leadingZeros).replace('.', '');
  // For 0.00123, the four characters "0.00" are skipped, and one integer digit gives 2 - 4 - 1 =
  // -3.
  let exponent = Number(power) + (leadingZeros ? 2 - leadingZeros : whole.length) - integerDigits;
  if (digits.length > mostDigits) {
    // One extra digit decides the rounding. With three digits, 9996 becomes 1000, whose additional
    // digit raises the exponent by 1.
    const rounded = String((BigInt(digits.slice(0, mostDigits + 1)) + 5n) / 10n);
    exponent += rounded.length - mostDigits;
    digits = rounded.slice(0, mostDigits);
  }
  digits = digits.padEnd(integerDigits + settings.minimumFractionDigits, '0');

  const fraction = digits.slice(integerDigits);
  const fractionPart = fraction && `${settings.decimalSeparator}${fraction}`;
  const sign = exponent < 0 ? settings.symbols.minusSign : '';
  const exponentPart = String(Math.abs(exponent)).padStart(settings.minExponentDigits, '0');
  return `${digits.slice(0, integerDigits)}${fractionPart}${settings.symbols.exponential}${sign}${exponentPart}`;
}
