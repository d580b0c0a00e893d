/*
 * Checks that a save whose answer was lost can be corrected and repeated without creating
 * duplicates or losing changes. The tests save rows through the store, let server.fail drop an
 * answer or a request, save or discard again, and then read the result directly from the server.
 * Without offline writes, such a save rejects and the row itself has to carry what is unconfirmed.
 * With them, the write stays in the queue, and send has to be repeated until it is settled or
 * fails. Further faults on reading keep the app from finding out what the server has, until
 * endFault lifts them.
 */
import { type CrmServer, createSeed } from 'crm-server';
import { expect, test } from 'vitest';
import { actions, type model, offline, services, settlingTime, state, util } from 'vkcore';
import { connect, signIn, signInHeaders } from './support.ts';

const { CONFLICT_RESOLUTION_POLICY, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, SERVER_WIN_POLICY } = util.Constants;
const accountsPath = '/crmRestApi/resources/latest/accounts';
/**
 * The ten seeded accounts take the keys ending in 001 to 010, so the first one that a test creates
 * gets 011. Another number of seeded accounts in start would break this.
 */
const [firstKey, newKey] = [300100000000001, 300100000000011];
const policies = ['', SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY];

const manager = () => new services.DataManager();
const send = () => offline.PendingTransactionProcessor.getInstance().process();
const readQueue = async () => (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();

async function start(writeEnabled: boolean, conflictPolicy = '') {
  const seed = createSeed({ accounts: 10 });
  // The settings are merged into those of the seed, so that only the offline part differs from the
  // usual setup.
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled, conflictPolicy } };
  const signedIn = await connect({ ...seed, app: { ...seed.app, settings } }, []);
  signedIn.runtime.provide(settlingTime, 0);
  await signIn();
  return signedIn;
}

async function open(PartyId: number): Promise<model.Row> {
  // The remote source makes the row start from the server's state.
  const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId: String(PartyId) }, '', 0, 1, remote] as const;
  const [row] = (await manager().fetchObjects(...request)).getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

/**
 * Returns the promise of the dispatched action, so a test can wait for success or expect a
 * rejection. The values go straight into the row, which keeps them for the next attempt if the
 * save fails.
 */
const save = (row: model.Row, values: object = {}) => {
  Object.assign(row.currentValues, values);
  return state.store.dispatch(actions.commitRow('screen', { objectName: 'accounts' }, row));
};

/**
 * Object.assign returns the note that it fills in, so a test can keep it and correct its text
 * later.
 */
const addNote = (row: model.Row, NoteTxt: string) =>
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt });

/** Returns the next step and the last notes that the server has, and how many accounts were added. */
async function readAccount({ url }: CrmServer, key: number, noteCount: number) {
  const read = async (path: string) => (await fetch(url + path, { headers: signInHeaders })).json();
  const { items } = await read(`${accountsPath}/${key}/child/Note?limit=99`);
  // Notes that the account had before the test are skipped. The rest are sorted on return, so
  // their order on the server doesn't matter. With 11 accounts, the last value is 1.
  const notes = items.slice(noteCount).map(({ NoteTxt }: { readonly NoteTxt: string }) => NoteTxt);
  const { count } = await read(`${accountsPath}?limit=99`);
  return [(await read(`${accountsPath}/${key}`)).NextStep, notes.sort(), count - 10];
}

test.for(policies)(
  'after a lost answer, a corrected record reaches the server once, even without offline writes (policy "%s")',
  async (policy) => {
    const { server } = await start(false, policy);
    // Both passes use one server. The account created in the first pass still exists in the
    // second, so the expected number of added accounts is 1 each time.
    for (const isNew of [true, false]) {
      const row = isNew ? await manager().createRow('accounts', DETAIL_VIEW) : await open(firstKey);
      const count = row.getChildRowCount('Note');
      const note = addNote(row, 'QQ==');
      // An existing account with a new note is also saved by a POST request, but not to the path
      // for creating accounts, hence the wider pattern.
      server.fail({ on: isNew ? `POST ${accountsPath}` : 'POST /crmRestApi/*', drop: 'after the work' });
      await expect(save(row, { OrganizationName: 'Rook & Son', NextStep: 'Call' })).rejects.toThrow();
      // The server already has this note with its first text. It must be updated, not added again,
      // so exactly two notes are expected.
      Object.assign(note, { NoteTxt: 'Qg==' });
      addNote(row, 'Qw==');
      await save(row, { NextStep: 'Visit' });
      const saved = await readAccount(server, isNew ? newKey : firstKey, count);
      expect(saved).toEqual(['Visit', ['Qg==', 'Qw=='], 1]);
    }
  },
);

test('what the user reverts after a lost answer also disappears from the server', async () => {
  const { server } = await start(false);
  const row = await open(firstKey);
  const [count, nextStep] = [row.getChildRowCount('Note'), row.get('NextStep')];
  addNote(row, 'QQ==');
  server.fail({ on: 'POST /crmRestApi/*', drop: 'after the work' });
  await expect(save(row, { NextStep: 'Call' })).rejects.toThrow();
  // Screens revert a failed change, and make it again when the user repeats it.
  row.revert(['Note', 'NextStep']);
  addNote(row, 'Qg==');
  await save(row);
  // The failed attempt did reach the server, so the second save has to undo it there: the first
  // note disappears and NextStep returns to its old value, although the row itself looks unchanged
  // in these points.
  expect(await readAccount(server, firstKey, count)).toEqual([nextStep, ['Qg=='], 0]);
});

test('a file that is shared again after a lost answer is attached once, even without offline writes', async () => {
  const { server } = await start(false);
  const row = await open(firstKey);
  const count = row.getChildRowCount('Attachment');
  const provider = await services.AttachmentsProvider.getInstance();
  const tempFileName = await provider.storeAttachmentBlob(new File(['Offer'], 'a.txt'));
  server.fail({ on: 'POST /crmRestApi/*', drop: 'after the work' });
  // The same stored file is sent twice. The first attempt reports a failure although the server
  // has attached the file, so the second must recognize it: one attachment more, not two.
  for (const success of [false, true]) {
    await state.store.dispatch(actions.commitAttachments([{ path: '', name: 'a.txt', tempFileName }], [row]));
    expect(state.store.getState().row.attachments).toMatchObject({ success });
  }
  expect((await open(firstKey)).getChildRowCount('Attachment')).toBe(count + 1);
});

test.for([
  ['after the error', false],
  ['before the answer', true],
] as const)('a draft that was stored %s creates no second record', async ([, isSaving]) => {
  const { server } = await start(false);
  const row = await manager().createRow('accounts', DETAIL_VIEW);
  Object.assign(row.currentValues, { OrganizationName: 'Rook & Son', NextStep: 'Call' });
  // The copy is taken before the save and marked as unanswered, like a draft that is stored while
  // the request is still under way. The other case exports the row after the error.
  const form = Object.assign(row.copy(), { isUnanswered: true });
  server.fail({ on: `POST ${accountsPath}`, drop: 'after the work' });
  await expect(save(row)).rejects.toThrow();
  // Going through JSON limits the draft to what survives storage. What's needed to recognize the
  // earlier attempt must be part of it, or saving the restored row would create a second account.
  const draft = JSON.stringify((isSaving ? form : row).export());
  const restored = await offline.importRow(JSON.parse(draft));
  if (restored) await save(restored, { NextStep: 'Visit' });
  expect(await readAccount(server, newKey, 0)).toEqual(['Visit', [], 1]);
});

// Three policies, each with and without the record on the server, make six cases.
test.for(policies.flatMap((policy) => [true, false].map((isReceived) => [policy, isReceived] as const)))(
  'a new record that failed after a lost answer can be corrected (policy "%s", on the server: %s)',
  async ([policy, isReceived]) => {
    const { server } = await start(true, policy);
    const row = await manager().createRow('accounts', DETAIL_VIEW);
    const note = addNote(row, 'QQ==');
    server.fail({ on: `POST ${accountsPath}`, drop: isReceived ? 'after the work' : 'before the work' });
    await save(row, { OrganizationName: 'Rook & Son', NextStep: 'Call' });
    // Both faults end in a failed entry, for different reasons. If the server has the record, the
    // app can't read it to find out. If not, the repeated creation is refused with 400.
    const endFault = isReceived
      ? server.fail({ on: `GET ${accountsPath}`, status: 500, times: Infinity })
      : server.fail({ on: `POST ${accountsPath}`, status: 400 });
    const failed = [{ transactionStatus: 'failed' }];
    // Polling without a pause repeats send until the entry has used up its attempts.
    await expect.poll(() => send().then(readQueue), { interval: 0 }).toMatchObject(failed);
    // The fault must end before the correction, which needs a working server to be settled.
    endFault();
    Object.assign(note, { NoteTxt: 'Qg==' });
    await save(row, { NextStep: 'Visit' });
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    expect(await readAccount(server, newKey, 0)).toEqual(['Visit', ['Qg=='], 1]);
  },
);

test('a failed new record that users discard after finding it on the server stays there', async () => {
  const { server } = await start(true);
  const row = await manager().createRow('accounts', DETAIL_VIEW);
  server.fail({ on: `POST ${accountsPath}`, drop: 'after the work' });
  await save(row, { OrganizationName: 'Rook & Son', NextStep: 'Call' });
  const endFault = server.fail({ on: `GET ${accountsPath}`, status: 500, times: Infinity });
  await expect.poll(() => send().then(readQueue), { interval: 0 }).toMatchObject([{ transactionStatus: 'failed' }]);
  endFault();
  const [entry] = await readQueue();
  // The server can be read again here, so the app can find the record. Discarding the entry then
  // only ends the pending work and doesn't undo the creation.
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
  await send();
  expect([await readQueue(), await readAccount(server, newKey, 0)]).toEqual([[], ['Call', [], 1]]);
});

test('a failed edit that users discard after finding it on the server stays there', async () => {
  const { server } = await start(true);
  const row = await open(300100000000001);
  server.fail({ on: `PATCH ${accountsPath}/:key`, drop: 'after the work' });
  await save(row, { NextStep: 'Call' });
  const endFault = server.fail({ on: `GET ${accountsPath}/:key`, status: 500, times: Infinity });
  await expect.poll(() => send().then(readQueue), { interval: 0 }).toMatchObject([{ transactionStatus: 'failed' }]);
  endFault();
  const [entry] = await readQueue();
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
  await send();
  // Call stays on the server: discarding a failed edit doesn't restore the earlier value.
  expect([await readQueue(), (await open(300100000000001)).get('NextStep')]).toEqual([[], 'Call']);
});

/**
 * Prepares a conflict: the creation of a record is pending, but the server already has the record, with another user's
 * changes.
 */
async function createConflict() {
  const { server } = await start(true, CONFLICT_RESOLUTION_POLICY);
  const row = await manager().createRow('accounts', DETAIL_VIEW);
  const note = addNote(row, 'QQ==');
  server.fail({ on: `POST ${accountsPath}`, drop: 'after the work' });
  await save(row, { OrganizationName: 'Rook & Son', NextStep: 'Call' });
  const endFault = server.fail({ on: `GET ${accountsPath}`, status: 500, times: Infinity });
  await expect.poll(() => send().then(readQueue), { interval: 0 }).toMatchObject([{ transactionStatus: 'failed' }]);
  endFault();
  const path = `${server.url}${accountsPath}/${newKey}`;
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  // The note's key is read from the server, as the app never received the answer that contains it.
  const [serverNote] = (await (await fetch(`${path}/child/Note`, { headers })).json()).items;
  const change = (url: string, values: object) =>
    fetch(url, { method: 'PATCH', headers, body: JSON.stringify(values) });
  await change(path, { NextStep: 'Wait' });
  await change(`${path}/child/Note/${serverNote.NoteId}`, { NoteTxt: 'Qg==' });
  // The user's corrections follow the colleague's changes and touch the same note and NextStep,
  // which is what makes the creation conflict. The entry keeps the type c, although the record
  // exists.
  Object.assign(note, { NoteTxt: 'Qw==' });
  await save(row, { NextStep: 'Visit', PhoneNumber: '1' });
  await expect.poll(() => send().then(readQueue)).toMatchObject([{ type: 'c', transactionStatus: 'conflict' }]);
  const [entry] = await readQueue();
  return { server, seqNo: entry?.seqNo ?? 0 };
}

test("canceling a new record doesn't delete it on the server if another user has changed it there", async () => {
  const { server, seqNo } = await createConflict();
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(seqNo);
  await send();
  // The colleague's values must remain, and so must the account: deleting it along with the entry
  // would destroy another user's work.
  expect([await readQueue(), await readAccount(server, newKey, 0)]).toEqual([[], ['Wait', ['Qg=='], 1]]);
});

test.for([
  ['their own', 'retryPTQEntry', 'Visit', 'Qw=='],
  ["the other user's", 'discardConflicts', 'Wait', 'Qg=='],
] as const)('users can keep %s values of a new record', async ([, decide, nextStep, note]) => {
  const { server, seqNo } = await createConflict();
  // The cases differ only in the method that is called, so its name is part of the table.
  await offline.PendingTransactionProcessor.getInstance()[decide](seqNo);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect(await readAccount(server, newKey, 0)).toEqual([nextStep, [note], 1]);
});
