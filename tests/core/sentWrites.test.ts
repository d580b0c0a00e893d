/*
 * Checks that a listener of `followSent` hears of a write that was queued and sent entirely
 * between two reads of the queue. The test ends the pauses between reads by hand, so it decides
 * when the next read may happen.
 */
import { followSent } from 'app/shell/followSent.ts';
import { expect, onTestFinished, test, vi } from 'vitest';
import { actions, passTime, services, state } from 'vkcore';
import { connect, signIn } from './support.ts';

test('screens are notified of a sent write even if it left the queue before they could see it there', async () => {
  const { phone, runtime, server } = await connect();
  const pauses: (() => void)[] = [];
  // Each pause leaves its `end` function in `pauses` and lasts until the test calls it.
  runtime.provide(passTime, () => new Promise((end) => pauses.push(end)));
  await signIn();
  const send = () => state.store.dispatch(actions.processPendingTransactionQ());
  await send();
  // The queue has been read, and the next read is pending.
  await expect.poll(() => pauses.length).toBe(1);
  const listener = vi.fn();
  onTestFinished(followSent(listener));

  // Without a connection, the commit has to go through the queue, which `send` then empties while
  // the watcher is still pausing.
  phone.network.goOffline();
  const manager = new services.DataManager();
  const row = await manager.createRow('accounts', 'edit');
  Object.assign(row.getCurrentValues(), { OrganizationName: 'Rook & Son' });
  await manager.commitRow(row);
  phone.network.goOnline();
  await send();
  expect(server.requests.to('POST /crmRestApi/resources/latest/accounts')).toHaveLength(1);
  // Ends the pause, so the watcher first reads the queue after the write has gone.
  pauses.shift()?.();
  await vi.waitFor(() => expect(listener).toHaveBeenCalledOnce());
});
