/*
 * Compares the URLs that shapes of a sample type produce with the expected texts. Each entry of
 * the table pairs the text after the endpoint with the request that must result in it, and one
 * test runs them all. The last test reads the sort order back from a request.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { sampleShape } from './library.testing.ts';
import { QueryParam } from './queryParam.ts';
import { UrlDefinition } from './urlDefinition.ts';

const list = sampleShape('DealMaster');
const detail = sampleShape('DealDetail');
/**
 * Both shapes' URLs are expected to start with this, so they must share one endpoint.
 */
const endpoint = list.typeDefinition.getAction('get', false)?.endpoint;

afterEach(() => {
  vi.useRealTimers();
});

const createParam = (id: string, operator: string, value: unknown, conjunction?: string) =>
  new QueryParam({ id, operator, value, ...(conjunction && { conjunction }) });

/**
 * An offset or limit of -1 adds no parameter. Version 9 is above 6, so it adds links=self, and the
 * run-time sort replaces 'default'. In the last entry, 'or' joins DealId to the Amount condition
 * before it, while the unknown query, NoAttribute and the empty Country add nothing.
 */
const requests: readonly [query: string, url: UrlDefinition][] = [
  [
    "?q=lower(Name) LIKE '%o''neill & co%' and Status='OPEN'&fields=DealId,Name,Amount&orderBy=lower(Name):asc&offset=0&limit=25",
    new UrlDefinition(list, undefined, undefined, ['default'], 0, 25, 'default', { Name: "O'Neill & Co" }),
  ],
  [
    '?q=DealId=7&fields=DealId,Name,Amount,Status,CloseDate,Country,Region,ConflictId;Note:NoteId,Text,Rank;Visit:VisitId',
    new UrlDefinition(detail, undefined, undefined, ['default'], -1, -1, '', { DealId: 7 }),
  ],
  [
    '/lov?finder=A&fields=DealId,Name,Amount&orderBy=Amount:desc,lower(Status):asc&links=self',
    new UrlDefinition(
      list,
      `${endpoint}/lov?finder=A`,
      undefined,
      [],
      -1,
      -1,
      'default',
      undefined,
      true,
      9,
      [],
      [{ attribute: 'Amount', direction: 'descending' }, { attribute: 'Status' }],
    ),
  ],
  [
    '?finder=MyDeals;Since="2 days"&fields=DealId,Name,Amount',
    new UrlDefinition(list, undefined, undefined, ['mine'], -1, -1, '', { Since: '2 days' }),
  ],
  [
    "?q=Status='OPEN' and (Amount>=100 or DealId IN (1,2)) and CloseDate BETWEEN '2026-12-19' AND '2026-12-26'" +
      " and (Region!='NORTH' or Region IS NULL)" +
      '&fields=DealId,Name,Amount',
    new UrlDefinition(list, undefined, undefined, ['default', 'unknown'], -1, -1, '', {}, false, undefined, [
      createParam('Amount', 'gte', 100),
      createParam('DealId', 'in', '1,2', 'or'),
      createParam('CloseDate', 'between', '[$sysdate-7]::[$sysdate]'),
      createParam('NoAttribute', 'equals', 1),
      createParam('Region', 'notequals', 'NORTH'),
      createParam('Country', 'equals', ''),
    ]),
  ],
];

test.for(requests)('requests records with the query %s', ([query, url]) => {
  // Month 11 is December, so [$sysdate-7] becomes 2026-12-19 and [$sysdate] 2026-12-26. Only Date
  // is replaced, so real timers keep running.
  vi.useFakeTimers({ now: new Date(2026, 11, 26, 12), toFake: ['Date'] });
  expect(decodeURIComponent(url.getURI())).toBe(endpoint + query);
});

test('returns the sort order of a request by attribute', () => {
  const url = new UrlDefinition(list, undefined, undefined, [], 0, 25, 'default');
  expect(url.getSortCriteria()).toEqual([new QueryParam({ attribute: 'Name', direction: 'ascending' })]);
});
