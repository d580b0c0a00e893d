/*
 * Checks number options before formatting or parsing, and builds the errors for options that
 * depend on each other. The style is read first, because it decides which further options are
 * checked. Errors carry structured details besides their English text.
 */
import { type ErrorWithInfo, withErrorInfo } from '../converter/errorInfo.ts';
import { getGetOption } from '../converter/optionReader.ts';
import { roundingModes } from './decimalText.ts';
import type { NumberOptions } from './numberOptions.ts';

type Caller = 'CrvNumberConverter.format' | 'CrvNumberConverter.parse';

const styles = ['decimal', 'currency', 'percent', 'unit', 'perMill'];
const formatNames = ['standard', 'short', 'long'];

/**
 * `message` completes the English error text, and `parameter` goes into the error's details.
 */
const acceptedValues = {
  currency: { message: 'a three-letter ISO 4217 currency code', parameter: 'a three-letter ISO 4217 currency code' },
  unit: { message: '"byte" or "bit"', parameter: 'byte or bit' },
};

/** Returns an error for a missing currency or unit, which the style of the same name requires. */
export function missingOption(name: keyof typeof acceptedValues): ErrorWithInfo {
  const { message, parameter } = acceptedValues[name];
  const text = `The property "${name}" is required when the property "style" is "${name}". An accepted value is ${message}.`;
  return withErrorInfo(new TypeError(text), 'optionTypesMismatch', {
    propertyName: 'style',
    propertyValue: name,
    requiredPropertyName: name,
    requiredPropertyValueValid: parameter,
  });
}

/** Applications can also pass options that TypeScript hasn't checked. */
export function checkOptions(options: NumberOptions, caller: Caller): void {
  const getOption = getGetOption(options, caller);
  // Without a style, the options count as decimal, so `decimalFormat` is still checked.
  const style = getOption('style', 'string', styles, 'decimal');
  if (style === 'decimal' || style === 'currency') {
    const name = `${style}Format`;
    const format = getOption(name, 'string', formatNames, 'standard');
    // Short and long formats can be written but not parsed: `currencyFormat: 'short'` passes for
    // the format caller and throws for the parse caller.
    if (caller === 'CrvNumberConverter.parse' && format !== 'standard') {
      const error = new Error(`long and short ${name} are not supported for parsing`);
      throw withErrorInfo(error, 'unsupportedParseFormat', { shortFormats: name });
    }
  }
  // An empty string counts as missing too.
  if (style === 'currency' && !options.currency) throw missingOption('currency');
  if (style === 'unit' && !options.unit) throw missingOption('unit');
  getOption('roundingMode', 'string', roundingModes, undefined);
}
