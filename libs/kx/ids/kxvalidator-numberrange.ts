export { NumberRangeValidator, type NumberRangeValidatorOptions } from '../locale/validation/numberRangeValidator.ts';
