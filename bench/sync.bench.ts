/*
 * Measures the offline queue of the core against a real server on this machine, with a simulated
 * phone as the platform. One measurement replays queued writes after the network returns, the
 * other adds commits to the queue while offline. Both start with a shared sign-in that caches the
 * accounts, then change the cached rows without a network. The phone, its database and its network
 * state are shared, so each measurement has to leave the queue empty for the next.
 */
import { createSeed, startServer } from 'crm-server';
import { applicationDefinition } from 'definition';
import { SimulatedPhone } from 'platform/simulated';
import { connection, model, offline, security, services, startCore, util } from 'vkcore';
import { measure } from './harness.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, LIST_VIEW } = util.Constants;
const pendingWrites = 500;
const commits = 50;

/**
 * One account for each pending write, so changing every account once gives exactly 500 writes.
 */
const seed = createSeed({ accounts: pendingWrites });
const [user] = seed.users;
const phone = new SimulatedPhone();
const manager = () => new services.DataManager();

const getAccounts = async (source: typeof local | typeof remote) =>
  (await manager().fetchObjects('accounts', LIST_VIEW, ['default'], {}, 'default', 0, pendingWrites, source)).getRows();

let signInDone: Promise<void> | undefined;

/**
 * Signs in on a phone, and caches the accounts of a server on this machine. The server runs until all measurements have
 * ended.
 */
function signIn(): Promise<void> {
  // Signs in once, however often measurements ask, because later calls get the same promise. A
  // failed sign-in is kept as well.
  signInDone ??= (async () => {
    phone.http.connectServer('https://crm.test', (await startServer({ seed })).url);
    startCore(await phone.start());
    services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
      getDefaultAppDefinition: async () => applicationDefinition(),
    });
    const authHeaders = { Authorization: `Basic ${btoa(`${user?.name}:${user?.password}`)}` };
    const properties = { host: 'crm.test', userName: user?.name ?? '', authHeaders };
    await security.AuthenticationManager.getInstance().bootstrap(
      Object.assign(new model.VKCoreProperties(), properties),
    );
    // Must happen while the phone is online: `changeOffline` later reads these accounts from the
    // device.
    await getAccounts(remote);
  })();
  return signInDone;
}

/**
 * Runs on across all rounds, so each row gets a text that no earlier round has written: the first
 * 500 rows get 0 to 499, the next ones start at 500.
 */
let count = 0;

/** Returns accounts with unsaved changes, on a phone without a network. */
async function changeOffline(): Promise<readonly model.Row[]> {
  await signIn();
  // An earlier round may have left the phone online, so this is set every time before the rows are
  // read.
  phone.network.goOffline();
  const rows = await getAccounts(local);
  for (const row of rows) row.put('NextStep', `Visit ${count++}`);
  return rows;
}

// Baseline: sending the same changes without a queue.
measure({
  name: 'sync/a replay of 500 queued writes',
  goal: 2.6,
  rounds: 5,
  prepare: async (side) => {
    const rows = await changeOffline();
    // Commits before the network returns, so that the writes are queued instead of sent. The
    // baseline gets the same changed rows but leaves them uncommitted, and sends them itself.
    if (side === 'work') for (const row of rows) await manager().commitRow(row);
    phone.network.goOnline();
    return rows;
  },
  work: async () => {
    const outcome = await offline.PendingTransactionProcessor.getInstance().process();
    // Checks the queue as well as the outcome, because a replay that stops early would look fast.
    const remaining = await (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();
    if (outcome !== 'success' || remaining.length > 0)
      throw new Error(`${outcome}: ${remaining.length} writes are still pending`);
  },
  baseline: async (rows) => {
    const handler = (await connection.ConnectionManagerFactory.getConnectionManager()).getRequestHandler();
    const headers = await handler.getRequestHeaders();
    // Waits for each response before sending the next request, and reuses the headers fetched once
    // before the loop.
    for (const row of rows) {
      const link = util.Utility.findSelfLinkFromRow(row) ?? '';
      await handler.doFetch(link, 'PATCH', { NextStep: row.get('NextStep') }, headers);
    }
  },
});

// Baseline: only adding the writes to the queue.
measure({
  name: 'sync/50 commits of one row offline',
  goal: 3.9,
  prepare: changeOffline,
  work: async (rows) => {
    for (const row of rows.slice(0, commits)) await manager().commitRow(row);
  },
  baseline: async (rows) => {
    const database = await offline.PersistenceManager.getInstance();
    // Takes the same 50 rows as the work, but builds each entry directly from the row's changes
    // instead of going through `commitRow`.
    for (const row of rows.slice(0, commits)) {
      const write = { type: 'u', objectType: 'accounts', primaryKey: String(row.getPrimaryKeyValue()) };
      const entry = Object.assign(new offline.PendingTransactionQDescrip(), write, {
        modifiedPayload: row.getChanges(),
      });
      await database.addToPendingTransactionQExclusiveLy(entry);
    }
  },
  // Both sides fill the queue, so it is emptied afterwards. Leftover entries would make the queue
  // longer from round to round.
  cleanUp: async () => {
    const database = await offline.PersistenceManager.getInstance();
    await database.deleteItemsFromPendingTransactionQ(await database.getPendingTransactionQ());
  },
});
