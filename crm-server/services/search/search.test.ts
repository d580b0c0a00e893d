/*
 * Tests the search service through its HTTP interface, and the parsing of relative dates directly.
 * The requests run against a server started for each test with a small seed of four deals, whose
 * gaps and spellings are chosen so that a result reveals which rule applied. Changing a deal
 * affects both the search cases and the expected groups. The currency test replaces the deals but
 * keeps the entity's description.
 */
import { expect, test } from 'vitest';
import { startForTest } from '../../server.testing.ts';
import type { Seed } from '../../state.ts';
import type { FieldKind } from './entitySeed.ts';
import { toMoment } from './values.ts';

/**
 * The name doubles as attribute and label, so these fields read the property of the same name from
 * a record.
 */
const field = (name: string, kind: FieldKind) => ({ name, attribute: name, kind, label: name });

/**
 * Ann's party 7 owns deals 1, 3 and 4, although `PartyId` is text and `Owner` a number. Deal 4 has
 * no stage, sum or date and so covers missing values. Only stage B has a meaning, which leaves A
 * as a code without a text.
 */
const seed: Seed = {
  users: [{ name: 'ann', password: 'secret', settings: { PartyId: '7' } }],
  resources: {
    deals: {
      key: 'Id',
      children: { Line: 'LineId' },
      records: [
        { Id: 1, Name: 'Red boat', Stage: 'A', Sum: 10, Close: '2026-01-31', Owner: 7, Line: [{ Done: true }] },
        { Id: 2, Name: 'Boat house 617.555.0177', Stage: 'B', Sum: 20, Close: '2026-02-01', Owner: 8 },
        { Id: 3, Name: 'Crane Weiß', Stage: 'B', Sum: 30, Close: '2026-02-28', Owner: 7 },
        { Id: 4, Name: 'Red crane of O’Shea and Mueller', Owner: 7 },
      ],
    },
  },
  searchEntities: [
    {
      name: 'Deal',
      label: 'Deals',
      resource: 'deals',
      fields: [
        field('Id', 'Number'),
        field('Name', 'String'),
        { ...field('Stage', 'String'), meanings: { B: 'Bidding' } },
        field('Sum', 'Currency'),
        field('Close', 'Date'),
      ],
      keywordFields: ['Name'],
      sortableFields: [],
      owner: 'Owner',
      savedSearches: [],
    },
  ],
};

test('finds, sorts and pages records, and rejects invalid requests', async ({ onTestFinished }) => {
  const { call } = await startForTest(onTestFinished, { seed });
  const where = (attribute: string, op: string, values: object = {}) => ({ q: { attribute, op, ...values } });
  // Pairs a request with the expected keys in order, or with the status of a refusal. "BOAT" finds
  // 2 before 1 because the name of deal 2 starts with the word (score 3), while deal 1 contains it
  // later (score 2). Sorting by stage in descending order puts the listed code B first, then the
  // unlisted A, then deal 4 without a stage; within B, the sum decides.
  const cases: readonly (readonly [body: object, found: readonly number[] | number])[] = [
    [{ keywords: 'BOAT' }, [2, 1]],
    [{ keywords: 'crane, red' }, [4]],
    [{ keywords: "o'shea" }, [4]],
    [{ keywords: 'o`shea' }, [4]],
    [{ keywords: 'oshea' }, [4]],
    [{ keywords: '(617) 555-0177' }, [2]],
    [{ keywords: '+353 617 55 501 77' }, [2]],
    [{ keywords: 'weiss' }, [3]],
    [{ keywords: 'Müller' }, [4]],
    [{ keywords: 'Red Crane & Mueller Ltd.' }, [4]],
    [{ keywords: '"Weiß, Crane" <crane>' }, [3]],
    [where('Close', '$wi', { value1: '2026-01-31', value2: '2026-02-28' }), [1, 2]],
    [where('Sum', '$in', { values: ['10', 30] }), [1, 3]],
    [where('Stage', '$ne', { value: 'b' }), [1, 4]],
    [where('Stage', '$npr'), [4]],
    [where('Line.Done', '$ne', { value: true }), [2, 3, 4]],
    [where('_userRelevantItems', '$eq', { value: true }), [1, 3, 4]],
    [
      { q: { op: '$or', criteria: [where('Sum', '$gt', { value: 20 }).q, where('Name', '$sw', { value: 'b' }).q] } },
      [2, 3],
    ],
    [{ sort: [{ attribute: 'Sum', direction: 'descending' }], offset: 1, limit: 2 }, [2, 1]],
    [{ sort: [{ attribute: 'Close' }] }, [1, 2, 3, 4]],
    [{ sort: [{ attribute: 'Stage', direction: 'descending' }, { attribute: 'Sum' }] }, [2, 3, 1, 4]],
    [{ offset: -1, limit: 1 }, [1]],
    [where('constructor', '$eq'), 400],
    [where('Sum', '$near'), 400],
    [{ entity: 'Boat' }, 404],
  ];
  for (const [wanted, found] of cases) {
    // `wanted` is spread last so that a case can replace the entity, as the one that expects 404
    // does.
    const { status, body } = await call('POST', '/searchApi/search', { entity: 'Deal', ...wanted });
    const answer = status === 200 ? body.items.map(({ Id }: { Id: number }) => Id) : status;
    // The request serves as the message, since all cases share this one assertion.
    expect(answer, JSON.stringify(wanted)).toEqual(found);
  }
});

test('sorts amounts by their value in the currency of the company', async ({ onTestFinished }) => {
  // Sorted as plain numbers, these would come out as 22, 20, 19, 18. The expected order differs,
  // so the test fails if currencies are ignored. The amount without a currency ranks above 19 EUR.
  const amounts = [
    [22, 'USD'],
    [20, null],
    [18, 'GBP'],
    [19, 'EUR'],
  ] as const;
  const records = amounts.map(([Sum, CurrencyCode], index) => ({ Id: index + 1, Sum, CurrencyCode }));
  const { call } = await startForTest(onTestFinished, {
    seed: { ...seed, resources: { deals: { key: 'Id', records } } },
  });
  const sort = [{ attribute: 'Sum', direction: 'descending' }];
  const { body } = await call('POST', '/searchApi/search', { entity: 'Deal', sort });
  expect(body.items.map(({ Sum }: { Sum: number }) => Sum)).toEqual([18, 20, 19, 22]);
});

test('returns the groups of records with their figures and criteria', async ({ onTestFinished }) => {
  const { call } = await startForTest(onTestFinished, { seed });
  const aggregations = {
    Stage: { terms: { attribute: 'Stage' }, metrics: { Sum: { attribute: 'Sum', metric: 'sum' } } },
    Stage_missing: { missing: { attribute: 'Stage' } },
    Close: { date_histogram: { attribute: 'Close', frequency: 'month' } },
    Size: {
      range: {
        attribute: 'Sum',
        ranges: [
          { key: 'small', to: 20 },
          { key: 'large', from: 20 },
        ],
      },
    },
    Sum: { attribute: 'Sum', metric: 'stats' },
  };
  // A limit of 0 returns no items, yet the figures below still cover all four deals, because
  // aggregations use the hits before paging.
  const { body } = await call('POST', '/searchApi/aggregations', { entity: 'Deal', limit: 0, aggregations });
  // The outer list has one element per searched entity. `toMatchObject` ignores properties that
  // aren't named here, but lists must have the same length, so an extra bucket would fail.
  expect(body.aggregations).toMatchObject([
    {
      Stage: {
        buckets: [
          { key: 'B', localizedKey: 'Bidding', count: 2, Sum: 50, q: { attribute: 'Stage', op: '$eq', value: 'B' } },
          { key: 'A', count: 1, Sum: 10 },
        ],
      },
      Stage_missing: { buckets: [{ count: 1 }] },
      Close: { buckets: [{ count: 1 }, { count: 2 }] },
      Size: { buckets: [{ count: 1 }, { count: 2 }] },
      Sum: { count: 3, sum: 60, min: 10, max: 30, avg: 20 },
    },
  ]);
});

// From 31 March at 15:00, "now/d-30d" goes to the start of the day and then back to 1 March.
// "now-1M" has no 31 February to land on, so it gives 28 February and keeps the time.
test.for([
  ['now/d-30d', new Date(2026, 2, 1)],
  ['now/M-1M', new Date(2026, 1, 1)],
  ['now/M+10M', new Date(2027, 0, 1)],
  ['now-1M', new Date(2026, 1, 28, 15)],
] as const)('%s is relative to today', ([text, moment]) => {
  // Passes a fixed moment as the present so that the result doesn't depend on the clock. Months
  // count from 0, so 2 is March.
  expect(toMoment(text, new Date(2026, 2, 31, 15))).toBe(moment.getTime());
});
