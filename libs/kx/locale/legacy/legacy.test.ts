/*
 * Checks that converters and validators can be created from a type name and plain options. The
 * imports matter for their side effects too: they load the modules that register the factories
 * which the lookups need. Hints serve as evidence that the options, including a converter, reach
 * the new instance.
 */
import { expect, test } from 'vitest';
import { AsyncDateTimeRangeValidator } from '../../ids/kxasyncvalidator-datetimerange.ts';
import { ConverterUtils } from '../../ids/kxconverterutils.ts';
import kx from '../../ids/kxcore-base.ts';
import { RegExpValidator, Validation } from '../../ids/kxvalidation-base.ts';
import {
  DateRestrictionValidator,
  DateTimeRangeValidator,
  IntlDateTimeConverter,
} from '../../ids/kxvalidation-datetime.ts';
import { IntlNumberConverter, NumberRangeValidator } from '../../ids/kxvalidation-number.ts';

test('a validator can be created by type, with its options', () => {
  // The token `{pattern}` in the hint is replaced by the pattern itself, which gives "a|b".
  const validator = Validation.validatorFactory('regexp')?.createValidator({ pattern: 'a|b', hint: '{pattern}' });
  expect(validator).toBeInstanceOf(RegExpValidator);
  expect(validator?.getHint?.()).toBe('a|b');
  // An unknown type gives null instead of an error, which is why the other lookups use `?.`.
  expect(Validation.validatorFactory('none')).toBeNull();
  expect(kx).toMatchObject({ RegExpValidator, Validation });
});

test('number converters and validators can be created by type', () => {
  const converter = ConverterUtils.getConverterInstance({ type: 'number', options: { minimumFractionDigits: 2 } });
  expect(converter).toBeInstanceOf(IntlNumberConverter);
  // The limit in the hint is formatted by the given converter: 1.5 with at least two fraction
  // digits becomes "1.50".
  const validator = Validation.validatorFactory('numberRange')?.createValidator({ min: 1.5, converter });
  expect(validator).toBeInstanceOf(NumberRangeValidator);
  expect(validator?.getHint?.()).toBe('Enter 1.50 or more.');
});

test('date converters and validators can be created by type', () => {
  const converter = ConverterUtils.getConverterInstance({ type: 'datetime', options: { dateStyle: 'medium' } });
  expect(converter).toBeInstanceOf(IntlDateTimeConverter);
  const range = Validation.validatorFactory('dateTimeRange')?.createValidator({ min: '2024-01-05', converter });
  expect(range).toBeInstanceOf(DateTimeRangeValidator);
  expect(range?.getHint?.()).toBe('Enter Jan 5, 2024 or later.');
  const restriction = Validation.validatorFactory('dateRestriction')?.createValidator({});
  expect(restriction).toBeInstanceOf(DateRestrictionValidator);
});

test('an asynchronous validator loads the actual validator', async () => {
  const validator = new AsyncDateTimeRangeValidator({ min: '2024-01-05', translationKey: 'date' });
  // The hint is awaited because the actual validator is loaded later. No converter is passed, so
  // the date has the short form "1/5/24", unlike the medium style above.
  expect(await validator.hint).toBe('Enter 1/5/24 or later.');
  await expect(validator.validate('2024-01-04')).rejects.toThrow('Enter 1/5/24 or later.');
});
