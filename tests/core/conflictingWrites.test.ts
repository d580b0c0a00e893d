/*
 * Plays two users against each other on the same accounts: the app under test, whose network can
 * be cut, and a colleague whose requests go straight to the test server. A typical test opens a
 * row, lets both sides change it in a chosen order, calls send, and compares the queue with the
 * server's record. That order decides whose copy is outdated, so moving a goOffline, change or
 * changeAsColleague call changes the scenario. The policy given to start selects how a conflict
 * ends, and server.fail adds lost, late or refused answers.
 */
import { DatabaseError } from 'platform';
import { expect, test, vi } from 'vitest';
import { actions, log, model, offline, Runtime, util } from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { change, create, findAccounts, local, manager, openAccount, remote, start } from './pendingWrites.ts';
import { database, discard, readEntries, readQueue, send } from './queue.ts';
import { changeAsColleague, patch, readFromServer, restPath } from './serverRecords.ts';
import { signInHeaders } from './support.ts';

const { DETAIL_VIEW, CONFLICT_RESOLUTION_POLICY, SERVER_WIN_POLICY } = util.Constants;

test('an update reaches the server even if another user changes the record again before the second attempt', async () => {
  const { server, phone, runtime } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Visit' });
  await changeAsColleague(server, row, { PhoneNumber: '1' });
  phone.network.goOnline();
  // The answer must be intercepted before send starts. Between arrived and release, the sender
  // waits for a record with PhoneNumber 1 while the colleague already writes 2, so what it then
  // works with is outdated again.
  const answer = holdAnswer(runtime, 'GET', `/accounts/${row.getPrimaryKeyValue()}`);
  // This isn't awaited here, because sending can't finish while the answer is held and the test
  // would never reach release.
  const sending = send();
  await answer.arrived;
  await changeAsColleague(server, row, { PhoneNumber: '2' });
  answer.release();
  await sending;
  // The edits touch different fields, so both survive: an empty queue shows that no conflict was
  // left over, and the server has the user's NextStep next to the colleague's second PhoneNumber.
  expect(await readQueue()).toEqual([]);
  expect(await readFromServer(server, row)).toMatchObject({ NextStep: 'Visit', PhoneNumber: '2' });
});

test('if another user deletes a record, its pending edits fail, and its pending deletion is done', async () => {
  const { server, phone } = await start();
  const rows = [await findAccounts('Ballymore Creamery'), await findAccounts('Kerrigan Cold Storage')].flat();
  const [edited, deleted] = rows;
  if (!edited || !deleted) throw new Error('The accounts are missing');
  await changeAsColleague(server, edited, { PhoneNumber: '1' });
  // This is the same account as the edited row, but read after the colleague's change. The two
  // offline edits therefore start from different versions of one record, and still have to end up
  // in a single queue entry.
  const newerRow = await openAccount();
  phone.network.goOffline();
  await change(edited, { NextStep: 'Visit' });
  await change(newerRow, { URL: 'own.test' });
  await manager().deleteRow(deleted);
  for (const row of rows) {
    const url = `${server.url}${restPath}/accounts/${row.getPrimaryKeyValue()}`;
    await fetch(url, { method: 'DELETE', headers: signInHeaders });
  }
  // The spy has to be in place before the network returns, since the message is logged while the
  // queue is sent.
  const logged = vi.spyOn(log.VKCoreLogger.getLogger(), 'error');
  phone.network.goOnline();
  await send();
  // The array must match in length, so this also shows that the pending deletion left no entry:
  // its record is already gone, which is what the user wanted.
  expect(await readEntries()).toMatchObject([
    { type: 'u', transactionStatus: 'failed', exception: 'This record was deleted on the server.' },
  ]);
  const message = `("u" of accounts ${edited.getPrimaryKeyValue()}) isn't sent again`;
  expect(logged).toHaveBeenCalledWith(expect.stringContaining(message));
  const [entry] = await readEntries();
  await discard(entry);
  // Being offline makes sure that the device answers the search. An empty result then shows that
  // the discarded record is gone from local storage too.
  phone.network.goOffline();
  expect(await findAccounts(String(edited.get('OrganizationName')))).toEqual([]);
});

test("an edit of an attribute that the last list didn't contain doesn't overwrite another user's change", async () => {
  const { server } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  const key = { PartyId: String(row.getPrimaryKeyValue()) };
  await changeAsColleague(server, row, { URL: 'colleague.test' });
  // The list brings the device up to date with the record's newer version, but it doesn't contain
  // URL. The local copy thus combines a new version with an old URL, which the next check confirms
  // before the edit is made.
  await findAccounts('Ballymore Creamery', remote);
  const [shown] = (await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], key, '', 0, 1, local)).getRows();
  expect(shown?.get('URL')).toBe(row.get('URL'));
  if (shown) await change(shown, { URL: 'own.test' });
  // With only the record's version to go by, the edit would look current and overwrite the
  // colleague. The old URL that the user saw has to count as well, so the server's value wins.
  expect((await openAccount()).get('URL')).toBe('colleague.test');
});

test("a late list doesn't undo another user's change that was read in the meantime", async () => {
  const { server, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  // The list is requested before the colleague's change and delivered after openAccount has read
  // the newer record. The older data therefore arrives last, and storing it blindly would bring
  // back the old NextStep.
  const answer = holdAnswer(runtime, 'GET', '/accounts?');
  const listing = findAccounts('Ballymore Creamery', remote);
  await answer.arrived;
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  await openAccount();
  answer.release();
  await listing;
  const key = { PartyId: String(row.getPrimaryKeyValue()) };
  // The local source shows what the device has stored. A remote read would return Wait even if the
  // late list had overwritten the stored record.
  const [shown] = (await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], key, '', 0, 1, local)).getRows();
  expect(shown?.get('NextStep')).toBe('Wait');
});

test.for([
  ['their own value', 'offline'],
  ['their own value', 'online'],
  ["the other user's value", 'offline'],
])('a conflict is left to the user, who can keep %s without losing other changes: %s', async ([choice, network]) => {
  const { server, phone } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  await changeAsColleague(server, row, { NextStep: 'Visit' });
  // Offline, the edit waits and the conflict shows up in the later send. Online, the edit is sent
  // at once from a row that is already outdated. Both ways must leave one entry for the user to
  // decide.
  if (network === 'offline') phone.network.goOffline();
  await change(row, { NextStep: 'Call', PhoneNumber: '1' });
  // An exception would tell the user that the server didn't answer.
  expect((await readEntries()).map(({ exception }) => exception)).toEqual(['']);
  phone.network.goOnline();
  await send();
  const [entry] = await readEntries();
  // Only the next step is named, because the phone number was changed by this user alone and isn't
  // in dispute.
  expect(entry).toMatchObject({
    transactionStatus: 'conflict',
    exception: 'Another user has changed Next step.',
  });
  const processor = offline.PendingTransactionProcessor.getInstance();
  const keepsOwn = choice === 'their own value';
  // Retrying insists on the user's values, while discardConflicts gives up only the disputed ones.
  // PhoneNumber 1 is therefore saved either way, and NextStep becomes Call or Visit.
  await (keepsOwn ? processor.retryPTQEntry(entry?.seqNo ?? 0) : processor.discardConflicts(entry?.seqNo ?? 0));
  await send();
  const saved = await openAccount();
  const savedValues = [saved.get('NextStep'), saved.get('PhoneNumber')];
  expect([await readQueue(), savedValues]).toEqual([[], [keepsOwn ? 'Call' : 'Visit', '1']]);
});

test.each(['keep', 'discard'] as const)(
  'asks before it answers an invitation whose time has changed since: %s',
  async (choice) => {
    const { server, phone } = await start(CONFLICT_RESOLUTION_POLICY);
    // This makes an edit of NextStep depend on PhoneNumber and City. A colleague's new phone
    // number then causes a conflict although the user never touched that field. City stays the
    // same, so the message below names only the phone.
    Runtime.current.provide(model.findAssumptions, (_, name) =>
      name === 'NextStep' ? [{ name: 'PhoneNumber' }, { name: 'City' }] : [],
    );
    const row = await openAccount();
    const before = row.get('NextStep');
    phone.network.goOffline();
    await change(row, { NextStep: 'Call' });
    await changeAsColleague(server, row, { PhoneNumber: '1' });
    phone.network.goOnline();
    await send();
    const [entry] = await readEntries();
    expect([entry?.transactionStatus, entry?.exception]).toEqual(['conflict', 'Another user has changed Phone.']);
    const processor = offline.PendingTransactionProcessor.getInstance();
    await (choice === 'keep'
      ? processor.retryPTQEntry(entry?.seqNo ?? 0)
      : processor.discardConflicts(entry?.seqNo ?? 0));
    // Each poll sends the queue again, so the test doesn't depend on how many runs the decision
    // needs.
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    // Discarding gives up the user's own NextStep, so the server keeps the value from before the
    // edit. The colleague's phone number stays in both cases.
    const NextStep = choice === 'keep' ? 'Call' : before;
    expect(await readFromServer(server, row)).toMatchObject({ NextStep, PhoneNumber: '1' });
  },
);

test("a user who keeps the other user's value in a conflict also loses newer changes of this field, and no others", async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  // The server stores Call, but the app never learns of it. The user's next edit and the
  // colleague's Visit both follow this unconfirmed write.
  server.fail({ on: `PATCH ${restPath}/accounts/:key`, drop: 'after the work' });
  await change(row, { NextStep: 'Call' });
  phone.network.goOffline();
  await change(row, { NextStep: 'Call twice' });
  await changeAsColleague(server, row, { NextStep: 'Visit' });
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual(['u conflict 1']);
  phone.network.goOffline();
  // An edit made during an open conflict joins the existing entry and doesn't resolve it: there is
  // still one entry in conflict, now with Call at noon as the user's value.
  await change(row, { NextStep: 'Call at noon', PhoneNumber: '1' });
  phone.network.goOnline();
  await send();
  const [entry, ...others] = await readEntries();
  expect([entry?.transactionStatus, others]).toEqual(['conflict', []]);
  expect(entry?.modifiedPayload).toMatchObject({ NextStep: { value: 'Call at noon' } });
  await offline.PendingTransactionProcessor.getInstance().discardConflicts(entry?.seqNo ?? 0);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  // Discarding removes the field with its newest value, so Call at noon is lost as well and Visit
  // stays. PhoneNumber was never disputed and is still sent.
  expect(await readFromServer(server, row)).toMatchObject({ NextStep: 'Visit', PhoneNumber: '1' });
});

test.for([undefined, CONFLICT_RESOLUTION_POLICY])(
  'a change to a note that another user has deleted stays pending until the user decides: policy %s',
  async (policy) => {
    const { server, phone } = await start(policy);
    const row = await openAccount();
    const note = row.getChildRow('Note', 0);
    if (!note) throw new Error('The account has no note');
    const path = `${restPath}/accounts/${row.getPrimaryKeyValue()}/child/Note/${note.NoteId}`;
    // The row was read before this deletion, so the edit below refers to a note that the server no
    // longer has.
    await fetch(server.url + path, { method: 'DELETE', headers: signInHeaders });
    phone.network.goOffline();
    note.NoteTxt = 'QQ==';
    await change(row, { PhoneNumber: '1' });
    phone.network.goOnline();
    await send();
    const [entry] = await readEntries();
    expect(entry).toMatchObject({
      transactionStatus: 'conflict',
      exception: 'Another user has deleted something you changed in Notes.',
      conflictPayload: { isDeletion: true },
    });
    // Only the change to the deleted note is dropped. The phone number from the same save must
    // still reach the server.
    await offline.PendingTransactionProcessor.getInstance().discardConflicts(entry?.seqNo ?? 0);
    await send();
    expect([await readQueue(), (await openAccount()).get('PhoneNumber')]).toEqual([[], '1']);
  },
);

test('a conflict tells which items another user has deleted if they have changed others', async () => {
  const { server, phone } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  for (const text of ['QQ==', 'Qg==']) row.insertChildRow('Note', { ...row.createNewChildRow('Note'), NoteTxt: text });
  await manager().commitRow(row);
  // The account is opened again because the requests below need the NoteId values of the saved
  // notes.
  const opened = await openAccount();
  const count = opened.getChildRowCount('Note');
  // The new notes are the last two: with 5 notes, these are the indexes 3 and 4.
  const notes = [count - 2, count - 1].map((index) => opened.getChildRow('Note', index));
  const asColleague = (index: number, request: RequestInit) =>
    fetch(`${server.url}${restPath}/accounts/${row.getPrimaryKeyValue()}/child/Note/${notes[index]?.NoteId}`, {
      headers: { ...signInHeaders, 'content-type': 'application/json' },
      ...request,
    });
  // The colleague changes the first note and deletes the second after the user's copy was read, so
  // the user's edits of both are outdated in different ways.
  await asColleague(0, { method: 'PATCH', body: JSON.stringify({ NoteTxt: 'RA==' }) });
  await asColleague(1, { method: 'DELETE' });
  phone.network.goOffline();
  for (const note of notes) Object.assign(note ?? {}, { NoteTxt: 'Qw==' });
  await manager().commitRow(opened);
  phone.network.goOnline();
  await send();
  // isDeletion is false because the conflict isn't only about deleted items. deletedItems names
  // the ones that are gone, so that they can be told apart from the changed note.
  expect(await readEntries()).toMatchObject([
    {
      exception: 'Another user has changed Notes. Another user has deleted something you changed in Notes.',
      conflictPayload: { isDeletion: false, deletedItems: [String(notes[1]?.NoteId)] },
    },
  ]);
});

test('a pending deletion of a record that another user has changed is sent when the user retries it', async () => {
  const { server, phone } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await manager().deleteRow(row);
  // The deletion is already queued for the version that the user saw. This change makes it
  // outdated, so the server refuses it with 412, the status for a failed precondition.
  await changeAsColleague(server, row, { NextStep: 'Visit' });
  phone.network.goOnline();
  await send();
  const [entry] = await readEntries();
  expect(entry).toMatchObject({
    transactionStatus: 'failed',
    exception: 'Another user has changed Next step.',
    conflictPayload: { values: { NextStep: 'Visit' } },
    refusedStatus: 412,
  });
  // While the deletion waits for a decision, the record stays hidden from the user although the
  // server still has it.
  expect(await findAccounts('Ballymore Creamery')).toEqual([]);
  // Retrying confirms the deletion, so this time it goes through despite the colleague's change.
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(entry?.seqNo ?? 0);
  await send();
  expect([await readQueue(), await findAccounts('Ballymore Creamery', remote)]).toEqual([[], []]);
});

test('a pending deletion counts as done only if the record is known to be missing', async () => {
  const { server, phone } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await manager().deleteRow(row);
  await changeAsColleague(server, row, { NextStep: 'Visit' });
  phone.network.goOnline();
  // During maintenance, gateways answer every request for a record with 404.
  server.fail({ on: `GET ${restPath}/accounts/:key`, status: 404, times: 2 });
  await send();
  // Only the answers to GET were replaced, and the record still exists. Taking the 404 as proof of
  // its absence would drop the entry, and the record would reappear.
  expect(await readQueue()).toEqual(['d pending 1']);
});

test.for(['was created offline', 'was deleted in the meantime'])(
  'confirming the deletion of a changed record deletes it, even if it %s',
  async (fate) => {
    const { server, phone, runtime } = await start(CONFLICT_RESOLUTION_POLICY);
    const isNew = fate === 'was created offline';
    if (isNew) phone.network.goOffline();
    const row = isNew ? await create('accounts', { OrganizationName: 'Rook & Son' }) : await openAccount();
    phone.network.goOnline();
    await send();
    const name = String(row.get('OrganizationName'));
    // The record is searched by name to get the server's row, whose key the requests below need.
    // If nothing is found, the default falls back to the local row.
    const [serverRow = row] = await findAccounts(name, remote);
    await changeAsColleague(server, serverRow, { NextStep: 'Visit' });
    const address = `${server.url}${restPath}/accounts/${serverRow.getPrimaryKeyValue()}`;
    // The answer is yes in both cases. In the second one, the record disappears while the question
    // is open, so the confirmed deletion meets a record that no longer exists.
    const ask = vi.fn(async () => {
      if (!isNew) await fetch(address, { method: 'DELETE', headers: signInHeaders });
      return true;
    });
    runtime.provide(actions.askToOverwrite, ask);
    await manager().deleteRow(row);
    expect(ask).toHaveBeenCalledOnce();
    // Nothing may remain in the queue, on the device or on the server.
    expect([await readQueue(), await findAccounts(name), await findAccounts(name, remote)]).toEqual([[], [], []]);
  },
);

test("an edit doesn't lose to an earlier edit of the same user whose answer was lost", async () => {
  const { server } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  server.fail({ on: patch, drop: 'after the work' });
  await change(row, { NextStep: 'Call' });
  // The server has stored Call, but the app can't read the record to find that out, so the entry
  // fails instead of being settled.
  server.fail({ on: patch.replace('PATCH', 'GET'), status: 500 });
  await send();
  expect(await readQueue()).toEqual(['u failed 1']);
  await change(row, { NextStep: 'Visit' });
  await send();
  // The server's Call differs from what the row was opened with, but it comes from the same user.
  // Treating it as a colleague's change would let the server win and discard Visit.
  expect(server.requests.to(patch).at(-1)).toMatchObject({ status: 200, body: { NextStep: 'Visit' } });
});

test("an edit doesn't count as another user's if a full phone can't store that the server has received it", async () => {
  const { phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  for (const NextStep of ['Call', 'Visit']) await change(row, { NextStep });
  phone.network.goOnline();
  // The server accepts the edit, but the device fails once to record this. The next run then finds
  // a newer version on the server that the user made.
  vi.spyOn(await database(), 'finishSave').mockRejectedValueOnce(new DatabaseError('statement', 'disk is full'));
  await send();
  await send();
  const logs = await (await database()).getAllTransaxtionLogs();
  // The set reduces equal results to one, so the comparison fails if even a single log entry
  // reports something other than success.
  const resolutions = new Set(logs.map(({ transactionResolution }) => transactionResolution));
  expect([await readQueue(), (await openAccount()).get('NextStep'), resolutions]).toEqual([
    [],
    'Visit',
    new Set([util.Constants.SYNCLOG_RESULT_SUCCESS]),
  ]);
});

test('after a lost answer, a user can keep their corrected note even if another user has changed it', async () => {
  const { server } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  // addNewChildRow returns the index of the new note, which getChildRow turns into the object to
  // fill in.
  const note = row.getChildRow('Note', row.addNewChildRow('Note')) ?? {};
  note.NoteTxt = 'QQ==';
  server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
  await manager().commitRow(row);
  // This reads the notes past the app, so that its local data can't influence the result.
  const readNotes = async () => {
    const path = `${restPath}/accounts/${row.getPrimaryKeyValue()}/child/Note`;
    const answer = await fetch(server.url + path, { headers: signInHeaders });
    return { path, items: (await answer.json()).items as Record<string, unknown>[] };
  };
  const { path, items } = await readNotes();
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const body = JSON.stringify({ NoteTxt: 'Qg==' });
  // The last note is the one that the server stored before its answer was lost. The colleague
  // changes it before the user corrects the same note in a row that never received the answer.
  await fetch(`${server.url}${path}/${items.at(-1)?.NoteId}`, { method: 'PATCH', headers, body });
  Object.assign(row.getChildRow('Note', row.getChildRowCount('Note') - 1) ?? {}, { NoteTxt: 'Qw==' });
  await manager().commitRow(row);
  await expect.poll(() => send().then(readQueue)).toEqual(['u conflict 0']);
  const [entry] = await readEntries();
  // Retrying must update the existing note with the user's text, which the last check reads from
  // the server.
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(entry?.seqNo ?? 0);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await readNotes()).items.at(-1)?.NoteTxt).toBe('Qw==');
});

test("if it's unknown whose value is the last one, the user decides, and nothing is lost silently", async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  phone.network.goOffline();
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  await change(row, { NextStep: 'Call', URL: 'own.test' });
  // The request is lost before the server does anything, but to the app this looks the same as a
  // lost answer. When it then finds Wait, it can't tell whether the colleague wrote before or
  // after the user.
  server.fail({ on: patch, drop: 'before the work' });
  phone.network.goOnline();
  await send();
  await send();
  const [entry] = await readEntries();
  expect(entry).toMatchObject({ transactionStatus: 'conflict', conflictPayload: { values: { NextStep: 'Wait' } } });
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(entry?.seqNo ?? 0);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect(await readFromServer(server, row)).toMatchObject({ NextStep: 'Call', URL: 'own.test' });
});

test.each([
  ['a note', '/child/Note/', 'NoteTxt', btoa('Use gate 4')],
  ['a value that is saved with a note', '', 'PhoneNumber', '+353 4'],
])("%s isn't saved over a colleague's change that arrives during a slow save", async (_, child, name, value) => {
  const { server } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  // The first commit stores the note, so that the second one below changes an existing note.
  row.insertChildRow('Note', { ...row.createNewChildRow('Note'), NoteTxt: btoa('Visit on Tuesday') });
  const account = await manager().commitRow(row);
  const note = account.getChildRow('Note', account.getChildRowCount('Note') - 1) ?? {};
  note.NoteTxt = btoa('Visit on Tuesday, with drawings');
  // In the second case the phone number is saved along with the note, and the colleague changes
  // that field instead of the note.
  if (!child) account.put(name, '+353 1');
  server.fail({ on: `POST ${restPath}`, delay: 500 });
  const saving = manager().commitRow(account);
  // The first POST belongs to the commit above and the second to the slow save. Waiting for both
  // puts the colleague's request in the middle of that save.
  await expect.poll(() => server.requests.to(`POST ${restPath}`)).toHaveLength(2);
  // With a child path, this ends in the note's key. Without one, both last parts are empty and it
  // addresses the account itself.
  const address = `${server.url}${restPath}/accounts/${account.getPrimaryKeyValue()}${child}${child && note.NoteId}`;
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const body = JSON.stringify({ [name]: value });
  // If the colleague's change were refused, the final check would prove nothing.
  expect((await fetch(address, { method: 'PATCH', headers, body })).status).toBe(200);
  await saving;
  await expect.poll(() => send().then(readQueue)).toEqual([expect.stringContaining('u conflict')]);
  expect((await (await fetch(address, { headers })).json())[name]).toBe(value);
});
