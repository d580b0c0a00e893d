export {
  DateTimeRangeValidator,
  type DateTimeRangeValidatorOptions,
} from '../locale/validation/dateTimeRangeValidator.ts';
