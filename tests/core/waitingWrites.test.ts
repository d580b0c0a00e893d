/*
 * Checks that writes made offline, or left without an answer, reach the server once and in order,
 * and that refused ones stay visible. A typical test changes records while the phone is offline or
 * the server has a prepared fault, then goes online, processes the queue and compares both the
 * queue and the server's request log. Queue entries read as a letter for the kind of write, its
 * state and a count, which grows when an attempt gets no usable answer. Entries that were
 * confirmed disappear, so an empty queue means that nothing is left to send. Faults must be
 * registered before the write that they should hit.
 */
import type { Fault } from 'crm-server';
import { DatabaseError } from 'platform';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  actions,
  type model,
  offline,
  passTime,
  services,
  settlingTime,
  startCore,
  state,
  untilRetry,
  util,
  webstore,
} from 'vkcore';
import { change, create, findAccounts, local, manager, openAccount, remote, start } from './pendingWrites.ts';
import { database, discard, readEntries, readQueue, repeatPosts, send } from './queue.ts';
import { patch, post, restPath } from './serverRecords.ts';
import { signIn, signInHeaders } from './support.ts';

const { DETAIL_VIEW, LIST_VIEW, CONFLICT_RESOLUTION_POLICY, SERVER_WIN_POLICY } = util.Constants;

test('offline writes reach the server in order, with one request for each record', async () => {
  const { server, phone } = await start();
  phone.network.goOffline();
  const account = await create('accounts', { OrganizationName: 'Rook & Son' });
  const localKey = account.getPrimaryKeyValue();
  // The contact refers to the account by its local key, because the server hasn't assigned one
  // yet. This makes the order of the two creations matter.
  const contact = await create('contacts', { PersonLastName: 'Rook', AccountPartyId: localKey });
  await change(account, { NextStep: 'Call' });
  await change(account, { NextStep: 'Visit' });
  // Only the server writes this value.
  const [other] = await findAccounts('Ballymore Creamery');
  if (other) await change(other, { City: 'Cork' });
  // Four entries are the two creations and the two changes of the new account. The change of the
  // city adds none.
  expect(await readQueue()).toHaveLength(4);
  expect(await send()).toBe('processing skipped because device is offline');

  phone.network.goOnline();
  expect(await send()).toBe('success');
  const writes = server.requests.to('POST /crmRestApi/*');
  expect(writes.map(({ path }) => path)).toEqual([`${restPath}/accounts`, `${restPath}/contacts`]);
  const key = await manager().findPrimaryKeyFromObjectId(
    util.Utility.getPrimaryKeyFromLocalPrimaryKey(String(localKey)),
  );
  // The two later changes are folded into the creation, so the account arrives with its last
  // value, 'Visit'. In the contact, the server's key has replaced the local one, which is possible
  // only after the account was created.
  expect(writes.map(({ body }) => body)).toMatchObject([
    { OrganizationName: 'Rook & Son', NextStep: 'Visit' },
    { AccountPartyId: Number(key) },
  ]);
  // The pair of keys must outlast the queue entry, since rows that are still open may hold the
  // local key.
  expect(await (await database()).getRemoteKeyForLocalKey(String(localKey))).toBe(key);
  expect(await readQueue()).toEqual([]);
  expect(
    state.store.getState().ptq.processed?.contacts?.[String(contact.getPrimaryKeyValue())]?.row.get('PersonLastName'),
  ).toBe('Rook');
});

test('a record whose answer was lost is found again, and can be changed and deleted by its old key', async () => {
  const { server } = await start();
  // The server stores the account, but the phone can't know that. Posting it again would create a
  // second one.
  server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
  const row = await create('accounts', { OrganizationName: 'Rook & Son' });
  expect(await readQueue()).toEqual(['c pending 1']);
  await send();
  // The count is still one after the second attempt, so the app has looked for the record instead
  // of repeating the request.
  expect(server.requests.to(`POST ${restPath}/accounts`)).toHaveLength(1);
  const [found, ...others] = await findAccounts('Rook & Son', remote);
  expect([util.Utility.isLocalPrimaryKey(found?.getPrimaryKeyValue()), others]).toEqual([false, []]);
  expect((await findAccounts('Rook & Son')).map((kept) => kept.getPrimaryKeyValue())).toEqual([
    found?.getPrimaryKeyValue(),
  ]);

  // `row` was created before the server's key was known. The change must still go to the address
  // with that key, and so must the deletion below.
  await change(row, { NextStep: 'Visit' });
  const [update] = server.requests.to(`PATCH ${restPath}/accounts/:key`);
  expect(update).toMatchObject({
    path: `${restPath}/accounts/${found?.getPrimaryKeyValue()}`,
    body: { NextStep: 'Visit' },
  });
  await manager().deleteRow(row);
  expect(server.requests.to(`DELETE ${restPath}/accounts/:key`)).toHaveLength(1);
  expect(await findAccounts('Rook & Son')).toEqual([]);
});

// The last two columns are the queue after the first attempt and the number of creations sent by
// then. An expired session leaves the count at 0, while a lost or unprocessed write raises it to
// 1. After a refusal, the queue goes on to the second account, so two requests were sent and the
// failed entry remains.
test.for<[string, Fault, readonly string[], number]>([
  ['the session has expired', { on: post, status: 401 }, ['c pending 0', 'c pending 0'], 1],
  ['the connection drops', { on: post, drop: 'before the work' }, ['c pending 1', 'c pending 0'], 1],
  ['the server is overloaded', { on: post, status: 429 }, ['c pending 1', 'c pending 0'], 1],
  ['a gateway answers instead', { on: post, status: 504 }, ['c pending 1', 'c pending 0'], 1],
  ['the server refuses it', { on: post, status: 400 }, ['c failed 0'], 2],
  ['the server refuses it with a rare status', { on: post, status: 451 }, ['c failed 0'], 2],
])(
  'the queue continues after a refused write, but stops at an unprocessed one, which stays pending: %s',
  async ([, fault, queue, sent]) => {
    const { server, phone } = await start();
    phone.network.goOffline();
    await create('accounts', { OrganizationName: 'Rook & Son' });
    await create('accounts', { OrganizationName: 'Quay Ices' });
    phone.network.goOnline();
    server.fail(fault);
    const processor = offline.PendingTransactionProcessor.getInstance();
    const longAgo = new Date(2020, 1, 1);
    // An old date serves as a marker: it may change only when a run leaves nothing behind, so it
    // must survive both the blocked and the refused case.
    processor.lastSyncProcessed = longAgo;
    await send();
    expect([await readQueue(), server.requests.to(post).length]).toEqual([queue, sent]);
    expect(processor.lastSyncProcessed).toEqual(longAgo);
    // A refused write isn't sent again by itself, so the rest applies just to the blocked queues.
    if (sent > 1) return;
    await send();
    // Three requests in total: the unprocessed one, its repetition, and the second account, which
    // had to wait behind it.
    expect([await readQueue(), server.requests.to(post).length]).toEqual([[], 3]);
    expect(processor.lastSyncProcessed).not.toEqual(longAgo);
  },
);

test('a write that is never answered blocks the queue four times', async () => {
  const { server, phone } = await start();
  const [first, second] = [
    await findAccounts('Ballymore Creamery'),
    await findAccounts('Kerrigan Cold Storage'),
  ].flat();
  if (!first || !second) throw new Error('The accounts are missing');
  phone.network.goOffline();
  await manager().deleteRow(first);
  await manager().deleteRow(second);
  phone.network.goOnline();
  // Five lost requests cover the four blocked runs and one more, so the first deletion is still
  // unanswered at the end.
  server.fail({ on: `DELETE ${restPath}/accounts/${first.getPrimaryKeyValue()}`, drop: 'before the work', times: 5 });
  for (let replay = 1; replay <= 4; replay++) await send();
  // The second deletion still has the count 0, because no run got past the first one.
  expect(await readQueue()).toEqual(['d pending 4', 'd pending 0']);
  await send();
  // The fifth run fails for the first deletion too, but no longer stops there, so the second one
  // is sent and leaves the queue.
  expect(await readQueue()).toEqual(['d pending 5']);
});

test('records that were saved together offline are sent together, also after a lost answer', async () => {
  const { server, phone } = await start();
  const accounts = [await findAccounts('Ballymore Creamery'), await findAccounts('Kerrigan Cold Storage')].flat();
  const save = async (NextStep: string) => {
    for (const row of accounts) row.put('NextStep', NextStep);
    await manager().commitRows(accounts);
  };
  // Collects the texts by request. Two matches inside one inner list prove that both records
  // travelled in the same request, whereas separate requests would give two lists.
  const sentVisits = () =>
    server.requests.to(`POST ${restPath}`).map(({ body }) => JSON.stringify(body).match(/"Visit \d"/g));
  phone.network.goOffline();
  await save('Visit 1');
  phone.network.goOnline();
  await send();
  expect(sentVisits()).toEqual([['"Visit 1"', '"Visit 1"']]);
  server.fail({ on: `POST ${restPath}`, drop: 'before the work' });
  await save('Visit 2');
  // The lost answer concerns both records, so the count rises for both entries, not just for the
  // first.
  expect(await readQueue()).toEqual(['u pending 1', 'u pending 1']);
  await send();
  expect(await readQueue()).toEqual([]);
  // Without a connection, the value can come only from the device, which shows that its copy was
  // updated as well.
  phone.network.goOffline();
  expect((await findAccounts('Kerrigan Cold Storage'))[0]?.get('NextStep')).toBe('Visit 2');
});

test('one of several records that were refused together can be retried alone', async () => {
  const { server, phone } = await start();
  const accounts = [await findAccounts('Ballymore Creamery'), await findAccounts('Kerrigan Cold Storage')].flat();
  phone.network.goOffline();
  for (const row of accounts) row.put('NextStep', 'Visit');
  await manager().commitRows(accounts);
  phone.network.goOnline();
  // A single refusal answers the joint request, so both entries must carry it, although perhaps
  // just one record was at fault.
  server.fail({ on: `POST ${restPath}`, status: 400 });
  await send();
  const queue = await readEntries();
  // The name of the status would tell users nothing.
  const refusal = { refusedStatus: 400, exception: '' };
  expect(queue).toMatchObject([refusal, refusal]);
  // The retry names one entry by its sequence number. The fault has been used up, so this entry
  // succeeds, and the other must remain failed instead of being sent along.
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(queue[0]?.seqNo ?? 0);
  await send();
  expect(await readQueue()).toEqual(['u failed 0']);
});

test('a write of a type that the company has since removed fails, and the others are sent', async () => {
  const { phone } = await start();
  phone.network.goOffline();
  await create('contacts', { PersonLastName: 'Rook' });
  await create('accounts', { OrganizationName: 'Rook & Son' });
  // The contact was queued while its type still existed. The type then has to vanish from lookups
  // by name and by id. The original methods are kept first, because the replacements call them for
  // the other types, and patching the prototype also reaches instances that already exist.
  const { prototype } = services.MetadataProvider;
  const { findShape, getShapeType } = prototype;
  vi.spyOn(prototype, 'findShape').mockImplementation(function (this: services.MetadataProvider, name, view) {
    return name === 'contacts' ? undefined : findShape.call(this, name, view);
  });
  vi.spyOn(prototype, 'getShapeType').mockImplementation(async function (this: services.MetadataProvider, id) {
    const shape = await getShapeType.call(this, id);
    return shape?.typeDefinition.resource === 'contacts' ? undefined : shape;
  });
  // Runs even if an expectation fails, so the patched prototype can't affect later tests.
  onTestFinished(() => void vi.restoreAllMocks());
  phone.network.goOnline();
  await send();
  // The account was queued after the contact, so its absence here shows that the failed entry
  // didn't block it.
  expect(await readQueue()).toEqual(['c failed 0']);
});

test('edits of an activity are sent in order, whatever type it was opened as, and stay on the device', async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const [listed] = (await manager().fetchObjects('tasks', LIST_VIEW, ['default'], {}, '', 0, 1, remote)).getRows();
  const key = { ActivityId: listed?.getPrimaryKeyValue() };
  const openAs = async (name: string, source: typeof local | typeof remote) => {
    const [row] = (await manager().fetchObjects(name, DETAIL_VIEW, ['default'], key, '', 0, 1, source)).getRows();
    if (!row) throw new Error(`The ${name} lack the activity`);
    return row;
  };
  // Both rows are opened before the first edit, so neither was read with a value that the other
  // one wrote.
  const [task, activity] = [await openAs('tasks', remote), await openAs('activities', remote)];
  phone.network.goOffline();
  await change(task, { Subject: 'First' });
  await change(activity, { Subject: 'Second' });
  // The edits alternate between the types on purpose. If the edits of the task were sent as a
  // group before that of the activity, the server would end with 'Second'.
  await change(task, { Subject: 'Third' });
  phone.network.goOnline();
  await send();
  const saved = await fetch(`${server.url}${restPath}/activities/${key.ActivityId}`, { headers: signInHeaders });
  expect([await readQueue(), await saved.json()]).toMatchObject([[], { Subject: 'Third' }]);
  // The device keeps a copy for each of the two types, and both must show the last edit, whichever
  // row made it.
  phone.network.goOffline();
  const names = ['tasks', 'activities'];
  const subjects = await Promise.all(names.map(async (name) => (await openAs(name, local)).get('Subject')));
  expect(subjects).toEqual(['Third', 'Third']);
});

test('when the company disables offline work, pending writes are sent, and no new ones are queued', async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Visit' });
  // The settings change while 'Visit' is still pending, so the test separates what was queued
  // earlier from what may be queued now.
  for (const name of ['offline_readEnabled', 'offline_writeEnabled']) {
    webstore.WebStoreFactory.getSessionStore().set(name, false);
  }
  // Without a queue to fall back on, an offline change must be reported to the caller instead of
  // being kept silently.
  await expect(change(row, { NextStep: 'Call' })).rejects.toMatchObject({ errorCode: 'NETWORK_UNAVAILABLE' });
  phone.network.goOnline();
  await send();
  expect(await readQueue()).toEqual([]);
  // The pattern has one element, so a second request, such as one for the rejected 'Call', would
  // fail the test.
  expect(server.requests.to(patch)).toMatchObject([{ status: 200, body: { NextStep: 'Visit' } }]);
});

test.for([
  { of: 'without files' },
  { of: 'without files, after the account was discarded', isDiscarded: true },
  { of: 'with a file', hasFile: true },
  { of: 'saved together with another record', others: ['Kerrigan Cold Storage'] },
])(
  'a record that was moved from a rejected account to another one reaches the server: $of',
  async ({ isDiscarded, hasFile, others = [] }) => {
    const { server, phone } = await start();
    const provider = await services.AttachmentsProvider.getInstance();
    const file = await provider.storeAttachmentBlob(new File(['Card'], 'card.txt'));
    phone.network.goOffline();
    const account = await create('accounts', { OrganizationName: 'Rook & Son' });
    const contact = await manager().createRow('contacts', 'edit');
    // The local key of the pending account makes the contact depend on a creation that the server
    // will refuse.
    Object.assign(contact.getCurrentValues(), { PersonLastName: 'Rook', AccountPartyId: account.getPrimaryKeyValue() });
    if (hasFile) {
      // The row gets a link to the stored file instead of its contents, so the file has to be
      // stored beforehand.
      const FileContents = util.Utility.generateAttachmentFileLinkFromFilename(file);
      contact.insertChildRow('Attachment', { ...contact.createNewChildRow('Attachment'), FileContents });
    }
    const [otherRow] = (await Promise.all(others.map((name) => findAccounts(name)))).flat();
    otherRow?.put('NextStep', 'Visit');
    // With another record, both rows are committed in one call, which takes the contact through
    // the path for joint saves.
    if (otherRow) await manager().commitRows([contact, otherRow]);
    // Also queues a text to analyze, between the creation and the change.
    else await manager().commitRow(contact, false, { fieldName: 'PersonLastName' });
    const reason = 'This name already exists';
    // The text in `detail` is what the user should see, and the entry's `exception` is compared
    // with it below.
    const body = { 'o:errorDetails': [{ 'o:errorCode': '27024', detail: reason }] };
    server.fail({ on: `POST ${restPath}/accounts`, status: 400, body });
    phone.network.goOnline();
    await send();
    // Going offline again keeps the move to the other account in the queue, so it can be examined
    // before anything is sent.
    phone.network.goOffline();
    await change(contact, { AccountPartyId: (await findAccounts('Ballymore Creamery'))[0]?.getPrimaryKeyValue() });
    const [creation] = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
    // After the move, nothing may depend on the refused creation any more. Otherwise the contact
    // would wait for an account that isn't coming, or would be lost when that account is
    // discarded.
    expect([creation?.exception, creation?.hasDependentTransactions()]).toEqual([reason, false]);
    if (isDiscarded) await discard(creation);
    phone.network.goOnline();
    await send();
    expect(await readQueue()).toEqual(isDiscarded ? [] : ['c failed 0']);
    // Takes the first request for a contact, so an earlier attempt that still referred to the
    // refused account would be noticed.
    const [created] = server.requests.to(`POST ${restPath}/contacts`);
    expect(created).toMatchObject({
      status: 201,
      body: { PersonLastName: 'Rook', AccountPartyId: expect.any(Number) },
    });
  },
);

test('a pending task loses a new participant whom the user deletes before the task is sent', async () => {
  const { server, phone } = await start();
  phone.network.goOffline();
  const contact = await create('contacts', { PersonLastName: 'Rook' });
  const task = await manager().createRow('tasks', 'edit');
  const participant = task.getChildRow('ActivityContact', task.addNewChildRow('ActivityContact')) ?? {};
  // The participant refers to the contact by a local key. Once the contact is deleted, the server
  // will have no key to put in its place.
  Object.assign(participant, { ContactId: contact.getPrimaryKeyValue() });
  await manager().commitRow(task);
  await manager().deleteRow(contact);
  phone.network.goOnline();
  await send();
  expect(await readQueue()).toEqual([]);
  const [created] = server.requests.to(`POST ${restPath}/activities`);
  // The task itself must still arrive. Sending the participant along would refer to a person that
  // the server doesn't know.
  expect(created).toMatchObject({
    status: 201,
    body: expect.not.objectContaining({ ActivityContact: expect.anything() }),
  });
});

test('an edit reaches the server even if the database was damaged while it was pending', async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
  // The error has to strike before the queue is sent, while the edit exists on the device alone.
  // The read below makes sure that some statement runs into it, and its own outcome doesn't
  // matter.
  phone.fail('databases.execute', new DatabaseError('broken', 'database disk image is malformed'));
  // Succeeds if a statement in the background gets the error first.
  await Promise.allSettled([(await database()).getAllNotifications()]);
  phone.network.goOnline();
  await send();
  expect(await readQueue()).toEqual([]);
  expect(server.requests.to(patch)).toMatchObject([{ body: { NextStep: 'Call' } }]);
});

test('an unanswered write is sent again automatically, until the server has it', async () => {
  const { server, phone, runtime } = await start();
  const attempts: number[] = [];
  // Replaces the pause before a retry with one that ends at once and notes the number of the
  // attempt.
  runtime.provide(untilRetry, async (count) => void attempts.push(count));
  phone.network.goOffline();
  await create('accounts', { OrganizationName: 'Rook & Son' });
  phone.network.goOnline();
  // The first fault hits the call of `send`, the second hits retry 1, and retry 2 succeeds. That
  // gives the attempts 1 and 2 without another call of `send`.
  server.fail({ on: post, status: 503, times: 2 });
  await send();
  await expect.poll(readQueue).toEqual([]);
  expect([attempts, (await findAccounts('Rook & Son', remote)).length]).toEqual([[1, 2], 1]);
});

test('only a lost answer delays the next attempt, even if the clock changes', async () => {
  const { server, runtime } = await start();
  const requestCountsAtPauses: number[] = [];
  const day = 24 * 3_600_000;
  runtime.provide(settlingTime, day);
  // Pauses longer than half a day can only be the settling time, which was set to a day. They are
  // skipped, but the number of requests sent so far is noted. Shorter pauses run as usual.
  runtime.provide(passTime, async (time, ended) => {
    if (time > day / 2) requestCountsAtPauses.push(server.requests.to(post).length);
    else await passTime.fallback(time, ended);
  });
  await Promise.all(['Rook & Son', 'Quay Ices'].map((OrganizationName) => create('accounts', { OrganizationName })));
  server.fail({ on: post, drop: 'before the work' });
  await create('accounts', { OrganizationName: 'Wren Dairy' });
  // Moves the clock two days ahead, past the settling time of one day. If the app compared clock
  // times, it would think that the pause was over and send at once.
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * day);
  await send();
  // One pause, after three requests: the two answered creations caused none, and the lost one was
  // held back before the fourth request.
  expect([requestCountsAtPauses, server.requests.to(post).length]).toEqual([[3], 4]);
});

test.for<[string, readonly Fault[]]>([
  ['refuses it', [{ on: patch, status: 401, times: Infinity }]],
  [
    'confirms it',
    [
      { on: patch, status: 204 },
      { on: `GET ${restPath}/accounts/:key`, status: 401, times: Infinity },
    ],
  ],
])('a save that is pending until the user signs in again has no error message: the server %s', async ([, faults]) => {
  const { server } = await start();
  const row = await openAccount();
  for (const fault of faults) server.fail(fault);
  await change(row, { NextStep: 'Call' });
  const messages = (await readEntries()).map(({ exception }) => exception);
  // One entry with an empty message: the change is kept, and the user isn't shown an error that
  // signing in would resolve.
  expect(messages).toEqual(['']);
});

test('a text to analyze is pending with its record after a lost answer, and is dropped if its record is deleted', async () => {
  const { server } = await start();
  server.fail({ on: post, drop: 'before the work' });
  const save = async (associatedRow?: model.Row) => {
    const row = await manager().createRow('accounts', 'edit');
    Object.assign(row.getCurrentValues(), { OrganizationName: 'Rook & Son', NextStep: 'Call' });
    await manager().commitRow(row, false, { fieldName: 'NextStep', associatedRow });
  };
  await save();
  // The creation and the text to analyze are separate entries, and both must wait, since the text
  // belongs to a record whose fate is unknown.
  expect(await readQueue()).toHaveLength(2);
  const deletedContact = await create('contacts', { PersonLastName: 'Rook' });
  // This text is tied to the contact instead of the saved account, so deleting the contact must
  // drop the text as well.
  await save(deletedContact);
  await manager().deleteRow(deletedContact);
  await send();
  expect(await readQueue()).toEqual([]);
});

test("a note whose answer was lost isn't sent again", async () => {
  const { server } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'Call' });
  // The note is already on the server when the answer gets lost. A plain repetition would add it a
  // second time.
  server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
  await manager().commitRow(row);
  await send();
  expect([await readQueue(), server.requests.to(`POST ${restPath}`).length]).toEqual([[], 1]);
});

test('a note is saved on a server whose notes never match their ETags', async () => {
  const { server } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  row.insertChildRow('Note', { ...row.createNewChildRow('Note'), NoteTxt: btoa('Visit on Tuesday') });
  const account = await manager().commitRow(row);
  // The edit goes to the account that the commit returned, so it changes the saved note instead of
  // adding another.
  Object.assign(account.getChildRow('Note', 0) ?? {}, { NoteTxt: btoa('Visit on Friday') });
  // Simulates the mismatch by refusing three requests in a row, so repeating the same condition
  // once or twice isn't enough.
  server.fail({ on: `POST ${restPath}`, status: 412, times: 3 });
  await manager().commitRow(account);
  expect(await readQueue()).toEqual([]);
  // The last request must drop the condition altogether, because a newer ETag wouldn't match on
  // such a server either.
  expect(JSON.stringify(server.requests.to(`POST ${restPath}`).at(-1)?.body)).not.toContain('ifMatch');
});

test('a new record exists once if the server is still processing it when the app starts again', async () => {
  const { phone, server } = await start();
  const creation = `POST ${restPath}/activities`;
  server.fail({ on: creation, delay: 500 });
  // The phone dies before the answer arrives, so the result of this call is irrelevant and a
  // rejection must not fail the test.
  void create('tasks', { Subject: 'Buy tickets' }).catch(() => {});
  await expect.poll(() => server.requests.to(creation)).toHaveLength(1);
  phone.kill();
  await phone.killed;
  const runtime = startCore(await phone.start());
  onTestFinished(() => runtime.end());
  // Takes the current implementation before replacing it. If the replacement looked it up later,
  // it would call itself.
  const { current: wait } = passTime;
  // Without time to settle, the app repeats the creation while the server is still busy with the
  // first one, which provokes the duplicate.
  runtime.provide(settlingTime, 0);
  runtime.provide(passTime, (time, ended) => wait(time / 60, ended));
  await signIn();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const address = `${server.url}${restPath}/activities?q=Subject='Buy tickets'`;
  const count = async () => (await (await fetch(address, { headers: signInHeaders })).json()).items.length;
  // Waits for two records first. Otherwise the test could pass before the delayed creation
  // arrives, without showing that the app removes the surplus one.
  await expect.poll(count).toBe(2);
  await expect.poll(count).toBe(1);
});

test('an older change that has failed neither hides that the server refuses a new one, nor lets calls overtake it', async () => {
  const { phone, server } = await start();
  phone.network.goOffline();
  const lead = await create('leads', { Name: 'From the road' });
  phone.network.goOnline();
  server.fail({ on: `POST ${restPath}/leads`, status: 400 });
  // The lead now exists on the device alone, with a failed creation that stays in the queue for
  // the rest of the test.
  await expect.poll(() => send().then(readQueue)).toEqual(['c failed 0']);
  server.fail({ on: `POST ${restPath}/activities`, status: 400 });
  // The refusal must reach the caller even though the queue already holds a failure. The last
  // expectation also shows that this task isn't queued.
  await expect(create('tasks', { Subject: 'Book the van' })).rejects.toThrow('Bad Request');
  await create('tasks', { Subject: 'Book the car' });
  // The call needs a lead that the server doesn't have, so it must wait behind the failed creation
  // instead of being sent with a local key.
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  await state.store.dispatch(actions.toggleFavorite('screen', { objectName: 'leads' }, lead));
  await send();
  // The count of 0 shows that neither the call nor the favorite has had an unanswered attempt. The
  // second task is missing from the list, because it was unrelated to the lead and went through.
  await expect.poll(readQueue).toEqual(['c failed 0', 'm pending 0', expect.stringMatching(/pending 0$/)]);
});

test('a record and a note that arrive twice, because the browser has repeated the requests, exist once', async () => {
  const { server, runtime } = await start();
  repeatPosts(runtime);
  const task = await create('tasks', { Subject: 'Buy tickets' });
  task.insertChildRow('Note', { ...task.createNewChildRow('Note'), NoteTxt: 'QQ==' });
  await manager().commitRow(task);
  // Polls because the surplus copies may take more than one run to be dealt with.
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const read = async (path: string) =>
    (await (await fetch(`${server.url}${restPath}/${path}`, { headers: signInHeaders })).json()).items;
  // The record that remains must be the one whose key the open row holds. If the app kept the
  // other copy, later changes of this row would go to a deleted record.
  expect(await read("activities?q=Subject='Buy tickets'")).toMatchObject([{ ActivityId: task.getPrimaryKeyValue() }]);
  expect(await read(`activities/${task.getPrimaryKeyValue()}/child/Note`)).toHaveLength(1);
});
