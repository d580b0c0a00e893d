/*
 * Importing this module publishes the date classes and their factories by name, while the
 * registration by type runs earlier, when the imported factories module is evaluated.
 */
import { DateTimeConverter, IntlDateTimeConverter } from '../dates/intlDateTimeConverter.ts';
import { DateRestrictionValidator } from '../validation/dateRestrictionValidator.ts';
import { DateTimeRangeValidator } from '../validation/dateTimeRangeValidator.ts';
import {
  DateRestrictionValidatorFactory,
  DateTimeConverterFactory,
  DateTimeRangeValidatorFactory,
} from './dateTimeFactories.ts';
import { publish } from './publish.ts';

publish({
  DateRestrictionValidator,
  DateRestrictionValidatorFactory,
  DateTimeConverter,
  DateTimeConverterFactory,
  DateTimeRangeValidator,
  DateTimeRangeValidatorFactory,
  IntlDateTimeConverter,
});

/**
 * The three factories are left out here, so they are reachable through the namespace or their own
 * module.
 */
export { DateRestrictionValidator, DateTimeConverter, DateTimeRangeValidator, IntlDateTimeConverter };
