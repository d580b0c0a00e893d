import { sampleSeed } from 'crm-server';
import { expect, test } from 'vitest';
import { type model, offline, services, util } from 'vkcore';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;

/** Returns the sample data, with more notes for the first account than one answer contains. */
function seedWithNotes() {
  const { accounts } = sampleSeed.resources;
  const [account, ...others] = accounts?.records ?? [];
  if (!accounts || !account) throw new Error('The sample has no accounts');
  const Note = Array.from({ length: 30 }, (_, index) => ({ NoteId: index + 1, NoteTxt: `Call ${index + 1}` }));
  const resources = { ...sampleSeed.resources, accounts: { ...accounts, records: [{ ...account, Note }, ...others] } };
  return { seed: { ...sampleSeed, resources }, key: account.PartyId };
}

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
  expect(notesOf(onlineRow)).toHaveLength(25);
  phone.network.goOffline();
  const row = await open(local);
  expect([notesOf(row), row.getChanges()]).toEqual([notesOf(onlineRow), {}]);

  row.put('NextStep', 'Visit');
  row.removeChildRow('Note', 0);
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'Called back' });
  await saveOffline(row);
  const expected = ['Visit', ['Called back', ...notesOf(onlineRow).slice(1)]];
  const valuesOf = (shown: model.Row) => [shown.get('NextStep'), notesOf(shown)];
  expect(valuesOf(await open(local))).toEqual(expected);
  phone.network.goOnline();
  expect(valuesOf(await open(remote))).toEqual(expected);
  expect(valuesOf(await open(local))).toEqual(expected);
});
