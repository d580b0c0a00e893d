export { LengthValidator, type LengthValidatorOptions } from '../locale/validation/lengthValidator.ts';
