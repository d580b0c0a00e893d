/*
 * Describes the behavior of a key-value store without naming an implementation: `act` uses an
 * empty store and returns what it saw, to be compared with `result`.
 */
import type { KeyValueStore } from './keyValue.ts';

interface Case {
  readonly title: string;
  /** Gets an empty store. */
  readonly act: (store: KeyValueStore) => unknown;
  readonly result: unknown;
}

/** Requirements for every key-value store. */
export const keyValueCases: readonly Case[] = [
  {
    title: 'distinguishes an empty text from a missing one',
    act: (store) => {
      store.set('a', 'old');
      store.set('a', '');
      // `length` is also a property of the browser's `Storage`, so a store that read properties
      // instead of items would return a number.
      return [store.get('a'), store.get('b'), store.get('length')];
    },
    result: ['', undefined, undefined],
  },
  {
    title: 'removes one key or all keys',
    act: (store) => {
      for (const key of ['a', 'b', 'length']) store.set(key, key);
      store.remove('a');
      // The interface promises no order of keys.
      const remainingKeys = [...store.keys()].sort();
      store.clear();
      return [remainingKeys, store.keys(), store.get('b')];
    },
    result: [['b', 'length'], [], undefined],
  },
];
