export {
  ConverterFactory,
  type ConverterFactoryLike,
  Validation,
  ValidatorFactory,
  type ValidatorFactoryLike,
} from '../locale/validation/registry.ts';
