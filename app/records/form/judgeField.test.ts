/*
 * Checks the rules that turn a field's value into an error key, or into undefined if it's valid.
 * The single-field cases build a field and pass its value in a small record, while the series
 * cases pass recurrence values that depend on each other.
 */
import { observable } from 'kxs/kxobservable';
import { expect, test } from 'vitest';
import { makeField } from '../../kestrix-composites/kx-vkm/shared/field/formField.testing.ts';
import type { FormField } from '../../layout/layoutField.ts';
import { validateField, validateSeries } from './validateField.ts';

/**
 * The name 'Field' has to match the key of the values passed to validateField. `more` is spread
 * last, so a case can override the defaults.
 */
const field = (kind: string, more: Partial<FormField> = {}) =>
  makeField('Field', '', { rawDisplayType: kind, displayType: observable(kind), ...more });
const required = { mandatory: observable(true) };

// A required field isn't reported if it has a default value expression or is read-only. For a
// required number, 0 counts as missing, while a negative amount is accepted.
test.each<[kind: string, value: unknown, fault: string | undefined, more?: Partial<FormField>]>([
  ['text', '  ', undefined],
  ['text', '  ', 'FIELD_REQUIRED', required],
  ['text', null, undefined, { ...required, hasDefaultValueExpression: true }],
  ['text', null, undefined, { ...required, readonly: observable(true) }],
  ['selectOne', '(none)', 'FIELD_REQUIRED', { ...required, isLov: true }],
  ['selectMany', [], 'FIELD_REQUIRED', required],
  ['number', '12a', 'VALID_NUMBER'],
  ['number', 0, 'FIELD_REQUIRED', required],
  ['number', '2.5', undefined],
  ['number', '2.5', 'WHOLE_NUMBER', { type: 'integer' }],
  ['number', 3, undefined, { type: 'integer' }],
  ['currency', '-1.5', undefined, required],
  ['url', 'EXAMPLE.COM/a', undefined],
  ['url', 'https://www.harbour-ice.example', undefined],
  ['url', 'example.com ', undefined],
  ['url', 'example', 'VALID_URL'],
  ['url', '', 'VALID_URL', required],
  ['email', 'ann@example', 'VALID_EMAIL'],
  ['email', 'Ann@example.com', undefined],
  ['email', 'ann@example.com ', undefined],
  ['multiEmail', ['ann@example.com', 'bob'], 'VALID_EMAIL'],
  ['boolean', null, undefined, required],
])('for a %s field with the value %j, reports %s', (kind, value, fault, more) => {
  // `fault &&` keeps undefined as it is, so valid cases don't expect a key that ends in
  // "undefined".
  expect(validateField(field(kind, more), { Field: value })).toBe(fault && `errorMessages.${fault}`);
});

test('validates the key of a selector, not its text', () => {
  const props = { ...makeField('', '').props, fieldMapping: [{ sourceKey: 'AccountId', targetKey: 'PartyId' }] };
  // The selector is read-only, yet its missing key is still reported, unlike the read-only text
  // field in the table above.
  const selector = field('selector', { ...required, props, readonly: observable(true) });
  expect(validateField(selector, { Field: 'Harbour Ice', AccountId: null })).toBe('errorMessages.FIELD_REQUIRED');
  expect(validateField(selector, { Field: null, AccountId: 7 })).toBeUndefined();
});

test('can require lowercase for web addresses without a scheme', () => {
  const validate = (value: string) => validateField(field('url'), { Field: value }, { isCaseSensitive: true });
  expect([validate('EXAMPLE.COM'), validate('HTTP://EXAMPLE.COM')]).toEqual(['errorMessages.VALID_URL', undefined]);
});

test.each([
  ['RecurFrequency', { RecurFrequency: 0 }, true],
  ['RecurFrequency', { RecurFrequency: null }, true],
  ['RecurFrequency', { RecurFrequency: 2 }, false],
  ['RecurFrequency', { RecurFrequency: 0, RecurTypeCode: null }, false],
  ['RecurNumberOfInstances', { RecurNumberOfInstances: null, RecurEndDate: '2026-03-10' }, true],
  // An endless series.
  ['RecurNumberOfInstances', { RecurNumberOfInstances: null }, false],
])('in a series, %s of %j is rejected: %s', (name, values, isRejected) => {
  // `values` comes last, so a case can replace WEEKLY with null. Without a type there is no series
  // to check, and a frequency of 0 passes.
  const error = validateSeries(makeField(name, ''), { RecurTypeCode: 'WEEKLY', ...values });
  expect(error).toBe(isRejected ? 'errorMessages.AT_LEAST_ONE' : undefined);
});

/**
 * The series starts on Tuesday, March 10, so its first Friday is March 13. An end on the 12th
 * would leave no occurrence.
 */
const weeklyOnFriday = { RecurTypeCode: 'WEEKLY', RecurFriFlag: true };
const daily = { RecurTypeCode: 'DAILY', RecurEveryOptionFlag: true };

// March 10, 2026 is a Tuesday.
test.each([
  ['2026-03-09', daily, true],
  ['2026-03-10', daily, false],
  ['2026-03-10', { ...daily, RecurTimeZone: 'Pacific/Auckland', ActivityStartDate: '2026-03-10T20:00:00Z' }, true],
  ['2026-03-12', weeklyOnFriday, true],
  ['2026-03-13', weeklyOnFriday, false],
  [null, daily, false],
])('the last day %s of a series %j is rejected: %s', (RecurEndDate, values, isRejected) => {
  // The Auckland case replaces the start with 20:00 UTC on March 10, which is already 09:00 on
  // March 11 there, so an end on March 10 comes too early.
  const series = { ActivityStartDate: '2026-03-10T12:00:00Z', RecurEndDate, ...values };
  const error = validateSeries(makeField('RecurEndDate', ''), series);
  expect(error).toBe(isRejected ? 'errorMessages.SERIES_ENDS_TOO_EARLY' : undefined);
});
