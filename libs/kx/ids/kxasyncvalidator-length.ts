export { AsyncLengthValidator } from '../locale/validation/asyncValidators.ts';
