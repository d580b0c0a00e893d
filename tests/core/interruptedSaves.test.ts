/*
 * Interrupts saves, deletions and changes of favorites at awkward moments, and checks that the
 * server ends up with the user's last change exactly once. Changes pass through the app's queue of
 * pending transactions, which `sendPending` processes and `usePTQForCommit` reports on. A typical
 * test opens or creates a row, plants a server fault or goes offline, saves, and then repeats the
 * sending until nothing is pending. The final comparison reads from the server again, since the
 * row in memory could hide a lost or doubled change.
 */
import { type CrmServer, createSeed, type Dialects, type Fault } from 'crm-server';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  actions,
  connection,
  type model,
  offline,
  services,
  settlingTime,
  startCore,
  state,
  util,
  webstore,
} from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { connect, type SignedInPhone, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;
const { store } = state;
const screenKey = 'screen';
const accounts = { objectName: 'accounts' };
const restPath = '/crmRestApi/resources/latest';
const [firstKey, secondKey] = [300100000000001, 300100000000002];

const manager = () => new services.DataManager();
const save = (row: model.Row) => store.dispatch(actions.commitRow(screenKey, accounts, row));
const sendPending = () => store.dispatch(actions.processPendingTransactionQ());

/**
 * Starts with ten accounts and without priming, so a test has to open or list the records that it
 * wants to find on the phone. The settling time is set to 0 before the user signs in.
 */
async function start(writeEnabled = true, dialects?: Dialects): Promise<SignedInPhone> {
  const seed = createSeed({ accounts: 10 });
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled, primingEnabled: false } };
  const signedIn = await connect({ ...seed, app: { ...seed.app, settings } }, dialects);
  signedIn.runtime.provide(settlingTime, 0);
  await signIn();
  return signedIn;
}

/**
 * Reads one account from the server unless the caller asks for the local copy. Throwing for a
 * missing account gives a clearer failure than an `undefined` row further on.
 */
async function open(PartyId = firstKey, source: typeof local | typeof remote = remote): Promise<model.Row> {
  const page = await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], { PartyId }, '', 0, 1, source);
  const [row] = page.getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

/**
 * The limit of 50 is well above the ten accounts of the seed, so a record created twice would show
 * up in the list.
 */
const list = async () =>
  (await manager().fetchObjects('accounts', LIST_VIEW, ['default'], {}, '', 0, 50, remote)).getRows();

const itemsOf = (row: model.Row, name: string) =>
  Array.from({ length: row.getChildRowCount(name) }, (_, index) => row.getChildRow(name, index) ?? {});
const notesOf = (row: model.Row) => itemsOf(row, 'Note').map(({ NoteTxt }) => NoteTxt);

/**
 * Assigns the values to the row's own child object and returns that object. Tests rely on this: a
 * later assignment to `note.NoteTxt` edits the item within the row.
 */
function addItem(row: model.Row, name: string, values: object): Record<string, unknown> {
  return Object.assign(row.getChildRow(name, row.addNewChildRow(name)) ?? {}, values);
}

/** Returns the text of the last file that the server has for a record. */
async function readLastFile(PartyId: number): Promise<string> {
  const provider = await services.AttachmentsProvider.getInstance();
  const row = await open(PartyId);
  // The last attachment is the newest one here. Its content has to be fetched before
  // `getAttachmentData` can return it, and it is stored as base64.
  const id = String(itemsOf(row, 'Attachment').at(-1)?.AttachedDocumentId);
  await provider.getAttachmentFromRemote('accounts', row, id);
  return atob((await provider.getAttachmentData(id)) ?? '');
}

/**
 * The result refers to the content only by its temporary name, so a save needs the stored file
 * until the content has been sent.
 */
async function shareFile(text: string) {
  const provider = await services.AttachmentsProvider.getInstance();
  return [{ path: '', name: 'a.txt', tempFileName: await provider.storeAttachmentBlob(new File([text], 'a.txt')) }];
}

/** Wraps the next batch, so that a test can do something before or after it is sent. */
function aroundNextBatch(work: <Answer>(send: () => Promise<Answer>) => Promise<Answer>): void {
  const { prototype } = connection.RequestHandler;
  const { invokeBatch } = prototype;
  const spy = vi.spyOn(prototype, 'invokeBatch');
  onTestFinished(() => spy.mockRestore());
  // The replacement applies to one call; later batches use the real method again. `invokeBatch`
  // was read before the spy was installed, so `send` reaches the real method, and a test can call
  // it more than once.
  spy.mockImplementationOnce(function (this: connection.RequestHandler, url) {
    return work(() => invokeBatch.call(this, url));
  });
}

test("replaces a file's placeholder with its content, and saves a text that looks like a placeholder unchanged", async () => {
  const { phone } = await start();
  const row = await open();
  phone.network.goOffline();
  await store.dispatch(actions.uploadAttachmentBlob(screenKey, new File(['Offer'], '50% off.txt'), 0));
  const name = store.getState().detail[screenKey]?.attachments?.[0]?.data;
  // The content is given as the name between double percent signs, to be replaced when the change
  // is sent. The file's own name contains a percent sign too, and `NextStep` has the form of a
  // placeholder without belonging to a file.
  addItem(row, 'Attachment', { FileName: name, FileContents: `%%${name}%%` });
  row.put('NextStep', '%%urgent%%');
  await save(row);
  phone.network.goOnline();
  await sendPending();
  await expect.poll(() => manager().usePTQForCommit()).toBe(false);
  expect((await open()).get('NextStep')).toBe('%%urgent%%');
  expect(await readLastFile(firstKey)).toBe('Offer');
});

test.for<[string, Fault | undefined]>([
  ['is answered', undefined],
  ['loses its answer', { on: `POST ${restPath}`, drop: 'after the work' }],
  ['is refused', { on: `POST ${restPath}`, status: 400 }],
])('changes made during a save that %s are sent with the next one', async ([, fault]) => {
  const { server } = await start();
  const row = await open();
  // The first note is removed during the save, so the other ones are what must remain of the
  // original notes.
  const [, ...otherNotes] = notesOf(row);
  row.put('NextStep', 'Call');
  const note = addItem(row, 'Note', { NoteTxt: 'QQ==' });
  if (fault) server.fail(fault);
  let second: Promise<model.Row> | undefined;
  // Runs after the first save has begun but before its batch leaves. It changes a field again,
  // removes an old note, edits the new one and adds another. The second save isn't awaited here,
  // because it may have to wait for the very batch that this callback still has to send.
  aroundNextBatch((send) => {
    row.put('NextStep', 'Visit');
    row.removeChildRow('Note', 0);
    note.NoteTxt = 'Qg==';
    addItem(row, 'Note', { NoteTxt: 'Qw==' });
    second = save(row);
    return send();
  });
  // The first save may be rejected, depending on the fault. The second one must then deliver the
  // changes of both.
  await Promise.allSettled([save(row)]);
  await second;
  await sendPending();
  await expect.poll(() => manager().usePTQForCommit()).toBe(false);
  const saved = await open();
  expect([saved.get('NextStep'), notesOf(saved)]).toEqual(['Visit', [...otherNotes, 'Qg==', 'Qw==']]);
  // After everything is sent, the row must not consider anything unsaved, or the next save would
  // send it again.
  expect(row.getChanges()).toEqual({});
});

test.for<[string, boolean, Fault]>([
  ['is malformed', true, { on: `POST ${restPath}/accounts`, malformed: true }],
  ['is malformed', false, { on: `POST ${restPath}/accounts`, malformed: true }],
  ['is lost', false, { on: `POST ${restPath}/accounts`, drop: 'after the work' }],
])(
  "a new record is created only once if the server's answer %s (offline writes: %s)",
  async ([, canWriteOffline, fault]) => {
    const { server } = await start(canWriteOffline);
    const row = await manager().createRow('accounts', DETAIL_VIEW);
    row.put('OrganizationName', 'Rook & Son');
    server.fail(fault);
    // If the save fails, the user would press the button again, so the test does the same. The
    // server has already created the record by then, and the repeated save must recognize it.
    await save(row).catch(() => save(row));
    await sendPending();
    await expect.poll(() => manager().usePTQForCommit()).toBe(false);
    expect((await list()).filter((each) => each.get('OrganizationName') === 'Rook & Son')).toHaveLength(1);
  },
);

test.for<[string, boolean, Fault]>([
  ['is malformed', true, { on: `POST ${restPath}`, malformed: true }],
  ['is malformed', false, { on: `POST ${restPath}`, malformed: true }],
  ['is lost', false, { on: `POST ${restPath}`, drop: 'after the work' }],
])(
  "a new item is created only once if the server's answer %s (offline writes: %s)",
  async ([, canWriteOffline, fault]) => {
    const { server } = await start(canWriteOffline);
    const row = await open();
    // The item belongs to an existing record, so the change goes to the REST path itself, where
    // the fault is set, and not to `/accounts` as for a new record.
    addItem(row, 'Note', { NoteTxt: 'QQ==' });
    server.fail(fault);
    await save(row).catch(() => save(row));
    await sendPending();
    await expect.poll(() => manager().usePTQForCommit()).toBe(false);
    expect(notesOf(await open()).filter((text) => text === 'QQ==')).toHaveLength(1);
    // Screens that show the item by its local key are notified of the new key.
    expect(firstKey in (store.getState().ptq.processed?.accounts ?? {})).toBe(canWriteOffline);
  },
);

test('an edit of a new item reaches the server, even if the server answered the creation of its record without items', async () => {
  const { phone } = await start();
  const { prototype } = connection.RequestHandler;
  const { invokeAction } = prototype;
  // Removes the notes from the answer to each creation. The app then can't learn from it which key
  // the server gave to the new item, although the queued edit concerns that item.
  vi.spyOn(prototype, 'invokeAction').mockImplementation(async function (this: connection.RequestHandler, ...call) {
    const answer = await invokeAction.apply(this, call);
    if (answer?.status === 201) Object.assign(answer, { data: { ...Object(answer.data), Note: undefined } });
    return answer;
  });
  phone.network.goOffline();
  const row = await manager().createRow('accounts', DETAIL_VIEW);
  row.put('OrganizationName', 'Rook & Son');
  const [{ tempFileName = '' } = {}] = await shareFile('Offer');
  // Changes after a file are sent separately.
  addItem(row, 'Attachment', { FileName: 'a.txt', FileContents: `%%${tempFileName}%%` });
  const note = addItem(row, 'Note', { NoteTxt: 'QQ==' });
  await save(row);
  // The record is still waiting to be created when its note is edited, so the queue holds the
  // creation as well as the edit.
  note.NoteTxt = 'Qg==';
  await save(row);
  phone.network.goOnline();
  await expect.poll(() => sendPending().then(() => manager().usePTQForCommit())).toBe(false);
  // The server assigns the key of the new record, so the test finds it by its name.
  const created = (await list()).find((each) => each.get('OrganizationName') === 'Rook & Son');
  expect(notesOf(await open(Number(created?.getPrimaryKeyValue())))).toEqual(['Qg==']);
});

test("an edit of a new record reaches the server, even if the server couldn't return the record after creating it", async () => {
  const { phone, server } = await start(true, ['links-only']);
  phone.network.goOffline();
  const row = await manager().createRow('accounts', DETAIL_VIEW);
  row.put('OrganizationName', 'Rook & Son');
  await save(row);
  // After the creation, the app's attempt to read the record by its key fails once.
  server.fail({ on: `GET ${restPath}/accounts/:key`, status: 404 });
  phone.network.goOnline();
  await sendPending();
  phone.network.goOffline();
  // The row still stems from before the creation. Its edit must reach the record that the server
  // has created meanwhile.
  row.put('OrganizationName', 'Rook & Daughter');
  await save(row);
  phone.network.goOnline();
  await expect.poll(() => sendPending().then(() => manager().usePTQForCommit())).toBe(false);
  const names = (await list()).map((each) => String(each.get('OrganizationName')));
  // Filtering by the beginning of the name catches both possible mistakes: a second record, and a
  // record that kept the old name.
  expect(names.filter((name) => name.startsWith('Rook'))).toEqual(['Rook & Daughter']);
});

test.for([false, true])(
  'a new item is created once if the server fails after creating it (then offline: %s)',
  async (isOffline) => {
    const { server, phone } = await start();
    const row = await open();
    const notes = notesOf(row);
    const note = addItem(row, 'Note', { NoteTxt: 'QQ==' });
    // Sends the batch twice. The first time, the server creates the note, but the answer is thrown
    // away. The second time, it answers with status 500, and this is all that the app sees. The
    // app must not conclude from the failure that the note doesn't exist.
    aroundNextBatch(async (send) => {
      await send();
      server.fail({ on: `POST ${restPath}`, status: 500 });
      return send();
    });
    await expect(save(row)).rejects.toMatchObject({ errorCode: 'VK-500' });
    if (isOffline) phone.network.goOffline();
    note.NoteTxt = 'Qg==';
    await save(row);
    phone.network.goOnline();
    await expect.poll(() => sendPending().then(() => manager().usePTQForCommit())).toBe(false);
    // A single "Qg==" after the original notes means that the edit was applied to the note from
    // the failed save. A second creation would leave "QQ==" as well.
    expect(notesOf(await open())).toEqual([...notes, 'Qg==']);
  },
);

test('a file shared with several records stays on the phone until all of them are saved', async () => {
  const { server, phone } = await start();
  const [first, second] = [await open(), await open(secondKey)];
  const files = await shareFile('Offer');
  await store.dispatch(actions.commitAttachments(files, [first]));
  phone.network.goOffline();
  // The first record was saved online and is done with the file. The second one still needs it,
  // because its change waits in the queue.
  await store.dispatch(actions.commitAttachments(files, [second]));
  // Temporary files are removed after five minutes, unless they are still needed.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 6 * 60_000, shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  // The first attempt to send is lost as well, so the file must outlast a failed attempt made
  // after its time has run out.
  server.fail({ on: `POST ${restPath}`, drop: 'before the work' });
  phone.network.goOnline();
  await expect.poll(() => sendPending().then(() => manager().usePTQForCommit())).toBe(false);
  expect(await readLastFile(secondKey)).toBe('Offer');
});

test('a shared file stays on the phone while its record has a pending deletion, because the user can discard the deletion', async () => {
  const { server, phone } = await start();
  const rows = [await open(), await open(secondKey)];
  const files = await shareFile('Offer');
  phone.network.goOffline();
  for (const row of rows) await store.dispatch(actions.commitAttachments(files, [row]));
  if (rows[0]) await manager().deleteRow(rows[0]);
  phone.network.goOnline();
  server.fail({ on: `DELETE ${restPath}/accounts/:key`, status: 403 });
  const readQueue = async () => (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();
  // Waits until the refused deletion is the only transaction left, which means that the second
  // record has its file. The first record's own upload is no longer listed beside the deletion.
  await expect.poll(() => sendPending().then(readQueue)).toMatchObject([{ type: 'd', transactionStatus: 'failed' }]);
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 6 * 60_000, shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  // Runs the queue once more after the clock has moved past the five minutes, to give the removal
  // of old files a chance before the deletion is discarded.
  await sendPending();
  await store.dispatch(actions.deletePTQTransactions((await readQueue()).map(({ seqNo }) => seqNo)));
  await expect.poll(() => sendPending().then(readQueue)).toEqual([]);
  expect(await readLastFile(firstKey)).toBe('Offer');
});

test('sharing with a record from a list keeps its stored details, even if the connection drops afterwards', async () => {
  const { server } = await start();
  const notes = notesOf(await open());
  const row = (await list()).filter((each) => each.getPrimaryKeyValue() === firstKey);
  // Reading this account keeps failing from here on, so the app can't restore its details from the
  // server.
  server.fail({ on: `GET ${restPath}/accounts/${firstKey}`, drop: 'before the work', times: Infinity });
  await store.dispatch(
    actions.commitAttachments([...(await shareFile('Offer')), { path: '', from: 'notes', text: 'QQ==' }], row),
  );
  expect(store.getState().row.attachments?.success).toBe(true);
  // The local copy may contain the shared note as well, so the test only requires that the earlier
  // notes are still among its notes.
  expect(notesOf(await open(firstKey, local))).toEqual(expect.arrayContaining(notes));
});

test.for([true, false])('pressing "Delete" twice isn\'t an error (offline: %s)', async (isOffline) => {
  const { phone } = await start();
  const existing = await open();
  if (isOffline) phone.network.goOffline();
  const created = await manager().createRow('accounts', DETAIL_VIEW);
  created.put('OrganizationName', 'Rook & Son');
  // The new record is saved while the array is built, so both rows exist before the first deletion
  // starts.
  for (const row of [existing, await save(created)]) {
    // Both deletions start before either has finished, as with two quick presses.
    await Promise.all([0, 1].map(() => store.dispatch(actions.deleteRow(screenKey, accounts, row))));
    expect(store.getState().row[screenKey]).toMatchObject({ success: true });
  }
  phone.network.goOnline();
  await expect.poll(() => sendPending().then(() => manager().usePTQForCommit())).toBe(false);
  // Ten accounts minus the deleted one leaves nine. The new record must not reappear, even if it
  // was created and deleted offline.
  expect(await list()).toHaveLength(9);
});

test('deleting a record succeeds if it is already deleted, even if the server refuses to search for it', async () => {
  const { server, phone } = await start();
  const rows = [await open(firstKey), await open(secondKey)];
  // Deletes directly on the server, past the data manager, as if somebody else had removed the
  // records.
  for (const row of rows) await new services.RemoteDataProvider().deleteObject(row);
  // The fault concerns only requests whose address contains `q=`, so the app can't use a search to
  // find out whether the record is gone.
  server.fail({ on: `GET ${restPath}/accounts`, asks: 'q=', status: 403, times: Infinity });
  for (const [position, row] of rows.entries()) {
    // The first record is deleted online, the second one offline, so the queue has to cope with a
    // missing record too.
    if (position > 0) phone.network.goOffline();
    expect(await manager().deleteRow(row)).toBe(true);
  }
  phone.network.goOnline();
  await sendPending();
  expect(await (await offline.PersistenceManager.getInstance()).getPendingTransactionQ()).toEqual([]);
});

// The refusal has to cover both requests, hence `times: 2`.
test.for<[string, (server: CrmServer) => void]>([
  ['agrees', () => {}],
  ['refuses', (server) => server.fail({ on: '* /mobileRestApi/favorites/*', status: 403, times: 2 })],
])('pressing the star twice leaves no favorite if the server %s', async ([, prepare]) => {
  const { server } = await start();
  const row = await open();
  prepare(server);
  // The actions aren't awaited, so the second press comes while the first change is still under
  // way. The requests must nevertheless arrive as PUT, then DELETE.
  for (const _ of [0, 1]) void store.dispatch(actions.toggleFavorite(screenKey, accounts, row));
  await expect
    .poll(() => server.requests.to('* /mobileRestApi/favorites/*').map(({ method }) => method))
    .toEqual(['PUT', 'DELETE']);
  // The save waits for both changes of the favorite.
  await save(row);
  await store.dispatch(actions.fetchUserMarkedFavorites(screenKey));
  // Compares the star on the row with the list of favorites, because one could be right while the
  // other is wrong.
  expect([row.isFavorite(), store.getState().favorites[screenKey]?.data?.getRowCount()]).toEqual([false, 0]);
});

const toggleFavorite = (row: model.Row) => store.dispatch(actions.toggleFavorite(screenKey, accounts, row));
/**
 * Alternates between two values, so that a second call makes a visible change: the first sets
 * "Call", the next one "Visit".
 */
const toggleNextStep = (row: model.Row) => {
  row.put('NextStep', row.get('NextStep') === 'Call' ? 'Visit' : 'Call');
  void save(row);
};

test.for<
  [string, typeof toggleFavorite | typeof toggleNextStep, (row: model.Row) => unknown, readonly [unknown, unknown]]
>([
  ['PUT', toggleFavorite, (row) => row.isFavorite(), [true, false]],
  ['PATCH', toggleNextStep, (row) => row.get('NextStep'), ['Call', 'Visit']],
])(
  'the last change wins if the answer to an earlier one from another screen is lost (%s)',
  async ([method, change, readValue, values]) => {
    const { runtime, server } = await start();
    // Reads a new row from the phone's storage each time, so it sees what another screen would
    // load.
    const isStoredLocally = async (value: unknown) => readValue(await open(firstKey, local)) === value;
    server.fail({ on: `${method} /*`, drop: 'before the work' });
    // The dropped request fails at once, but the app learns of it only after `release`. In
    // between, the first change is neither confirmed nor failed.
    const answer = holdAnswer(runtime, method, '/');
    change(await open());
    await answer.arrived;
    await vi.waitUntil(() => isStoredLocally(values[0]));
    // Opens the record anew from local storage, like a second screen that already shows the first
    // change.
    change(await open(firstKey, local));
    await vi.waitUntil(() => isStoredLocally(values[1]));
    // Gives the second change enough time to overtake the first one, which must not happen.
    for (const _ of [0, 1]) await open();
    answer.release();
    const database = await offline.PersistenceManager.getInstance();
    await expect.poll(() => sendPending().then(() => database.getPendingTransactionQ())).toEqual([]);
    await store.dispatch(actions.fetchUserMarkedFavorites(screenKey));
    const isFavorite = store.getState().favorites[screenKey]?.data?.getRowCount() === 1;
    const row = await open();
    // The favorites are fetched separately from the account. Copying the result to the row lets
    // `readValue` check both kinds of change in the same way.
    row.setIsFavorite(isFavorite);
    expect(readValue(row)).toBe(values[1]);
  },
);

test('an offline change reaches the server even if a killed browser forgot who owns the data', async () => {
  const { phone, runtime } = await start();
  const row = await open();
  phone.network.goOffline();
  row.put('NextStep', 'Call');
  await save(row);
  // Ends the first core before the network returns, so it can't send the change itself. The next
  // core starts on the same phone and must find the change there.
  runtime.end();
  phone.network.goOnline();
  const next = startCore(await phone.start());
  onTestFinished(() => next.end());
  next.provide(settlingTime, 0);
  // The owner must be forgotten before the user signs in, since the test is about how signing in
  // treats data without a known owner.
  webstore.WebStoreFactory.getLocalStore().delete(util.Constants.CACHE_OWNER_KEY);
  await signIn();
  await expect
    .poll(() =>
      sendPending()
        .then(() => open())
        .then((found) => found.get('NextStep')),
    )
    .toBe('Call');
  expect(await manager().usePTQForCommit()).toBe(false);
});

test('a new record is created even if the server answers the search for it with a different record', async () => {
  const { phone, server } = await start();
  const href = new services.RemoteDataProvider().findSelfLink(await open()) ?? '';
  phone.network.goOffline();
  const row = await manager().createRow('accounts', 'edit');
  Object.assign(row.getCurrentValues(), { OrganizationName: 'Rook & Son' });
  await manager().commitRow(row);
  phone.network.goOnline();
  // The answer contains an existing account with a foreign `ConflictId`. If the app took it for
  // the new record, it would skip the creation, and no POST would follow.
  const items = [{ PartyId: firstKey, ConflictId: 'other', links: [{ rel: 'self', href }] }];
  // `fail` can also give a successful answer with a chosen body. It returns a function that ends
  // the fault.
  const endFault = server.fail({ on: `GET ${restPath}/accounts`, status: 200, body: { items }, times: Infinity });
  await sendPending();
  await expect.poll(() => server.requests.to(`POST ${restPath}/accounts`)).toHaveLength(1);
  // The list below reads from the same address, so the prepared answer has to end first.
  endFault();
  const names = (await list()).map((each) => each.get('OrganizationName'));
  expect(names.filter((name) => name === 'Rook & Son')).toHaveLength(1);
});
