export { Validator, type ValidatorLike } from '../locale/validation/validator.ts';
