/*
 * Keeps two maps from type names to factories, one for converters and one for validators. A
 * factory is added under a type name through a `__register` method and found again by the same
 * name through `Validation`, the one instance that this module shares. Because a lookup doesn't
 * wait for anything, the registration has to run first.
 */
import type { ConverterLike } from '../converter/converter.ts';
import type { ValidatorLike } from './validator.ts';

export interface ConverterFactoryLike {
  createConverter(options: object): ConverterLike;
}

export interface ValidatorFactoryLike {
  createValidator(options: object): ValidatorLike;
}

export const ConverterFactory = {
  CONVERTER_TYPE_NUMBER: 'number',
  CONVERTER_TYPE_DATETIME: 'datetime',
  CONVERTER_TYPE_COLOR: 'color',
} as const;

export const ValidatorFactory = {
  VALIDATOR_TYPE_REQUIRED: 'required',
  VALIDATOR_TYPE_REGEXP: 'regexp',
  VALIDATOR_TYPE_LENGTH: 'length',
  VALIDATOR_TYPE_NUMBERRANGE: 'numberRange',
  VALIDATOR_TYPE_DATETIMERANGE: 'dateTimeRange',
  VALIDATOR_TYPE_DATERESTRICTION: 'dateRestriction',
} as const;

/**
 * Creates the converters and validators that an application describes by type and options. Modules register theirs when
 * they are loaded.
 */
class ValidationRegistry {
  readonly #converters = new Map<string, ConverterFactoryLike>();
  readonly #validators = new Map<string, ValidatorFactoryLike>();

  /**
   * Gives null instead of undefined for a type that nobody has registered.
   */
  converterFactory(type: string): ConverterFactoryLike | null {
    return this.#converters.get(type) ?? null;
  }

  validatorFactory(type: string): ValidatorFactoryLike | null {
    return this.#validators.get(type) ?? null;
  }

  /**
   * A second factory for the same type replaces the first.
   */
  __registerDefaultConverterFactory(type: string, factory: ConverterFactoryLike): void {
    this.#converters.set(type, factory);
  }

  __registerDefaultValidatorFactory(type: string, factory: ValidatorFactoryLike): void {
    this.#validators.set(type, factory);
  }
}

export const Validation = new ValidationRegistry();
