/*
 * Runs the shared keychain cases on empty storage, and checks that a requested fault rejects `set`
 * before it stores anything. The fault is bound to `keychain.set`, so the `get` that follows works
 * and finds no secret.
 */
import { expect, test } from 'vitest';
import { keychainCases } from '../storage/keychain.cases.ts';
import { Faults } from './faults.ts';
import { KeychainStorage, SimulatedKeychain } from './keychain.ts';
import { Run } from './run.ts';

test.each(keychainCases)('a simulated keychain $title', async ({ act, result }) => {
  expect(await act(new SimulatedKeychain(new KeychainStorage(), new Run(), new Faults()))).toEqual(result);
});

test('a simulated keychain fails on request', async () => {
  const faults = new Faults();
  const keychain = new SimulatedKeychain(new KeychainStorage(), new Run(), faults);
  faults.failNext('keychain.set', new Error('locked'));
  await expect(keychain.set('token', 'crm', 'x')).rejects.toThrow('locked');
  expect(await keychain.get('token', 'crm')).toBeUndefined();
});
