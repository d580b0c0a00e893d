/*
 * Checks how incoming records are merged with stored ones, compared with them, and stripped of
 * attributes that are already stored. Two small definitions drive the tests: a deal with a list of
 * notes, each type naming the key by which its records are matched.
 */
import { expect, test } from 'vitest';
import { createFaultMarker } from './faultMarker.ts';
import { findDifferences, type KeyedDefinition, mergeData, removeMatchingAttributeFromExistingData } from './merge.ts';
import type { RecordValues } from './values.ts';

const note: KeyedDefinition = { primaryKey: 'NoteId', children: new Map() };
const deal: KeyedDefinition = { primaryKey: 'DealId', children: new Map([['Note', note]]) };

test('merges new values over stored ones, and child items by their keys', () => {
  const existing = {
    DealId: 1,
    Name: 'Old',
    Region: 'North',
    Note: { items: [{ NoteId: 1, Text: 'a', Rank: 1 }, { NoteId: 2 }], count: 2, hasMore: true },
  };
  const incoming = {
    DealId: 1,
    Name: 'New',
    Note: { items: [{ Text: 'no key' }, { NoteId: 1, Text: 'b' }], count: 3 },
  };
  // The incoming list decides which items remain, so note 2 goes and the one without a key stays.
  // Rank, Region and hasMore survive because the incoming data doesn't mention them.
  const merged = mergeData(incoming, existing, deal);
  expect(merged).toEqual({
    DealId: 1,
    Name: 'New',
    Region: 'North',
    Note: { items: [{ Text: 'no key' }, { NoteId: 1, Text: 'b', Rank: 1 }], count: 3, hasMore: true },
  });
  expect(mergeData(incoming, undefined, deal)).toEqual(incoming);
  // A fault marker holds none of the collection's values, so the incoming list is taken whole.
  expect(mergeData(incoming, { Note: createFaultMarker() }, deal)).toEqual(incoming);
});

// The last column tells whether a difference is expected. Number formats and time zones don't
// count as differences, but letter case does.
test.for<[string, RecordValues, boolean]>([
  ['the same values', { Name: 'Boat', Amount: '5' }, false],
  ['an attribute that the list lacks', { Amount: 5 }, false],
  ['the same time in another zone', { Changed: '2026-03-02T10:00:00+01:00' }, false],
  ['different upper and lower case', { Name: 'BOAT' }, true],
  ['an empty value', { Name: null }, true],
  ['another ETag', { Name: 'Boat', '@context': { headers: { ETag: 'b' } } }, true],
])('compares a record in a list with the stored one: %s', ([, listed, expected]) => {
  const stored = {
    DealId: 1,
    Name: 'Boat',
    Amount: 5,
    Changed: '2026-03-02T09:00:00Z',
    '@context': { headers: { ETag: 'a' } },
  };
  const attributes = new Map(['Name', 'Amount', 'Changed'].map((name) => [name, { getUpdatable: () => true }]));
  expect(findDifferences(listed, stored, { ...deal, attributes }).length > 0).toBe(expected);
});

test('removes attributes that are already stored', () => {
  const incoming = {
    DealId: 1,
    Name: 'b',
    Region: 'c',
    Note: [
      { NoteId: 1, Text: 'x', Rank: 2 },
      { NoteId: 9, Text: 'y' },
    ],
  };
  // The stored record comes first here, unlike in mergeData, and the incoming one is modified in
  // place. Name goes although its values differ, since presence alone matters. Keys stay, so that
  // items can still be identified.
  removeMatchingAttributeFromExistingData({ DealId: 1, Name: 'a', Note: [{ NoteId: 1, Text: 'z' }] }, incoming, deal);
  expect(incoming).toEqual({
    DealId: 1,
    Region: 'c',
    Note: [
      { NoteId: 1, Rank: 2 },
      { NoteId: 9, Text: 'y' },
    ],
  });
});
