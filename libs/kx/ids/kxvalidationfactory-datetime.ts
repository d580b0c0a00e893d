export {
  DateRestrictionValidatorFactory,
  DateTimeConverterFactory,
  DateTimeRangeValidatorFactory,
} from '../locale/legacy/dateTimeFactories.ts';
