/*
 * Plays out races between a user who saves in the app and a colleague who writes straight to the
 * server, then compares what survives with an expected value. Each entry of the table holds a
 * name, a conflict policy, a scenario and a result, and the test at the end runs it against a
 * newly seeded server. Scenarios save through the data manager or the store, while faults, held
 * answers and an offline network decide which requests or answers get lost. They then process the
 * queue of pending transactions until it is empty, or stuck in the state that the case is about.
 * The order of the steps is the substance of each case, so moving a fault, a save or a colleague's
 * request changes what is tested.
 */
import { type CrmServer, createSeed } from 'crm-server';
import type { SimulatedPhone } from 'platform/simulated';
import { expect, test } from 'vitest';
import {
  actions,
  type model,
  offline,
  type Runtime,
  services,
  settlingTime,
  state,
  untilWriteTimeout,
  util,
} from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { connect, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY } = util.Constants;
const restPath = '/crmRestApi/resources/latest';
const accountKey = 300100000000001;
const accountPath = `${restPath}/accounts/${accountKey}`;

const manager = () => new services.DataManager();
const processor = () => offline.PendingTransactionProcessor.getInstance();
const readQueue = async () => (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();

/**
 * Asks for the remote source and throws if the record is missing, so scenarios needn't handle an
 * absent row. Two calls before an edit give two rows that stand for the same record on two
 * screens.
 */
async function open(PartyId: unknown = accountKey): Promise<model.Row> {
  const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId: String(PartyId) }, '', 0, 1, remote] as const;
  const [row] = (await manager().fetchObjects(...request)).getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

/**
 * Resolves when the commit settles, which doesn't mean that the server has the change: after a
 * lost answer or offline, the write is still in the queue.
 */
async function save(row: model.Row, values: object): Promise<void> {
  Object.assign(row.getCurrentValues(), values);
  await manager().commitRow(row);
}

async function addNote(row: model.Row, NoteTxt: string): Promise<void> {
  // The index that addNewChildRow returns leads to the new child. The commit covers the whole row,
  // so field edits made on it beforehand go out together with the note.
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt });
  await manager().commitRow(row);
}

/** Returns the texts of the notes, encoded in Base64 as on the server. */
const notesOf = (row: model.Row) =>
  Array.from({ length: row.getChildRowCount('Note') }, (_, index) => row.getChildRow('Note', index)?.NoteTxt);

const saveOnScreen = (row: model.Row) =>
  state.store.dispatch(actions.commitRow('screen', { objectName: 'accounts' }, row));

/** Sends the queue. Returns whether it then asks the user whose value to keep. */
async function isUserAsked(): Promise<boolean> {
  // One pass of the queue may not be enough, so each poll processes it again before reading it.
  // The pattern has one element, so exactly one entry must be left. If no conflict shows up, the
  // poll fails the test, and false is never returned.
  await expect.poll(() => processor().process().then(readQueue)).toMatchObject([{ transactionStatus: 'conflict' }]);
  return true;
}

async function sendAll(): Promise<void> {
  // Repeats passes until nothing is pending. An entry that stays in the queue, for example as a
  // conflict or a failure, makes the poll time out and fails the scenario.
  await expect.poll(() => processor().process().then(readQueue)).toEqual([]);
}

/** Sends a colleague's request to the server. */
async function sendAsColleague({ url }: CrmServer, method: string, path: string, body?: object): Promise<void> {
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  // Goes directly to the server, so it works while the phone is offline. The check stops a
  // scenario whose colleague's change was not accepted, as its result would prove nothing.
  expect((await fetch(url + path, { method, headers, ...(body && { body: JSON.stringify(body) }) })).ok).toBe(true);
}

const readFromServer = async ({ url }: CrmServer, path: string) =>
  Object(await (await fetch(url + path, { headers: signInHeaders })).json());

/** Returns the notes of the account on the server. */
const readNotes = async (server: CrmServer) =>
  (await readFromServer(server, `${accountPath}/child/Note?limit=99`)).items;

/**
 * The resolved value is compared deeply with the expected value of the case, so a scenario returns
 * plain data rather than rows.
 */
type Scenario = (server: CrmServer, phone: SimulatedPhone, runtime: Runtime) => Promise<unknown>;

/** Changes a product's quantity offline while a colleague changes its price. Returns the product on the server. */
const changeProduct: Scenario = async (server, phone) => {
  const request = ['opportunities', DETAIL_VIEW, ['default'], {}, '', 0, 1, remote] as const;
  const [deal] = (await manager().fetchObjects(...request)).getRows();
  const product = deal?.getChildRow('ChildRevenue', 0);
  if (!deal || !product) throw new Error('The deal has no product');
  phone.network.goOffline();
  // The total is worked out with the price that the user still sees. The colleague then sets the
  // price to 10, so the expected total is 7 × 10 = 70, which neither of them has entered.
  Object.assign(product, { Quantity: 7, RevnAmount: 7 * Number(product.UnitPrice) });
  await manager().commitRow(deal);
  const path = `${restPath}/opportunities/${deal.getPrimaryKeyValue()}/child/ChildRevenue/${product.RevnId}`;
  await sendAsColleague(server, 'PATCH', path, { UnitPrice: 10 });
  phone.network.goOnline();
  await sendAll();
  const { Quantity, UnitPrice, RevnAmount } = await readFromServer(server, path);
  return [Quantity, UnitPrice, RevnAmount];
};

const cases: readonly (readonly [name: string, policy: string, runScenario: Scenario, expected: unknown])[] = [
  [
    "an edit does not conflict with the user's earlier one, even if the record could not be read again in between",
    SERVER_WIN_POLICY,
    async (server, phone) => {
      // Both rows are read before the first edit, so the second one doesn't know about the phone
      // number '1' when it is saved with '2'.
      const [row, rowOnOtherScreen] = [await open(), await open()];
      row.put('PhoneNumber', '1');
      // A request dropped before the work never takes effect. Two failing reads keep the app from
      // refreshing the record after its first save, so it has to recognise '1' on the server as
      // the user's own value.
      server.fail({ on: `GET ${accountPath}`, drop: 'before the work', times: 2 });
      await addNote(row, 'QQ==');
      phone.network.goOffline();
      await save(rowOnOtherScreen, { PhoneNumber: '2' });
      phone.network.goOnline();
      await sendAll();
      return (await open()).get('PhoneNumber');
    },
    '2',
  ],
  [
    "a colleague's correction of a new note stays if the answer to the note was lost",
    '',
    async (server) => {
      const row = await open();
      // Dropped after the work means that the server has made the change and only its answer is
      // lost. The note therefore exists on the server while its write is still pending. A save
      // with a note is sent as a POST to the base path, whereas plain field edits are a PATCH of
      // the record.
      server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
      await addNote(row, 'QQ==');
      const { NoteId } = (await readNotes(server)).at(-1);
      await sendAsColleague(server, 'PATCH', `${accountPath}/child/Note/${NoteId}`, { NoteTxt: 'Qg==' });
      await sendAll();
      return notesOf(await open()).at(-1);
    },
    'Qg==',
  ],
  [
    "a colleague's value in an empty field of a new record stays if the answer to its creation was lost",
    SERVER_WIN_POLICY,
    async (server) => {
      const row = await manager().createRow('accounts', DETAIL_VIEW);
      server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
      await save(row, { OrganizationName: 'Rook & Son' });
      // The seed has ten accounts with keys that start at 300100000000001, so the first new one
      // gets 300100000000011. The app doesn't know this key yet, because the answer to the
      // creation was lost.
      await sendAsColleague(server, 'PATCH', `${restPath}/accounts/300100000000011`, { NextStep: 'Theirs' });
      await save(row, { NextStep: 'Mine' });
      await sendAll();
      return (await open(300100000000011)).get('NextStep');
    },
    'Theirs',
  ],
  [
    'a form that was open while its new record was sent can still change a note',
    SERVER_WIN_POLICY,
    async (_server, phone) => {
      phone.network.goOffline();
      const row = await manager().createRow('accounts', DETAIL_VIEW);
      row.put('OrganizationName', 'Rook & Son');
      await addNote(row, 'QQ==');
      phone.network.goOnline();
      await sendAll();
      // The row still dates from before the record and its note had been sent. The edit has to
      // reach the note that now exists: a second creation would give two notes instead of the one
      // expected.
      Object.assign(row.getChildRow('Note', 0) ?? {}, { NoteTxt: 'Qg==' });
      await manager().commitRow(row);
      return notesOf(await open(300100000000011));
    },
    ['Qg=='],
  ],
  [
    "a colleague's value stays if a pending write of several edits hid it from the user",
    SERVER_WIN_POLICY,
    async (server, phone) => {
      const row = await open();
      phone.network.goOffline();
      await save(row, { URL: 'https://acme.example' });
      await save(row, { PhoneNumber: '1' });
      phone.network.goOnline();
      // The queue sends both edits as one write.
      server.fail({ on: `PATCH ${accountPath}`, drop: 'before the work' });
      // This pass loses the merged write before the server acts, so both edits stay pending when
      // the colleague changes the phone number.
      await processor().process();
      await sendAsColleague(server, 'PATCH', accountPath, { PhoneNumber: 'Theirs' });
      // The freshly opened row shows the pending '1' in place of the colleague's value. The user
      // enters '2' without having seen that value, which is why the colleague's must win.
      await save(await open(), { PhoneNumber: '2' });
      await sendAll();
      return (await open()).get('PhoneNumber');
    },
    'Theirs',
  ],
  [
    "a colleague's value stays without a question if the server has another part of the user's write, such as a note",
    CONFLICT_RESOLUTION_POLICY,
    async (server) => {
      server.fail({ on: `PATCH ${accountPath}`, drop: 'after the work' });
      // Two fields are saved so that one can prove the arrival of the write: after the colleague
      // replaces NextStep, the URL on the server still shows that the user's write was done. No
      // question is needed then, and sendAll would time out if there were one.
      await save(await open(), { NextStep: 'Mine', URL: 'own.test' });
      await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Theirs' });
      await sendAll();
      const row = await open();
      row.put('NextStep', 'Mine again');
      // The second round has the same shape, but here the new note is the part that shows the
      // write has arrived.
      server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
      await addNote(row, 'QQ==');
      await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Theirs again' });
      await sendAll();
      return (await open()).get('NextStep');
    },
    'Theirs again',
  ],
  [
    "users are asked before an older write is repeated over a colleague's later one",
    '',
    async (server) => {
      server.fail({ on: `PATCH ${accountPath}`, drop: 'after the work' });
      // With just one field in the write, nothing is left on the server to show that it was done
      // once the colleague has replaced the value. The user must decide, and until then the server
      // keeps 'Theirs'.
      await save(await open(), { NextStep: 'Mine' });
      await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Theirs' });
      return [await isUserAsked(), (await readFromServer(server, accountPath)).NextStep];
    },
    [true, 'Theirs'],
  ],
  [
    "the log names an edit that lost to a colleague's, even if the answer to the other changes was lost",
    SERVER_WIN_POLICY,
    async (server, phone) => {
      const row = await open();
      phone.network.goOffline();
      await save(row, { NextStep: 'Mine', URL: 'https://acme.example' });
      // The colleague writes while the phone is offline, so the queued NextStep is out of date
      // when it is sent. The URL has no rival, hence the log is expected to name NextStep alone.
      await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Theirs' });
      phone.network.goOnline();
      server.fail({ on: `PATCH ${accountPath}`, status: 412 });
      server.fail({ on: `PATCH ${accountPath}`, drop: 'after the work' });
      await sendAll();
      const logs = await (await offline.PersistenceManager.getInstance()).getAllTransaxtionLogs();
      return logs.map(({ conflictData }) => conflictData);
    },
    [{ NextStep: 'Theirs' }],
  ],
  [
    'a discarded edit whose answer was lost does not return, nor conflict with the next one',
    SERVER_WIN_POLICY,
    async (server) => {
      server.fail({ on: `PATCH ${accountPath}`, drop: 'after the work' });
      await save(await open(), { NextStep: 'Withdrawn' });
      // The server already has 'Withdrawn', so removing the entry from the queue isn't enough. The
      // next edit must also not mistake that leftover for a colleague's value, or the server would
      // win over 'Mine'.
      await processor().deletePTQEntry((await readQueue())[0]?.seqNo ?? 0);
      await save(await open(), { NextStep: 'Mine' });
      await sendAll();
      return (await open()).get('NextStep');
    },
    'Mine',
  ],
  [
    'a discarded correction also takes back the earlier value, whose answer was lost',
    '',
    async (server) => {
      const before = (await open()).get('NextStep');
      server.fail({ on: `PATCH ${accountPath}`, drop: 'after the work' });
      await save(await open(), { NextStep: 'Withdrawn' });
      // The failing read keeps the queue from finding out whether 'Withdrawn' was saved. The
      // correction is then refused with 400, so discarding it must go back past both edits to the
      // value read at the start.
      server.fail({ on: `GET ${accountPath}`, status: 500 });
      await processor().process();
      server.fail({ on: `PATCH ${accountPath}`, status: 400 });
      await save(await open(), { NextStep: 'Refused' });
      await processor().process();
      await processor().deletePTQEntry((await readQueue())[0]?.seqNo ?? 0);
      await sendAll();
      return (await open()).get('NextStep') === before;
    },
    true,
  ],
  [
    'an emoji is saved even if its first request was lost',
    SERVER_WIN_POLICY,
    async (server) => {
      await save(await open(), { NextStep: 'Call' });
      server.fail({ on: `PATCH ${accountPath}`, drop: 'before the work' });
      await save(await open(), { NextStep: 'Call 👍' });
      await sendAll();
      return (await open()).get('NextStep');
    },
    'Call 👍',
  ],
  [
    'an edit counts as saved if the server confirms it, but formats the value as it was before',
    SERVER_WIN_POLICY,
    async (server) => {
      await save(await open(), { PhoneNumber: '01 234' });
      // Every PATCH gets a 200 without being carried out, so the server keeps '01 234'. If the app
      // relied on comparing the values alone, it would never see '01-234' and the queue would
      // never empty.
      server.fail({ on: `PATCH ${accountPath}`, status: 200, body: {}, times: Number.POSITIVE_INFINITY });
      await save(await open(), { PhoneNumber: '01-234' });
      await sendAll();
      return (await open()).get('PhoneNumber');
    },
    '01 234',
  ],
  [
    'a note is created once, even if a copy of its record is saved at the same time',
    '',
    async (_server, _phone, runtime) => {
      const row = await open();
      Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
      const answer = holdAnswer(runtime, 'POST', restPath);
      const saving = saveOnScreen(row);
      await answer.arrived;
      // The copy is made while the creation of the note is still unanswered, so it holds the same
      // note without knowing that the server has it. Saving the copy must not create the note
      // again.
      const copy = row.copy();
      copy.put('NextStep', 'Mine');
      const savingCopy = saveOnScreen(copy);
      // Both writes must be in the queue before the answer is released. Otherwise the first might
      // finish early and the two saves would not overlap.
      await expect.poll(async () => (await readQueue()).length).toBe(2);
      answer.release();
      await Promise.all([saving, savingCopy]);
      await sendAll();
      const saved = await open();
      return [saved.get('NextStep'), notesOf(saved).filter((text) => text === 'QQ==').length];
    },
    ['Mine', 1],
  ],
  [
    "a colleague's text stays if the user edits the same note during a save",
    SERVER_WIN_POLICY,
    async (server, _phone, runtime) => {
      await addNote(await open(), 'T2xk');
      // The record is opened again so that the note comes with the NoteId that the colleague's
      // request needs.
      const row = await open();
      const note = row.getChildRow('Note', row.getChildRowCount('Note') - 1) ?? {};
      Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
      const answer = holdAnswer(runtime, 'POST', restPath);
      const saving = saveOnScreen(row);
      await answer.arrived;
      // Changes the very row that is being saved, after its request has gone out. The edit is thus
      // not part of that request and must still count as one for the second save, where it meets
      // the colleague's text.
      note.NoteTxt = 'TWluZQ==';
      await sendAsColleague(server, 'PATCH', `${accountPath}/child/Note/${note.NoteId}`, { NoteTxt: 'VGhlaXJz' });
      answer.release();
      await saving;
      await saveOnScreen(row);
      await sendAll();
      return notesOf(await open()).slice(-2);
    },
    ['VGhlaXJz', 'QQ=='],
  ],
  ...['existing', 'new'].map((kind): (typeof cases)[number] => [
    `a colleague's text stays if the user deletes the same ${kind} note during a save`,
    SERVER_WIN_POLICY,
    async (server, _phone, runtime) => {
      if (kind === 'existing') await addNote(await open(), 'T2xk');
      const row = await open();
      // Picks the note to delete before the new one is added. With 3 notes, 'existing' gives 2,
      // the last one there, and 'new' gives 3, the place that the added note takes.
      const index = row.getChildRowCount('Note') - (kind === 'existing' ? 1 : 0);
      Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'TmV3' });
      const answer = holdAnswer(runtime, 'POST', restPath);
      const saving = saveOnScreen(row);
      await answer.arrived;
      row.removeChildRow('Note', index);
      // Looks the note up by position, as a new one has no key on the device until the held answer
      // is released. This relies on the server listing notes in the same order as the row.
      const { NoteId } = (await readNotes(server))[index];
      await sendAsColleague(server, 'PATCH', `${accountPath}/child/Note/${NoteId}`, { NoteTxt: 'VGhlaXJz' });
      answer.release();
      await saving;
      await saveOnScreen(row);
      await sendAll();
      return notesOf(await open()).includes('VGhlaXJz');
    },
    true,
  ]),
  [
    'users are asked again if the server has not done a deletion that it confirmed, and a colleague has changed the note',
    '',
    async (server) => {
      await addNote(await open(), 'T2xk');
      const row = await open();
      const index = row.getChildRowCount('Note') - 1;
      const note = row.getChildRow('Note', index);
      row.removeChildRow('Note', index);
      await sendAsColleague(server, 'PATCH', `${accountPath}/child/Note/${note?.NoteId}`, { NoteTxt: 'VGhlaXJz' });
      // The server answers the deletion with success but leaves the note in place. The
      // confirmation alone must not settle the write, since the colleague's text is still there.
      server.fail({ on: `POST ${restPath}`, status: 200, body: {} });
      await manager().commitRow(row);
      return isUserAsked();
    },
    true,
  ],
  [
    'a refused save reports the error, even if another save of the record was in flight',
    '',
    async (server, _phone, runtime) => {
      const [row, rowOnOtherScreen] = [await open(), await open()];
      const answer = holdAnswer(runtime, 'PATCH', accountPath);
      const saving = save(row, { NextStep: 'Mine' });
      await answer.arrived;
      // Set only after the first PATCH has arrived, so that the refusal meets the second save and
      // not the first.
      server.fail({ on: `PATCH ${accountPath}`, status: 400 });
      // The catch is attached at once, because the save may be rejected while the scenario is
      // still waiting for the first one. The refused write is expected to leave the queue too,
      // hence the 0.
      const refusedSave = save(rowOnOtherScreen, { PhoneNumber: '?' }).catch(() => 'refused');
      await expect.poll(async () => (await readQueue()).length).toBe(2);
      answer.release();
      await saving;
      return [await refusedSave, (await readQueue()).length];
    },
    ['refused', 0],
  ],
  [
    'a deleted record stays on the device if the user changes it while a search notices the deletion',
    '',
    async (server, phone, runtime) => {
      const row = await open();
      const searchText = String(row.get('OrganizationName'));
      const findNames = async () => {
        await state.store.dispatch(
          actions.searchObjects('search', undefined, { searchText, resourceNames: ['accounts'] }),
        );
        return state.store
          .getState()
          .search.search?.data?.getRows()
          .map((found) => found.get('OrganizationName'));
      };
      await sendAsColleague(server, 'DELETE', accountPath);
      // Holds the request with which the search checks whether the record still exists. The user's
      // edit can then be stored between the question and its answer.
      const answer = holdAnswer(runtime, 'GET', 'onlyData=true&limit=1');
      await findNames();
      await answer.arrived;
      phone.network.goOffline();
      await save(row, { NextStep: 'Mine' });
      answer.release();
      // The check runs on after the search that started it has returned, so a single search could
      // still show the record before a wrong removal took effect. Only the result of the second
      // one counts.
      await findNames();
      return findNames();
    },
    ['Ballymore Creamery'],
  ],
  [
    'an edit whose answer was lost counts as saved, even if the server now refuses all changes',
    SERVER_WIN_POLICY,
    async (server) => {
      server.fail({ on: `PATCH ${accountPath}`, drop: 'after the work' });
      await save(await open(), { NextStep: 'Mine' });
      // From here on the server refuses each PATCH, so repeating the edit could never succeed. The
      // queue has to find 'Mine' on the server by reading, and then drop the entry.
      server.fail({ on: `PATCH ${accountPath}`, status: 403, times: Infinity });
      await processor().process();
      return (await readQueue()).map(({ transactionStatus }) => transactionStatus);
    },
    [],
  ],
  [
    'a note is created once, even if the user edits something else after the queue has given up looking for it',
    '',
    async (server) => {
      const row = await open();
      const oldNotes = notesOf(row);
      server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
      await addNote(row, 'QQ==');
      // While the notes can't be read, the queue can't tell whether the note was created, and in
      // the end it marks the entry as failed. The returned function lifts the fault.
      const endFault = server.fail({ on: `GET ${accountPath}/child/Note`, status: 500, times: Infinity });
      await expect
        .poll(() => processor().process().then(readQueue), { interval: 0 })
        .toMatchObject([{ transactionStatus: 'failed' }]);
      // The later edit revives the write that had been given up. The note must be looked for again
      // before it is sent, or the count would grow by 2 instead of 1.
      await save(row, { NextStep: 'Mine' });
      endFault();
      await sendAll();
      const saved = await open();
      return [saved.get('NextStep'), notesOf(saved).length - oldNotes.length];
    },
    ['Mine', 1],
  ],
  [
    'a write fails if its answer was lost and a colleague has deleted the record',
    SERVER_WIN_POLICY,
    async (server) => {
      const row = await open();
      server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
      row.put('NextStep', 'Mine');
      await addNote(row, 'QQ==');
      // The record disappears after the write was done but before the app could learn of it.
      // Repeating the write can't help, so one pass must end in a failure with a message for the
      // user.
      await sendAsColleague(server, 'DELETE', accountPath);
      await processor().process();
      return (await readQueue()).map(({ transactionStatus, exception }) => [transactionStatus, exception]);
    },
    [['failed', 'This record was deleted on the server.']],
  ],
  [
    'a discarded edit does not return if a slow server was still saving it',
    '',
    async (server, _, runtime) => {
      const row = await open();
      const original = row.get('NextStep');
      server.fail({ on: `PATCH ${accountPath}`, delay: 300 });
      // The wait for the timeout ends at once, so the app gives up on the PATCH while the server
      // is still delaying it. The entry is then discarded before the change has been made, and the
      // late change has to be undone.
      runtime.provide(untilWriteTimeout, async () => {});
      await save(row, { NextStep: 'Withdrawn' });
      await processor().deletePTQEntry((await readQueue())[0]?.seqNo ?? 0);
      await sendAll();
      return (await open()).get('NextStep') === original;
    },
    true,
  ],
  [
    'an edit that is discarded during its save does not return if the save then times out',
    '',
    async (server, _, runtime) => {
      const row = await open();
      const original = row.get('NextStep');
      let endWait = () => {};
      // The timeout now comes when the scenario calls endWait. That allows the edit to be
      // discarded first, while its request is under way, and the save to time out afterwards.
      runtime.provide(untilWriteTimeout, () => {
        return new Promise((resolve) => {
          endWait = resolve;
        });
      });
      server.fail({ on: `PATCH ${accountPath}`, delay: 300 });
      const saving = save(row, { NextStep: 'Withdrawn' });
      // Waits until the server has the request. Discarding any earlier would merely remove a write
      // that was never sent.
      await expect.poll(() => server.requests.to(`PATCH ${accountPath}`)).toHaveLength(1);
      await processor().deletePTQEntry((await readQueue())[0]?.seqNo ?? 0);
      endWait();
      await saving;
      await sendAll();
      return (await open()).get('NextStep') === original;
    },
    true,
  ],
  ...[false, true].map((isNoteEdited): (typeof cases)[number] => [
    `a discarded save whose answer was lost is undone on the server, except for a colleague's ${isNoteEdited ? 'field and note' : 'field'}`,
    CONFLICT_RESOLUTION_POLICY,
    async (server) => {
      const row = await open();
      const [phoneNumber, notes] = [row.get('PhoneNumber'), notesOf(row)];
      // The fields are set without a commit, so that addNote sends them and the note as one write,
      // whose answer is then lost.
      Object.assign(row.getCurrentValues(), { PhoneNumber: '1', NextStep: 'Mine' });
      server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
      await addNote(row, 'QQ==');
      const { NoteId } = (await readNotes(server)).at(-1);
      await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Theirs' });
      if (isNoteEdited)
        await sendAsColleague(server, 'PATCH', `${accountPath}/child/Note/${NoteId}`, { NoteTxt: 'Qg==' });
      await processor().deletePTQEntry((await readQueue())[0]?.seqNo ?? 0);
      await sendAll();
      const saved = await open();
      const isRestored = saved.get('PhoneNumber') === phoneNumber;
      // Leaves out the notes that were there before, so only what remains of the discarded save is
      // compared. The phone number must be restored and the colleague's NextStep kept, and the
      // note goes unless the colleague has edited it.
      return [isRestored, saved.get('NextStep'), notesOf(saved).slice(notes.length)];
    },
    [true, 'Theirs', isNoteEdited ? ['Qg=='] : []],
  ]),
  [
    "discarding an edit restores the colleague's value that it has overwritten",
    CONFLICT_RESOLUTION_POLICY,
    async (server, phone) => {
      const row = await open();
      phone.network.goOffline();
      await save(row, { NextStep: 'Mine' });
      await sendAsColleague(server, 'PATCH', accountPath, { NextStep: 'Theirs' });
      phone.network.goOnline();
      await processor().process();
      const [{ seqNo = 0 } = {}] = await readQueue();
      // The pass before has stopped at the conflict. The retry sends the user's value over the
      // colleague's, so 'Theirs' becomes the value to return to, and not the one that the row was
      // opened with.
      await processor().retryPTQEntry(seqNo);
      server.fail({ on: `PATCH ${accountPath}`, drop: 'after the work' });
      await processor().process();
      await processor().deletePTQEntry(seqNo);
      await sendAll();
      return (await open()).get('NextStep');
    },
    'Theirs',
  ],
  [
    'an edit can be discarded for good if the server refuses to restore the previous value',
    '',
    async (server) => {
      server.fail({ on: `PATCH ${accountPath}`, drop: 'after the work' });
      await save(await open(), { NextStep: 'Mine' });
      const [{ seqNo = 0 } = {}] = await readQueue();
      await processor().deletePTQEntry(seqNo);
      // Discarding a write that the server may have done leads to another PATCH, which puts the
      // old value back. That one is refused here, so the entry stays as failed under the same
      // seqNo, and a second discard must remove it without a further attempt.
      server.fail({ on: `PATCH ${accountPath}`, status: 400 });
      await expect.poll(() => processor().process().then(readQueue)).toMatchObject([{ transactionStatus: 'failed' }]);
      await processor().deletePTQEntry(seqNo);
      return readQueue();
    },
    [],
  ],
  ...['edit', 'deletion'].map((change): (typeof cases)[number] => [
    `a note stays as it was first saved if a later ${change} is discarded while the queue sends it`,
    '',
    async (server, _phone, runtime) => {
      const row = await open();
      Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
      const creation = holdAnswer(runtime, 'POST', restPath);
      const saving = saveOnScreen(row);
      await creation.arrived;
      // The copy is taken before the answer to the creation, so the later change refers to a note
      // whose key the form doesn't have yet.
      const form = row.copy();
      form.createSnapshot();
      const index = form.getChildRowCount('Note') - 1;
      if (change === 'edit') Object.assign(form.getChildRow('Note', index) ?? {}, { NoteTxt: 'Qg==' });
      else form.removeChildRow('Note', index);
      const savingChange = saveOnScreen(form);
      await expect.poll(readQueue).toHaveLength(2);
      server.fail({ on: `POST ${restPath}`, delay: 300 });
      // A note that the server has deleted can't be restored.
      if (change === 'deletion') server.fail({ on: `POST ${restPath}`, drop: 'before the work' });
      creation.release();
      // The creation is the first POST, so a length of 2 means that the later change has reached
      // the server. It is discarded at this moment, and the note must keep the text from its
      // creation.
      await expect.poll(() => server.requests.to(`POST ${restPath}`)).toHaveLength(2);
      await processor().deletePTQEntry((await readQueue())[0]?.seqNo ?? 0);
      await Promise.all([saving, savingChange]);
      await sendAll();
      return notesOf(await open()).at(-1);
    },
    'QQ==',
  ]),
  [
    'an edit that is discarded while the queue sends it does not return',
    SERVER_WIN_POLICY,
    async (server, phone) => {
      const row = await open();
      const original = row.get('NextStep');
      phone.network.goOffline();
      await save(row, { NextStep: 'Withdrawn' });
      phone.network.goOnline();
      server.fail({ on: `PATCH ${accountPath}`, delay: 300 });
      // The pass isn't awaited, so the edit can be discarded while the queue is sending it.
      // Awaiting it here would let the PATCH finish first.
      const sending = processor().process();
      await expect.poll(() => server.requests.to(`PATCH ${accountPath}`)).toHaveLength(1);
      await processor().deletePTQEntry((await readQueue())[0]?.seqNo ?? 0);
      await sending;
      await sendAll();
      return (await open()).get('NextStep') === original;
    },
    true,
  ],
  [
    'a later edit does not overtake an earlier one that times out while the later one is being stored',
    '',
    async (server, _, runtime) => {
      const [row, rowOnOtherScreen] = [await open(), await open()];
      let endWait = () => {};
      runtime.provide(untilWriteTimeout, () => {
        return new Promise((resolve) => {
          endWait = resolve;
        });
      });
      server.fail({ on: `PATCH ${accountPath}`, delay: 300 });
      const firstSave = save(row, { NextStep: 'First' });
      await expect.poll(() => server.requests.to(`PATCH ${accountPath}`)).toHaveLength(1);
      rowOnOtherScreen.put('NextStep', 'Second');
      // The callback runs in the middle of the second commit. It lets the first save time out and
      // waits for that, so the earlier edit goes back to pending just as the later one is being
      // stored.
      await manager().commitRow(rowOnOtherScreen, false, undefined, () => {
        endWait();
        return firstSave;
      });
      await sendAll();
      // A request has no status until it is answered. Without this wait, the delayed first PATCH
      // could still change the record after the final read, and the test would miss it.
      const isAnswered = () => server.requests.to(`PATCH ${accountPath}`).every(({ status }) => status);
      await expect.poll(isAnswered).toBe(true);
      return (await open()).get('NextStep');
    },
    'Second',
  ],
  ...['', SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY].map(
    (policy) =>
      [
        `a product's total follows from both users' changes with the policy "${policy}"`,
        policy,
        changeProduct,
        [7, 10, 70],
      ] as const,
  ),
];

// Unlike test.each, test.for passes the whole tuple as one argument, hence the destructuring. The
// title takes the first element, the name of the case.
test.for(cases)('%s', async ([, conflictPolicy, runScenario, expected]) => {
  const seed = createSeed({ accounts: 10 });
  // Keeps the other settings of the seed and replaces just the offline ones. Without writeEnabled
  // there would be no queued writes to compare.
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true, conflictPolicy } };
  const { server, phone, runtime } = await connect({ ...seed, app: { ...seed.app, settings } }, []);
  runtime.provide(settlingTime, 0);
  await signIn();
  expect(await runScenario(server, phone, runtime)).toEqual(expected);
});
