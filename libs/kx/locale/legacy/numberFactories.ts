/*
 * Defines the factories for number converters and number range validators, and registers them as
 * defaults when the module is evaluated.
 */
import { IntlNumberConverter } from '../numbers/intlNumberConverter.ts';
import { NumberRangeValidator } from '../validation/numberRangeValidator.ts';
import {
  ConverterFactory,
  type ConverterFactoryLike,
  Validation,
  ValidatorFactory,
  type ValidatorFactoryLike,
} from '../validation/registry.ts';

export const NumberConverterFactory: ConverterFactoryLike = {
  createConverter: (options) => new IntlNumberConverter(options),
};

export const NumberRangeValidatorFactory: ValidatorFactoryLike = {
  createValidator: (options) => new NumberRangeValidator(options),
};

// These calls run after the constants above are initialized; moved before them, they would throw a
// ReferenceError on import.
Validation.__registerDefaultConverterFactory(ConverterFactory.CONVERTER_TYPE_NUMBER, NumberConverterFactory);
Validation.__registerDefaultValidatorFactory(ValidatorFactory.VALIDATOR_TYPE_NUMBERRANGE, NumberRangeValidatorFactory);
