/*
 * Turns a number into text with settings that are already resolved. The number is scaled, written
 * as a magnitude in compact, scientific, unit or plain form, and then put between the prefix and
 * suffix for its sign. Latin digits are used until the end and replaced last.
 */
import { numeringSystems } from '../text/digits.ts';
import { shiftPoint } from './decimalText.ts';
import { plainForm } from './plainForm.ts';
import { compactForm, unitForm } from './scaledForms.ts';
import type { NumberSettings } from './settings.ts';

/** Returns the magnitude in scientific notation, with as many digits before the separator as the pattern has. */
function scientificForm(value: number, settings: NumberSettings): string {
  const integerDigits = Math.max(settings.minimumIntegerDigits, 1);
  const maxDigits = integerDigits + settings.maximumFractionDigits;
  const [mantissa = '', power = '0'] = String(Math.abs(value)).split('e');
  // For 0.00123 this is the length of "0.00", so the digits are "123" and the exponent is 0 + 2 -
  // 4 - 1 = -3.
  const zeroPrefixLength = /^0\.0*(?=\d)/.exec(mantissa)?.[0].length;
  const [whole = ''] = mantissa.split('.');

  let digits = mantissa.slice(zeroPrefixLength).replace('.', '');
  let exponent = Number(power) + (zeroPrefixLength ? 2 - zeroPrefixLength : whole.length) - integerDigits;
  if (digits.length > maxDigits) {
    // One digit more than needed decides the rounding: 12345 with four digits gives (12345 + 5) /
    // 10 = 1235.
    const rounded = String((BigInt(digits.slice(0, maxDigits + 1)) + 5n) / 10n);
    // Rounding can add a digit: 99999 becomes 10000, so the exponent grows by 1 and four digits
    // are kept.
    exponent += rounded.length - maxDigits;
    digits = rounded.slice(0, maxDigits);
  }
  digits = digits.padEnd(integerDigits + settings.minimumFractionDigits, '0');

  const fraction = digits.slice(integerDigits);
  const fractionPart = fraction && `${settings.decimalSeparator}${fraction}`;
  const sign = exponent < 0 ? settings.symbols.minusSign : '';
  const exponentPart = String(Math.abs(exponent)).padStart(settings.minExponentDigits, '0');
  return `${digits.slice(0, integerDigits)}${fractionPart}${settings.symbols.exponential}${sign}${exponentPart}`;
}

function magnitudeForm(value: number, settings: NumberSettings): string {
  // The value still has its sign, because rounding can depend on it.
  if (settings.compactPatterns) return compactForm(value, settings.compactPatterns, settings);
  if (settings.minExponentDigits) return scientificForm(value, settings);
  if (settings.style === 'unit') return unitForm(value, settings);
  return plainForm(value, settings);
}

/** Formats a number, or a text that can be converted to one. Other texts return "NaN". */
export function formatNumber(value: number | string, settings: NumberSettings): string {
  const number = Number(value);
  const { positive, negative } = settings;
  // Infinity has no digits to scale or round. Only the negative one gets a prefix and suffix.
  if (!Number.isFinite(number)) {
    const { infinity } = settings.symbols;
    if (Number.isNaN(number)) return 'NaN';
    return number > 0 ? infinity : `${negative.prefix}${infinity}${negative.suffix}`;
  }
  const scaled = shiftPoint(number, settings.scale);
  const magnitude = magnitudeForm(scaled, settings);
  // A number that is rounded to zero has no sign.
  const { prefix, suffix } = scaled < 0 && /[1-9]/.test(magnitude) ? negative : positive;
  const text = `${prefix}${magnitude}${suffix}`;
  const digits = numeringSystems[settings.digitSystem];
  return digits ? text.replace(/[0-9]/g, (digit) => digits[Number(digit)] ?? digit) : text;
}
