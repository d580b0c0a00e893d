/*
 * Describes the behavior of a keychain without naming an implementation: `act` uses an empty
 * keychain and returns what it saw, to be compared with `result`. The last two cases start several
 * calls at once, to reveal steps that are wrongly interleaved.
 */
import type { Keychain } from './keychain.ts';

interface Case {
  readonly title: string;
  /** Gets a keychain without secrets. */
  readonly act: (keychain: Keychain) => Promise<unknown>;
  readonly result: unknown;
}

/** Requirements for every keychain. */
export const keychainCases: readonly Case[] = [
  {
    title: 'stores a secret for each key of each service',
    act: async (keychain) => {
      await keychain.set('token', 'crm', 'first');
      // Replaces the first secret. The accent shows whether the text survives its conversion to
      // bytes and back.
      await keychain.set('token', 'crm', 'sécret');
      await keychain.set('token', 'chat', '');
      return [
        await keychain.get('token', 'crm'),
        await keychain.get('token', 'chat'),
        await keychain.get('crm', 'token'),
      ];
    },
    result: ['sécret', '', undefined],
  },
  {
    title: 'deletes only the removed secret',
    act: async (keychain) => {
      await keychain.set('a', 'crm', '1');
      await keychain.set('b', 'crm', '2');
      await keychain.remove('a', 'crm');
      // Removing a secret that doesn't exist must not reject.
      await keychain.remove('missing', 'crm');
      return [await keychain.get('a', 'crm'), await keychain.get('b', 'crm')];
    },
    result: [undefined, '2'],
  },
  {
    title: 'keeps only the first of several secrets that are added at the same time',
    act: async (keychain) => {
      // Any of the three may win, so the case checks only that all callers get the same secret,
      // that it's the stored one, and that a later `add` doesn't replace it.
      const added = await Promise.all(['1', '2', '3'].map((secret) => keychain.add('a', 'crm', secret)));
      const stored = await keychain.get('a', 'crm');
      return [
        new Set(added).size,
        added.includes(stored ?? ''),
        await keychain.add('a', 'crm', '4').then((last) => last === stored),
      ];
    },
    result: [1, true, true],
  },
  {
    title: 'can read all secrets if the first ones are stored at the same time',
    act: async (keychain) => {
      const keys = ['a', 'b', 'c', 'd'];
      // With an empty keychain, all four calls may find that there is no encryption key yet. If
      // each used its own, only the secrets that belong to the finally stored key could be read.
      await Promise.all(keys.map((key) => keychain.set(key, 'crm', key)));
      return Promise.all(keys.map((key) => keychain.get(key, 'crm')));
    },
    result: ['a', 'b', 'c', 'd'],
  },
];
