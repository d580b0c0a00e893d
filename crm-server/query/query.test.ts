/*
 * Checks conditions, orders and finders against one small set of records. Expected results are
 * written as the ids in the order found, so "23" means records 2 and 3. Texts that can't be read
 * must be refused with status 400.
 */
import { expect, test } from 'vitest';
import type { JsonObject } from '../route.ts';
import { parseCondition } from './condition.ts';
import { parseFinder } from './finder.ts';
import { parseOrder } from './order.ts';

/**
 * Record 3 has a null Amount and record 4 has no Status, which covers both kinds of missing value.
 * The Start of record 3 is 18:30 in UTC, so comparing it as text would give a wrong order.
 */
const records: readonly JsonObject[] = [
  { Id: 1, Name: "O'Neill & Co", Amount: 90, Status: 'OPEN', Day: '2026-12-24', Start: '2026-12-24T10:00:00Z' },
  { Id: 2, Name: 'Ballymore Creamery', Amount: 1000, Status: 'OPEN', Day: '2026-12-26', Start: '2026-12-26T09:30:00Z' },
  {
    Id: 3,
    Name: 'ballymore mills',
    Amount: null,
    Status: 'WON',
    Day: '2027-01-02',
    Start: '2027-01-02T23:30:00+05:00',
  },
  { Id: 4, Name: 'Élan 100%', Amount: 250.5, IsClosed: true },
];
/** Returns the ids as one text, such as "13" for the records 1 and 3. */
const idsOf = (found: readonly JsonObject[]) => found.map(({ Id }) => Id).join('');

// "Amount=0" must not find the null Amount of record 3. A limit without a time, such as
// '2026-12-26', is compared as text, and the longer '2026-12-26T09:30:00Z' comes after it.
test.each([
  ["Name='Ballymore Creamery'", '2'],
  ["Name LIKE 'ballymore%'", '23'],
  ["Name like '%o''neill%' or Name LIKE '%_00#%'", '1'],
  ["Name LIKE '%100%'", '4'],
  ["Name LIKE 'B%m%e%y'", '2'],
  ['Amount>=100', '24'],
  ["Amount>='100'", '24'],
  ['Amount<250.5 and Amount!=90', ''],
  ["Status!='OPEN'", '3'],
  ['Amount IS NULL', '3'],
  ['Status IS NOT NULL', '123'],
  ["Name LIKE BINARY 'b%'", '3'],
  ["lower(Name) LIKE BINARY 'b%' and UPPER(Status)='OPEN'", '2'],
  ["IsClosed='true'", '4'],
  ['IsClosed=true', '4'],
  ["Day BETWEEN '2026-12-25' AND '2026-12-31'", '2'],
  ["Start<='2027-01-02T18:30:00Z' and Start>'2026-12-26'", '23'],
  ['Id IN (1,3)', '13'],
  ["Id IN ('3') and Amount=0", ''],
  ["Status='OPEN' and (Amount>=1000 or Id IN (1,4))", '12'],
  ["Id=4 or Status='WON' and Amount IS NULL", '34'],
])('finds records by %s', (text, ids) => {
  expect(idsOf(records.filter(parseCondition(text)))).toBe(ids);
});

// Some of these fail while tokens are cut, such as the open quote and "~", others in the parser,
// such as "Id IN ()".
test.each([
  '',
  'Name',
  "Name='",
  'Name=Other',
  '(Id=1',
  'Id=1)',
  'Id=1 Id=2',
  'process.exit()',
  'Id IN ()',
  "Id~'1'",
  'size(Id)=1',
])('rejects the conditions "%s"', (text) => {
  expect(() => parseCondition(text)).toThrow(expect.objectContaining({ status: 400 }));
});

test('quickly checks a pattern that would keep a regular expression busy for years', () => {
  // No "b" ever follows, so the last "%" moves on about 4,500 times, while earlier ones aren't
  // tried again.
  const isMet = parseCondition(`Name LIKE '${'%a'.repeat(500)}b'`);
  expect(isMet({ Name: 'a'.repeat(5000) })).toBe(false);
});

test.each([
  ['lower(Name):asc', '2341'],
  ['Amount:desc', '2413'],
  ['Status,Amount:desc', '4213'],
])('sorts records by %s', (text, ids) => {
  // Sorts a copy, because sort works in place and the other tests share the records.
  expect(idsOf([...records].sort(parseOrder(text)))).toBe(ids);
});

test.each([
  ['ByStatus', '1234'],
  ['ByStatus;Status=OPEN', '12'],
  ['ByStatus;Name="O\'Neill & Co",Status=OPEN', '1'],
  ['ByStatus;Name=,Status="WON"', '3'],
])('finds records with the finder %s', (text, ids) => {
  expect(idsOf(records.filter(parseFinder(text, { ByStatus: ['Status', 'Name'] })))).toBe(ids);
});

// "toString" is inherited by ordinary objects, so a plain lookup by name would find something.
test.each(['Other', 'ByStatus;Id=1', 'ByStatus;=1', 'toString'])('rejects the finder %s', (text) => {
  expect(() => parseFinder(text, { ByStatus: ['Status'] })).toThrow(expect.objectContaining({ status: 400 }));
});
