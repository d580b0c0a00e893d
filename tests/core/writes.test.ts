/*
 * Checks how the core saves and deletes records when other users, lost answers or odd server
 * replies get in the way. A test connects to a server, usually seeded with a conflict policy,
 * signs in and opens an account. Often a colleague then changes the same account by a direct
 * request, so the opened row is out of date when the phone writes it. The results are read from
 * the row, from the server's log of requests and from the account opened anew. Faults set with
 * `server.fail` apply to later requests that match, so their place in a test matters.
 */
import { type CrmServer, createSeed, type Seed } from 'crm-server';
import { expect, test, vi } from 'vitest';
import { actions, connection, model, offline, services, util } from 'vkcore';
import { connect, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY } = util.Constants;
const restPath = '/crmRestApi/resources/latest';
const accountKey = 300100000000001;
const accountPath = `${restPath}/accounts/${accountKey}`;

const manager = () => new services.DataManager();
const provider = () => new services.RemoteDataProvider();

/**
 * Without a policy the key is left out altogether, because spreading `undefined` adds nothing. The
 * `offline` object replaces the seed's whole, since the spread copies only one level.
 */
function seedWith(conflictPolicy?: string): Seed {
  const seed = createSeed({ accounts: 10 });
  const settings = {
    ...seed.app?.settings,
    offline: { readEnabled: true, primingEnabled: false, ...(conflictPolicy && { conflictPolicy }) },
  };
  return { ...seed, app: { ...seed.app, settings } };
}

/**
 * Reads from the remote source, so besides giving a row to edit, it shows what the server has
 * stored at that moment. Throws if no row matches, so that tests needn't handle a missing account.
 */
async function openAccount(): Promise<model.Row> {
  // `as const` makes this a tuple, which TypeScript needs to spread it into separate parameters.
  const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId: accountKey }, undefined, 0, 1, remote] as const;
  const [row] = (await manager().fetchObjects(...request)).getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

/**
 * Adds an item to the row without saving it, and returns the key that the item has until the
 * server assigns its own.
 */
function addNote(row: model.Row, text: string): string {
  const note = row.getChildRow('Note', row.addNewChildRow('Note')) ?? {};
  note.NoteTxt = text;
  return String(note.NoteId);
}

/**
 * The items belong to the row: setting a value on one of them is a change that the next save
 * sends.
 */
const notesOf = (row: model.Row) =>
  Array.from({ length: row.getChildRowCount('Note') }, (_, index) => row.getChildRow('Note', index) ?? {});

/** Sends a colleague's request to the server. */
async function sendAsColleague(server: CrmServer, method: string, path: string, body?: object): Promise<void> {
  // Goes to the server directly and not through the core, so an open row learns nothing of the
  // change.
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  // The body is left out when there is none, as `fetch` refuses a GET request with a body.
  const answer = await fetch(server.url + path, { method, headers, ...(body && { body: JSON.stringify(body) }) });
  // The status ends the message, so tests can recognise a missing record by "404".
  if (!answer.ok) throw new Error(`${method} ${path}: ${answer.status}`);
}

test('a new and a changed record are saved in one request, and each gets its own keys from the server', async () => {
  const { server } = await connect(seedWith());
  await signIn();
  const created = await manager().createRow('accounts', DETAIL_VIEW);
  created.put('OrganizationName', 'Rook & Son');
  const keyOfFirst = addNote(created, 'QQ==');
  const changed = await openAccount();
  // Taken before the removal, because the expected path of the deletion needs its key.
  const [removed] = notesOf(changed);
  changed.put('NextStep', 'Call');
  changed.removeChildRow('Note', 0);
  const keyOfSecond = addNote(changed, 'Qg==');

  const rows = [created, changed];
  const changes = rows.map((row) => row.getChanges());
  // Forgets the requests that opened the account, so the log holds only those of the save.
  server.requests.clear();
  const [first, second] = await provider().sendMultipleChanges(rows, changes);

  const [batch] = server.requests.to(`POST ${restPath}`);
  // `toMatchObject` ignores extra properties but compares the length of arrays, so there must be
  // exactly four parts: one for the new record and three for the changed one, namely its own
  // field, the removed note and the added note.
  expect(batch?.body).toMatchObject({
    parts: [
      { id: 'part0', path: `${restPath}/accounts`, operation: 'create', payload: { OrganizationName: 'Rook & Son' } },
      { id: 'part1', path: accountPath, operation: 'update', payload: { NextStep: 'Call' } },
      { id: 'part2', path: `${accountPath}/child/Note/${removed?.NoteId}`, operation: 'delete' },
      { id: 'part3', path: `${accountPath}/child/Note`, operation: 'create', payload: { NoteTxt: 'Qg==' } },
    ],
  });
  expect(first?.isNewRow()).toBe(false);
  // The seed has ten accounts and `accountKey` ends in 001, so the next free key ends in 011.
  expect(first?.getPrimaryKeyValue()).toBe(300100000000011);
  // The changed row is updated in place, so whoever holds it sees the saved state.
  expect(second).toBe(changed);
  const noteWith = (row: model.Row | undefined, text: string) =>
    row && notesOf(row).find((note) => note.NoteTxt === text);
  // The map leads from the key a note had on the phone to the one it has now. The note is found by
  // its text, since its key has changed.
  expect(first?.localToRemoteKeyMap).toEqual({ [keyOfFirst]: noteWith(first, 'QQ==')?.NoteId });
  expect(second?.localToRemoteKeyMap).toEqual({ [keyOfSecond]: noteWith(second, 'Qg==')?.NoteId });
  expect(notesOf(changed)).toEqual(notesOf(await openAccount()));
});

test('records that are saved together are queued before they are sent, even if one of them is unchanged', async () => {
  const { server } = await connect();
  await signIn();
  // Two separate rows of the same account, of which only the second is changed below.
  const rows = await Promise.all([openAccount(), openAccount()]);
  rows[1]?.put('NextStep', 'Visit');
  // The delay holds the answer back, so the queue can be inspected while the request is still
  // under way.
  server.fail({ on: `PATCH ${accountPath}`, delay: 300 });
  // Not awaited yet: the queue is checked first, and the result only after that.
  const saving = manager().commitRows(rows);
  await expect.poll(() => server.requests.to(`PATCH ${accountPath}`)).toHaveLength(1);
  expect(await (await offline.PersistenceManager.getInstance()).getPendingTransactionQ()).toHaveLength(1);
  expect(await saving).toEqual(rows);
});

test("with the server-wins policy, another user's change is kept, and the rest of the save succeeds", async () => {
  const { server } = await connect(seedWith(SERVER_WIN_POLICY));
  await signIn();
  const row = await openAccount();
  // Comes after the account was opened, so the row still holds the old value as its base.
  await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Write' });
  row.put('NextStep', 'Call');
  row.put('PhoneNumber', '1');
  expect(await provider().updateObject(row, row.getChanges())).toBe(row);
  // The conflict is settled by field. Both users changed `NextStep`, so the server's "Write"
  // replaces "Call", while only this user changed `PhoneNumber`, so "1" is saved.
  expect([row.get('NextStep'), row.get('PhoneNumber')]).toEqual(['Write', '1']);
  expect(row.getConflictValues()).toEqual({ NextStep: 'Write' });

  // The user's own writes never conflict with each other, nor do changes of child items.
  row.createSnapshot();
  // Saving an item changes the account on the server as well. The next update must not take that
  // for another user's change.
  addNote(row, 'QQ==');
  await provider().updateObject(row, row.getChanges());
  row.createSnapshot();
  row.put('NextStep', 'Visit');
  server.requests.clear();
  await provider().updateObject(row, row.getChanges());
  // One request in all: the update is sent without reading the record again first.
  expect(server.requests.to('* /crmRestApi/*')).toHaveLength(1);
  expect([row.get('NextStep'), row.getConflictValues()]).toEqual(['Visit', null]);
  expect(await provider().deleteObject(row)).toBe(true);
  await expect(sendAsColleague(server, 'GET', accountPath)).rejects.toThrow('404');
});

test("another user's change is shown even if the connection drops right after the save", async () => {
  const { server } = await connect(seedWith(SERVER_WIN_POLICY));
  await signIn();
  const row = await openAccount();
  await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Write' });
  row.put('NextStep', 'Call');
  // With a changed item besides the field, the save goes out as a batch, which the spy below
  // relies on.
  addNote(row, 'QQ==');
  const { prototype } = connection.RequestHandler;
  // Kept before the spy replaces it, so the replacement can still call the real method, with the
  // handler as `this`.
  const { invokeBatch } = prototype;
  vi.spyOn(prototype, 'invokeBatch').mockImplementation(async function (this: connection.RequestHandler, url) {
    const answer = await invokeBatch.call(this, url);
    // Set only once the batch has been answered. Earlier, it would also break reads that come
    // before the save.
    server.fail({ on: `GET ${accountPath}`, drop: 'before the work' });
    return answer;
  });
  await provider().updateObject(row, row.getChanges());
  // The row shows the colleague's value although reading the account after the save fails.
  expect([row.get('NextStep'), row.getConflictValues()]).toEqual(['Write', { NextStep: 'Write' }]);
});

test.for([
  [SERVER_WIN_POLICY, 'is kept'],
  [CONFLICT_RESOLUTION_POLICY, 'is left to the user'],
  [undefined, 'is deleted'],
] as const)('deleting a record that another user has changed: with the policy %s, it %s', async ([policy, outcome]) => {
  const { server } = await connect(seedWith(policy));
  await signIn();
  const row = await openAccount();
  await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Write' });
  const deletion = provider().deleteObject(row);
  // Only this policy rejects. With server-wins, the deletion resolves to true even though the
  // record is kept.
  if (outcome === 'is left to the user') await expect(deletion).rejects.toMatchObject({ errorCode: 'VK-412' });
  else expect(await deletion).toBe(true);
  // Turns the request into a yes or no: any failed answer counts as a missing record.
  const isThere = await sendAsColleague(server, 'GET', accountPath).then(
    () => true,
    () => false,
  );
  // An empty object marks a conflict without values to show, while null means that there was none.
  expect([isThere, row.getConflictValues()]).toEqual(outcome === 'is deleted' ? [false, null] : [true, {}]);
});

test('deleting a record never reports values as changed that the user has never seen', async () => {
  const { server } = await connect(seedWith(CONFLICT_RESOLUTION_POLICY));
  await signIn();
  const row = await openAccount();
  // The row still has an address, but its snapshot doesn't, so there is no earlier value to
  // compare with.
  delete row.getSnapshot()?.Address;
  // An empty change makes the record newer without altering a value, so the message below must
  // name no field.
  await sendAsColleague(server, 'PATCH', accountPath, {});
  await expect(provider().deleteObject(row)).rejects.toThrow('Another user has changed this record.');
});

test.for([true, false])(
  "a write that can't be queued only overwrites another user's change if the user agrees: %s",
  async (answer) => {
    const { server, runtime } = await connect(seedWith(CONFLICT_RESOLUTION_POLICY));
    await signIn();
    // Stands in for the question to the user and records how it was asked.
    const ask = vi.fn(async () => answer);
    runtime.provide(actions.askToOverwrite, ask);
    const row = await openAccount();
    await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Write' });
    row.put('NextStep', 'Call');
    const save = manager().commitRow(row);
    // A refused save is reported as VK-409, a refused deletion further down as VK-412.
    if (answer) await save;
    else await expect(save).rejects.toMatchObject({ errorCode: 'VK-409' });
    // The user's input stays in the row even if the save was refused. Only the server's value
    // depends on the answer.
    expect(row.get('NextStep')).toBe('Call');
    expect((await openAccount()).get('NextStep')).toBe(answer ? 'Call' : 'Write');

    // A freshly opened row knows the state after the save, so the colleague's next change is the
    // only conflict of the deletion.
    const seen = await openAccount();
    await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Wait' });
    const deletion = manager().deleteRow(seen);
    if (answer) await deletion;
    else await expect(deletion).rejects.toMatchObject({ errorCode: 'VK-412' });
    // One question for the save and one for the deletion. A refusal doesn't lead to a second
    // question for the same write.
    expect(ask.mock.calls).toEqual([
      [{ reason: 'Another user has changed Next step.', isDeletion: false }],
      [{ reason: 'Another user has changed Next step.', isDeletion: true }],
    ]);
    if (answer) await expect(sendAsColleague(server, 'GET', accountPath)).rejects.toThrow('404');
  },
);

// The limit is five seconds: a difference of 4999 ms is tolerated and the record is deleted, while
// 5000 ms counts as another user's change.
test.for<[number, boolean]>([
  [4999, false],
  [5000, true],
])(
  'without an ETag, a record whose last change is %i ms newer than the phone knows is not deleted: %s',
  async ([difference, isKept]) => {
    const { server } = await connect(seedWith(SERVER_WIN_POLICY));
    await signIn();
    const row = await openAccount();
    await sendAsColleague(server, 'PATCH', accountPath, {});
    const changed = new Date(String((await openAccount()).get('LastUpdateDate'))).getTime();
    // Replaces the links by one that has only an address, so the time of the last change is left
    // to compare.
    row.put('links', [{ rel: 'self', href: `https://crm.test${accountPath}` }]);
    row.put('LastUpdateDate', new Date(changed - difference).toISOString());
    // Makes the altered link and date part of the known state, so that they don't look like edits
    // of the user.
    row.createSnapshot(true);
    expect(await provider().deleteObject(row)).toBe(true);
    expect(row.getConflictValues()).toEqual(isKept ? {} : null);
    // If the record is kept, the deletion isn't even sent, although `deleteObject` resolves to
    // true.
    expect(server.requests.to(`DELETE ${accountPath}`)).toHaveLength(isKept ? 0 : 1);
  },
);

test('an update whose answer has no content succeeds only if the record has changed', async () => {
  const { server } = await connect(seedWith());
  await signIn();
  const row = await openAccount();
  row.put('NextStep', 'Call');
  const noContent = { on: `PATCH ${accountPath}`, status: 204 };
  // The server answers 204 but leaves the record as it was, so the phone must not take the answer
  // as proof of a save.
  server.fail(noContent);
  await expect(provider().updateObject(row, row.getChanges())).rejects.toMatchObject({
    errorCode: 'NETWORK_UNKOWN_ERROR',
  });
  // Gives the record the value that the phone is about to send, as if the update had worked. It
  // has to come before the next `fail`, which matches this request as well.
  await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Call', PhoneNumber: '1' });
  server.fail(noContent);
  await provider().updateObject(row, row.getChanges());
  // The row has taken over the time of the last change, although the answer carried no record.
  expect(row.get('LastUpdateDate')).toBe((await openAccount()).get('LastUpdateDate'));
});

test('a deletion succeeds only if the record is gone, whatever the answer says', async () => {
  const { server } = await connect(seedWith());
  await signIn();
  const row = await openAccount();
  // Claims success for two deletions without carrying them out. The first is found out because the
  // account can still be read.
  server.fail({ on: `DELETE ${accountPath}`, status: 200, times: 2 });
  await expect(provider().deleteObject(row)).rejects.toMatchObject({ errorCode: 'NETWORK_UNKOWN_ERROR' });
  // Now the search for the account comes back empty, which the phone takes as proof that it is
  // gone.
  server.fail({ on: `GET ${restPath}/accounts`, status: 200, body: { items: [], hasMore: false } });
  expect(await provider().deleteObject(row)).toBe(true);
});

test.for<[string, (row: model.Row, position: number) => unknown]>([
  ['deleted', (row, index) => row.removeChildRow('Note', index)],
  ['changed', (row, index) => Object.assign(row.getChildRow('Note', index) ?? {}, { NoteTxt: 'Qg==' })],
])('a change to an item on a later page succeeds only if the server has really made it: %s', async ([, changeNote]) => {
  const { server } = await connect(seedWith());
  await signIn();
  const row = await openAccount();
  // Thirty more notes, so that the last one lies beyond the first page of items.
  for (let count = 0; count < 30; count++) addNote(row, 'QQ==');
  await provider().updateObject(row, row.getChanges());
  row.createSnapshot();
  changeNote(row, row.getChildRowCount('Note') - 1);
  // The batch seems to succeed, but its answer is empty and nothing has been changed.
  server.fail({ on: `POST ${restPath}`, status: 200, body: {} });
  // A function, because the changes are worked out anew for each attempt. The failed first attempt
  // must leave them in the row for the second, which reaches the server.
  const save = () => provider().updateObject(row, row.getChanges());
  await expect(save()).rejects.toMatchObject({ errorCode: 'NETWORK_UNKOWN_ERROR' });
  await expect(save()).resolves.toBe(row);
});

test("changes to items on later pages don't overwrite another user's without asking", async () => {
  const { server } = await connect(seedWith(CONFLICT_RESOLUTION_POLICY));
  await signIn();
  const row = await openAccount();
  for (let count = 0; count < 30; count++) addNote(row, 'QQ==');
  await provider().updateObject(row, row.getChanges());
  row.createSnapshot();
  // Read after the save, so the note has the server's key, which the colleague's path needs.
  const note = notesOf(row).at(-1) ?? {};
  await sendAsColleague(server, 'PATCH', `${accountPath}/child/Note/${note.NoteId}`, { NoteTxt: 'Qg==' });
  note.NoteTxt = 'Qw==';
  // The conflict lies in an item alone, and the provider rejects the save instead of overwriting
  // it.
  await expect(provider().updateObject(row, row.getChanges())).rejects.toThrow('Another user has changed Notes.');
});

test("deleting an item that another user has deleted, too, doesn't prevent the rest of the save", async () => {
  const { server } = await connect(seedWith());
  await signIn();
  const row = await openAccount();
  const [note] = notesOf(row);
  row.put('NextStep', 'Call');
  row.removeChildRow('Note', 0);
  // The item is gone before the phone asks for its removal. That part counts as done and must not
  // stop the change of `NextStep`.
  await sendAsColleague(server, 'DELETE', `${accountPath}/child/Note/${note?.NoteId}`);
  await provider().updateObject(row, row.getChanges());
  expect((await openAccount()).get('NextStep')).toBe('Call');
});

test.for([
  ['the record is gone', 'VK-404'],
  ['the service is unavailable for a moment', 'NETWORK_UNKOWN_ERROR'],
  ['the server reports a failed condition that was never sent', 'VK-412'],
] as const)('a failed save has the right error code: %s', async ([trouble, errorCode]) => {
  const { server } = await connect(seedWith());
  await signIn();
  const row = await openAccount();
  row.put('NextStep', 'Call');
  addNote(row, 'QQ==');
  // A deep copy, since the comparison at the end would prove nothing if it shared objects with the
  // row.
  const values = structuredClone(row.getCurrentValues());
  // Two cases involve a 404, but only in the first is the account really gone. In the second it
  // still exists, so the error must not claim that the record is missing.
  if (trouble === 'the record is gone') await sendAsColleague(server, 'DELETE', accountPath);
  else server.fail({ on: `POST ${restPath}`, status: errorCode === 'VK-412' ? 412 : 404 });
  await expect(provider().updateObject(row, row.getChanges())).rejects.toMatchObject({ errorCode });
  expect(row.getCurrentValues()).toEqual(values);
});

test('links of records must be web addresses, and batches are only sent to their own service', async () => {
  const { server } = await connect(seedWith());
  await signIn();
  const row = await openAccount();
  row.put('NextStep', 'Call');
  // Taken before the links are replaced, so that the links aren't among the changes to save.
  const changes = row.getChanges();
  row.put('links', [{ rel: 'self', href: 'file:///accounts/1' }]);
  await expect(provider().updateObject(row, changes)).rejects.toMatchObject({ errorCode: 'NO_LINK_TO_OBJECT' });
  row.put('links', [{ rel: 'self', href: `https://elsewhere.test${accountPath}` }]);
  await provider().sendMultipleChanges([row], [changes]);
  expect(server.requests.to(`POST ${restPath}`)).toHaveLength(1);
});

test('actions get their parameters as a list, text analysis gets a text, and the duplicate check gets one record', async () => {
  const { server } = await connect(seedWith());
  await signIn();
  const row = await openAccount();
  const root = `https://crm.test${restPath}/accounts`;
  const action = (name: string, endpoint: string) =>
    new model.Action({ name, method: 'POST', requestType: ['application/json'] }, false, endpoint);
  await provider().invokeCustomMethod(row, action('plan', `${root}/action/plan`), {
    PartyId: accountKey,
    NextStep: 'Plan',
  });
  // The server has carried out the action, which shows that the parameters arrived in a form it
  // understands.
  expect((await openAccount()).get('NextStep')).toBe('Plan');
  server.fail({ on: `POST ${restPath}/accounts/action/plan`, status: 204 });
  // An action that is answered without content yields true.
  expect(await provider().invokeCustomMethod(row, action('plan', `${root}/action/plan`), {})).toBe(true);
  // The endpoint is only the collection here. The request still arrives under the action's name,
  // as the next line shows.
  await provider().invokeAnalyzeText(action('analyzeText', root), { textData: 'Call me' });
  const [analysis] = server.requests.to(`POST ${restPath}/accounts/action/analyzeText`);
  // The payload is JSON within a string, not a nested object.
  expect(analysis?.body).toEqual({ payload: '{"textData":"Call me"}' });

  const candidate = await manager().createRow('accounts', DETAIL_VIEW);
  // The same name as an existing account, so the check has a duplicate to find.
  candidate.put('OrganizationName', row.get('OrganizationName'));
  const { data } = await provider().fetchDuplicates('accounts', candidate, candidate.getChanges());
  expect(data).toMatchObject({ result: [{ PartyId: accountKey }] });
});

// Even when the last write wins, the user is asked, because there is no longer an item to write
// to.
test.for([
  ['last write wins', undefined],
  ['the user decides', CONFLICT_RESOLUTION_POLICY],
])('a user who has changed a deleted item is asked once, and the rest is saved: %s', async ([, policy]) => {
  const { server, runtime } = await connect(seedWith(policy));
  await signIn();
  const ask = vi.fn(async () => true);
  runtime.provide(actions.askToOverwrite, ask);
  const row = await openAccount();
  const [note] = notesOf(row);
  if (!note) throw new Error('The account has no note');
  await sendAsColleague(server, 'DELETE', `${accountPath}/child/Note/${note.NoteId}`);
  note.NoteTxt = 'Qw==';
  row.put('NextStep', 'Call');
  await manager().commitRow(row);
  const reason = 'Another user has deleted something you changed in Notes.';
  // The changed field doesn't cause a second question, and the reason names only the list of
  // notes.
  expect(ask.mock.calls).toEqual([[{ reason, isDeletion: false }]]);
  expect((await openAccount()).get('NextStep')).toBe('Call');
});
