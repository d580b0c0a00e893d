import { expect, test } from 'vitest';
import { createFaultMarker } from './faultMarker.ts';
import { type KeyedDefinition, mergeData, removeMatchingAttributeFromExistingData } from './merge.ts';

const note: KeyedDefinition = { primaryKey: 'NoteId', children: new Map() };
const deal: KeyedDefinition = { primaryKey: 'DealId', children: new Map([['Note', note]]) };

test('merges a payload over what is stored, children by their keys', () => {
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

test('leaves only what is not stored already', () => {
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
