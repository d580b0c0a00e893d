export { AsyncValidatorAdapter, type ValidatorClass } from '../locale/validation/asyncValidatorAdapter.ts';
