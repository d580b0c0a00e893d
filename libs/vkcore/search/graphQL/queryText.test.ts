/*
 * Compares the text written by the query classes with exact GraphQL, without a server or a phone.
 * It covers single conditions, whole queries and saved searches, and checks which criteria a query
 * can express.
 */
import { expect, test } from 'vitest';
import { sampleShape } from '../../model/library.testing.ts';
import type { GQLCriterion } from './describeJson.ts';
import { GQLGlobalSearchQuery } from './gqlGlobalSearchQuery.ts';
import { GQLNode } from './gqlNode.ts';
import { GQLQuery } from './gqlQuery.ts';
import { GQLQueryParam } from './gqlQueryParam.ts';
import { createSavedSearchQuery, isExpressible } from './savedSearchQuery.ts';

// The operators all and $all differ: only the first is written as CONTAINS. The last row joins a
// list with a comma and escapes the quote, the backslash and the line break, so that a value can't
// end its string early.
test.for<[string, ...ConstructorParameters<typeof GQLQueryParam>]>([
  ['Status:"OPEN"', 'Status', '$eq', 'OPEN'],
  ['RecordSet:"MINE"', 'OrderRecordSet', 'equals', 'MINE'],
  ['Amount:{oper:BETWEEN,value:1,value2:5}', 'Amount', 'BETWEEN', 1, 5],
  ['Amount:{oper:BETWEEN,value:"1",value2:"5"}', 'Amount', '$wi', '1', 5],
  ['Name:{oper:CONTAINS,value:"a"}', 'Name', 'all', 'a'],
  ['Name:"a"', 'Name', '$all', 'a'],
  ['Name:"a\\"},b:\\\\\\n"', 'Name', undefined, ['a"}', 'b:\\\n']],
])('writes %s', ([text, ...param]) => {
  expect(String(new GQLQueryParam(...param))).toBe(text);
});

test("refuses text that isn't a valid name", () => {
  // A condition checks its name only when it is written, so the test needs String here, whereas
  // addSort throws at once.
  expect(() => String(new GQLQueryParam('Name:"a",Owner', '$eq', 1))).toThrow('not a valid GraphQL name');
  expect(() => new GQLNode('Deal').addSort('Name:asc}', 'asc')).toThrow('not a valid GraphQL name');
});

test('writes whole queries, and keeps the spaces in keywords', () => {
  expect(String(new GQLQuery('X'))).toBe('query X{}');
  const node = new GQLNode('Deal', 'deals');
  node.addFields(['Name', 'Amount']);
  const search = new GQLGlobalSearchQuery('john smith');
  search.addEntity(node);
  expect(String(search)).toBe('query{Global(keywords:"john smith",limit:50){nodes{deals:Deal{nodes{Name,Amount}}}}}');
});

test('writes a saved search without changing it', () => {
  // The condition with the empty text is missing from the expected query, but the one with the
  // number 0 stays. A plain check for falsy values would drop both.
  const criteria = [
    { attribute: 'Status', op: '$in', values: ['WON', 'LOST'] },
    { attribute: 'Amount', op: '$gt', value: 0 },
    { attribute: 'Name', op: '$eq', value: '' },
  ];
  // Frozen, so that a change to the entry would throw. Its names are translated in the text, to
  // RelevanceScore and desc.
  const sort = [Object.freeze({ attribute: '_score', direction: 'descending' })];
  // Shape, offset, limit, sort order and search text. The empty sort order lets the one of the
  // saved search apply.
  const page = [sampleShape('DealMaster'), 20, 10, [], 'pump'] as const;
  expect(String(createSavedSearchQuery('deals', 'Deal', { query: { criteria }, sort }, ...page))).toBe(
    'query Deal{deals:Deal(offset:20,limit:10,keywords:"pump",Status:{oper:IN,value:"WON,LOST"},' +
      'Amount:{oper:GT,value:0},sort:{RelevanceScore:desc}){nodes{DealId,Name,Amount,changeIndicator,UserFavorite}}}',
  );
});

const open = { attribute: 'Status', op: '$eq', value: 'OPEN' };

// An $or is refused at any depth, even around a single condition, while $and is accepted if its
// parts are.
test.for<[GQLCriterion, boolean]>([
  [open, true],
  [{ op: '$and', criteria: [open] }, true],
  [{ op: '$or', criteria: [open, open] }, false],
  [{ op: '$and', criteria: [{ op: '$or', criteria: [open] }] }, false],
  [{ attribute: 'Owner', op: '$npr' }, false],
  [{ ...open, attribute: 'Note.Text' }, false],
])('knows whether a query can express %j', ([query, isExpected]) => {
  expect(isExpressible({ query })).toBe(isExpected);
});
