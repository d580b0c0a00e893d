export {
  type CalendarDay,
  DateRestrictionValidator,
  type DateRestrictionValidatorOptions,
} from '../locale/validation/dateRestrictionValidator.ts';
