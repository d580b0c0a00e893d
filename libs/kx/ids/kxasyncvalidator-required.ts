export { AsyncRequiredValidator } from '../locale/validation/asyncValidators.ts';
