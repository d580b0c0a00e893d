/*
 * Makes changes under one application definition and sends them under another, or under a rule
 * that depends on the record's state. Edits are committed offline so that they wait in the queue;
 * then a changed definition is published and the queue is processed. The tests check which parts
 * reach the server, which entry stays as failed and with what reason, and that the user can
 * discard it. The last test checks that queued edits are judged in the order in which they were
 * made.
 */
import { createSeed } from 'crm-server';
import { applicationDefinition } from 'definition';
import { expect, onTestFinished, test } from 'vitest';
import { type model, offline, services, settlingTime, startCore, util } from 'vkcore';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW } = util.Constants;
const accountKey = '300100000000001';

/**
 * Derived from the packaged definition, so that these types follow its structure.
 */
type TypeLibrary = ReturnType<typeof applicationDefinition>['typeLib'];
type AccountJson = TypeLibrary['resources'][string];

/**
 * Looked up at each call, because a test may start a new core halfway and must then use that one's
 * instances.
 */
const manager = () => new services.DataManager();
const processor = () => offline.PendingTransactionProcessor.getInstance();
const readQueue = async () => (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();

async function open(): Promise<model.Row> {
  const request = ['accounts', DETAIL_VIEW, ['default'], { PartyId: accountKey }, '', 0, 1, remote] as const;
  const [row] = (await manager().fetchObjects(...request)).getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

/**
 * Changes the given definition in place, so it must be a copy. The attribute is called `URL`,
 * while the reason shown to the user is expected to say `Website`.
 */
const makeReadOnly = ({ attributes }: AccountJson) =>
  Object.assign(attributes.find(({ name }) => name === 'URL') ?? {}, { updatable: false });

/** Removes the lists of editable fields from the queue, as if an earlier release had written it. */
async function removeEditableFields(): Promise<void> {
  const queue = await offline.PersistenceManager.getInstance();
  // Each entry is written back whole, with only this one property changed.
  for (const entry of await readQueue()) {
    await queue.updatePendingTransaction(Object.assign(entry, { editableFields: null }));
  }
}

/**
 * `field` is the text expected in the failure's reason, not the attribute's name. `prepare` runs
 * after the edit has been queued. In the last case, `Object(children)` returns the same object, so
 * `delete` really removes the notes from the definition.
 */
const cases: readonly [
  name: string,
  change: (account: AccountJson) => unknown,
  field: string,
  prepare?: () => Promise<void>,
][] = [
  [
    'a field that no longer exists',
    (account) => Object.assign(account, { attributes: account.attributes.filter(({ name }) => name !== 'URL') }),
    'Website',
  ],
  ['a field that is read-only now', makeReadOnly, 'Website'],
  ['a field that is read-only now, edited in an earlier release', makeReadOnly, 'Website', removeEditableFields],
  ['a note, if accounts no longer have notes', ({ children }) => delete Object(children).Note, 'Notes'],
];

test.for(cases)(
  "a change that the company's new definition doesn't allow stays pending, with the reason: %s",
  async ([, change, field, prepare]) => {
    const seed = createSeed({ accounts: 10 });
    const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true } };
    const { server, phone, runtime: first } = await connect({ ...seed, app: { ...seed.app, settings } }, []);
    await signIn();
    const row = await open();
    phone.network.goOffline();
    // Two fields are edited on purpose: the new definition affects `URL` in most cases, while
    // `NextStep` stays allowed and must still reach the server.
    Object.assign(row.getCurrentValues(), { URL: 'https://acme.example', NextStep: 'Mine' });
    Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
    await manager().commitRow(row);
    // Has to follow the commit, since it changes the entry which that has put in the queue.
    await prepare?.();

    // The copy through JSON keeps `change` from altering the packaged definition, which other
    // cases use too.
    const definition = JSON.parse(JSON.stringify({ ...applicationDefinition(), applicationVersion: 'next' }));
    change(definition.typeLib.resources.accounts);
    server.publish({ ...seed.app, settings, definition });
    // The old run ends before the network returns. Otherwise, it could send the change under the
    // old definition.
    first.end();
    phone.kill();
    phone.network.goOnline();
    const runtime = startCore(await phone.start());
    onTestFinished(() => runtime.end());
    runtime.provide(settlingTime, 0);
    await signIn();
    // Without this check, the test could pass or fail under the old definition and prove nothing
    // about the new one.
    expect(services.MetadataProviderFactory.getCachedAppDefinition()?.applicationVersion).toBe('next');

    // The array must match in length too, so exactly one entry may remain.
    await expect
      .poll(() => processor().process().then(readQueue))
      .toMatchObject([{ transactionStatus: 'failed', exception: expect.stringContaining(field) }]);
    // The allowed part of the change was sent, although the entry as a whole is marked as failed.
    expect((await open()).get('NextStep')).toBe('Mine');

    // A later edit must not wait until the user decides about the failed one.
    const account = await open();
    account.put('NextStep', 'Later');
    await manager().commitRow(account);
    // Still a single failed entry: the later edit has left the queue and didn't join the old one.
    await expect.poll(() => processor().process().then(readQueue)).toMatchObject([{ transactionStatus: 'failed' }]);
    expect((await open()).get('NextStep')).toBe('Later');

    await processor().deletePTQEntry((await readQueue())[0]?.seqNo ?? 0);
    expect(await readQueue()).toEqual([]);
  },
);

test('a change to a record whose type the company has removed can be discarded, even if the server may have received it', async () => {
  const seed = createSeed({ accounts: 10 });
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled: true } };
  const { server, phone } = await connect({ ...seed, app: { ...seed.app, settings } }, []);
  await signIn();
  const row = await open();
  phone.network.goOffline();
  row.put('NextStep', 'Mine');
  await manager().commitRow(row);
  const [entry] = await readQueue();
  // Sets by hand the state of a change that failed without the app knowing whether the server had
  // received it.
  const change = { transactionStatus: 'failed', delivery: 'possibly received' } as const;
  await (await offline.PersistenceManager.getInstance()).updatePendingTransaction(Object.assign(Object(entry), change));

  const definition = JSON.parse(JSON.stringify({ ...applicationDefinition(), applicationVersion: 'next' }));
  // Both the resource and the types that refer to it have to go, or the definition would still
  // mention accounts.
  delete definition.typeLib.resources.accounts;
  definition.typeLib.types = definition.typeLib.types.filter(
    ({ type }: TypeLibrary['types'][number]) => type.resourceName !== 'accounts',
  );
  server.publish({ ...seed.app, settings, definition });
  phone.network.goOnline();
  await signIn();
  expect(services.MetadataProviderFactory.getCachedAppDefinition()?.applicationVersion).toBe('next');
  // Discarding must work although the definition can no longer describe the record.
  await processor().deletePTQEntry((await readQueue())[0]?.seqNo ?? 0);
  expect(await readQueue()).toEqual([]);
});

// Each case lists edits to a deal that starts open with a revenue of 500. Losing the deal and
// setting 700 in one save gives 700, because the deal was open before that save. If it was already
// lost in an earlier save, the 700 is refused and the server keeps 500. Reopening it first makes
// 700 valid again.
test.for([
  ['saved at once', [{ Revenue: 700, StatusCode: 'LOST' }], 700],
  ['saved one after the other offline', [{ Revenue: 700 }, { StatusCode: 'LOST' }], 700],
  ['made after reopening the deal', [{ StatusCode: 'LOST' }, { StatusCode: 'OPEN' }, { Revenue: 700 }], 700],
  ['made by a script in a closed deal', [{ StatusCode: 'LOST' }, { Revenue: 700 }], 500],
] as const)('only open deals accept a new revenue: changes %s', async ([, edits, expected]) => {
  const seed = createSeed();
  const definition = JSON.parse(JSON.stringify({ ...applicationDefinition(), applicationVersion: 'own' }));
  const { attributes } = definition.typeLib.resources.opportunities;
  // Makes the revenue editable only while the deal's status is `OPEN`.
  Object.assign(
    attributes.find(({ name }: { name: string }) => name === 'Revenue'),
    { updatableExpression: "@StatusCode == 'OPEN'" },
  );
  const { phone } = await connect({ ...seed, app: { ...seed.app, definition } }, []);
  await signIn();
  const deal = await manager().createRow('opportunities', DETAIL_VIEW);
  Object.assign(deal.getCurrentValues(), { Name: 'Boat', Revenue: 500, StatusCode: 'OPEN' });
  const saved = await manager().commitRow(deal);
  // Several edits are made offline, so that they queue up and are sent later. A single edit is
  // saved directly.
  if (edits.length > 1) phone.network.goOffline();
  for (const edit of edits) {
    // The edits build on one another in the same row, and each is committed separately to preserve
    // the order.
    Object.assign(saved.getCurrentValues(), edit);
    await manager().commitRow(saved);
  }
  phone.network.goOnline();
  await expect.poll(() => processor().process().then(readQueue)).toEqual([]);
  const values = { OptyId: String(saved.getPrimaryKeyValue()) };
  // Reads from the server, because the local row shows the edited value even if it was refused.
  const page = await manager().fetchObjects('opportunities', DETAIL_VIEW, ['default'], values, '', 0, 1, remote);
  expect(page.getRows()[0]?.get('Revenue')).toBe(expected);
});
