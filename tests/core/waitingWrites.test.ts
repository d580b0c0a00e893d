import { type CrmServer, createSeed, type Fault, type Seed } from 'crm-server';
import { DatabaseError } from 'platform';
import { expect, onTestFinished, test, vi } from 'vitest';
import {
  actions,
  log,
  model,
  offline,
  passTime,
  Runtime,
  services,
  settlingTime,
  startCore,
  state,
  untilRetry,
  util,
  webstore,
} from 'vkcore';
import { holdAnswer } from './holdAnswer.ts';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const {
  DATA_FETCH_SOURCE_LOCAL: local,
  DATA_FETCH_SOURCE_REMOTE: remote,
  DETAIL_VIEW,
  LIST_VIEW,
  CONFLICT_RESOLUTION_POLICY,
  SERVER_WIN_POLICY,
} = util.Constants;
const restPath = '/crmRestApi/resources/latest';

const manager = () => new services.DataManager();
const send = () => offline.PendingTransactionProcessor.getInstance().process();
const database = () => offline.PersistenceManager.getInstance();

async function start(conflictPolicy?: string): Promise<SignedInPhone> {
  const seed: Seed = createSeed({ accounts: 10 });
  const settings = {
    ...seed.app?.settings,
    offline: {
      readEnabled: true,
      writeEnabled: true,
      primingEnabled: false,
      ...(conflictPolicy && { conflictPolicy }),
    },
  };
  const signedIn = await connect({ ...seed, app: { ...seed.app, settings } });
  signedIn.runtime.provide(settlingTime, 0);
  await signIn();
  await manager().fetchObjects('accounts', LIST_VIEW, ['default'], {}, '', 0, 50, remote);
  signedIn.server.requests.clear();
  return signedIn;
}

async function create(resource: string, values: Readonly<Record<string, unknown>>): Promise<model.Row> {
  const row = await manager().createRow(resource, 'edit');
  Object.assign(row.getCurrentValues(), values);
  return manager().commitRow(row);
}

async function change(row: model.Row, values: Readonly<Record<string, unknown>>): Promise<void> {
  Object.assign(row.getCurrentValues(), values);
  await manager().commitRow(row);
}

async function find(name: string, source: typeof local | typeof remote = local): Promise<readonly model.Row[]> {
  const page = await manager().fetchObjects('accounts', LIST_VIEW, ['default'], {}, '', 0, 50, source);
  return page.getRows().filter((row) => row.get('OrganizationName') === name);
}

/** Opens the account with all its attributes, as the server has it now. */
async function openAccount(): Promise<model.Row> {
  const key = { PartyId: String((await find('Ballymore Creamery'))[0]?.getPrimaryKeyValue()) };
  const [row] = (await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], key, '', 0, 1, remote)).getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

async function changeAsColleague({ url }: CrmServer, row: model.Row, values: object): Promise<void> {
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const body = JSON.stringify(values);
  await fetch(`${url}${restPath}/accounts/${row.getPrimaryKeyValue()}`, { method: 'PATCH', headers, body });
}

async function readFromServer({ url }: CrmServer, row: model.Row): Promise<Readonly<Record<string, unknown>>> {
  const path = `${restPath}/accounts/${row.getPrimaryKeyValue()}`;
  return (await fetch(url + path, { headers: signInHeaders })).json();
}

/** Returns type, state and number of attempts of each pending write. */
const readQueue = async () =>
  (await (await database()).getPendingTransactionQ()).map(({ type, transactionStatus, tryCount }) =>
    [type, transactionStatus, tryCount].join(' '),
  );

test('offline writes reach the server in order, with one request for each record', async () => {
  const { server, phone } = await start();
  phone.network.goOffline();
  const account = await create('accounts', { OrganizationName: 'Rook & Son' });
  const localKey = account.getPrimaryKeyValue();
  const contact = await create('contacts', { PersonLastName: 'Rook', AccountPartyId: localKey });
  await change(account, { NextStep: 'Call' });
  await change(account, { NextStep: 'Visit' });
  // Only the server writes this value.
  const [other] = await find('Ballymore Creamery');
  if (other) await change(other, { City: 'Cork' });
  expect(await readQueue()).toHaveLength(4);
  expect(await send()).toBe('processing skipped because device is offline');

  phone.network.goOnline();
  expect(await send()).toBe('success');
  const writes = server.requests.to('POST /crmRestApi/*');
  expect(writes.map(({ path }) => path)).toEqual([`${restPath}/accounts`, `${restPath}/contacts`]);
  const key = await manager().findPrimaryKeyFromObjectId(
    util.Utility.getPrimaryKeyFromLocalPrimaryKey(String(localKey)),
  );
  expect(writes.map(({ body }) => body)).toMatchObject([
    { OrganizationName: 'Rook & Son', NextStep: 'Visit' },
    { AccountPartyId: Number(key) },
  ]);
  expect(await (await database()).getRemoteKeyForLocalKey(String(localKey))).toBe(key);
  expect(await readQueue()).toEqual([]);
  expect(
    state.store.getState().ptq.processed?.contacts?.[String(contact.getPrimaryKeyValue())]?.row.get('PersonLastName'),
  ).toBe('Rook');
});

test('a record whose answer was lost is found again, and can be changed and deleted by its old key', async () => {
  const { server } = await start();
  server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
  const row = await create('accounts', { OrganizationName: 'Rook & Son' });
  expect(await readQueue()).toEqual(['c pending 1']);
  await send();
  expect(server.requests.to(`POST ${restPath}/accounts`)).toHaveLength(1);
  const [found, ...others] = await find('Rook & Son', remote);
  expect([util.Utility.isLocalPrimaryKey(found?.getPrimaryKeyValue()), others]).toEqual([false, []]);
  expect((await find('Rook & Son')).map((kept) => kept.getPrimaryKeyValue())).toEqual([found?.getPrimaryKeyValue()]);

  await change(row, { NextStep: 'Visit' });
  const [update] = server.requests.to(`PATCH ${restPath}/accounts/:key`);
  expect(update).toMatchObject({
    path: `${restPath}/accounts/${found?.getPrimaryKeyValue()}`,
    body: { NextStep: 'Visit' },
  });
  await manager().deleteRow(row);
  expect(server.requests.to(`DELETE ${restPath}/accounts/:key`)).toHaveLength(1);
  expect(await find('Rook & Son')).toEqual([]);
});

test("a new record that is deleted before its answer comes doesn't stay on the server", async () => {
  const { server } = await start();
  server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
  const row = await create('accounts', { OrganizationName: 'Rook & Son' });
  await manager().deleteRow(row);
  expect(await find('Rook & Son')).toEqual([]);
  await send();
  expect(server.requests.to(`* ${restPath}/accounts/:key`).at(-1)).toMatchObject({ method: 'DELETE', status: 204 });
  expect([await readQueue(), server.requests.to(`POST ${restPath}/accounts`).length]).toEqual([[], 1]);
});

test.for([undefined, SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY])(
  "a discarded new task doesn't stay on the server, which has added participants to it (policy %s)",
  async (policy) => {
    const { server } = await start(policy);
    server.fail({ on: `POST ${restPath}/activities`, drop: 'after the work' });
    await create('activities', { ActivityFunctionCode: 'TASK', Subject: 'Order seals' });
    const [entry] = await (await database()).getPendingTransactionQ();
    await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    expect(server.requests.to(`DELETE ${restPath}/activities/:key`)).toMatchObject([{ status: 204 }]);
  },
);

test("a discarded new contact doesn't stay on the server if its account was new, too", async () => {
  const { server, phone } = await start();
  phone.network.goOffline();
  const account = await create('accounts', { OrganizationName: 'Rook & Son' });
  await create('contacts', { PersonLastName: 'Rook', AccountPartyId: account.getPrimaryKeyValue() });
  server.fail({ on: `POST ${restPath}/contacts`, drop: 'after the work' });
  phone.network.goOnline();
  await send();
  const [entry] = await (await database()).getPendingTransactionQ();
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect(server.requests.to(`DELETE ${restPath}/contacts/:key`)).toMatchObject([{ status: 204 }]);
});

test("a discarded new record stays on the server if another user has changed it, even if the user's values win", async () => {
  const { server, phone } = await start();
  server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
  await create('accounts', { OrganizationName: 'Rook & Son', NextStep: 'Call' });
  phone.network.goOffline();
  const { items } = await (
    await fetch(`${server.url}${restPath}/accounts?q=OrganizationName='Rook %26 Son'`, { headers: signInHeaders })
  ).json();
  await fetch(`${server.url}${restPath}/accounts/${items[0].PartyId}`, {
    method: 'PATCH',
    headers: { ...signInHeaders, 'content-type': 'application/json' },
    body: JSON.stringify({ NextStep: 'Signed' }),
  });
  const [entry] = await (await database()).getPendingTransactionQ();
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await find('Rook & Son', remote)).map((row) => row.get('NextStep'))).toEqual(['Signed']);
});

test('with the server-wins policy, an update that meets conflicts is tried three times', async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Visit' });
  phone.network.goOnline();
  server.fail({ on: `PATCH ${restPath}/accounts/:key`, status: 412, times: 3 });
  await send();
  expect(server.requests.to(`PATCH ${restPath}/accounts/:key`)).toHaveLength(3);
  expect((await (await database()).getPendingTransactionQ())[0]).toMatchObject({
    transactionStatus: 'failed',
    exception: 'Remote Update Failed - over try limit',
  });
});

test('an update reaches the server even if another user changes the record again before the second attempt', async () => {
  const { server, phone, runtime } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Visit' });
  await changeAsColleague(server, row, { PhoneNumber: '1' });
  phone.network.goOnline();
  const answer = holdAnswer(runtime, 'GET', `/accounts/${row.getPrimaryKeyValue()}`);
  const sending = send();
  await answer.arrived;
  await changeAsColleague(server, row, { PhoneNumber: '2' });
  answer.release();
  await sending;
  expect(await readQueue()).toEqual([]);
  expect(await readFromServer(server, row)).toMatchObject({ NextStep: 'Visit', PhoneNumber: '2' });
});

const post = `POST ${restPath}/accounts`;
const patch = `PATCH ${restPath}/accounts/:key`;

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
    processor.lastSyncProcessed = longAgo;
    await send();
    expect([await readQueue(), server.requests.to(post).length]).toEqual([queue, sent]);
    expect(processor.lastSyncProcessed).toEqual(longAgo);
    if (sent > 1) return;
    await send();
    expect([await readQueue(), server.requests.to(post).length]).toEqual([[], 3]);
    expect(processor.lastSyncProcessed).not.toEqual(longAgo);
  },
);

test('a write that is never answered blocks the queue four times', async () => {
  const { server, phone } = await start();
  const [first, second] = [await find('Ballymore Creamery'), await find('Kerrigan Cold Storage')].flat();
  if (!first || !second) throw new Error('The accounts are missing');
  phone.network.goOffline();
  await manager().deleteRow(first);
  await manager().deleteRow(second);
  phone.network.goOnline();
  server.fail({ on: `DELETE ${restPath}/accounts/${first.getPrimaryKeyValue()}`, drop: 'before the work', times: 5 });
  for (let replay = 1; replay <= 4; replay++) await send();
  expect(await readQueue()).toEqual(['d pending 4', 'd pending 0']);
  await send();
  expect(await readQueue()).toEqual(['d pending 5']);
});

test('records that were saved together offline are sent together, also after a lost answer', async () => {
  const { server, phone } = await start();
  const accounts = [await find('Ballymore Creamery'), await find('Kerrigan Cold Storage')].flat();
  const save = async (NextStep: string) => {
    for (const row of accounts) row.put('NextStep', NextStep);
    await manager().commitRows(accounts);
  };
  const sentVisits = () =>
    server.requests.to(`POST ${restPath}`).map(({ body }) => JSON.stringify(body).match(/"Visit \d"/g));
  phone.network.goOffline();
  await save('Visit 1');
  phone.network.goOnline();
  await send();
  expect(sentVisits()).toEqual([['"Visit 1"', '"Visit 1"']]);
  server.fail({ on: `POST ${restPath}`, drop: 'before the work' });
  await save('Visit 2');
  expect(await readQueue()).toEqual(['u pending 1', 'u pending 1']);
  await send();
  expect(await readQueue()).toEqual([]);
  phone.network.goOffline();
  expect((await find('Kerrigan Cold Storage'))[0]?.get('NextStep')).toBe('Visit 2');
});

test('one of several records that were refused together can be retried alone', async () => {
  const { server, phone } = await start();
  const accounts = [await find('Ballymore Creamery'), await find('Kerrigan Cold Storage')].flat();
  phone.network.goOffline();
  for (const row of accounts) row.put('NextStep', 'Visit');
  await manager().commitRows(accounts);
  phone.network.goOnline();
  server.fail({ on: `POST ${restPath}`, status: 400 });
  await send();
  const queue = await (await database()).getPendingTransactionQ();
  // The name of the status would tell users nothing.
  const refusal = { refusedStatus: 400, exception: '' };
  expect(queue).toMatchObject([refusal, refusal]);
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(queue[0]?.seqNo ?? 0);
  await send();
  expect(await readQueue()).toEqual(['u failed 0']);
});

test('if another user deletes a record, its pending edits fail, and its pending deletion is done', async () => {
  const { server, phone } = await start();
  const rows = [await find('Ballymore Creamery'), await find('Kerrigan Cold Storage')].flat();
  const [edited, deleted] = rows;
  if (!edited || !deleted) throw new Error('The accounts are missing');
  await changeAsColleague(server, edited, { PhoneNumber: '1' });
  const newerRow = await openAccount();
  phone.network.goOffline();
  await change(edited, { NextStep: 'Visit' });
  await change(newerRow, { URL: 'own.test' });
  await manager().deleteRow(deleted);
  for (const row of rows) {
    const url = `${server.url}${restPath}/accounts/${row.getPrimaryKeyValue()}`;
    await fetch(url, { method: 'DELETE', headers: signInHeaders });
  }
  const logged = vi.spyOn(log.VKCoreLogger.getLogger(), 'error');
  phone.network.goOnline();
  await send();
  expect(await (await database()).getPendingTransactionQ()).toMatchObject([
    { type: 'u', transactionStatus: 'failed', exception: 'This record was deleted on the server.' },
  ]);
  const message = `("u" of accounts ${edited.getPrimaryKeyValue()}) isn't sent again`;
  expect(logged).toHaveBeenCalledWith(expect.stringContaining(message));
  const [entry] = await (await database()).getPendingTransactionQ();
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
  phone.network.goOffline();
  expect(await find(String(edited.get('OrganizationName')))).toEqual([]);
});

test('a write of a type that the company has since removed fails, and the others are sent', async () => {
  const { phone } = await start();
  phone.network.goOffline();
  await create('contacts', { PersonLastName: 'Rook' });
  await create('accounts', { OrganizationName: 'Rook & Son' });
  const { prototype } = services.MetadataProvider;
  const { findShape, getShapeType } = prototype;
  vi.spyOn(prototype, 'findShape').mockImplementation(function (this: services.MetadataProvider, name, view) {
    return name === 'contacts' ? undefined : findShape.call(this, name, view);
  });
  vi.spyOn(prototype, 'getShapeType').mockImplementation(async function (this: services.MetadataProvider, id) {
    const shape = await getShapeType.call(this, id);
    return shape?.typeDefinition.resource === 'contacts' ? undefined : shape;
  });
  onTestFinished(() => void vi.restoreAllMocks());
  phone.network.goOnline();
  await send();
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
  const [task, activity] = [await openAs('tasks', remote), await openAs('activities', remote)];
  phone.network.goOffline();
  await change(task, { Subject: 'First' });
  await change(activity, { Subject: 'Second' });
  await change(task, { Subject: 'Third' });
  phone.network.goOnline();
  await send();
  const saved = await fetch(`${server.url}${restPath}/activities/${key.ActivityId}`, { headers: signInHeaders });
  expect([await readQueue(), await saved.json()]).toMatchObject([[], { Subject: 'Third' }]);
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
  for (const name of ['offline_readEnabled', 'offline_writeEnabled']) {
    webstore.WebStoreFactory.getSessionStore().set(name, false);
  }
  await expect(change(row, { NextStep: 'Call' })).rejects.toMatchObject({ errorCode: 'NETWORK_UNAVAILABLE' });
  phone.network.goOnline();
  await send();
  expect(await readQueue()).toEqual([]);
  expect(server.requests.to(patch)).toMatchObject([{ status: 200, body: { NextStep: 'Visit' } }]);
});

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
  Object.assign(deal.currentValues, { Name: 'Keep me', PrimaryContactId: key, PrimaryContactPartyName: 'Tact' });
  const item = deal.getChildRow('OpportunityContact', deal.addNewChildRow('OpportunityContact')) ?? {};
  Object.assign(item, { PERPartyId: key, PartyName: 'Tact', RoleCode: 'BUYER' });
  await manager().commitRow(deal);
  const [entry] = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
  expect(entry?.dependentSeqNos).toEqual([]);
  if (isSent) {
    server.fail({ on: `POST ${restPath}/contacts`, drop: 'after the work' });
    phone.network.goOnline();
    await send();
    phone.network.goOffline();
  }
  if (isDeleted) await manager().deleteRow(contact);
  else await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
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
  expect([deals[0].PrimaryContactId ?? null, deals[0].PrimaryContactPartyName ?? null]).toEqual([null, null]);
  expect(await read("contacts?q=PersonLastName='Tact'")).toEqual([]);
});

test('discarding a new lead also discards calls that only belong to it', async () => {
  const { phone } = await start();
  phone.network.goOffline();
  const [account] = await find('Ballymore Creamery');
  const lead = await create('leads', { Name: 'Made twice' });
  const LeadId = lead.getPrimaryKeyValue();
  const call = await create('interactions', { Subject: 'Call', LeadId });
  await create('wrapUps', { CallNotes: 'Wants a quote', InteractionId: call.getPrimaryKeyValue() });
  await create('interactions', { Subject: 'Visit', LeadId, AccountPartyId: account?.getPrimaryKeyValue() });
  await create('tasks', { Subject: 'Send a quote', LeadId });
  const [entry, ...others] = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
  expect(entry?.dependentSeqNos).toEqual(others.slice(0, 2).map(({ seqNo }) => seqNo));
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
  expect(await readQueue()).toHaveLength(2);
});

test('discarding a new call also discards its notes', async () => {
  const { server, phone } = await start();
  phone.network.goOffline();
  const call = await create('interactions', { Subject: 'Call' });
  await create('wrapUps', { CallNotes: 'Wants a quote', InteractionId: call.getPrimaryKeyValue() });
  const [entry, notes] = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
  expect(entry?.dependentSeqNos).toEqual([notes?.seqNo]);
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
  expect(await readQueue()).toEqual([]);
  phone.network.goOnline();
  await send();
  expect(server.requests.to('POST /crmRestApi/*')).toEqual([]);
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
    Object.assign(contact.getCurrentValues(), { PersonLastName: 'Rook', AccountPartyId: account.getPrimaryKeyValue() });
    if (hasFile) {
      const FileContents = util.Utility.generateAttachmentFileLinkFromFilename(file);
      contact.insertChildRow('Attachment', { ...contact.createNewChildRow('Attachment'), FileContents });
    }
    const [otherRow] = (await Promise.all(others.map((name) => find(name)))).flat();
    otherRow?.put('NextStep', 'Visit');
    if (otherRow) await manager().commitRows([contact, otherRow]);
    // Also queues a text to analyze, between the creation and the change.
    else await manager().commitRow(contact, false, { fieldName: 'PersonLastName' });
    const reason = 'This name already exists';
    const body = { 'o:errorDetails': [{ 'o:errorCode': '27024', detail: reason }] };
    server.fail({ on: `POST ${restPath}/accounts`, status: 400, body });
    phone.network.goOnline();
    await send();
    phone.network.goOffline();
    await change(contact, { AccountPartyId: (await find('Ballymore Creamery'))[0]?.getPrimaryKeyValue() });
    const [creation] = await offline.PendingTransactionProcessor.getInstance().getPTQEntriesWithRows();
    expect([creation?.exception, creation?.hasDependentTransactions()]).toEqual([reason, false]);
    if (isDiscarded) await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(creation?.seqNo ?? 0);
    phone.network.goOnline();
    await send();
    expect(await readQueue()).toEqual(isDiscarded ? [] : ['c failed 0']);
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
  Object.assign(participant, { ContactId: contact.getPrimaryKeyValue() });
  await manager().commitRow(task);
  await manager().deleteRow(contact);
  phone.network.goOnline();
  await send();
  expect(await readQueue()).toEqual([]);
  const [created] = server.requests.to(`POST ${restPath}/activities`);
  expect(created).toMatchObject({
    status: 201,
    body: expect.not.objectContaining({ ActivityContact: expect.anything() }),
  });
});

test('canceling earlier saves leaves the last save complete, even if another user changes the record', async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  const note = row.getChildRow('Note', row.addNewChildRow('Note'));
  Object.assign(note ?? {}, { VisibilityCode: 'PRIVATE' });
  phone.network.goOffline();
  for (const NoteTxt of ['QQ==', 'QUI=', 'Qg==']) {
    Object.assign(note ?? {}, { NoteTxt });
    await change(row, { NextStep: NoteTxt });
  }
  const queue = await (await database()).getPendingTransactionQ();
  for (const { seqNo } of queue.slice(0, 2)) {
    await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(seqNo);
  }
  await changeAsColleague(server, row, { PhoneNumber: '1' });
  phone.network.goOnline();
  await send();
  const saved = await openAccount();
  const notes = Object(saved.get('Note')).items;
  const lastNote = { NoteTxt: 'Qg==', VisibilityCode: 'PRIVATE' };
  expect([await readQueue(), saved.get('NextStep'), notes.at(-1)]).toMatchObject([[], 'Qg==', lastNote]);
});

test("an edit of an attribute that the last list didn't contain doesn't overwrite another user's change", async () => {
  const { server } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  const key = { PartyId: String(row.getPrimaryKeyValue()) };
  await changeAsColleague(server, row, { URL: 'colleague.test' });
  await find('Ballymore Creamery', remote);
  const [shown] = (await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], key, '', 0, 1, local)).getRows();
  expect(shown?.get('URL')).toBe(row.get('URL'));
  if (shown) await change(shown, { URL: 'own.test' });
  expect((await openAccount()).get('URL')).toBe('colleague.test');
});

test("a late list doesn't undo another user's change that was read in the meantime", async () => {
  const { server, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  const answer = holdAnswer(runtime, 'GET', '/accounts?');
  const listing = find('Ballymore Creamery', remote);
  await answer.arrived;
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  await openAccount();
  answer.release();
  await listing;
  const key = { PartyId: String(row.getPrimaryKeyValue()) };
  const [shown] = (await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], key, '', 0, 1, local)).getRows();
  expect(shown?.get('NextStep')).toBe('Wait');
});

test("discards all pending writes together, except one that can't be discarded", async () => {
  const { phone } = await start();
  phone.network.goOffline();
  const discard = async () => {
    const queue = await (await database()).getPendingTransactionQ();
    await state.store.dispatch(actions.deletePTQTransactions(queue.map(({ seqNo }) => seqNo)));
  };
  const account = await create('accounts', { OrganizationName: 'Rook & Son' });
  await create('contacts', { PersonLastName: 'Rook', AccountPartyId: account.getPrimaryKeyValue() });
  for (const row of await find('Ballymore Creamery')) await change(row, { NextStep: 'Visit' });
  const remove = vi.spyOn(await database(), 'deleteItemsFromPendingTransactionQ');
  onTestFinished(() => remove.mockRestore());
  await discard();
  expect([await readQueue(), remove.mock.calls.length]).toEqual([[], 1]);

  for (const PersonLastName of ['Rook', 'Wren']) await create('contacts', { PersonLastName });
  // Discarding both writes together fails, and then discarding the first one alone.
  for (const _ of ['both', 'the first']) remove.mockRejectedValueOnce(new Error('The record is damaged'));
  await discard();
  expect(await readQueue()).toEqual(['c pending 0']);
});

test('discarding all writes also discards an edit that came before the deletion of its record', async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  const before = row.get('NextStep');
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
  await manager().deleteRow(row);
  await state.store.dispatch(actions.deleteAllPTQTransactions());
  phone.network.goOnline();
  await send();
  expect([await readQueue(), (await readFromServer(server, row)).NextStep]).toEqual([[], before]);
});

test('an edit reaches the server even if the database was damaged while it was pending', async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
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
  runtime.provide(untilRetry, async (count) => void attempts.push(count));
  phone.network.goOffline();
  await create('accounts', { OrganizationName: 'Rook & Son' });
  phone.network.goOnline();
  server.fail({ on: post, status: 503, times: 2 });
  await send();
  await expect.poll(readQueue).toEqual([]);
  expect([attempts, (await find('Rook & Son', remote)).length]).toEqual([[1, 2], 1]);
});

test('only a lost answer delays the next attempt, even if the clock changes', async () => {
  const { server, runtime } = await start();
  const requestCountsAtPauses: number[] = [];
  const day = 24 * 3_600_000;
  runtime.provide(settlingTime, day);
  runtime.provide(passTime, async (time, ended) => {
    if (time > day / 2) requestCountsAtPauses.push(server.requests.to(post).length);
    else await passTime.fallback(time, ended);
  });
  await Promise.all(['Rook & Son', 'Quay Ices'].map((OrganizationName) => create('accounts', { OrganizationName })));
  server.fail({ on: post, drop: 'before the work' });
  await create('accounts', { OrganizationName: 'Wren Dairy' });
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * day);
  await send();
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
  const messages = (await (await database()).getPendingTransactionQ()).map(({ exception }) => exception);
  expect(messages).toEqual(['']);
});

test.for([
  ['their own value', 'offline'],
  ['their own value', 'online'],
  ["the other user's value", 'offline'],
])('a conflict is left to the user, who can keep %s without losing other changes: %s', async ([choice, network]) => {
  const { server, phone } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  await changeAsColleague(server, row, { NextStep: 'Visit' });
  if (network === 'offline') phone.network.goOffline();
  await change(row, { NextStep: 'Call', PhoneNumber: '1' });
  // An exception would tell the user that the server didn't answer.
  expect((await (await database()).getPendingTransactionQ()).map(({ exception }) => exception)).toEqual(['']);
  phone.network.goOnline();
  await send();
  const [entry] = await (await database()).getPendingTransactionQ();
  expect(entry).toMatchObject({
    transactionStatus: 'conflict',
    exception: 'Another user has changed Next step.',
  });
  const processor = offline.PendingTransactionProcessor.getInstance();
  const keepsOwn = choice === 'their own value';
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
    const [entry] = await (await database()).getPendingTransactionQ();
    expect([entry?.transactionStatus, entry?.exception]).toEqual(['conflict', 'Another user has changed Phone.']);
    const processor = offline.PendingTransactionProcessor.getInstance();
    await (choice === 'keep'
      ? processor.retryPTQEntry(entry?.seqNo ?? 0)
      : processor.discardConflicts(entry?.seqNo ?? 0));
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    const NextStep = choice === 'keep' ? 'Call' : before;
    expect(await readFromServer(server, row)).toMatchObject({ NextStep, PhoneNumber: '1' });
  },
);

test("a user who keeps the other user's value in a conflict also loses newer changes of this field, and no others", async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  server.fail({ on: `PATCH ${restPath}/accounts/:key`, drop: 'after the work' });
  await change(row, { NextStep: 'Call' });
  phone.network.goOffline();
  await change(row, { NextStep: 'Call twice' });
  await changeAsColleague(server, row, { NextStep: 'Visit' });
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual(['u conflict 1']);
  phone.network.goOffline();
  await change(row, { NextStep: 'Call at noon', PhoneNumber: '1' });
  phone.network.goOnline();
  await send();
  const [entry, ...others] = await (await database()).getPendingTransactionQ();
  expect([entry?.transactionStatus, others]).toEqual(['conflict', []]);
  expect(entry?.modifiedPayload).toMatchObject({ NextStep: { value: 'Call at noon' } });
  await offline.PendingTransactionProcessor.getInstance().discardConflicts(entry?.seqNo ?? 0);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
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
    await fetch(server.url + path, { method: 'DELETE', headers: signInHeaders });
    phone.network.goOffline();
    note.NoteTxt = 'QQ==';
    await change(row, { PhoneNumber: '1' });
    phone.network.goOnline();
    await send();
    const [entry] = await (await database()).getPendingTransactionQ();
    expect(entry).toMatchObject({
      transactionStatus: 'conflict',
      exception: 'Another user has deleted something you changed in Notes.',
      conflictPayload: { isDeletion: true },
    });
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
  const opened = await openAccount();
  const count = opened.getChildRowCount('Note');
  const notes = [count - 2, count - 1].map((index) => opened.getChildRow('Note', index));
  const asColleague = (index: number, request: RequestInit) =>
    fetch(`${server.url}${restPath}/accounts/${row.getPrimaryKeyValue()}/child/Note/${notes[index]?.NoteId}`, {
      headers: { ...signInHeaders, 'content-type': 'application/json' },
      ...request,
    });
  await asColleague(0, { method: 'PATCH', body: JSON.stringify({ NoteTxt: 'RA==' }) });
  await asColleague(1, { method: 'DELETE' });
  phone.network.goOffline();
  for (const note of notes) Object.assign(note ?? {}, { NoteTxt: 'Qw==' });
  await manager().commitRow(opened);
  phone.network.goOnline();
  await send();
  expect(await (await database()).getPendingTransactionQ()).toMatchObject([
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
  await changeAsColleague(server, row, { NextStep: 'Visit' });
  phone.network.goOnline();
  await send();
  const [entry] = await (await database()).getPendingTransactionQ();
  expect(entry).toMatchObject({
    transactionStatus: 'failed',
    exception: 'Another user has changed Next step.',
    conflictPayload: { values: { NextStep: 'Visit' } },
    refusedStatus: 412,
  });
  expect(await find('Ballymore Creamery')).toEqual([]);
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(entry?.seqNo ?? 0);
  await send();
  expect([await readQueue(), await find('Ballymore Creamery', remote)]).toEqual([[], []]);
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
    const [serverRow = row] = await find(name, remote);
    await changeAsColleague(server, serverRow, { NextStep: 'Visit' });
    const address = `${server.url}${restPath}/accounts/${serverRow.getPrimaryKeyValue()}`;
    const ask = vi.fn(async () => {
      if (!isNew) await fetch(address, { method: 'DELETE', headers: signInHeaders });
      return true;
    });
    runtime.provide(actions.askToOverwrite, ask);
    await manager().deleteRow(row);
    expect(ask).toHaveBeenCalledOnce();
    expect([await readQueue(), await find(name), await find(name, remote)]).toEqual([[], [], []]);
  },
);

test("an edit doesn't lose to an earlier edit of the same user whose answer was lost", async () => {
  const { server } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  server.fail({ on: patch, drop: 'after the work' });
  await change(row, { NextStep: 'Call' });
  server.fail({ on: patch.replace('PATCH', 'GET'), status: 500 });
  await send();
  expect(await readQueue()).toEqual(['u failed 1']);
  await change(row, { NextStep: 'Visit' });
  await send();
  expect(server.requests.to(patch).at(-1)).toMatchObject({ status: 200, body: { NextStep: 'Visit' } });
});

test("an edit doesn't count as another user's if a full phone can't store that the server has received it", async () => {
  const { phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  for (const NextStep of ['Call', 'Visit']) await change(row, { NextStep });
  phone.network.goOnline();
  vi.spyOn(await database(), 'finishSave').mockRejectedValueOnce(new DatabaseError('statement', 'disk is full'));
  await send();
  await send();
  const logs = await (await database()).getAllTransaxtionLogs();
  const resolutions = new Set(logs.map(({ transactionResolution }) => transactionResolution));
  expect([await readQueue(), (await openAccount()).get('NextStep'), resolutions]).toEqual([
    [],
    'Visit',
    new Set([util.Constants.SYNCLOG_RESULT_SUCCESS]),
  ]);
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
  server.fail({ on: patch, delay: 300 });
  const sending = send();
  await expect.poll(() => server.requests.to(patch)).toHaveLength(1);
  const discarded = (await (await database()).getPendingTransactionQ())[index];
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(discarded?.seqNo ?? 0);
  await sending;
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const logs = await (await database()).getAllTransaxtionLogs();
  const lostEdits = logs.filter(
    (each) => each.transactionResolution === util.Constants.SYNCLOG_RESULT_SUCCESS_SERVER_WINS,
  );
  expect([lostEdits, (await readFromServer(server, row)).NextStep]).toEqual([[], kept]);
});

test('discarding two edits one after another restores the original value, even if the server has received the first one', async () => {
  const { server, phone } = await start();
  const row = await openAccount();
  const original = row.get('NextStep') ?? null;
  server.fail({ on: patch, drop: 'after the work' });
  for (const NextStep of ['Call', 'Visit']) {
    await change(row, { NextStep });
    phone.network.goOffline();
  }
  for (const { seqNo } of await (await database()).getPendingTransactionQ()) {
    await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(seqNo);
  }
  phone.network.goOnline();
  await send();
  expect([await readQueue(), (await readFromServer(server, row)).NextStep ?? null]).toEqual([[], original]);
});

test.for<[string, Fault]>([
  ['whose answer was lost', { on: `POST ${restPath}`, drop: 'after the work' }],
  ["whose record couldn't be read afterwards", { on: `GET ${restPath}/accounts/300100000000001`, status: 500 }],
])('discarding an edit restores the earlier one, %s', async ([, fault]) => {
  const { server, phone } = await start();
  const row = await openAccount();
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  server.fail(fault);
  for (const NextStep of ['Call', 'Visit']) {
    await change(row, { NextStep });
    phone.network.goOffline();
  }
  phone.network.goOnline();
  server.fail({ on: patch, drop: 'after the work' });
  await send();
  const [visit, ...others] = await (await database()).getPendingTransactionQ();
  expect([visit?.getChanges(), others]).toMatchObject([{ NextStep: { value: 'Visit' } }, []]);
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(visit?.seqNo ?? 0);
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
    await change(row, {});
    phone.network.goOffline();
  }
  const [first] = await (await database()).getPendingTransactionQ();
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(first?.seqNo ?? 0);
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
  const [entry] = await (await database()).getPendingTransactionQ();
  server.fail({ on: `POST ${restPath}`, status: 503, times: Number.POSITIVE_INFINITY });
  await offline.PendingTransactionProcessor.getInstance().deletePTQEntry(entry?.seqNo ?? 0);
  expect((await openAccount()).getChildRowCount('Note')).toBe(count);
});

test('after a lost request, discarding first the conflicting values and then the rest leaves no new note', async () => {
  const { server } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  const count = row.getChildRowCount('Note');
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  server.fail({ on: `POST ${restPath}`, drop: 'before the work' });
  await change(row, { NextStep: 'Call' });
  await changeAsColleague(server, row, { NextStep: 'Visit' });
  await send();
  const [entry] = await (await database()).getPendingTransactionQ();
  expect(entry?.transactionStatus).toBe(util.Constants.OFFLINE_TRANSACTION_STATE_CONFLICT);
  const processor = offline.PendingTransactionProcessor.getInstance();
  await processor.discardConflicts(entry?.seqNo ?? 0);
  await processor.deletePTQEntry(entry?.seqNo ?? 0);
  await send();
  const saved = await openAccount();
  expect([await readQueue(), saved.get('NextStep'), saved.getChildRowCount('Note')]).toEqual([[], 'Visit', count]);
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
  expect(await readQueue()).toHaveLength(2);
  const deletedContact = await create('contacts', { PersonLastName: 'Rook' });
  await save(deletedContact);
  await manager().deleteRow(deletedContact);
  await send();
  expect(await readQueue()).toEqual([]);
});

test.for([
  ['the same user', false, 204],
  ['another user too', true, 412],
] as const)(
  'with the server-wins policy, the server decides whether to delete a record changed by %s',
  async ([, isShared, status]) => {
    const { server, phone } = await start(SERVER_WIN_POLICY);
    const row = await openAccount();
    phone.network.goOffline();
    await change(row, { NextStep: 'Visit' });
    phone.network.goOnline();
    if (isShared) await changeAsColleague(server, row, { OrganizationName: 'Ballymore Dairy' });
    await send();
    await manager().deleteRow(row);
    expect(server.requests.to(`DELETE ${restPath}/accounts/:key`).at(-1)).toMatchObject({ status });
  },
);

test("another user's values win over each pending write, even if these are sent one by one", async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  server.fail({ on: patch, drop: 'before the work' });
  await change(row, { NextStep: 'Call' });
  phone.network.goOffline();
  await change(row, { NextStep: 'Visit', URL: 'mine.test' });
  await changeAsColleague(server, row, { NextStep: 'Wait', URL: 'theirs.test' });
  phone.network.goOnline();
  await send();
  const saved = await openAccount();
  expect([await readQueue(), saved.get('NextStep'), saved.get('URL')]).toEqual([[], 'Wait', 'theirs.test']);
});

test.for<[string, (row: model.Row) => Promise<unknown>]>([
  ['changes the record again', (row) => change(row, { NextStep: 'Visit' })],
  ['changes the record again after a conflict', (row) => send().then(() => change(row, { NextStep: 'Visit' }))],
  ['deletes the record', (row) => manager().deleteRow(row)],
])("another user's value wins over a pending change if the user %s", async ([, writeAgain]) => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
  phone.network.goOnline();
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  const shown = await openAccount();
  expect(shown.get('NextStep')).toBe('Call');
  await writeAgain(shown);
  await send();
  expect([await readQueue(), (await readFromServer(server, row)).NextStep]).toEqual([[], 'Wait']);
});

test("another user's change during a save wins over the user's next change, which is still pending", async () => {
  const { server, phone, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  await change(row, { NextStep: 'Call' });
  phone.network.goOnline();
  const answer = holdAnswer(runtime, 'POST', restPath);
  const sending = send();
  await answer.arrived;
  await change(row, { NextStep: 'Visit' });
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  answer.release();
  await sending;
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await readFromServer(server, row)).NextStep).toBe('Wait');
});

test.for<[string, boolean]>([
  ['a pending change after a lost answer', false],
  ["a change on a screen that still has the record's local key", true],
])("another user's value in a new record wins over %s", async ([, isSent]) => {
  const { server } = await start(SERVER_WIN_POLICY);
  server.fail({ on: post, drop: 'after the work' });
  const row = await create('accounts', { OrganizationName: 'Rook & Son', NextStep: 'Call' });
  if (isSent) await send();
  else await change(row, { NextStep: 'Visit' });
  const list = await fetch(`${server.url}${restPath}/accounts?limit=500`, { headers: signInHeaders });
  const accounts: readonly Readonly<Record<string, unknown>>[] = (await list.json()).items;
  const created = new model.Row(row.getDefinition(), {
    ...accounts.find((each) => each.OrganizationName === 'Rook & Son'),
  });
  await changeAsColleague(server, created, { NextStep: 'Wait' });
  if (isSent) {
    await find('Rook & Son', remote);
    await change(row, { NextStep: 'Visit' });
  }
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await readFromServer(server, created)).NextStep).toBe('Wait');
});

test("a record isn't deleted if another user's value in it has won in the meantime", async () => {
  const { server, phone, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  phone.network.goOnline();
  const answer = holdAnswer(runtime, 'PATCH', '/accounts/');
  const sending = send();
  await answer.arrived;
  await manager().deleteRow(row);
  answer.release();
  await sending;
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await readFromServer(server, row)).NextStep).toBe('Wait');
});

test("the log records that another user's values have won, even if the app ends at that moment", async () => {
  const { server, phone } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  phone.network.goOffline();
  await change(row, { NextStep: 'Call' });
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  phone.network.goOnline();
  const logging = vi.spyOn(offline.PendingTransactionProcessor.prototype, 'addToTransactionLog');
  logging.mockImplementation(() => {
    phone.kill();
    return new Promise(() => {});
  });
  void send();
  await phone.killed;
  logging.mockRestore();
  const runtime = startCore(await phone.start());
  onTestFinished(() => runtime.end());
  runtime.provide(settlingTime, 0);
  await signIn();
  await send();
  expect(await (await database()).getAllTransaxtionLogs()).toMatchObject([{ conflictData: { NextStep: 'Wait' } }]);
});

test("another user's change wins over one that the user makes before their save is answered", async () => {
  const { server, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  const save = () => state.store.dispatch(actions.commitRow('screen', { objectName: 'accounts' }, row));
  row.put('NextStep', 'Call');
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  const answer = holdAnswer(runtime, 'POST', restPath);
  const saving = save();
  await answer.arrived;
  row.put('NextStep', 'Visit');
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  answer.release();
  await saving;
  await save();
  expect(await readFromServer(server, row)).toMatchObject({ NextStep: 'Wait' });
});

test("another user's value wins over a field that the user changes during a save", async () => {
  const { server, runtime } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  const save = () => state.store.dispatch(actions.commitRow('screen', { objectName: 'accounts' }, row));
  await changeAsColleague(server, row, { NextStep: 'Wait' });
  row.put('URL', 'own.test');
  const answer = holdAnswer(runtime, 'PATCH', '/accounts/');
  const saving = save();
  await answer.arrived;
  row.put('NextStep', 'Visit');
  answer.release();
  await saving;
  await save();
  expect(await readFromServer(server, row)).toMatchObject({ URL: 'own.test', NextStep: 'Wait' });
});

test('after a lost answer, a user can keep their corrected note even if another user has changed it', async () => {
  const { server } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  const note = row.getChildRow('Note', row.addNewChildRow('Note')) ?? {};
  note.NoteTxt = 'QQ==';
  server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
  await manager().commitRow(row);
  const readNotes = async () => {
    const path = `${restPath}/accounts/${row.getPrimaryKeyValue()}/child/Note`;
    const answer = await fetch(server.url + path, { headers: signInHeaders });
    return { path, items: (await answer.json()).items as Record<string, unknown>[] };
  };
  const { path, items } = await readNotes();
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const body = JSON.stringify({ NoteTxt: 'Qg==' });
  await fetch(`${server.url}${path}/${items.at(-1)?.NoteId}`, { method: 'PATCH', headers, body });
  Object.assign(row.getChildRow('Note', row.getChildRowCount('Note') - 1) ?? {}, { NoteTxt: 'Qw==' });
  await manager().commitRow(row);
  await expect.poll(() => send().then(readQueue)).toEqual(['u conflict 0']);
  const [entry] = await (await database()).getPendingTransactionQ();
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
  server.fail({ on: patch, drop: 'before the work' });
  phone.network.goOnline();
  await send();
  await send();
  const [entry] = await (await database()).getPendingTransactionQ();
  expect(entry).toMatchObject({ transactionStatus: 'conflict', conflictPayload: { values: { NextStep: 'Wait' } } });
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(entry?.seqNo ?? 0);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect(await readFromServer(server, row)).toMatchObject({ NextStep: 'Call', URL: 'own.test' });
});

test("a note whose answer was lost isn't sent again", async () => {
  const { server } = await start(SERVER_WIN_POLICY);
  const row = await openAccount();
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: 'Call' });
  server.fail({ on: `POST ${restPath}`, drop: 'after the work' });
  await manager().commitRow(row);
  await send();
  expect([await readQueue(), server.requests.to(`POST ${restPath}`).length]).toEqual([[], 1]);
});

test.for([{ isOffline: false }, { isOffline: true }])(
  'a method call and a star reach a record whose screen still has the local key (offline: $isOffline)',
  async ({ isOffline }) => {
    const { phone, server } = await start();
    server.fail({ on: `POST ${restPath}/leads`, drop: 'after the work' });
    const lead = await create('leads', { Name: 'From the road' });
    const leadId = lead.getPrimaryKeyValue();
    expect(util.Utility.isLocalPrimaryKey(leadId)).toBe(true);
    await expect.poll(() => send().then(() => manager().usePTQForCommit())).toBe(false);
    if (isOffline) phone.network.goOffline();
    await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId }]);
    await state.store.dispatch(actions.toggleFavorite('screen', { objectName: 'leads' }, lead));
    phone.network.goOnline();
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toMatchObject([
      { status: 200, body: { parameters: [{ leadId: expect.any(Number) }] } },
    ]);
  },
);

test.each([
  ['after the work', []],
  ['before the work', ['m failed 1']],
] as const)('a call that was dropped %s leaves %j in the queue, and is never sent twice', async (drop, queue) => {
  const { server } = await start();
  Runtime.current.provide(actions.isMethodOffered, async (row) => row.get('StatusCode') !== 'CONVERTED');
  const [lead] = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 1, remote)).getRows();
  if (!lead) throw new Error('The server has no leads');
  server.fail({ on: `POST ${restPath}/leads/action/*`, drop });
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  expect(await readQueue()).toHaveLength(1);
  await expect.poll(() => send().then(readQueue)).toEqual(queue);
  expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toHaveLength(1);
});

test("a note isn't saved over a colleague's change that arrives while the save is on a slow connection", async () => {
  const { server } = await start(CONFLICT_RESOLUTION_POLICY);
  const addNote = (row: model.Row) =>
    row.insertChildRow('Note', { ...row.createNewChildRow('Note'), NoteTxt: btoa('Visit on Tuesday') });
  const row = await openAccount();
  addNote(row);
  const account = await manager().commitRow(row);
  const note = account.getChildRow('Note', account.getChildRowCount('Note') - 1) ?? {};
  note.NoteTxt = btoa('Visit on Tuesday, with drawings');
  server.fail({ on: `POST ${restPath}`, delay: 500 });
  const saving = manager().commitRow(account);
  await expect.poll(() => server.requests.to(`POST ${restPath}`)).toHaveLength(2);
  const address = `${server.url}${restPath}/accounts/${account.getPrimaryKeyValue()}/child/Note/${note.NoteId}`;
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const body = JSON.stringify({ NoteTxt: btoa('Use gate 4') });
  expect((await fetch(address, { method: 'PATCH', headers, body })).status).toBe(200);
  await saving;
  await expect.poll(() => send().then(readQueue)).toEqual([expect.stringContaining('u conflict')]);
  expect(atob((await (await fetch(address, { headers })).json()).NoteTxt)).toBe('Use gate 4');
});

test('a note is saved on a server whose notes never match their ETags', async () => {
  const { server } = await start(CONFLICT_RESOLUTION_POLICY);
  const row = await openAccount();
  row.insertChildRow('Note', { ...row.createNewChildRow('Note'), NoteTxt: btoa('Visit on Tuesday') });
  const account = await manager().commitRow(row);
  Object.assign(account.getChildRow('Note', 0) ?? {}, { NoteTxt: btoa('Visit on Friday') });
  server.fail({ on: `POST ${restPath}`, status: 412, times: 3 });
  await manager().commitRow(account);
  expect(await readQueue()).toEqual([]);
  expect(JSON.stringify(server.requests.to(`POST ${restPath}`).at(-1)?.body)).not.toContain('ifMatch');
});

test('a new record exists once if the server is still processing it when the app starts again', async () => {
  const { phone, server } = await start();
  const creation = `POST ${restPath}/activities`;
  server.fail({ on: creation, delay: 500 });
  void create('tasks', { Subject: 'Buy tickets' }).catch(() => {});
  await expect.poll(() => server.requests.to(creation)).toHaveLength(1);
  phone.kill();
  await phone.killed;
  const runtime = startCore(await phone.start());
  onTestFinished(() => runtime.end());
  const { current: wait } = passTime;
  runtime.provide(settlingTime, 0);
  runtime.provide(passTime, (time, ended) => wait(time / 60, ended));
  await signIn();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const address = `${server.url}${restPath}/activities?q=Subject='Buy tickets'`;
  const count = async () => (await (await fetch(address, { headers: signInHeaders })).json()).items.length;
  await expect.poll(count).toBe(2);
  await expect.poll(count).toBe(1);
});

test('an older change that has failed neither hides that the server refuses a new one, nor lets calls overtake it', async () => {
  const { phone, server } = await start();
  phone.network.goOffline();
  const lead = await create('leads', { Name: 'From the road' });
  phone.network.goOnline();
  server.fail({ on: `POST ${restPath}/leads`, status: 400 });
  await expect.poll(() => send().then(readQueue)).toEqual(['c failed 0']);
  server.fail({ on: `POST ${restPath}/activities`, status: 400 });
  await expect(create('tasks', { Subject: 'Book the van' })).rejects.toThrow('Bad Request');
  await create('tasks', { Subject: 'Book the car' });
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  await state.store.dispatch(actions.toggleFavorite('screen', { objectName: 'leads' }, lead));
  await send();
  await expect.poll(readQueue).toEqual(['c failed 0', 'm pending 0', expect.stringMatching(/pending 0$/)]);
});

/** Sends each POST twice, as browsers do if a connection breaks without an answer. */
function repeatPosts(runtime: Runtime): void {
  const { http } = runtime.platform;
  const { request } = http;
  vi.spyOn(http, 'request').mockImplementation(async (options) => {
    const answer = await request.call(http, options);
    if (options.method !== 'POST' || !options.url.includes(restPath)) return answer;
    return { ...(await request.call(http, options)), mayBeRepeated: true };
  });
}

test('a record and a note that arrive twice, because the browser has repeated the requests, exist once', async () => {
  const { server, runtime } = await start();
  repeatPosts(runtime);
  const task = await create('tasks', { Subject: 'Buy tickets' });
  task.insertChildRow('Note', { ...task.createNewChildRow('Note'), NoteTxt: 'QQ==' });
  await manager().commitRow(task);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const read = async (path: string) =>
    (await (await fetch(`${server.url}${restPath}/${path}`, { headers: signInHeaders })).json()).items;
  expect(await read("activities?q=Subject='Buy tickets'")).toMatchObject([{ ActivityId: task.getPrimaryKeyValue() }]);
  expect(await read(`activities/${task.getPrimaryKeyValue()}/child/Note`)).toHaveLength(1);
});

test.each(['was lost', 'was repeated by the browser'])(
  'a lead is converted once if the request %s and its status tells the result',
  async (accident) => {
    const { server, runtime } = await start();
    Runtime.current.provide(actions.isMethodDone, (_method, { StatusCode }) => StatusCode === 'CONVERTED');
    const lead = await create('leads', { Name: 'From the road' });
    const conversion = `POST ${restPath}/leads/action/*`;
    if (accident === 'was lost') {
      server.fail({ on: conversion, drop: 'before the work' });
    } else {
      repeatPosts(runtime);
    }
    await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    expect(server.requests.to(conversion)).toHaveLength(2);
    const address = `${server.url}${restPath}/opportunities?q=Name='From the road'`;
    expect((await (await fetch(address, { headers: signInHeaders })).json()).items).toHaveLength(1);
  },
);

test('a method call reaches the server even if the device no longer has its record', async () => {
  const { phone, server } = await start();
  const [lead] = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 1, remote)).getRows();
  if (!lead) throw new Error('The server has no leads');
  await (await database()).clearTypes(['leads']);
  phone.network.goOffline();
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toMatchObject([{ status: 200 }]);
});

test("a lead isn't converted if a colleague has retired it in the meantime, until the user tries again", async () => {
  const { phone, server } = await start('conflictResolution');
  Runtime.current.provide(model.findAssumptions, () => [
    { name: 'StatusCode', isHarmless: (status) => status === 'QUALIFIED' },
  ]);
  const leads = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 50, remote)).getRows();
  const [lead, other] = leads.filter((each) => each.get('StatusCode') === 'UNQUALIFIED');
  if (!lead || !other) throw new Error('The server has no new leads');
  phone.network.goOffline();
  await change(other, { StatusCode: 'QUALIFIED' });
  for (const each of [lead, other])
    await manager().invokeCustomMethod(each, 'convertLeadToOpty', [{ leadId: each.getPrimaryKeyValue() }]);
  await fetch(`${server.url}${restPath}/leads/${lead.getPrimaryKeyValue()}`, {
    method: 'PATCH',
    headers: { ...signInHeaders, 'Content-Type': 'application/json' },
    body: JSON.stringify({ StatusCode: 'RETIRED' }),
  });
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual(['m conflict 0']);
  const [call] = await (await database()).getPendingTransactionQ();
  expect(call?.exception).toBe('Another user has changed Status.');
  expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toHaveLength(1);
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(Number(call?.seqNo));
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect(server.requests.to(`POST ${restPath}/leads/action/*`)).toHaveLength(2);
});

test('retrying a refused method call first sends the changes that may have corrected the reason', async () => {
  const { phone, server } = await start();
  const [lead] = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 1, remote)).getRows();
  if (!lead) throw new Error('The server has no leads');
  phone.network.goOffline();
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  await change(lead, { BudgetAmount: 7250 });
  server.fail({ on: `POST ${restPath}/leads/action/*`, status: 400 });
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual(['m failed 0', 'u pending 0']);
  const [call] = await (await database()).getPendingTransactionQ();
  await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(Number(call?.seqNo));
  server.requests.clear();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const writes = server.requests.all.filter(({ method }) => method !== 'GET');
  expect(writes.map(({ method, status }) => [method, status])).toEqual([
    ['PATCH', 200],
    ['POST', 200],
  ]);
});

test('an opportunity contains the changes that users have made to its lead after converting it offline', async () => {
  const { phone, server } = await start();
  Runtime.current.provide(actions.copiesRecord, (method) => method === 'convertLeadToOpty');
  const [lead] = (await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 1, remote)).getRows();
  if (!lead) throw new Error('The server has no leads');
  const leadId = lead.getPrimaryKeyValue();
  phone.network.goOffline();
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId }]);
  await change(lead, { Name: 'Ice for Brennan' });
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const read = async (path: string) =>
    (await fetch(`${server.url}${restPath}/${path}`, { headers: signInHeaders })).json();
  const { OpportunityId } = await read(`leads/${leadId}`);
  expect(await read(`opportunities/${OpportunityId}`)).toMatchObject({ Name: 'Ice for Brennan' });
});
