export { RegExpValidator, type RegExpValidatorOptions } from '../locale/validation/regExpValidator.ts';
