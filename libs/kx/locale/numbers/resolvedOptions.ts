import type { NumberOptions, ResolvedNumberOptions } from './numberOptions.ts';
import type { NumberSettings } from './settings.ts';

type KeyboardHint = ResolvedNumberOptions['virtualKeyboardHint'];

/** The number keyboard of a phone has a decimal point at most, but no groups, signs or other separators. */
function keyboardHint(options: NumberOptions, settings: NumberSettings): KeyboardHint {
  const { style, pattern, decimalFormat = 'standard', useGrouping = true } = options;
  const { decimalSeparator, groupingSeparator } = settings;
  const hasPoint = decimalSeparator === '.';
  if (style === 'unit') return 'text';
  if (pattern) return /^[0-9.#]*$/.test(pattern) && (hasPoint || !pattern.includes('.')) ? 'number' : 'text';
  if (style === 'currency' || style === 'percent' || decimalFormat !== 'standard') return 'text';
  return hasPoint && (!useGrouping || groupingSeparator === '') ? 'number' : 'text';
}

/** Returns only options with a value, so that no member of the result is undefined. */
function pickDefined<Name extends keyof NumberOptions>(
  options: NumberOptions,
  ...names: readonly Name[]
): Pick<NumberOptions, Name> {
  const entries = names.filter((name) => options[name] !== undefined).map((name) => [name, options[name]]);
  return Object.fromEntries(entries);
}

/**
 * Returns the resolved options of a format for form controls. Formatting with them has the same result as with the
 * original options.
 */
export function summarize(options: NumberOptions, settings: NumberSettings, locale: string): ResolvedNumberOptions {
  const { style, numberingSystem, minimumIntegerDigits, minimumFractionDigits, maximumFractionDigits } = settings;
  return {
    locale,
    style,
    useGrouping: options.useGrouping ?? true,
    numberingSystem,
    minimumIntegerDigits,
    minimumFractionDigits,
    maximumFractionDigits,
    ...(style === 'decimal' ? pickDefined(options, 'decimalFormat') : {}),
    ...(style === 'currency'
      ? { ...pickDefined(options, 'currencyFormat', 'currency'), currencyDisplay: options.currencyDisplay ?? 'symbol' }
      : {}),
    ...pickDefined(options, 'unit', 'pattern', 'roundingMode', 'roundDuringParse', 'separators', 'nu'),
    lenientParse: settings.lenientParse,
    virtualKeyboardHint: keyboardHint(options, settings),
  };
}
