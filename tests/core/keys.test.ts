/*
 * Checks that a record is found by its own key and that keys reach the server undamaged, as
 * numbers or as text. The helpers read and write through services.DataManager and take a new
 * instance per call, so no step relies on state held in a manager. The longest test reads online,
 * queues changes offline, sends the queue and then compares the phone's lists with the requests
 * that the server received. The other two give successful answers about the wrong record, which
 * have to be recognized by their content.
 */
import type { Dialect } from 'crm-server';
import { expect, test, vi } from 'vitest';
import { offline, services, settlingTime, util } from 'vkcore';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;
const restPath = '/crmRestApi/resources/latest';
const manager = () => new services.DataManager();

async function list(resource: string, source: typeof local | typeof remote, query = 'default', values = {}) {
  const page = await manager().fetchObjects(resource, LIST_VIEW, [query], values, '', 0, 50, source);
  return page.getRows();
}

async function open(key: unknown, source: typeof local | typeof remote = remote, type = 'accounts', name = 'PartyId') {
  const page = await manager().fetchObjects(type, DETAIL_VIEW, ['default'], { [name]: key }, '', 0, 25, source);
  return page.getRows()[0];
}

/**
 * The key comes from the row that commitRow returns, not from the row that was filled in. Records
 * created later in the same offline session refer to this one by that key, as the lead does with
 * its contact.
 */
async function create(resource: string, values: object): Promise<unknown> {
  const row = await manager().createRow(resource, 'edit');
  Object.assign(row.getCurrentValues(), values);
  return (await manager().commitRow(row)).getPrimaryKeyValue();
}

test.for<[Dialect[], 'number' | 'string']>([
  [['long-keys', 'exact-numbers'], 'number'],
  [['text-keys'], 'string'],
])("finds records by their keys, and sends the keys in the server's format: %s", async ([dialects, type]) => {
  const { phone, runtime, server } = await connect(undefined, dialects);
  runtime.provide(settlingTime, 0);
  await signIn();
  // The account under test is the second in the list, so it has a neighbor on either side.
  const [before, account, after] = await list('accounts', remote);
  const key = account?.getPrimaryKeyValue();
  const readContactNames = async (source: typeof local | typeof remote) => {
    const contacts = await list('contacts', source, 'accounts', { AccountPartyId: key });
    return contacts.map((row) => row.get('PersonLastName')).sort();
  };
  const opened = await open(key);
  expect(opened?.get('OrganizationName')).toBe(account?.get('OrganizationName'));
  const knownContacts = await readContactNames(remote);
  // Neighboring accounts have similar keys. If these were rounded, the accounts' contacts would be mixed up.
  for (const { PartyId } of [before, after].map((row) => row?.getCurrentValues() ?? {})) {
    await list('contacts', remote, 'accounts', { AccountPartyId: PartyId });
  }

  phone.network.goOffline();
  opened?.put('NextStep', 'Call');
  if (opened) await manager().commitRow(opened);
  const contactKey = await create('contacts', { PersonLastName: 'Rook', AccountPartyId: key });
  // This contact belongs to the next account. It must not turn up among the names that are read
  // below.
  await create('contacts', { PersonLastName: 'Other', AccountPartyId: after?.getPrimaryKeyValue() });
  const leadKey = await create('leads', { Name: 'Hedge', CustomerId: key, PrimaryContactId: contactKey });
  const [lead] = (await list('leads', local)).filter((row) => row.getPrimaryKeyValue() === leadKey);
  if (lead) await manager().invokeCustomMethod(lead, 'rejectLead', [{ leadId: leadKey }]);
  expect(await readContactNames(local)).toEqual([...knownContacts, 'Rook'].sort());

  phone.network.goOnline();
  const database = await offline.PersistenceManager.getInstance();
  // Processing isn't awaited here. The empty queue is the sign that all offline changes have been
  // handled, and the checks after it depend on that.
  void offline.PendingTransactionProcessor.getInstance().process();
  await vi.waitUntil(async () => (await database.getPendingTransactionQ()).length === 0);
  expect((await open(key))?.get('NextStep')).toBe('Call');
  expect(await readContactNames(remote)).toEqual([...knownContacts, 'Rook'].sort());
  const [call] = server.requests.to(`POST ${restPath}/leads/action/rejectLead`);
  const [created] = server.requests.to(`POST ${restPath}/leads`);
  expect([call, created]).toMatchObject([
    { status: 200, body: { parameters: [{ leadId: expect.any(type === 'number' ? Number : String) }] } },
    { status: 201, body: { CustomerId: expect.any(type === 'number' ? Number : String) } },
  ]);
});

test.for([
  ['accounts', 'PartyId', 'OrganizationName'],
  // The URLs of these records contain another key.
  ['conversationMessages', 'MessageId', 'MessageTitle'],
] as const)('ignores an answer with another record than the requested one: %s', async ([type, key, name]) => {
  const { server } = await connect();
  await signIn();
  const [first, requested] = (await list(type, remote)).map((row) => row.getCurrentValues());
  // The status is 200, so only the key inside tells that this is the first record although the
  // second was requested.
  const wrongAnswer = { status: 200, body: { items: [{ [key]: Number(first?.[key]) }], hasMore: true } };
  server.fail({ on: `GET ${restPath}/${type}`, asks: key, ...wrongAnswer });
  const opened = await open(requested?.[key], remote, type, key);
  // The typeof check keeps the test from passing when both names are undefined.
  expect([opened?.get(name), typeof opened?.get(name)]).toEqual([requested?.[name], 'string']);
});

test('the type of an activity is never taken from another activity in the answer', async () => {
  const { server } = await connect();
  await signIn();
  // The answer describes activity 1 as a task, but activity 2 is asked for, so the result has to
  // stay the general 'activities'.
  server.fail({
    on: `GET ${restPath}/activities`,
    status: 200,
    body: { items: [{ ActivityId: 1, ActivityFunctionCode: 'TASK' }] },
  });
  expect(await manager().findActivityAliasForPrimaryKey(2)).toBe('activities');
});
