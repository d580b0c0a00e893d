/*
 * Follows changes to records from the store's actions through the queue of pending writes to the
 * server. Each test starts with a signed-in phone and an open list of accounts, and most go
 * offline to fill the queue, then discard, retry or send its entries. Results are checked in two
 * places: the list, row and queue state that the user sees, and the server itself, which is read
 * directly. Much of the work continues after a dispatch has resolved, so the tests wait for the
 * state to change.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { actions, type model, offline, services, state, untilWriteTimeout } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const { store } = state;
const key = 'screen';
const accounts = { objectName: 'accounts', query: { name: ['default'] }, limit: 20, type: 'list' };
const accountsPath = '/crmRestApi/resources/latest/accounts';

let signedIn: SignedInPhone;

beforeEach(async () => {
  signedIn = await connect();
  await signIn();
  await open(accounts);
});

/**
 * Resolves once the first row belongs to the requested resource and the remote load is over.
 * Without the resource check, the rows of the previous list under the same key would count as
 * loaded. An empty list never counts as open, so the wait times out.
 */
async function open(request: Parameters<typeof actions.fetchObjects>[1]): Promise<void> {
  await store.dispatch(actions.fetchObjects(key, request));
  const isOpen = () => rows()[0]?._getResourceName() === request.objectName;
  await vi.waitUntil(() => isOpen() && store.getState().list[key]?.isRemoteLoading === false);
}

const rows = () => store.getState().list[key]?.data?.getRows() ?? [];
const outcome = (entryKey = key) => store.getState().row[entryKey];
const pendingWrites = () => store.getState().ptq.transactions?.data ?? [];

function firstRow(): model.Row {
  const [row] = rows();
  if (!row) throw new Error('The list is empty');
  return row;
}

/** Restores the network, and sends the pending writes. */
async function goOnline(): Promise<void> {
  signedIn.phone.network.goOnline();
  await store.dispatch(actions.processPendingTransactionQ());
}

/**
 * Bypasses the app and its caches, so the answer is the server's own state. The body is undefined
 * for an error status such as 404.
 */
async function readServer(path: string): Promise<{ readonly status: number; readonly body: unknown }> {
  const answer = await fetch(signedIn.server.url + path, { headers: signInHeaders });
  return { status: answer.status, body: answer.ok ? await answer.json() : undefined };
}

test('a favorite reaches the server immediately, or later if the phone is offline, and is undone if the server refuses it', async () => {
  // The server stores tasks as activities.
  const tasks = { ...accounts, objectName: 'tasks' };
  await open(tasks);
  const row = firstRow();
  const readFavorites = async () => (await readServer('/mobileRestApi/favorites')).body;
  const ofRow = { type: 'activities', key: String(row.getPrimaryKeyValue()) };
  const toggle = () => store.dispatch(actions.toggleFavorite(key, tasks, row, store.getState().list[key]?.data));
  const entry = () => outcome(`favorite_tasks_${ofRow.key}`);
  // Keeps the data object itself, because the wait below detects the update by a change of
  // identity.
  const listBefore = store.getState().list[key]?.data;

  await toggle();
  await vi.waitUntil(() => store.getState().list[key]?.data !== listBefore);
  expect([row.isFavorite(), entry()?.success]).toEqual([true, true]);
  await vi.waitFor(async () => expect(await readFavorites()).toEqual({ items: [ofRow] }));

  signedIn.phone.network.goOffline();
  await toggle();
  // The write has to be in the queue before the network returns, or there would be nothing to
  // send.
  await vi.waitUntil(() => pendingWrites().length === 1);
  expect(row.isFavorite()).toBe(false);
  await goOnline();
  await vi.waitUntil(() => pendingWrites().length === 0);
  expect(await readFavorites()).toEqual({ items: [] });

  // The row is no favorite at this point, so the toggle tries to add it. The refusal has to turn
  // the flag back to false.
  signedIn.server.fail({ on: 'PUT /mobileRestApi/favorites/*', status: 403 });
  await toggle();
  await vi.waitUntil(() => entry()?.success === false);
  expect(row.isFavorite()).toBe(false);
  await store.dispatch(actions.fetchUserMarkedFavorites(key));
  expect(store.getState().favorites[key]?.data?.getRowCount()).toBe(0);
});

test("discarding a deletion restores a pending favorite, and discarding the favorite restores the server's state", async () => {
  const row = firstRow();
  const discardFirst = () => store.dispatch(actions.deletePTQTransactions([pendingWrites()[0]?.seqNo ?? 0]));
  const toggleFavorite = async (count: number) => {
    await store.dispatch(actions.toggleFavorite(key, accounts, row));
    await vi.waitUntil(() => pendingWrites().length === count);
  };
  signedIn.phone.network.goOffline();
  await toggleFavorite(1);
  // The second toggle reverses the first but is queued as a write of its own. Discarding the first
  // then has to empty the queue, not leave the reversal behind.
  await toggleFavorite(2);
  await discardFirst();
  await vi.waitUntil(() => pendingWrites().length === 0);

  await toggleFavorite(1);
  await store.dispatch(actions.deleteRow(key, accounts, row));
  // The deletion takes the place of the pending favorite at the head of the queue. Discarding it
  // brings the favorite back, and a second discard is needed to empty the queue.
  await vi.waitUntil(() => pendingWrites()[0]?.type === 'd');
  await discardFirst();
  await vi.waitUntil(() => pendingWrites()[0]?.type === 'f');
  await discardFirst();
  await vi.waitUntil(() => pendingWrites().length === 0);
  await store.dispatch(actions.fetchUserMarkedFavorites(key));
  expect(store.getState().favorites[key]?.data?.getRowCount()).toBe(0);
});

test('a deleted record leaves its list, online and offline, and comes back if the deletion is discarded', async () => {
  const [first, second, third] = rows();
  if (!first || !second || !third) throw new Error('The list is too short');
  const statusOf = async (row: model.Row) => (await readServer(`${accountsPath}/${row.getPrimaryKeyValue()}`)).status;
  await store.dispatch(actions.deleteRow(key, accounts, first));
  // Online, the deletion has reached the server by the time the dispatch resolves.
  expect([rows().includes(first), await statusOf(first)]).toEqual([false, 404]);

  signedIn.phone.network.goOffline();
  await store.dispatch(actions.deleteRow(key, accounts, second));
  await store.dispatch(actions.deleteRow(key, accounts, third));
  await vi.waitUntil(() => pendingWrites().length === 2);
  // The list was opened with a limit of 20; one online and two offline deletions leave 17.
  expect(rows()).toHaveLength(17);
  // Index 1 is the deletion of the third record, as the queue keeps the order of the commits. It
  // has to be discarded before the network returns, or it would be sent too.
  await store.dispatch(actions.deletePTQTransactions([pendingWrites()[1]?.seqNo ?? 0]));
  await goOnline();
  await vi.waitUntil(() => pendingWrites().length === 0);
  expect([await statusOf(second), await statusOf(third)]).toEqual([404, 200]);
});

test('the user sees why the server refuses a save, and can retry a pending one', async () => {
  const row = firstRow();
  const path = `${accountsPath}/${row.getPrimaryKeyValue()}`;
  const body = { 'o:errorDetails': [{ detail: 'The account is closed' }] };
  const refuse = () => signedIn.server.fail({ on: `PATCH ${path}`, status: 400, body });
  // A refusal is used up by one request, so it is set again before the replay below.
  refuse();
  row.put('OrganizationName', 'Rook & Son');
  await expect(store.dispatch(actions.commitRow(key, accounts, row))).rejects.toThrow();
  expect(outcome()).toMatchObject({ success: false, error: 'The account is closed', errorCode: 'VK-400' });

  signedIn.phone.network.goOffline();
  // The refused change is still in the row, so it can be committed again without another edit.
  await store.dispatch(actions.commitRow(key, accounts, row));
  refuse();
  await goOnline();
  await vi.waitUntil(() => pendingWrites()[0]?.transactionStatus === 'failed');
  // No refusal is left for this attempt, so the server accepts the write and the queue empties.
  await store.dispatch(actions.retryPTQTransactions(pendingWrites().map(({ seqNo }) => seqNo)));
  await vi.waitUntil(() => pendingWrites().length === 0);
  expect((await readServer(path)).body).toMatchObject({ OrganizationName: 'Rook & Son' });
});

test('a refused write is sent again even if the user retries it while other writes are being sent', async () => {
  const refusedPath = `${accountsPath}/${firstRow().getPrimaryKeyValue()}`;
  const slowPath = `${accountsPath}/${rows()[1]?.getPrimaryKeyValue()}`;
  signedIn.phone.network.goOffline();
  for (const [index, row] of rows().slice(0, 2).entries()) {
    row.put('OrganizationName', `Rook & Son ${index}`);
    await store.dispatch(actions.commitRow(key, accounts, row));
  }
  signedIn.server.fail({ on: `PATCH ${refusedPath}`, status: 400 });
  signedIn.server.fail({ on: `PATCH ${slowPath}`, delay: 500 });
  // Deliberately not awaited: the retry has to happen while the second write is still waiting for
  // its answer, which takes 500 ms.
  const replay = goOnline();
  await vi.waitUntil(() => pendingWrites()[0]?.transactionStatus === 'failed');
  await store.dispatch(actions.retryPTQTransactions([pendingWrites()[0]?.seqNo ?? 0]));
  await replay;
  // The running replay or a later one has to pick up the retried write; if it were overlooked, the
  // queue would never empty.
  await vi.waitUntil(() => pendingWrites().length === 0);
  expect((await readServer(refusedPath)).body).toMatchObject({ OrganizationName: 'Rook & Son 0' });
});

test("a late answer doesn't overwrite what the user has typed since", async () => {
  const row = firstRow();
  const address = `${accountsPath}/${row.getPrimaryKeyValue()}`;
  signedIn.server.fail({ on: `PATCH ${address}`, delay: 400 });
  // The commit stops waiting after 50 ms, while the answer takes 400 ms. The number typed next
  // therefore comes before the answer.
  signedIn.runtime.provide(untilWriteTimeout, () => new Promise((resolve) => setTimeout(resolve, 50)));
  row.put('OrganizationName', 'Rook & Son');
  await new services.DataManager().commitRow(row);
  row.put('PhoneNumber', '+353 7');
  const processor = offline.PendingTransactionProcessor.getInstance();
  await processor.process();
  // An empty queue means that the late answer has been processed, so the phone number is checked
  // only after it could have been overwritten.
  await vi.waitUntil(async () => (await processor.getPTQEntriesWithRows()).length === 0);
  expect(row.get('PhoneNumber')).toBe('+353 7');
  // The second commit shows that the number also still counts as a change and reaches the server,
  // rather than just staying visible in the row.
  await new services.DataManager().commitRow(row);
  expect((await readServer(address)).body).toMatchObject({ OrganizationName: 'Rook & Son', PhoneNumber: '+353 7' });
});
