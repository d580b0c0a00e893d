/*
 * Tests conditions from end to end: the query handler parses them out of a URL, and satisfy
 * applies the result to sample records. A second table checks how sorting, paging and finder
 * parameters are normalized.
 */
import { expect, test } from 'vitest';
import { corvaneRestQueryHandler, satisfy } from '../index.ts';

const people = [
  { name: "Ann O'Hara", age: 41, city: 'Cork' },
  { name: 'Bob', age: 7, city: null },
  { name: 'Cara', age: 30, city: 'Köln (West)' },
];

/**
 * Returns the initials of the people found, in the order of the list. Encoding is needed because
 * conditions contain characters such as "%", ";" and "=".
 */
const namesFor = (condition: string) => {
  const url = `http://crm.test/people?q=${encodeURIComponent(condition)}`;
  const { searchCriteria } = corvaneRestQueryHandler.normalizeQueryParameter(url);
  return people.filter((value) => satisfy(searchCriteria, { value })).map(({ name }) => name[0]);
};

// The third case shows that "and" binds tighter than "or": Ann and Cara fit the age range, and Bob
// is added by name.
test.each([
  ["name = 'Ann O''Hara'", 'A'],
  ['age > 7 and age<=41', 'AC'],
  ['age > 7 and age<=41 or name = "Bob"', 'ABC'],
  ["(age = 7 or age = 30) AND city LIKE 'k%(west)'", 'C'],
  ['city is null;age != 8', 'B'],
  ["name in ('Bob', 'Cara')", 'BC'],
  ["name NOT IN ('Bob')", 'AC'],
  // Invalid conditions must not find anything.
  ["name = 'Ann", ''],
  ['age ** 2', ''],
])('finds the people that match %s', (condition, initials) => {
  expect(namesFor(condition).join('')).toBe(initials);
});

test.each([
  ['', {}, 0, -1],
  ['?limit=25&offset=50&orderBy=name:desc,age', { sort: [{ 'value.name': 'desc' }, { 'value.age': 'asc' }] }, 50, 25],
  ['?finder=Mine', { searchCriteria: { $or: [] }, isUnsupported: true }, 0, -1],
])('reads the query "%s" of a collection', (query, more, offset, limit) => {
  const normalized = corvaneRestQueryHandler.normalizeQueryParameter(`http://crm.test/people${query}`);
  expect(normalized).toEqual({ ...more, offset, limit });
});
