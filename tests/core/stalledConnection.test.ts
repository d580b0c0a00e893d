/*
 * Tests that writes get through when the server answers late or not at all, without taking effect
 * twice. A table supplies the kinds of writes, each with its preparation and a check of the
 * server's records. One group of tests holds the requests back on the phone and combines the
 * writes with ways in which the wait can end; the other lets a slow server finish its work. The
 * tests control the write timeout themselves, run the queue until nothing waits, and then ask the
 * server directly what it has stored.
 */
import { createSeed } from 'crm-server';
import type { SimulatedPhone } from 'platform/simulated';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  actions,
  type model,
  offline,
  type Runtime,
  services,
  settlingTime,
  startCore,
  state,
  untilReplayTimeout,
  untilWriteTimeout,
  util,
} from 'vkcore';
import { connect, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;
const accounts = '/crmRestApi/resources/latest/accounts';
/**
 * Both accounts must exist in the seeded company, or `open` throws.
 */
const [firstKey, secondKey] = [300100000000001, 300100000000002];

const manager = () => new services.DataManager();
const database = () => offline.PersistenceManager.getInstance();

async function open(PartyId: number): Promise<model.Row> {
  const page = await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], { PartyId }, '', 0, 1, remote);
  const [row] = page.getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

/** Makes requests other than reads wait for an answer forever. `restore` restores the connection. */
function stall({ platform: { http } }: Runtime) {
  // Keeps the original method bound to its object, because it is called as a plain function below.
  const send = http.request.bind(http);
  const onUnansweredWrite = vi.fn();
  // Reads still go through, so that records can be loaded while writes hang. A held-back write
  // never reaches the server.
  http.request = (request) =>
    request.method === 'GET'
      ? send(request)
      : new Promise((_, reject) => {
          onUnansweredWrite();
          // Only the request's own signal can end the wait. A request without one stays pending,
          // even after `restore`, which affects new requests only.
          request.signal?.addEventListener('abort', () => reject(new Error('Given up')));
        });
  return { onUnansweredWrite, restore: () => Object.assign(http, { request: send }) };
}

/**
 * Launches the app again on the same phone, so the new core has just what the device has stored.
 * The settling time belongs to a runtime and has to be provided again, and the cleanup in
 * `connect` ends only the first runtime.
 */
async function restart(phone: SimulatedPhone): Promise<void> {
  const runtime = startCore(await phone.start());
  onTestFinished(() => runtime.end());
  runtime.provide(settlingTime, 0);
  await signIn();
}

type ServerRecord = Readonly<Record<string, unknown>>;

/**
 * `prepare` does what needs a working connection and returns the write itself, which a test starts
 * once the trouble is set up. `isWritten` picks the records at `path` that show the effect, and
 * `count` is how many there must be: 2 for the joint save, 0 for the deletion, whose record must
 * be gone.
 */
const writes: readonly [
  name: string,
  prepare: () => Promise<() => Promise<unknown>>,
  path: string,
  isWritten: (item: ServerRecord) => boolean,
  count: number,
][] = [
  [
    'a new record',
    async () => {
      const row = await manager().createRow('accounts', 'edit');
      row.put('OrganizationName', 'Rook & Son');
      return () => manager().commitRow(row);
    },
    accounts,
    ({ OrganizationName }) => OrganizationName === 'Rook & Son',
    1,
  ],
  [
    'two records saved together',
    async () => {
      const rows = [await open(firstKey), await open(secondKey)];
      for (const row of rows) row.put('NextStep', 'Rook');
      // Saves both rows in one commit, which has to reach the server as a single request.
      return () => manager().commitRows(rows);
    },
    accounts,
    ({ NextStep }) => NextStep === 'Rook',
    2,
  ],
  [
    'a new note',
    async () => {
      const row = await open(firstKey);
      Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
      return () => manager().commitRow(row);
    },
    `${accounts}/${firstKey}/child/Note`,
    ({ NoteTxt }) => NoteTxt === 'QQ==',
    1,
  ],
  [
    'a deletion',
    async () => {
      const row = await open(firstKey);
      return () => manager().deleteRow(row);
    },
    accounts,
    ({ PartyId }) => PartyId === firstKey,
    0,
  ],
  [
    'a method call',
    async () => {
      // The lead is saved during the preparation, so that only its conversion meets the trouble.
      // The resulting opportunity is recognized by the lead's name.
      const created = await manager().createRow('leads', 'edit');
      created.put('Name', 'Rook');
      const lead = await manager().commitRow(created);
      return () => manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
    },
    '/crmRestApi/resources/latest/opportunities',
    ({ Name }) => Name === 'Rook',
    1,
  ],
  [
    'a favorite',
    async () => {
      const row = await open(firstKey);
      return async () => state.store.dispatch(actions.toggleFavorite('screen', { objectName: 'accounts' }, row));
    },
    '/mobileRestApi/favorites',
    ({ key }) => key === String(firstKey),
    1,
  ],
];

/**
 * The first two end with the write timeout. The second also lets an attempt of the queue go
 * unanswered.
 */
const interruptions = [
  'no answer comes',
  'the retry gets no answer either',
  'the phone goes offline',
  'the app dies',
] as const;

// Six writes with four interruptions each make 24 cases, less the one filtered out: 23. The
// interruption comes first in each case because the title names it first.
test.for(
  writes.flatMap((write) =>
    interruptions
      // The outcome of an unanswered method call is unknown, so the queue waits for it until the connection ends.
      .filter((end) => write[0] !== 'a method call' || end !== 'the retry gets no answer either')
      .map((end) => [end, ...write] as const),
  ),
)(
  'when %s, %s is stored on the device and reaches the server once',
  async ([interruption, name, prepare, path, isWritten, count]) => {
    const seed = createSeed({ accounts: 10 });
    const settings = {
      ...seed.app?.settings,
      offline: { readEnabled: true, writeEnabled: true, primingEnabled: false },
    };
    const { phone, runtime, server } = await connect({ ...seed, app: { ...seed.app, settings } });
    runtime.provide(settlingTime, 0);
    let endTimeout = () => {};
    // All writes share this promise. None times out before `endTimeout` is called, and from then
    // on the timeout counts as over for later writes too.
    const writeTimeout = new Promise<void>((resolve) => {
      endTimeout = resolve;
    });
    runtime.provide(untilWriteTimeout, () => writeTimeout);
    await signIn();
    // Has to come before `stall`, since a preparation may itself write to the server and would
    // then hang.
    const write = await prepare();
    const connection = stall(runtime);
    const writing = write();
    // The app may die before it can tell how the write has ended.
    writing.catch(() => {});
    // The interruption must hit a request that is already under way. If it came sooner, the write
    // could go to the queue without ever having been sent.
    await vi.waitUntil(() => connection.onUnansweredWrite.mock.calls.length > 0);
    if (interruption === 'the app dies') {
      await restart(phone);
    } else {
      if (interruption === 'the phone goes offline') phone.network.goOffline();
      else endTimeout();
      // The write must end without an error although no answer came, because the device has stored
      // it.
      await writing;
      await vi.waitUntil(() => state.store.getState().ptq.transactions?.data?.length);
      if (interruption !== 'the phone goes offline') {
        // The queue waits for the first request before it sends the write again.
        runtime.provide(untilReplayTimeout, async () => {});
        // The wait ends at once in this round, so the write stays in the queue.
        await offline.PendingTransactionProcessor.getInstance().process();
        runtime.provide(untilReplayTimeout, untilReplayTimeout.fallback);
      }
      if (interruption === 'the retry gets no answer either') {
        // Lets the replay timeout end only after another request was sent. With one request
        // counted so far, it ends at the second, so this round surely contains an unanswered
        // retry.
        const countBefore = connection.onUnansweredWrite.mock.calls.length;
        runtime.provide(untilReplayTimeout, () =>
          expect.poll(() => connection.onUnansweredWrite.mock.calls.length).toBeGreaterThan(countBefore),
        );
        await offline.PendingTransactionProcessor.getInstance().process();
        runtime.provide(untilReplayTimeout, untilReplayTimeout.fallback);
      }
      connection.restore();
      phone.network.goOnline();
    }
    // The write must still be waiting here. This shows that the rounds below are what brings it to
    // the server.
    expect(await (await database()).hasWaitingWrites()).toBe(true);
    if (name === 'a method call') {
      // The server may have executed the method, so the user decides.
      const readState = async () => (await (await database()).getPendingTransactionQ())[0]?.transactionStatus;
      // Each poll runs the queue once more, then reads the status of its first entry.
      await expect
        .poll(() => offline.PendingTransactionProcessor.getInstance().process().then(readState))
        .toBe('failed');
      // Decides for the user to send the call again.
      await (await database()).retryPendingTransactions();
    }
    // Runs the queue round by round until new commits no longer have to go through it.
    await expect
      .poll(() =>
        offline.PendingTransactionProcessor.getInstance()
          .process()
          .then(() => manager().usePTQForCommit()),
      )
      .toBe(false);
    // Asks the server itself, as only its records can show a lost or repeated write. The limit is
    // far above the ten seeded accounts, so a new one can't fall outside the answer.
    const answer = await fetch(`${server.url}${path}?limit=500`, { headers: signInHeaders });
    const { items } = (await answer.json()) as { readonly items: readonly ServerRecord[] };
    expect(items.filter(isWritten)).toHaveLength(count);
  },
);

test.for(writes)(
  'while a slow server is still working on %s, it gets no second request',
  async ([, prepare, path, isWritten, count]) => {
    const { runtime, server } = await connect(createSeed({ accounts: 10 }));
    runtime.provide(settlingTime, 0);
    await signIn();
    const write = await prepare();
    let endTimeout = () => {};
    const writeTimeout = new Promise<void>((resolve) => {
      endTimeout = resolve;
    });
    runtime.provide(untilWriteTimeout, () => writeTimeout);
    // Forgets the requests of the sign-in and the preparation, so that the count below covers the
    // write alone.
    server.requests.clear();
    server.fail({ on: '* /*', delay: 300, times: Infinity });
    const writing = write();
    // Ends the timeout only when the device has stored the write, while the slow server still has
    // its request.
    await vi.waitUntil(async () => (await database()).hasWaitingWrites());
    endTimeout();
    await writing;
    await expect
      .poll(() =>
        offline.PendingTransactionProcessor.getInstance()
          .process()
          .then(() => manager().usePTQForCommit()),
      )
      .toBe(false);
    // The queue must have waited for the outcome of the first request instead of sending another.
    // Reads are left out, since they change nothing on the server.
    expect(server.requests.to('* /*').filter(({ method }) => method !== 'GET')).toHaveLength(1);
    const answer = await fetch(`${server.url}${path}?limit=500`, { headers: signInHeaders });
    const { items } = (await answer.json()) as { readonly items: readonly ServerRecord[] };
    expect(items.filter(isWritten)).toHaveLength(count);
  },
);

test('after an unanswered request, later ones fail or stay pending at once until the connection is back', async () => {
  const { runtime, server } = await connect(createSeed({ accounts: 10 }));
  runtime.provide(settlingTime, 0);
  // Makes the first check give up soon on its unanswered request, from which the core learns that
  // the server is silent.
  runtime.provide(services.DuplicateProvider.timeout, 20);
  // Disables the timeout of writes, so that the save can't depend on it.
  runtime.provide(untilWriteTimeout, () => new Promise<void>(() => {}));
  await signIn();
  const row = await manager().createRow('accounts', 'edit');
  row.put('OrganizationName', 'Rook & Son');
  const connection = stall(runtime);
  const check = () =>
    services.DuplicateProvider.getInstance().getDuplicatesDataRemote('accounts', undefined, row.copy());
  await expect(check()).rejects.toThrow();
  const countBefore = connection.onUnansweredWrite.mock.calls.length;
  // This check fails because of the earlier silence, as its message tells, and not after a wait of
  // its own.
  await expect(check()).rejects.toThrow('does not answer');
  // The write timeout never ends in this test, so the commit can only finish by leaving the write
  // in the queue at once. The unchanged count proves that neither it nor the second check sent a
  // request.
  await manager().commitRow(row);
  expect(connection.onUnansweredWrite.mock.calls.length).toBe(countBefore);
  connection.restore();
  // Gets an answer from the server over the restored connection before the queue runs again.
  await open(firstKey);
  await expect
    .poll(() =>
      offline.PendingTransactionProcessor.getInstance()
        .process()
        .then(() => manager().usePTQForCommit()),
    )
    .toBe(false);
  const created = server.requests.to(`POST ${accounts}`);
  // A single creation with status 201 shows that the pending write was sent once and accepted.
  expect(created.map(({ status }) => status)).toEqual([201]);
});
