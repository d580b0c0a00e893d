/*
 * Settles how many integer and fraction digits a number is written with, taking each count from
 * the options or else from the pattern. Given options are checked against their ranges first, so a
 * bad value throws even where the usual digits of a currency replace it later.
 */
import { Logger } from '../../kernel/logger.ts';
import { withErrorInfo } from '../converter/errorInfo.ts';
import type { NumberOptions } from './numberOptions.ts';
import type { DigitPattern } from './pattern.ts';

type DigitOption = 'minimumIntegerDigits' | 'minimumFractionDigits' | 'maximumFractionDigits';
export type DigitCounts = Pick<DigitPattern, DigitOption>;

function digitOption(options: NumberOptions, propertyName: DigitOption, minValue: number, maxValue: number) {
  const value = options[propertyName];
  if (value === undefined) return undefined;
  const number = Number(value);
  // NaN fails both comparisons, so a text such as "x" is rejected too. Fractions are cut after the
  // check: 2.7 gives 2, but 20.5 is above 20 and throws.
  if (number >= minValue && number <= maxValue) return Math.floor(number);
  const text = `${value} is out of range.  Enter a value between ${minValue} and ${maxValue} for ${propertyName}`;
  throw withErrorInfo(new RangeError(text), 'numberOptionOutOfRange', { value, minValue, maxValue, propertyName });
}

/**
 * Returns the numbers of digits from the options, or otherwise from the pattern. The usual digits of a currency are
 * only overridden by a given minimum.
 */
export function digitCounts(
  options: NumberOptions,
  pattern: DigitCounts,
  usualDigits: string | undefined,
): DigitCounts {
  const minimumIntegerDigits = digitOption(options, 'minimumIntegerDigits', 1, 21) ?? pattern.minimumIntegerDigits;
  const maximum = digitOption(options, 'maximumFractionDigits', 0, 20) ?? pattern.maximumFractionDigits;
  const givenMinimum = digitOption(options, 'minimumFractionDigits', 0, 20);
  // A given maximum has no effect here: with "0" as usual digits, a maximum of 2 still gives 0 and
  // 0.
  if (givenMinimum === undefined && usualDigits !== undefined) {
    const digits = Number.parseInt(usualDigits, 10);
    return { minimumIntegerDigits, minimumFractionDigits: digits, maximumFractionDigits: digits };
  }
  // The pattern's minimum gives way to a smaller maximum: 2 and 0 become 0 and 0.
  const minimum = givenMinimum ?? Math.min(pattern.minimumFractionDigits, maximum);
  if (maximum < minimum) {
    Logger.info(
      'maximumFractionDigits is less than minimumFractionDigits, so maximumFractionDigits will be set to minimumFractionDigits',
    );
  }
  return {
    minimumIntegerDigits,
    minimumFractionDigits: minimum,
    maximumFractionDigits: Math.max(maximum, minimum),
  };
}
