/*
 * Reads options one at a time, in the way `Intl` treats its own. `getGetOption` binds the options
 * and the caller's name to a reader, which converts a given value to the requested type and then
 * compares it with the allowed ones. A rejected value throws a `RangeError` that also carries its
 * details as data, so that a converter can report it in another language.
 */
import { withErrorInfo } from './errorInfo.ts';

type OptionType = 'boolean' | 'string' | 'number';

function convert(value: unknown, type: OptionType): boolean | string | number {
  switch (type) {
    case 'boolean':
      // The text "false" counts as false, though `Boolean` alone would make it true.
      return value !== 'false' && Boolean(value);
    case 'string':
      return String(value);
    case 'number':
      return Number(value);
    default:
      throw new Error('Internal error. Wrong value type.');
  }
}

/**
 * Returns a function that reads a single option. That function returns the default for a missing option, and throws for
 * a value that isn't allowed. Errors contain the name of the caller.
 */
export function getGetOption(options: object | null | undefined, caller: string) {
  if (!options) throw new Error(`Internal ${caller} error. Default options missing.`);

  // With a list of allowed values, the result has the type of those values or of the default, not
  // just string or number.
  function getOption<const Value extends string | number | boolean, const Default>(
    name: string,
    type: OptionType,
    allowed: readonly Value[],
    defaultValue: Default,
  ): Value | Default;
  function getOption<const Default>(
    name: string,
    type: 'boolean',
    allowed: null | undefined,
    defaultValue: Default,
  ): boolean | Default;
  function getOption<const Default>(
    name: string,
    type: 'string',
    allowed: null | undefined,
    defaultValue: Default,
  ): string | Default;
  function getOption<const Default>(
    name: string,
    type: 'number',
    allowed: null | undefined,
    defaultValue: Default,
  ): number | Default;
  function getOption(
    name: string,
    type: OptionType,
    allowed: readonly unknown[] | null | undefined,
    defaultValue: unknown,
  ): unknown {
    // Null was ruled out above, but the type checker doesn't carry that check into a function
    // declaration.
    const given: unknown = Reflect.get(options ?? {}, name);
    // Only undefined counts as missing. The default is returned as it is, without conversion or a
    // look at the allowed values.
    if (given === undefined) return defaultValue;
    const value = convert(given, type);
    // The comparison comes after the conversion, so "5" matches an allowed 5.
    if (allowed && !allowed.includes(value)) {
      const error = new RangeError(
        `The value '${given}' is out of range for '${caller}' options property '${name}'. Valid values: ${allowed}`,
      );
      const parameters = { propertyName: name, propertyValue: given, propertyValueValid: allowed, caller };
      throw withErrorInfo(error, 'optionOutOfRange', parameters);
    }
    return value;
  }

  return getOption;
}
