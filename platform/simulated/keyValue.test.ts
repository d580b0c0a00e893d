/*
 * Runs the shared key-value cases, each on empty storage, and checks that writes of a killed run
 * are ignored without an error. The last test reads through a second run, which shows what the
 * storage itself holds.
 */
import { expect, test } from 'vitest';
import { keyValueCases } from '../storage/keyValue.cases.ts';
import { KeyValueStorage, SimulatedKeyValueStore } from './keyValue.ts';
import { Run } from './run.ts';

test.each(keyValueCases)('a simulated key-value store $title', ({ act, result }) => {
  expect(act(new SimulatedKeyValueStore(new KeyValueStorage(), new Run()))).toEqual(result);
});

test('a killed run can no longer change a simulated key-value store', () => {
  const storage = new KeyValueStorage();
  const run = new Run();
  const store = new SimulatedKeyValueStore(storage, run);
  store.set('a', 'before');
  run.kill();
  store.set('a', 'after');
  store.clear();
  expect(new SimulatedKeyValueStore(storage, new Run()).get('a')).toBe('before');
});
