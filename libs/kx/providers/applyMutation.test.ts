/*
 * Checks that a row isn't duplicated if it was read before its add event arrived. Both functions
 * must give the same order and take the row's data from the event.
 */
import { expect, it } from 'vitest';
import { applyMutation, applyMutationToRead } from './applyMutation.ts';
import type { MutationDetail } from './events.ts';

const items = ['a', 'b', 'new', 'c'].map((key) => ({ data: 'read', metadata: { key } }));
const part = { keys: new Set(['new']), data: ['event'], metadata: [{ key: 'new' }] };

// In the first two cases the row stays where it was read, so the unknown key and index 9 have no
// effect. In the third, `remove` takes it out first, so it's inserted again at 0.
it.each<[string, MutationDetail<string, string>, readonly string[]]>([
  [
    'added before a row that was removed',
    { add: { ...part, indexes: [1], addBeforeKeys: ['gone'] } },
    ['a', 'b', 'new', 'c'],
  ],
  [
    'added before a row that is read later',
    { add: { ...part, indexes: [9], addBeforeKeys: [null] } },
    ['a', 'b', 'new', 'c'],
  ],
  [
    'moved to a new position',
    { remove: part, add: { ...part, indexes: [0], addBeforeKeys: ['a'] } },
    ['new', 'a', 'b', 'c'],
  ],
])('keeps a new row that was read before its event arrived: %s', (_case, detail, expected) => {
  for (const rows of [applyMutation(items, detail), applyMutationToRead(items, detail, false)]) {
    expect(rows?.map(({ metadata }) => metadata.key)).toEqual(expected);
    expect(rows?.find(({ metadata }) => metadata.key === 'new')?.data).toBe('event');
  }
});
