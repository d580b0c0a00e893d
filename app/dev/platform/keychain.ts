/*
 * Stores, reads and removes a secret in the platform's keychain. All three calls use the same
 * service name, so the typed key alone decides which entry they mean.
 */
import { Runtime } from 'vkcore';
import { actionsWithLog } from '../actions.ts';
import { labelledInput } from '../input.ts';
import { make } from '../make.ts';
import type { Piece } from '../piece.ts';

const service = 'workbench';

export const piece: Piece = {
  title: 'Keychain',
  render(host) {
    const { keychain } = Runtime.current.platform;
    const key = labelledInput('Key', 'pin');
    const secret = labelledInput('Secret', '2468');
    host.append(
      make('div', { className: 'workbench-form' }, key.field, secret.field),
      actionsWithLog({
        Store: () => keychain.set(key.input.value, service, secret.input.value),
        // Only null and undefined are replaced by the sentence; an empty secret would still be
        // returned as it is.
        Read: async () => (await keychain.get(key.input.value, service)) ?? 'Nothing is stored under this key',
        Remove: () => keychain.remove(key.input.value, service),
      }),
    );
  },
};
