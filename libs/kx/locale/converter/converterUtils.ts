/*
 * Turns whatever a control's `converter` property holds into a converter, or into null. An object
 * that can already format or parse is returned unchanged. Otherwise a type name leads to a factory
 * from `Validation`, which creates the converter from the options.
 */
import { Logger } from '../../kernel/logger.ts';
import { Validation } from '../validation/registry.ts';
import type { ConverterLike } from './converter.ts';

function isObject(value: unknown): value is object {
  return typeof value === 'object' && value !== null;
}

function isConverter(value: unknown): value is ConverterLike {
  // `Reflect.get` also finds inherited methods, so instances of converter classes qualify.
  return isObject(value) && ['parse', 'format'].some((name) => typeof Reflect.get(value, name) === 'function');
}

/**
 * Returns the converter for the `converter` property of a control: a converter, the name of a type, or an object with
 * `type` and `options`.
 */
export function getConverterInstance(converter: unknown): ConverterLike | null {
  if (isConverter(converter)) return converter;
  const type: unknown = isObject(converter) ? Reflect.get(converter, 'type') : converter;
  // No name means no converter, which isn't logged. Only a name without a factory is.
  if (typeof type !== 'string' || type === '') return null;
  const factory = Validation.converterFactory(type);
  if (!factory) {
    Logger.error(
      'kx.Validation.converterFactory is not available and it is needed to support the deprecated json format for the converters property. Please include the backward compatibility "kxvalidation-base" module.',
    );
    return null;
  }
  const options: unknown = isObject(converter) ? Reflect.get(converter, 'options') : undefined;
  // The factory gets an object even if the options are missing or aren't an object.
  return factory.createConverter(isObject(options) ? options : {});
}
