/*
 * Turns the `validators` option into a flat list of objects that can validate. Ready validators
 * pass through, and descriptions go to the factory registered for their type. What can't be used
 * is logged and left out, so one bad entry doesn't stop the rest.
 */
import { Logger } from '../../kernel/logger.ts';
import type { ConverterLike } from '../../locale/converter/converter.ts';
import { Validation } from '../../locale/validation/registry.ts';
import type { ValidatorLike } from '../../locale/validation/validator.ts';

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}

export function isValidator(value: unknown): value is ValidatorLike {
  // Looks only for the method, which may also be inherited.
  return isObject(value) && typeof Reflect.get(value, 'validate') === 'function';
}

/** Defaults for validators that are described by type and options. */
export interface ValidatorDefaults {
  readonly converter: ConverterLike | null;
  readonly label: string | null;
}

/** Returns the application's validators. Each one is an object with `validate`, or a record of `type` and `options`. */
export function _GetNormalizedValidatorsFromOption(
  validators: unknown,
  defaults: ValidatorDefaults,
): readonly ValidatorLike[] {
  if (!Array.isArray(validators)) return [];
  return validators.flatMap((item: unknown) => {
    // Comes first, so an object with both `validate` and `type` is used as it is.
    if (isValidator(item)) return [item];
    const type: unknown = isObject(item) && Reflect.get(item, 'type');
    if (isObject(item) && typeof type === 'string') return fromDescription(type, item, defaults);
    Logger.error('Unable to parse the validator provided:', item);
    return [];
  });
}

function fromDescription(type: string, description: object, defaults: ValidatorDefaults): readonly ValidatorLike[] {
  const factory = Validation.validatorFactory(type);
  if (!factory) {
    Logger.error(
      'kx.Validation.validatorFactory is not available and it is needed to support the deprecated json format for validators property. Please include the backward compatibility "kxvalidation-base" module.',
    );
    return [];
  }
  const options: unknown = Reflect.get(description, 'options');
  // The description's own options win: with a default label "Age" and an option label "Years", the
  // factory gets "Years". Options that aren't an object add nothing.
  return [factory.createValidator({ ...defaults, ...(isObject(options) && options) })];
}
