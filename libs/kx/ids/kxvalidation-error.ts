export { ConverterError, ValidatorError } from '../locale/errors.ts';
