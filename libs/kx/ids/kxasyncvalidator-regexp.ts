export { AsyncRegExpValidator } from '../locale/validation/asyncValidators.ts';
