/*
 * Checks what becomes of a user's writes when the server holds someone else's newer values under
 * the server-wins policy. Most tests follow one scheme: the phone opens an account, a write is
 * queued or its answer is held back, a colleague changes the same record directly on the server,
 * and the queue is sent. The final checks mostly read the server's own record, because the phone
 * may still show pending values. The colleague's change has to come after the row was opened, so
 * that the row is out of date when its write is sent.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { actions, model, offline, settlingTime, startCore, state, util } from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { change, create, findAccounts, manager, openAccount, remote, start } from './pendingWrites.ts';
import { database, readEntries, readQueue, send } from './queue.ts';
import { changeAsColleague, patch, post, readFromServer, restPath } from './serverRecords.ts';
import { signIn, signInHeaders } from './support.ts';

const { SERVER_WIN_POLICY } = util.Constants;

test('with the server-wins policy, an update that meets conflicts is tried three times', async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Visit' });
  phone.network.goOnline();
  // Nobody really changes the record here; the server just answers with 412 three times. The third
  // refusal reaches the try limit, so the entry is marked as failed, and no fourth request
  // follows.
  server.fail({ on: `PATCH ${restPath}/accounts/:key`, status: 412, times: 3 });
  await send();
  expect(server.requests.to(`PATCH ${restPath}/accounts/:key`)).toHaveLength(3);
  expect((await readEntries())[0]).toMatchObject({
    transactionStatus: 'failed',
    exception: 'Remote Update Failed - over try limit',
  });
});

// The user's own change is sent before the deletion in both cases, so the row being deleted is
// older than the server's record either way. Only a colleague's change may turn the 204 into a
// 412.
test.for([
  ['the same user', false, 204],
  ['another user too', true, 412],
] as const)(
  'with the server-wins policy, the server decides whether to delete a record changed by %s',
  async ([, isShared, status]) => {
    const { server, phone } = await start(SERVER_WIN_POLICY);
    const row = await openAccount();
    phone.network.goOffline();
    await change(row, { NextStep: 'Visit' });
    phone.network.goOnline();
    if (isShared) await changeAsColleague(server, row, { OrganizationName: 'Ballymore Dairy' });
    await send();
    await manager().deleteRow(row);
    expect(server.requests.to(`DELETE ${restPath}/accounts/:key`).at(-1)).toMatchObject({ status });
  },
);

test("another user's values win over each pending write, even if these are sent one by one", async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  // The connection drops before the server saves 'Call', so this write stays pending and the
  // offline one comes on top of it. NextStep is in both writes but URL only in the second, so the
  // colleague has to win against each of them.
  server.fail({ on: patch, drop: 'before the work' });
  await change(row, { NextStep: 'Call' });
  phone.network.goOffline();
  await change(row, { NextStep: 'Visit', URL: 'mine.test' });
  await changeAsColleague(server, row, { NextStep: 'Wait', URL: 'theirs.test' });
  phone.network.goOnline();
  await send();
  const saved = await openAccount();
  expect([await readQueue(), saved.get('NextStep'), saved.get('URL')]).toEqual([[], 'Wait', 'theirs.test']);
});

// The second case sends the queue first. The conflict has then already been met when the user
// saves the row, which was opened before that and still shows the old value.
test.for<[string, (row: model.Row) => Promise<unknown>]>([
  ['changes the record again', (row) => change(row, { NextStep: 'Visit' })],
  ['changes the record again after a conflict', (row) => send().then(() => change(row, { NextStep: 'Visit' }))],
  ['deletes the record', (row) => manager().deleteRow(row)],
])("another user's value wins over a pending change if the user %s", async ([, writeAgain]) => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
  phone.network.goOnline();
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  const shown = await openAccount();
  // The answer from the server has 'Wait', but the pending 'Call' is laid over it. The user's next
  // write thus starts from a row that never showed the colleague's value.
  expect(shown.get('NextStep')).toBe('Call');
  await writeAgain(shown);
  await send();
  expect([await readQueue(), (await readFromServer(server, row)).NextStep]).toEqual([[], 'Wait']);
});

test("another user's change during a save wins over the user's next change, which is still pending", async () => {
  const { server, phone, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  // The new note makes the save send a POST, which is the request whose answer is held below.
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  await change(row, { NextStep: 'Call' });
  phone.network.goOnline();
  const answer = holdAnswer(runtime, 'POST', restPath);
  const sending = send();
  await answer.arrived;
  // The server has already saved 'Call', but the phone doesn't know that yet. 'Visit' is therefore
  // queued behind a write that is still open, and the colleague's 'Wait' arrives between the two.
  await change(row, { NextStep: 'Visit' });
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  answer.release();
  await sending;
  // One pass may leave writes behind, so each round of the poll sends the queue again before
  // reading it.
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await readFromServer(server, row)).NextStep).toBe('Wait');
});

test.for<[string, boolean]>([
  ['a pending change after a lost answer', false],
  ["a change on a screen that still has the record's local key", true],
])("another user's value in a new record wins over %s", async ([, isSent]) => {
  const { server } = await start(SERVER_WIN_POLICY);
  // The server creates the record but its answer is lost, so the phone goes on using the local
  // key.
  server.fail({ on: post, drop: 'after the work' });
  const row = await create('accounts', { OrganizationName: 'Rook & Son', NextStep: 'Call' });
  if (isSent) await send();
  else await change(row, { NextStep: 'Visit' });
  // The phone's row lacks the server's key. A plain request next to the app finds the record by
  // its name, and the row built from it gives the colleague's change and the last check the real
  // key.
  const list = await fetch(`${server.url}${restPath}/accounts?limit=500`, { headers: signInHeaders });
  const accounts: readonly Readonly<Record<string, unknown>>[] = (await list.json()).items;
  const created = new model.Row(row.getDefinition(), {
    ...accounts.find((each) => each.OrganizationName === 'Rook & Son'),
  });
  await changeAsColleague(server, created, { NextStep: 'Wait' });
  if (isSent) {
    // Reading the list brings the colleague's value to the phone before the user saves the old
    // row, which still has the local key.
    await findAccounts('Rook & Son', remote);
    await change(row, { NextStep: 'Visit' });
  }
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await readFromServer(server, created)).NextStep).toBe('Wait');
});

test("a record isn't deleted if another user's value in it has won in the meantime", async () => {
  const { server, phone, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  phone.network.goOnline();
  // With the answer to the PATCH held back, the user deletes the record before the phone learns
  // about the conflict. The deletion must then be dropped too: the queue ends up empty, and the
  // record can still be read with 'Wait'.
  const answer = holdAnswer(runtime, 'PATCH', '/accounts/');
  const sending = send();
  await answer.arrived;
  await manager().deleteRow(row);
  answer.release();
  await sending;
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await readFromServer(server, row)).NextStep).toBe('Wait');
});

test("the log records that another user's values have won, even if the app ends at that moment", async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  phone.network.goOnline();
  const logging = vi.spyOn(offline.PendingTransactionProcessor.prototype, 'addToTransactionLog');
  // Ends the app at the moment when the log entry would be written. The promise never settles, so
  // no later step of this run can hide a lost entry.
  logging.mockImplementation(() => {
    phone.kill();
    return new Promise(() => {});
  });
  // Waiting for this call would block the test, because it depends on the promise above that never
  // settles.
  void send();
  await phone.killed;
  logging.mockRestore();
  // The spy has to be gone before the restart, or the second run couldn't write the log either.
  // The new core has its own runtime, so the settling time is set again.
  const runtime = startCore(await phone.start());
  onTestFinished(() => runtime.end());
  runtime.provide(settlingTime, 0);
  await signIn();
  await send();
  expect(await (await database()).getAllTransaxtionLogs()).toMatchObject([{ conflictData: { NextStep: 'Wait' } }]);
});

test("another user's change wins over one that the user makes before their save is answered", async () => {
  const { server, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  // Saves through the store, as a screen does, and with the same row object both times. Values
  // that are put into the row during the first save are therefore still in it for the second one.
  const save = () => state.store.dispatch(actions.commitRow('screen', { objectName: 'accounts' }, row));
  row.put('NextStep', 'Call');
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  const answer = holdAnswer(runtime, 'POST', restPath);
  const saving = save();
  await answer.arrived;
  row.put('NextStep', 'Visit');
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  answer.release();
  await saving;
  await save();
  expect(await readFromServer(server, row)).toMatchObject({ NextStep: 'Wait' });
});

test("another user's value wins over a field that the user changes during a save", async () => {
  const { server, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  const save = () => state.store.dispatch(actions.commitRow('screen', { objectName: 'accounts' }, row));
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  // The first save contains only URL, so it doesn't touch the colleague's NextStep. 'Visit' is
  // entered before the answer can show 'Wait', and the second save must keep 'Wait' while URL
  // stays the user's own.
  row.put('URL', 'own.test');
  const answer = holdAnswer(runtime, 'PATCH', '/accounts/');
  const saving = save();
  await answer.arrived;
  row.put('NextStep', 'Visit');
  answer.release();
  await saving;
  await save();
  expect(await readFromServer(server, row)).toMatchObject({ URL: 'own.test', NextStep: 'Wait' });
});
