/*
 * Defines the factories for date converters and for the two date validators, and registers them as
 * defaults when the module is evaluated. Code that looks them up by type depends on this module
 * having been imported first.
 */
import { IntlDateTimeConverter } from '../dates/intlDateTimeConverter.ts';
import { DateRestrictionValidator } from '../validation/dateRestrictionValidator.ts';
import { DateTimeRangeValidator } from '../validation/dateTimeRangeValidator.ts';
import {
  ConverterFactory,
  type ConverterFactoryLike,
  Validation,
  ValidatorFactory,
  type ValidatorFactoryLike,
} from '../validation/registry.ts';

export const DateTimeConverterFactory: ConverterFactoryLike = {
  createConverter: (options) => new IntlDateTimeConverter(options),
};

export const DateTimeRangeValidatorFactory: ValidatorFactoryLike = {
  createValidator: (options) => new DateTimeRangeValidator(options),
};

export const DateRestrictionValidatorFactory: ValidatorFactoryLike = {
  createValidator: (options) => new DateRestrictionValidator(options),
};

const { VALIDATOR_TYPE_DATETIMERANGE, VALIDATOR_TYPE_DATERESTRICTION } = ValidatorFactory;
// The registry gets the same objects that are exported above, so creation by type and through the
// exported factory runs the same code.
Validation.__registerDefaultConverterFactory(ConverterFactory.CONVERTER_TYPE_DATETIME, DateTimeConverterFactory);
Validation.__registerDefaultValidatorFactory(VALIDATOR_TYPE_DATETIMERANGE, DateTimeRangeValidatorFactory);
Validation.__registerDefaultValidatorFactory(VALIDATOR_TYPE_DATERESTRICTION, DateRestrictionValidatorFactory);
