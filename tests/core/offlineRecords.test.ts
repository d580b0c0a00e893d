/*
 * Runs the client core against a sample CRM server and checks what the phone's local store shows
 * after online reads, offline edits and changes on the server. The first test opens an account
 * remotely, goes offline, edits and queues it, and compares what the local and remote sources then
 * return. The second changes a repeating appointment directly on the server and reads its
 * occurrences from the local store. Both sign in before they read anything.
 */
import { sampleSeed } from 'crm-server';
import { expect, test } from 'vitest';
import { model, offline, services, util } from 'vkcore';
import { connect, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;

/** Returns the sample data, with more notes for the first account than one answer contains. */
function seedWithNotes() {
  const { accounts } = sampleSeed.resources;
  const [account, ...others] = accounts?.records ?? [];
  if (!accounts || !account) throw new Error('The sample has no accounts');
  // Thirty notes with the keys 1 to 30 replace those of the first account. The spreads below build
  // new objects, so the imported sample keeps its own notes.
  const Note = Array.from({ length: 30 }, (_, index) => ({ NoteId: index + 1, NoteTxt: `Call ${index + 1}` }));
  const resources = { ...sampleSeed.resources, accounts: { ...accounts, records: [{ ...account, Note }, ...others] } };
  return { seed: { ...sampleSeed, resources }, key: account.PartyId };
}

/**
 * Stores the edited row together with a queue entry that holds just its changes, without a commit
 * through DataManager. Both descriptors take objectType and primaryKey from the same record, so
 * the entry and the stored object can't point to different accounts.
 */
async function saveOffline(row: model.Row): Promise<void> {
  const { id: typeName } = row.getDefinition();
  const record = { objectType: 'accounts', primaryKey: String(row.getPrimaryKeyValue()) };
  const entry = { ...record, typeName, modifiedPayload: row.getChanges() };
  await (await offline.PersistenceManager.getInstance()).updateObjectLocally(
    Object.assign(new offline.PendingTransactionQDescrip(), entry),
    Object.assign(new offline.ObjectDescrip(), record),
    row,
  );
}

test('a record opened online is available offline with its children, and shows edits whether the device or the server answers', async () => {
  const { seed, key } = seedWithNotes();
  const { phone } = await connect(seed);
  await signIn();
  const open = async (source: typeof local | typeof remote) => {
    const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId: key }, undefined, 0, 1, source] as const;
    const [row] = (await new services.DataManager().fetchObjects(...request)).getRows();
    if (!row) throw new Error('The record is missing');
    return row;
  };
  const notesOf = (row: model.Row) =>
    Array.from({ length: row.getChildRowCount('Note') }, (_, index) => row.getChildRow('Note', index)?.NoteTxt);

  const onlineRow = await open(remote);
  // The first answer brings 25 of the 30 notes, so these 25 are what the offline copy is compared
  // with.
  expect(notesOf(onlineRow)).toHaveLength(25);
  phone.network.goOffline();
  const row = await open(local);
  // The empty object shows that a row read from the local store doesn't count as edited. Otherwise
  // saveOffline would queue values that nobody changed.
  expect([notesOf(row), row.getChanges()]).toEqual([notesOf(onlineRow), {}]);

  row.put('NextStep', 'Visit');
  row.removeChildRow('Note', 0);
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'Called back' });
  await saveOffline(row);
  // One of the 25 notes is removed and one is added, so 25 remain: the new one first, then the 24
  // that were kept.
  const expected = ['Visit', ['Called back', ...notesOf(onlineRow).slice(1)]];
  const valuesOf = (shown: model.Row) => [shown.get('NextStep'), notesOf(shown)];
  expect(valuesOf(await open(local))).toEqual(expected);
  phone.network.goOnline();
  // The remote read must neither hide the edit nor replace the stored copy with older values,
  // which is why the local read is repeated after it.
  expect(valuesOf(await open(remote))).toEqual(expected);
  expect(valuesOf(await open(local))).toEqual(expected);
});

test('offline, a series has the appointments that the server has left after a change', async () => {
  const { server } = await connect();
  await signIn();
  const send = async (method: string, path: string, values: object) => {
    const address = `${server.url}/crmRestApi/resources/latest/activities${path}`;
    const headers = { ...signInHeaders, 'content-type': 'application/json' };
    return (await fetch(address, { method, headers, body: JSON.stringify(values) })).json();
  };
  const series = {
    Subject: 'Round',
    ActivityFunctionCode: 'APPOINTMENT',
    ActivityStartDate: '2027-03-02T10:00:00Z',
    ActivityEndDate: '2027-03-02T11:00:00Z',
    ...{ RecurRecType: 'S', RecurTypeCode: 'WEEKLY', RecurFrequency: 1, RecurTueFlag: true, RecurNumberOfInstances: 4 },
  };
  const { ActivityId } = await send('POST', '', series);
  const dynamicParams = [new model.QueryParam({ id: 'RecurSeriesId', operator: 'equals', value: String(ActivityId) })];
  const readStored = async () => {
    await offline.readMatching('appointments', 'RecurSeriesId', String(ActivityId));
    const page = { resource: 'appointments', viewType: LIST_VIEW, source: local, queryNames: ['default'] };
    const { rows } = await new services.DataManager().fetchPage({ ...page, dynamicParams, offset: 0, limit: 25 });
    return rows.map((row) => String(row.get('ActivityStartDate')).slice(0, 10));
  };
  expect(await readStored()).toEqual(['2027-03-02', '2027-03-09', '2027-03-16', '2027-03-23']);
  // Every second week from Tuesday, 2 March, two times, gives 2 and 16 March. The stored
  // occurrences of 9 and 23 March must disappear.
  await send('PATCH', `/${ActivityId}`, { RecurFrequency: 2, RecurNumberOfInstances: 2 });
  expect(await readStored()).toEqual(['2027-03-02', '2027-03-16']);
});
