import { roundedMagnitude } from './decimalText.ts';
import type { NumberSettings } from './settings.ts';

/** Splits digits such as "1234567" into groups, starting from the right. */
function groupDigits(digits: string, { groupingSize, groupingSize0, groupingSeparator }: NumberSettings): string {
  if (!groupingSize) return digits;
  let start = Math.max(digits.length - groupingSize, 0);
  let grouped = digits.slice(start);
  while (start > 0) {
    const end = start;
    start = Math.max(end - groupingSize0, 0);
    grouped = `${digits.slice(start, end)}${groupingSeparator}${grouped}`;
  }
  return grouped;
}

/** Returns where the visible digits end. Zeros at the end are only visible if the pattern requires them. */
function fractionEnd(text: string, from: number, minimumDigits: number): number {
  let end = text.length;
  while (end > from + minimumDigits && text[end - 1] === '0') end -= 1;
  return end;
}

/** Returns the magnitude of a number with groups and separators. The sign only affects the rounding. */
export function plainForm(value: number, settings: NumberSettings): string {
  const { minimumIntegerDigits, minimumFractionDigits, maximumFractionDigits, decimalSeparator } = settings;
  const text = roundedMagnitude(value, maximumFractionDigits, settings.roundingMode);
  const point = text.indexOf('.');
  const whole = point < 0 ? text : text.slice(0, point);
  const fraction = point < 0 ? '' : text.slice(point + 1, fractionEnd(text, point + 1, minimumFractionDigits));
  const integerPart = groupDigits(whole.padStart(minimumIntegerDigits, '0'), settings);
  const fractionPart = fraction.padEnd(minimumFractionDigits, '0');
  return fractionPart ? `${integerPart}${decimalSeparator}${fractionPart}` : integerPart;
}
