/*
 * Checks the report about lost writes by committing a change offline and starting the core twice
 * more on the same phone. The number kept under last_waiting_write in the local store must agree
 * with the writes that the database still holds. The first restart finds them equal and reports
 * nothing.
 */
import { expect, test, vi } from 'vitest';
import { offline, services, startCore, util, webstore } from 'vkcore';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;

test('the next start reports whether the phone has lost a change', async () => {
  const { phone } = await connect();
  await signIn();
  const page = ['accounts', DETAIL_VIEW, ['default'], { PartyId: 300100000000001 }, undefined, 0, 1, remote] as const;
  const [row] = (await new services.DataManager().fetchObjects(...page)).getRows();
  phone.network.goOffline();
  row?.put('NextStep', 'Call');
  if (row) await new services.DataManager().commitRow(row);
  const lastWriteNumber = () => Number(webstore.WebStoreFactory.getLocalStore().get('last_waiting_write'));
  // The number may be stored after the commit has ended, so it is polled.
  await expect.poll(lastWriteNumber).toBeGreaterThan(0);

  const startAgain = async () => {
    const runtime = startCore(await phone.start());
    const onLoss = vi.fn();
    runtime.provide(offline.reportDatabaseLoss, onLoss);
    await signIn();
    return onLoss.mock.calls;
  };
  expect(await startAgain()).toEqual([]);
  // Simulates that the phone has lost another write after this one.
  webstore.WebStoreFactory.getLocalStore().set('last_waiting_write', lastWriteNumber() + 1);
  // The number is now one too high, while the database still has the one real write.
  expect(await startAgain()).toEqual([[{ keptWrites: 1, mayHaveLostWrites: true }]]);
});
