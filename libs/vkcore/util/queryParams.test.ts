/*
 * Checks how the query parameter helpers combine a record's fields, the request's own parameters
 * and the search text. Most cases share one query definition and compare the returned object. The
 * helpers for relationships and fiscal periods return nothing, so their tests inspect the `params`
 * object that was passed in.
 */
import { expect, test } from 'vitest';
import {
  addRelationshipKey,
  getMappedQueryParams,
  getQueryParams,
  replaceFiscalPeriod,
  replaceKeyParam,
} from './queryParams.ts';
import type { RecordValues } from './values.ts';

/**
 * `Status` has a default and appears in no expected result: a default is never copied into the
 * values, it only keeps the search text out of that parameter.
 */
const query = {
  getParams: () => [
    { id: 'Name', value: undefined },
    { id: 'Region', value: undefined },
    { id: 'Status', value: 'OPEN' },
  ],
};
const rowOf = (values: RecordValues) => ({ currentValues: values });

// A row replaces the request's parameters as the source of fields, so `Region: 'c'` is dropped in
// the first case. Without a `fieldMapping`, `$search` fills nothing. With one, the unmapped
// `Region` takes 'x'.
test.for([
  [{ row: rowOf({ Name: 'a', Other: 1 }), query: { params: { Region: 'c' } } }, { Name: 'a' }],
  [{ query: { params: { Name: 'a', $search: 'x' } } }, { Name: 'a' }],
  [
    { row: rowOf({ Title: 'a' }), query: { params: { $search: 'x' }, fieldMapping: { Name: 'Title' } } },
    { Name: 'a', Region: 'x' },
  ],
  [{ query: { params: { Region: 'c', T: 'd' }, fieldMapping: { Name: 'T' } } }, { Name: 'd', Region: 'c' }],
] as const)('maps the parameters of %j', ([request, values]) => {
  expect(getMappedQueryParams(query, request)).toEqual(values);
});

test('fills parameters without a value with the search text', () => {
  expect(getQueryParams(query, { query: { params: { Name: 'a', $search: 'x' } } })).toEqual({ Name: 'a', Region: 'x' });
  expect(replaceKeyParam({ $key: 7, Name: 'a' }, 'DealId')).toEqual({ DealId: 7, Name: 'a' });
});

// A key without a dot is copied as it is, so 5 stays a number, while collected keys are joined to
// text.
test.for([
  ['Contact.PartyId', { PartyIds: '1,2' }],
  ['Local.PartyId', {}],
  ['Missing.PartyId', {}],
  ['AccountId', { PartyIds: 5 }],
] as const)('adds the keys of related records from "%s"', ([sourceKey, expected]) => {
  const row = rowOf({
    AccountId: 5,
    Contact: { items: [{ PartyId: 1 }, { PartyId: 'local_3_key' }, {}, { PartyId: 2 }] },
    Local: { items: [{ PartyId: 'local_3_key' }] },
  });
  // The old value shows that a relationship without usable keys deletes the parameter rather than
  // leaving a stale one.
  const params = { PartyIds: 'old' };
  addRelationshipKey(params, { sourceKey, targetKey: 'PartyIds' }, row);
  expect(params).toEqual(expected);
});

// A missing period counts as the fiscal default and is replaced too.
test.for([
  [{}, 'CURR_NEXT_QTR'],
  [{ ClosePeriod: 'CURR_NEXT_QTR_FSCL' }, 'CURR_NEXT_QTR'],
  [{ ClosePeriod: 'CURR_YEAR' }, 'CURR_YEAR'],
] as const)('without fiscal quarters, %j requests %s', ([requestParams, period]) => {
  const params: RecordValues = { ...requestParams };
  replaceFiscalPeriod({ getParams: () => [{ id: 'ClosePeriod', value: 'CURR_NEXT_QTR_FSCL' }] }, params);
  expect(params.ClosePeriod).toBe(period);
});
