export { NumberConverterFactory, NumberRangeValidatorFactory } from '../locale/legacy/numberFactories.ts';
