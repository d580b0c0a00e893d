/*
 * Checks how two successive sets of changes to one record are merged, trimmed and searched. The
 * tests share two fixtures, in which the later set touches the same attributes and child items as
 * the earlier one.
 */
import { expect, test } from 'vitest';
import {
  type ChangeTree,
  changesContainLocalKey,
  mergeChanges,
  removeMatchingAttributesFromChanges,
} from './changes.ts';

const updated = (value: unknown) => ({ change: 'updated', value }) as const;
const created = (value: unknown) => ({ change: 'created', value }) as const;
const deleted = { change: 'deleted' } as const;

/**
 * Builds a fresh tree for each call, because removeMatchingAttributesFromChanges modifies its
 * first argument.
 */
const earlier = (): ChangeTree => ({
  Name: created('a'),
  Region: updated('b'),
  Note: {
    type: 'child',
    children: [
      { type: 'created', primaryKey: 'local_1_key', changes: { Text: created('x'), Rank: created(1) } },
      { type: 'updated', primaryKey: 2, changes: { Text: updated('x') } },
    ],
  },
});

const later: ChangeTree = {
  Name: updated('c'),
  Region: deleted,
  Note: {
    type: 'child',
    children: [
      { type: 'updated', primaryKey: 'local_1_key', changes: { Text: updated('local_5_key') } },
      { type: 'deleted', primaryKey: 2 },
      { type: 'deleted', primaryKey: 3 },
    ],
  },
};

/**
 * The item is still to be created, so it stays "created" and keeps Rank, but takes the newer Text.
 */
const newItem = {
  type: 'created',
  primaryKey: 'local_1_key',
  changes: { Text: created('local_5_key'), Rank: created(1) },
};

test('merges successive changes', () => {
  expect(mergeChanges(earlier(), later)).toEqual({
    Name: created('c'),
    Region: deleted,
    Note: {
      type: 'child',
      children: [newItem, { type: 'deleted', primaryKey: 2 }, { type: 'deleted', primaryKey: 3 }],
    },
  });
});

test('removes attributes from older changes that newer ones also contain', () => {
  const changes = { ...earlier(), Amount: updated(1) };
  removeMatchingAttributesFromChanges(changes, later);
  // Item 2 disappears because the newer changes delete it. The deletion of item 3 isn't copied
  // into the older changes.
  expect(changes).toEqual({ Amount: updated(1), Note: { type: 'child', children: [newItem] } });
});

test('finds local keys only among written values', () => {
  expect(changesContainLocalKey(later, 'local_5_key')).toBe(true);
  // Here the key only identifies an item and isn't written as a value, so it doesn't count.
  expect(changesContainLocalKey(earlier(), 'local_1_key')).toBe(false);
});
