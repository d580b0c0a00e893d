import { expect, test } from 'vitest';
import { createFaultMarker } from './faultMarker.ts';
import { type KeyedDefinition, mergeData, mergeLatest, removeMatchingAttributeFromExistingData } from './merge.ts';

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
  const merged = mergeData(incoming, existing, deal);
  expect(merged).toEqual({
    DealId: 1,
    Name: 'New',
    Region: 'North',
    Note: { items: [{ Text: 'no key' }, { NoteId: 1, Text: 'b', Rank: 1 }], count: 3, hasMore: true },
  });
  expect(mergeData(incoming, undefined, deal)).toEqual(incoming);
  expect(mergeData(incoming, { Note: createFaultMarker() }, deal)).toEqual(incoming);
});

test.for<[string, string | undefined, string | undefined, string]>([
  ['is older', '2026-03-02T09:00:00+00:00', '2026-03-02T09:00:01+00:00', 'stored'],
  ['is equally old', '2026-03-02T09:00:00Z', '2026-03-02T10:00:00+01:00', 'indexed'],
  ['is newer', '2026-03-02T09:00:00.002Z', '2026-03-02T09:00:00.001Z', 'indexed'],
  ['has no time', undefined, '2026-03-02T09:00:00Z', 'indexed'],
  ['has a time, unlike the stored record', '2026-03-02T09:00:00Z', undefined, 'indexed'],
])('merges a search result that %s', ([, time, storedTime, winner]) => {
  const stored = { DealId: 1, Name: 'stored', LastUpdateDate: storedTime };
  const indexed = { DealId: 1, Name: 'indexed', Region: 'North', LastUpdateDate: time, links: [] };
  const merged = mergeLatest(indexed, stored, deal);
  expect(merged).toMatchObject({ Name: winner, Region: 'North' });
  expect('links' in merged).toBe(winner === 'indexed');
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
