export { RequiredValidator, type RequiredValidatorOptions } from '../locale/validation/requiredValidator.ts';
