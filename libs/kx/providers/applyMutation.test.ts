import { expect, it } from 'vitest';
import { applyMutation, applyMutationToRead } from './applyMutation.ts';
import type { MutationDetail } from './events.ts';

const items = ['a', 'b', 'new', 'c'].map((key) => ({ data: 'read', metadata: { key } }));
const part = { keys: new Set(['new']), data: ['told'], metadata: [{ key: 'new' }] };

it.each<[string, MutationDetail<string, string>, readonly string[]]>([
  [
    'before one that has gone since',
    { add: { ...part, indexes: [1], addBeforeKeys: ['gone'] } },
    ['a', 'b', 'new', 'c'],
  ],
  ['before one that comes later', { add: { ...part, indexes: [9], addBeforeKeys: [null] } }, ['a', 'b', 'new', 'c']],
  [
    'in its new place, when it has moved',
    { remove: part, add: { ...part, indexes: [0], addBeforeKeys: ['a'] } },
    ['new', 'a', 'b', 'c'],
  ],
])('A new row that was read before the event about it stays: %s', (_case, detail, expected) => {
  for (const rows of [applyMutation(items, detail), applyMutationToRead(items, detail, false)]) {
    expect(rows?.map(({ metadata }) => metadata.key)).toEqual(expected);
    expect(rows?.find(({ metadata }) => metadata.key === 'new')?.data).toBe('told');
  }
});
