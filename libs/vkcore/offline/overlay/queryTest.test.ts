/*
 * Checks the functions that `createQueryTest` returns, using plain value objects instead of rows
 * or a database. The helper `test` wraps conditions in a `qbe` query and binds them to the sample
 * type, so each case only states conditions, a record and the expected answer. A second argument
 * of `true` marks a record of which only some values are known.
 */
import { describe, expect, it } from 'vitest';
import type { QueryOperator, QueryParamJson } from '../../model/definitionJson.ts';
import { sampleShape } from '../../model/library.testing.ts';
import { Query } from '../../model/query.ts';
import { formatDate } from '../../util/dates.ts';
import type { QueryValues } from '../../util/values.ts';
import { createQueryTest } from './queryTest.ts';

const type = sampleShape().typeDefinition;

/**
 * Relative to the current day, so that the `[$sysdate]` conditions give the same answers whenever
 * the tests run.
 */
const daysAgo = (days: number) => formatDate(new Date(Date.now() - days * 24 * 60 * 60 * 1000));

/**
 * `Country` is null rather than absent, so its conditions are evaluated. An absent attribute would
 * match untested.
 */
const deal = { DealId: 7, Name: 'Harbour crane', Amount: 90, Status: 'OPEN', CloseDate: daysAgo(1), Country: null };

const test = (params: readonly QueryParamJson[], queryValues?: QueryValues) =>
  createQueryTest(new Query({ id: 'sample', type: 'qbe', params }), queryValues, type);

describe('a condition', () => {
  // A missing value fails every comparison, so null is neither below `DE` nor equal to it, which
  // makes `notequals` true. `local_7_key` isn't a number and is compared as text. `Colour` can't
  // reject the record, which lacks it, because the caller passes no value for it.
  it.each<[string, QueryOperator, string | number | boolean, boolean]>([
    ['Status', 'equals', 'open', true],
    ['DealId', 'equals', '7', true],
    ['DealId', 'equals', 'local_7_key', false],
    ['Status', 'notequals', 'OPEN', false],
    ['Country', 'notequals', 'DE', true],
    ['Status', 'in', 'NEW,OPEN', true],
    ['Amount', 'gt', '100', false],
    ['Amount', 'gte', 90, true],
    ['Amount', 'lt', '100', true],
    ['Amount', 'lte', 89, false],
    ['Amount', 'between', '80::100', true],
    ['Name', 'startswith', 'harb', true],
    ['Name', 'startswith', 'crane', false],
    ['Name', 'contains', 'CRANE', true],
    ['Name', 'contains', 'cr(ane', false],
    ['Name', 'like', 'Har%crane', true],
    ['Country', 'is', 'null', true],
    ['Country', 'notnull', true, false],
    ['Country', 'lt', 'DE', false],
    ['CloseDate', 'gte', '[$sysdate-7]', true],
    ['CloseDate', 'between', '[$sysdate]::[$sysdate+7]', false],
    ['Status', 'equals', '', true],
    ['Colour', 'equals', 'red', true],
  ])('%s %s %s: %s', (id, operator, value, expected) => {
    expect(test([{ id, operator, value }])(deal)).toBe(expected);
  });
});

// As floating-point numbers, the keys ending in 122, 123 and 124 would all round to
// 300100000000000128 and seem equal. The last case fails if keys are compared as text, where
// "3001…" comes before "7".
it.each<[QueryOperator, string, boolean]>([
  ['equals', '300100000000000123', true],
  ['equals', '300100000000000124', false],
  ['in', '7,300100000000000123', true],
  ['in', '300100000000000122,300100000000000124', false],
  ['gt', '300100000000000122', true],
  ['gt', '300100000000000123', false],
  ['lt', '7', false],
])('compares all digits of a long key: %s %s', (operator, value, expected) => {
  expect(test([{ id: 'DealId', operator, value }])({ DealId: '300100000000000123' })).toBe(expected);
});

it('requires only one condition of a group that is joined by "or"', () => {
  const isListed = test([
    { id: 'Status', operator: 'equals', value: 'OPEN' },
    { id: 'Name', operator: 'contains', value: 'boat' },
    { id: 'Country', operator: 'contains', value: 'boat', conjunction: 'or' },
  ]);
  // `Status` forms a group of its own and must hold as well. `Boatland` satisfies the other group,
  // although `Name` doesn't contain the word.
  expect(isListed({ ...deal, Country: 'Boatland' })).toBe(true);
  expect(isListed({ ...deal, Country: 'Boatland', Status: 'CLOSED' })).toBe(false);
  expect(isListed(deal)).toBe(false);
});

it('finds phone numbers however their digits are grouped', () => {
  const isListed = test([
    { id: 'Name', operator: 'contains', value: '+353 87 220 4118' },
    { id: 'Country', operator: 'contains', value: '+353 87 220 4118', conjunction: 'or' },
  ]);
  // The numbers share only the digits 872204118: one starts with +353, the other with 0.
  expect(isListed({ Name: 'Máire Daly', Country: '087/220 41 18' })).toBe(true);
});

it('checks conditions on child records, which only incomplete records can lack', () => {
  const isListed = test([{ id: 'Note.Rank', value: 2 }]);
  const withRanks = (...ranks: readonly number[]) => ({ Note: { items: ranks.map((Rank) => ({ Rank })) } });
  expect(isListed(withRanks(1, 2))).toBe(true);
  // Even in an incomplete record, a child collection that isn't an excerpt counts as fully known,
  // so ranks 1 and 3 rule out 2.
  expect(isListed(withRanks(1, 3), true)).toBe(false);
  expect(isListed({})).toBe(false);
  expect(isListed({}, true)).toBe(true);
  expect(isListed({ Note: { ...withRanks(1).Note, isExcerpt: true } }, true)).toBe(true);
});

it('rejects records without an attribute that the caller filters by, unless the record is incomplete', () => {
  const params = [{ id: 'Region' }, { id: 'Status', value: 'OPEN' }];
  expect(test(params)({})).toBe(true);
  // Passing `Region` makes its absence count. The absent `Status` still matches, because its value
  // comes from the query itself.
  expect(test(params, { Region: 'North' })({})).toBe(false);
  expect(test(params, { Region: 'North' })({}, true)).toBe(true);
  expect(test(params, { Region: ['North', 'South'] })({ Region: 'South' })).toBe(true);
});
