export { AsyncDateTimeRangeValidator } from '../locale/validation/asyncValidators.ts';
