/*
 * Importing this module registers default factories for the color converter and the required,
 * regexp and length validators, then publishes the classes and registry objects by name, so both
 * take effect without a call.
 */
import { ColorConverter } from '../color/colorConverter.ts';
import { Converter } from '../converter/converter.ts';
import * as CrvI18nUtils from '../crvI18nUtils.ts';
import * as IntlConverterUtils from '../intlConverterUtils.ts';
import { LengthValidator } from '../validation/lengthValidator.ts';
import { RegExpValidator } from '../validation/regExpValidator.ts';
import { ConverterFactory, Validation, ValidatorFactory } from '../validation/registry.ts';
import { RequiredValidator } from '../validation/requiredValidator.ts';
import { Validator } from '../validation/validator.ts';
import { publish } from './publish.ts';

Validation.__registerDefaultConverterFactory(ConverterFactory.CONVERTER_TYPE_COLOR, {
  createConverter: (options) => new ColorConverter(options),
});
// The factory builds a new validator from the options of each call, so callers don't share an
// instance.
Validation.__registerDefaultValidatorFactory(ValidatorFactory.VALIDATOR_TYPE_REQUIRED, {
  createValidator: (options) => new RequiredValidator(options),
});
Validation.__registerDefaultValidatorFactory(ValidatorFactory.VALIDATOR_TYPE_REGEXP, {
  createValidator: (options) => new RegExpValidator(options),
});
Validation.__registerDefaultValidatorFactory(ValidatorFactory.VALIDATOR_TYPE_LENGTH, {
  createValidator: (options) => new LengthValidator(options),
});

// The property names become the names in the framework's namespace, so renaming an import here
// also renames what applications look up. The published set is wider than the exports below:
// `Converter` and `ValidatorFactory`, for example, are only published.
publish({
  ColorConverter,
  Converter,
  ConverterFactory,
  CrvI18nUtils,
  IntlConverterUtils,
  LengthValidator,
  RegExpValidator,
  RequiredValidator,
  Validation,
  Validator,
  ValidatorFactory,
});

export { ColorConverter, IntlConverterUtils, LengthValidator, RegExpValidator, RequiredValidator, Validation };
