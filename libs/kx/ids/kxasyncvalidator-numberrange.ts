export { AsyncNumberRangeValidator } from '../locale/validation/asyncValidators.ts';
