/*
 * Checks that a phone without room for more data neither loses a new record nor creates it twice,
 * and that its lists don't show outdated values. In the tests of new records, the server does its
 * work and then drops the answer, or a method of the cache is made to reject once with the error
 * of a full database. Afterwards the queue of pending writes is sent until it is empty, and the
 * copies on the server are counted: none would mean lost, and two would mean sent again as new.
 */
import { createSeed } from 'crm-server';
import { DatabaseError } from 'platform';
import { expect, test, vi } from 'vitest';
import { type model, offline, services, settlingTime, util } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;
const restPath = '/crmRestApi/resources/latest';

const manager = () => new services.DataManager();
const send = () => offline.PendingTransactionProcessor.getInstance().process();
const fullError = new DatabaseError('statement', 'database or disk is full');

async function start(): Promise<SignedInPhone> {
  const signedIn = await connect(createSeed({ accounts: 10 }));
  signedIn.runtime.provide(settlingTime, 0);
  await signIn();
  return signedIn;
}

async function fillInForm(): Promise<model.Row> {
  const row = await manager().createRow('accounts', DETAIL_VIEW);
  row.put('OrganizationName', 'Rook & Son');
  return row;
}

/** Sends the queue, and returns how many accounts called "Rook & Son" the server has. */
async function sendAndCountRecords(): Promise<number> {
  // Each try sends the queue and then asks whether writes are still pending, since one pass may
  // leave some behind.
  await expect.poll(() => send().then(() => manager().usePTQForCommit())).toBe(false);
  const page = await manager().fetchObjects('accounts', LIST_VIEW, ['default'], {}, '', 0, 50, remote);
  return page.getRows().filter((row) => row.get('OrganizationName') === 'Rook & Son').length;
}

test.for(['online', 'offline'])(
  'a new record whose answer is lost on a full phone is created once when its form is saved again %s',
  async (network) => {
    const { server, phone } = await start();
    const row = await fillInForm();
    phone.room.fillUp();
    // The server creates the record but its answer never arrives, so saving fails although the
    // record exists.
    server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
    await expect(manager().commitRow(row)).rejects.toThrow();
    phone.room.makeRoom();
    if (network === 'offline') phone.network.goOffline();
    await manager().commitRow(row);
    phone.network.goOnline();
    expect(await sendAndCountRecords()).toBe(1);
  },
);

test.for([true, false])(
  "a list shows the server's current values even if the phone can't store any more (GraphQL: %s)",
  async (enableGQL) => {
    const { server } = await connect(createSeed({ accounts: 10 }));
    await signIn({ enableGQL, graphQLApiKey: 'key of the test' });
    await services.ElasticEntityHandler.getInstance().createEntitiesMap();
    // With GraphQL off, the search service is asked instead, so each run covers one of the two.
    const request = { resourceName: 'accounts', queryNames: ['default'], useElastic: !enableGQL };
    const read = async () => {
      const brokerRequest = Object.assign(new services.DataBrokerRequest(), request);
      return (await services.DataBroker.getInstance().fetchObjects(brokerRequest)).rows;
    };
    const [first] = await read();
    // Set after the first read, so the phone may still hold the old name but has no room for the
    // new one.
    await (await offline.PersistenceManager.getInstance()).setMaximumStorageLimit(1);
    const headers = { ...signInHeaders, 'content-type': 'application/json' };
    const body = JSON.stringify({ OrganizationName: 'Rook & Son' });
    // This goes straight to the server, so the core doesn't learn of the change.
    await fetch(`${server.url}${restPath}/accounts/${first?.getPrimaryKeyValue()}`, { method: 'PATCH', headers, body });
    expect((await read()).map((row) => row.get('OrganizationName'))).toContain('Rook & Son');
  },
);

test("a new record counts as saved once it is on the phone, even if the phone couldn't note that the server's answer is missing", async () => {
  const { server } = await start();
  const row = await fillInForm();
  vi.spyOn(await offline.PersistenceManager.getInstance(), 'keepUnsent').mockRejectedValueOnce(fullError);
  server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
  await manager().commitRow(row);
  // The flag is read before the queue is sent, so it shows the outcome of commitRow alone.
  expect([row.isNewRow(), await sendAndCountRecords()]).toEqual([false, 1]);
});

test('a pending write creates its record once, even if the phone had no room for the answer', async () => {
  const { phone } = await start();
  phone.network.goOffline();
  await manager().commitRow(await fillInForm());
  phone.network.goOnline();
  // The first pass creates the record on the server but can't finish the entry, which therefore
  // stays in the queue for a second pass.
  vi.spyOn(await offline.PersistenceManager.getInstance(), 'finishSave').mockRejectedValueOnce(fullError);
  await send();
  expect(await manager().usePTQForCommit()).toBe(true);
  expect(await sendAndCountRecords()).toBe(1);
});
