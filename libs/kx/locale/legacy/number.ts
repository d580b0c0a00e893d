/*
 * Importing this module publishes the number classes and factories by name, after the imported
 * factories module has registered those factories by type.
 */
import { IntlNumberConverter, NumberConverter } from '../numbers/intlNumberConverter.ts';
import { NumberRangeValidator } from '../validation/numberRangeValidator.ts';
import { NumberConverterFactory, NumberRangeValidatorFactory } from './numberFactories.ts';
import { publish } from './publish.ts';

publish({
  IntlNumberConverter,
  NumberConverter,
  NumberConverterFactory,
  NumberRangeValidator,
  NumberRangeValidatorFactory,
});

export { IntlNumberConverter, NumberConverter, NumberRangeValidator };
