/*
 * Checks what remains on the device and the server after a user discards writes that still wait to
 * be sent. The tests create or change records, often offline, discard entries of the queue, send
 * the rest, and compare the queue with the server's records. Many of them lose a request at a
 * chosen point: dropped 'before the work', it has changed nothing on the server; dropped 'after
 * the work', the server has done it but the device doesn't know. In the second case, discarding an
 * entry on the device isn't enough, and the server's record has to be undone too.
 */
import type { Fault } from 'crm-server';
import { expect, onTestFinished, test, vi } from 'vitest';
import { actions, offline, state, util } from 'vkcore';
import { change, create, findAccounts, local, manager, openAccount, remote, start } from './pendingWrites.ts';
import { database, discard, readEntries, readQueue, send } from './queue.ts';
import { changeAsColleague, patch, readFromServer, restPath } from './serverRecords.ts';
import { signInHeaders } from './support.ts';

const { LIST_VIEW, CONFLICT_RESOLUTION_POLICY, SERVER_WIN_POLICY } = util.Constants;

test("a new record that is deleted before its answer comes doesn't stay on the server", async () => {
  const { server } = await start();
  // The server creates the account but its answer is lost, so the device still takes the record
  // for unsent.
  server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
  const row = await create('accounts', { OrganizationName: 'Rook & Son' });
  await manager().deleteRow(row);
  expect(await findAccounts('Rook & Son')).toEqual([]);
  await send();
  expect(server.requests.to(`* ${restPath}/accounts/:key`).at(-1)).toMatchObject({ method: 'DELETE', status: 204 });
  // The single POST shows that the record wasn't created a second time just to be deleted.
  expect([await readQueue(), server.requests.to(`POST ${restPath}/accounts`).length]).toEqual([[], 1]);
});

test.for([undefined, SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY])(
  "a discarded new task doesn't stay on the server, which has added participants to it (policy %s)",
  async (policy) => {
    // Without a policy, start uses its own default.
    const { server } = await start(policy);
    server.fail({ on: `POST ${restPath}/activities`, drop: 'after the work' });
    await create('activities', { ActivityFunctionCode: 'TASK', Subject: 'Order seals' });
    const [entry] = await readEntries();
    await discard(entry);
    // Undoing the task may take more than one pass, so the test sends until the queue is empty.
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    expect(server.requests.to(`DELETE ${restPath}/activities/:key`)).toMatchObject([{ status: 204 }]);
  },
);

test("a discarded new contact doesn't stay on the server if its account was new, too", async () => {
  const { server, phone } = await start();
  phone.network.goOffline();
  const account = await create('accounts', { OrganizationName: 'Rook & Son' });
  // The contact refers to the key that the account has on the device before the server knows it.
  await create('contacts', { PersonLastName: 'Rook', AccountPartyId: account.getPrimaryKeyValue() });
  server.fail({ on: `POST ${restPath}/contacts`, drop: 'after the work' });
  phone.network.goOnline();
  await send();
  // The account has gone through by now, so the first entry left is the contact.
  const [entry] = await readEntries();
  await discard(entry);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect(server.requests.to(`DELETE ${restPath}/contacts/:key`)).toMatchObject([{ status: 204 }]);
});

test("a discarded new record stays on the server if another user has changed it, even if the user's values win", async () => {
  const { server, phone } = await start();
  server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
  await create('accounts', { OrganizationName: 'Rook & Son', NextStep: 'Call' });
  // Cuts off just the phone. The direct requests below still reach the server and play the other
  // user.
  phone.network.goOffline();
  // The & in the name is written as %26, or it would end the query parameter.
  const { items } = await (
    await fetch(`${server.url}${restPath}/accounts?q=OrganizationName='Rook %26 Son'`, { headers: signInHeaders })
  ).json();
  await fetch(`${server.url}${restPath}/accounts/${items[0].PartyId}`, {
    method: 'PATCH',
    headers: { ...signInHeaders, 'content-type': 'application/json' },
    body: JSON.stringify({ NextStep: 'Signed' }),
  });
  const [entry] = await readEntries();
  await discard(entry);
  phone.network.goOnline();
  // The queue has to become empty although the record stays: the discarded write must neither
  // delete it nor wait forever.
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await findAccounts('Rook & Son', remote)).map((row) => row.get('NextStep'))).toEqual(['Signed']);
});

// Covers a contact that the server has never seen, one that it has stored without the device
// knowing, and one that is deleted instead of discarded.
test.for([
  { isSent: false, isDeleted: false },
  { isSent: true, isDeleted: false },
  { isSent: false, isDeleted: true },
])('discarding or deleting a new contact keeps a deal that mentions it: %j', async ({ isSent, isDeleted }) => {
  const { server, phone } = await start();
  phone.network.goOffline();
  const contact = await create('contacts', { PersonLastName: 'Tact' });
  const key = contact.getPrimaryKeyValue();
  const deal = await manager().createRow('opportunities', 'edit');
  // The deal mentions the contact in two places, as its primary contact and in a child row, and
  // both have to be cleared.
  Object.assign(deal.currentValues, { Name: 'Keep me', PrimaryContactId: key, PrimaryContactPartyName: 'Tact' });
  const item = deal.getChildRow('OpportunityContact', deal.addNewChildRow('OpportunityContact')) ?? {};
  Object.assign(item, { PERPartyId: key, PartyName: 'Tact', RoleCode: 'BUYER' });
  await manager().commitRow(deal);
  const [entry] = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
  // The deal can exist without the contact, so it doesn't count as dependent and isn't discarded
  // along with it.
  expect(entry?.dependentSeqNos).toEqual([]);
  if (isSent) {
    server.fail({ on: `POST ${restPath}/contacts`, drop: 'after the work' });
    phone.network.goOnline();
    await send();
    // Back offline, so that the contact is discarded before the device can find out that the
    // server has it.
    phone.network.goOffline();
  }
  if (isDeleted) await manager().deleteRow(contact);
  else await discard(entry);
  const { rows } = await manager().fetchObjects('opportunities', LIST_VIEW, ['default'], {}, '', 0, 50, local);
  const { RecordSet, PrimaryContactId, PrimaryContactPartyName } =
    rows.find((each) => each.get('Name') === 'Keep me')?.currentValues ?? {};
  // Without its own defaults, the deal would disappear from lists.
  expect([RecordSet, PrimaryContactId, PrimaryContactPartyName]).toEqual(['RECORDS_RESOURCE', undefined, undefined]);
  // A screen may still show the record.
  await state.store.dispatch(actions.toggleFavorite('screen', { objectName: 'contacts' }, contact));
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const read = async (path: string) =>
    (await (await fetch(`${server.url}${restPath}/${path}`, { headers: signInHeaders })).json()).items;
  const deals = await read("opportunities?q=Name='Keep me'&expand=OpportunityContact");
  expect(deals).toMatchObject([{ OpportunityContact: { items: [] } }]);
  // Treats a missing field like null, since either means that the deal has no primary contact.
  expect([deals[0].PrimaryContactId ?? null, deals[0].PrimaryContactPartyName ?? null]).toEqual([null, null]);
  expect(await read("contacts?q=PersonLastName='Tact'")).toEqual([]);
});

test('discarding a new lead also discards calls that only belong to it', async () => {
  const { phone } = await start();
  phone.network.goOffline();
  const [account] = await findAccounts('Ballymore Creamery');
  const lead = await create('leads', { Name: 'Made twice' });
  const LeadId = lead.getPrimaryKeyValue();
  const call = await create('interactions', { Subject: 'Call', LeadId });
  // Belongs to the lead only by way of the call, so finding it takes a second step.
  await create('wrapUps', { CallNotes: 'Wants a quote', InteractionId: call.getPrimaryKeyValue() });
  // This call also belongs to an account and therefore outlives the lead.
  await create('interactions', { Subject: 'Visit', LeadId, AccountPartyId: account?.getPrimaryKeyValue() });
  await create('tasks', { Subject: 'Send a quote', LeadId });
  const [entry, ...others] = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
  // After the lead, the queue holds the call, its notes, the visit and the task. The first two
  // depend on the lead, so discarding it removes three of five entries and leaves two.
  expect(entry?.dependentSeqNos).toEqual(others.slice(0, 2).map(({ seqNo }) => seqNo));
  await discard(entry);
  expect(await readQueue()).toHaveLength(2);
});

test('discarding a new call also discards its notes', async () => {
  const { server, phone } = await start();
  phone.network.goOffline();
  const call = await create('interactions', { Subject: 'Call' });
  await create('wrapUps', { CallNotes: 'Wants a quote', InteractionId: call.getPrimaryKeyValue() });
  const [entry, notes] = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
  expect(entry?.dependentSeqNos).toEqual([notes?.seqNo]);
  await discard(entry);
  expect(await readQueue()).toEqual([]);
  phone.network.goOnline();
  await send();
  // The call and its notes were discarded before the phone went online, so the server must not
  // have received anything.
  expect(server.requests.to('POST /crmRestApi/*')).toEqual([]);
});

test('canceling earlier saves leaves the last save complete, even if another user changes the record', async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  const note = row.getChildRow('Note', row.addNewChildRow('Note'));
  // Set once, before the first save. The later saves change just the text, so the last one must
  // still carry this value after the first two are discarded.
  Object.assign(note ?? {}, { VisibilityCode: 'PRIVATE' });
  phone.network.goOffline();
  for (const NoteTxt of ['QQ==', 'QUI=', 'Qg==']) {
    Object.assign(note ?? {}, { NoteTxt });
    await change(row, { NextStep: NoteTxt });
  }
  const queue = await readEntries();
  for (const entry of queue.slice(0, 2)) await discard(entry);
  // Changes a field that the user hasn't touched. Even though the server's values win, this must
  // not cost the user the last save.
  await changeAsColleague(server, row, { PhoneNumber: '1' });
  phone.network.goOnline();
  await send();
  const saved = await openAccount();
  const notes = Object(saved.get('Note')).items;
  const lastNote = { NoteTxt: 'Qg==', VisibilityCode: 'PRIVATE' };
  expect([await readQueue(), saved.get('NextStep'), notes.at(-1)]).toMatchObject([[], 'Qg==', lastNote]);
});

test("discards all pending writes together, except one that can't be discarded", async () => {
  const { phone } = await start();
  phone.network.goOffline();
  const discardAll = async () => {
    const queue = await readEntries();
    // Passes all the numbers in one action, which lets the app remove the entries together.
    await state.store.dispatch(actions.deletePTQTransactions(queue.map(({ seqNo }) => seqNo)));
  };
  const account = await create('accounts', { OrganizationName: 'Rook & Son' });
  await create('contacts', { PersonLastName: 'Rook', AccountPartyId: account.getPrimaryKeyValue() });
  for (const row of await findAccounts('Ballymore Creamery')) await change(row, { NextStep: 'Visit' });
  const remove = vi.spyOn(await database(), 'deleteItemsFromPendingTransactionQ');
  onTestFinished(() => remove.mockRestore());
  await discardAll();
  // One call for the whole queue shows that the entries are removed at once rather than one by
  // one.
  expect([await readQueue(), remove.mock.calls.length]).toEqual([[], 1]);

  for (const PersonLastName of ['Rook', 'Wren']) await create('contacts', { PersonLastName });
  // Discarding both writes together fails, and then discarding the first one alone.
  for (const _ of ['both', 'the first']) remove.mockRejectedValueOnce(new Error('The record is damaged'));
  await discardAll();
  expect(await readQueue()).toEqual(['c pending 0']);
});

test('discarding all writes also discards an edit that came before the deletion of its record', async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  const before = row.get('NextStep');
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
  await manager().deleteRow(row);
  // Both the edit and the deletion have to go. If the edit were left behind, the send below would
  // write 'Call' to the server.
  await state.store.dispatch(actions.deleteAllPTQTransactions());
  phone.network.goOnline();
  await send();
  expect([await readQueue(), (await readFromServer(server, row)).NextStep]).toEqual([[], before]);
});

test.for([
  ['first', 0, 'Visit'],
  ['second', 1, 'Call'],
] as const)('discarding the %s of two edits that are being sent together keeps the other', async ([, index, kept]) => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  for (const NextStep of ['Call', 'Visit']) await change(row, { NextStep });
  phone.network.goOnline();
  // Holds back the answer so that the edit is discarded while its request is under way.
  server.fail({ on: patch, delay: 300 });
  const sending = send();
  // One request carries both edits, so the server gets 'Visit' either way. If the second edit is
  // discarded, a later request has to set 'Call'.
  await expect.poll(() => server.requests.to(patch)).toHaveLength(1);
  const discarded = (await readEntries())[index];
  await discard(discarded);
  await sending;
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const logs = await (await database()).getAllTransaxtionLogs();
  const lostEdits = logs.filter(
    (each) => each.transactionResolution === util.Constants.SYNCLOG_RESULT_SUCCESS_SERVER_WINS,
  );
  // The server's value now differs because of the app's own request. It must not be mistaken for
  // another user's change, which would log the remaining edit as lost.
  expect([lostEdits, (await readFromServer(server, row)).NextStep]).toEqual([[], kept]);
});

test('discarding two edits one after another restores the original value, even if the server has received the first one', async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  const original = row.get('NextStep') ?? null;
  server.fail({ on: patch, drop: 'after the work' });
  for (const NextStep of ['Call', 'Visit']) {
    await change(row, { NextStep });
    // The first edit reaches the server, which loses its answer; the second stays on the device.
    phone.network.goOffline();
  }
  for (const entry of await readEntries()) await discard(entry);
  phone.network.goOnline();
  // The server still has 'Call' from the first edit, so an empty queue alone wouldn't do: the
  // original value has to be sent back.
  await send();
  expect([await readQueue(), (await readFromServer(server, row)).NextStep ?? null]).toEqual([[], original]);
});

test.for<[string, Fault]>([
  ['whose answer was lost', { on: `POST ${restPath}`, drop: 'after the work' }],
  ["whose record couldn't be read afterwards", { on: `GET ${restPath}/accounts/300100000000001`, status: 500 }],
])('discarding an edit restores the earlier one, %s', async ([, fault]) => {
  const { server, phone } = await start();
  const row = await openAccount();
  // With a new note in it, the save goes out as a POST to the REST root, which the first fault
  // waits for.
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  server.fail(fault);
  for (const NextStep of ['Call', 'Visit']) {
    await change(row, { NextStep });
    phone.network.goOffline();
  }
  phone.network.goOnline();
  // Now the second edit also reaches the server without the device knowing, so discarding it has
  // to replace 'Visit' on the server.
  server.fail({ on: patch, drop: 'after the work' });
  await send();
  const [visit, ...others] = await readEntries();
  // The first edit is settled and gone from the queue. 'Call' must therefore be restored from what
  // the remaining entry knows.
  expect([visit?.getChanges(), others]).toMatchObject([{ NextStep: { value: 'Visit' } }, []]);
  await discard(visit);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await readFromServer(server, row)).NextStep).toBe('Call');
});

test('discarding a new note whose answer was lost keeps what the user has typed into it since', async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  const index = row.addNewChildRow('Note');
  server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
  for (const NoteTxt of ['QQ==', 'Qg==']) {
    Object.assign(row.getChildRow('Note', index) ?? {}, { NoteTxt });
    // No field of the account itself changes, so each save consists of the note alone.
    await change(row, {});
    phone.network.goOffline();
  }
  const [first] = await readEntries();
  // The server already has the note with its first text. Discarding that save must not remove the
  // note, because the second save still needs it for the newer text.
  await discard(first);
  phone.network.goOnline();
  await send();
  const notes: readonly object[] = Object((await openAccount()).get('Note')).items;
  expect([await readQueue(), notes.at(-1)]).toMatchObject([[], { NoteTxt: 'Qg==' }]);
});

test("a discarded note whose answer was lost isn't shown while the server still has it", async () => {
  const { server } = await start();
  const row = await openAccount();
  const count = row.getChildRowCount('Note');
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
  await change(row, {});
  const [entry] = await readEntries();
  // Every further attempt to remove the note from the server fails, so the server keeps it for the
  // rest of the test.
  server.fail({ on: `POST ${restPath}`, status: 503, times: Number.POSITIVE_INFINITY });
  await discard(entry);
  // The device has to hide the note by itself, as long as its removal is pending.
  expect((await openAccount()).getChildRowCount('Note')).toBe(count);
});

test('after a lost request, discarding first the conflicting values and then the rest leaves no new note', async () => {
  const { server } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  const count = row.getChildRowCount('Note');
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  // The server receives neither the note nor the new value, so the colleague's change comes first
  // and the next send runs into a conflict.
  server.fail({ on: `POST ${restPath}`, drop: 'before the work' });
  await change(row, { NextStep: 'Call' });
  await changeAsColleague(server, row, { NextStep: 'Visit' });
  await send();
  const [entry] = await readEntries();
  expect(entry?.transactionStatus).toBe(util.Constants.OFFLINE_TRANSACTION_STATE_CONFLICT);
  const processor = offline.PendingTransactionProcessor.getInstance();
  // Gives up the conflicting 'Call' but keeps the entry with its note, which the next call removes
  // under the same number. The order matters: the note must not be sent in between or afterwards.
  await processor.discardConflicts(entry?.seqNo ?? 0);
  await processor.deletePTQEntry(entry?.seqNo ?? 0);
  await send();
  const saved = await openAccount();
  expect([await readQueue(), saved.get('NextStep'), saved.getChildRowCount('Note')]).toEqual([[], 'Visit', count]);
});
