import { describeAssumptions } from 'app/templates/assumptions.ts';
import { describeJointValues } from 'app/templates/jointValues.ts';
import { describeMethods } from 'app/templates/serverMethods.ts';
import { createSeed } from 'crm-server';
import { expect, test } from 'vitest';
import { type model, offline, services, settlingTime, util } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const {
  DATA_FETCH_SOURCE_LOCAL: local,
  DATA_FETCH_SOURCE_REMOTE: remote,
  DETAIL_VIEW,
  LIST_VIEW,
  CONFLICT_RESOLUTION_POLICY,
  SERVER_WIN_POLICY,
} = util.Constants;

type Values = Readonly<Record<string, unknown>>;

const manager = () => new services.DataManager();
const processor = () => offline.PendingTransactionProcessor.getInstance();
const readQueue = async () => (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();

async function start(conflictPolicy: string = CONFLICT_RESOLUTION_POLICY): Promise<SignedInPhone> {
  const seed = createSeed({ accounts: 10 });
  const offlineSettings = { readEnabled: true, writeEnabled: true, conflictPolicy };
  const settings = { ...seed.app?.settings, offline: offlineSettings };
  const phone = await connect({ ...seed, app: { ...seed.app, settings } }, []);
  phone.runtime.provide(settlingTime, 0);
  describeAssumptions(phone.runtime);
  describeJointValues(phone.runtime);
  describeMethods(phone.runtime);
  await signIn();
  return phone;
}

/** Sends a request as a colleague, or as the user on another device. */
async function send({ server }: SignedInPhone, method: string, path: string, values?: Values): Promise<Values> {
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  const request = { method, headers, ...(values && { body: JSON.stringify(values) }) };
  const answer = await fetch(`${server.url}/crmRestApi/resources/latest/${path}`, request);
  expect([path, answer.ok]).toEqual([path, true]);
  return Object(await answer.json().catch(() => ({})));
}

/** Key attribute, resource and first values of the records, by type. */
const records = {
  opportunities: [
    'OptyId',
    'opportunities',
    {
      StatusCode: 'OPEN',
      SalesStage: 'SITE_SURVEY',
      WinProb: 30,
      EffectiveDate: '2027-01-29',
      CurrencyCode: 'EUR',
      ChildRevenue: [{ Description: 'Chiller', Quantity: 1, UnitPrice: 40_000 }],
    },
  ],
  leads: ['LeadId', 'leads', { StatusCode: 'UNQUALIFIED', BudgetAmount: 52_000, CurrencyCode: 'EUR', Rank: 'WARM' }],
  tasks: ['ActivityId', 'activities', { ActivityFunctionCode: 'TASK', Subject: 'Order panels', DueDate: '2027-01-04' }],
  appointments: [
    'ActivityId',
    'activities',
    {
      ActivityFunctionCode: 'APPOINTMENT',
      Subject: 'Visit',
      ActivityStartDate: '2027-01-04T10:00:00+00:00',
      ActivityEndDate: '2027-01-04T11:00:00+00:00',
      Location: 'Mallow',
      ResponseCode: 'NO_ACTION',
    },
  ],
  accounts: ['PartyId', 'accounts', { OrganizationName: 'Rook & Son', CurrencyCode: 'EUR', CreditLimit: 1000 }],
} as const;

type Type = keyof typeof records;

/** Creates a record, and returns a function that opens it. */
async function create(phone: SignedInPhone, type: Type, more: Values = {}) {
  const [keyName, resource, values] = records[type];
  const { [keyName]: key } = await send(phone, 'POST', resource, { Name: 'Cold room', ...values, ...more });
  const open = async (source: typeof local | typeof remote = remote): Promise<model.Row> => {
    const request = [type, DETAIL_VIEW, ['default'], { [keyName]: String(key) }, '', 0, 1, source] as const;
    const [row] = (await manager().fetchObjects(...request)).getRows();
    if (!row) throw new Error('The record is missing');
    return row;
  };
  return { key, open, path: `${resource}/${key}` };
}

/**
 * Changes the record. `product` has the new values of its first product, `note` is the text of a new note, and
 * `invited` the key of an invited colleague. `method` calls a method of the server.
 */
async function change(row: model.Row, { product, method, note, invited, ...values }: Values): Promise<void> {
  if (invited)
    Object.assign(row.getChildRow('ActivityAssignee', row.addNewChildRow('ActivityAssignee')) ?? {}, {
      AssigneeId: invited,
    });
  if (note) Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt: note });
  if (method) {
    await manager().invokeCustomMethod(row, String(method), [{ leadId: row.getPrimaryKeyValue() }]);
    return;
  }
  Object.assign(row.getCurrentValues(), values);
  if (product) Object.assign(row.getChildRow('ChildRevenue', 0) ?? {}, product);
  await manager().commitRow(row);
}

/** Sends the queue. Returns the fields that the user is asked about. */
async function sendQueue(): Promise<readonly string[]> {
  await expect
    .poll(() => processor().process().then(readQueue))
    .not.toContainEqual(
      expect.objectContaining({ transactionStatus: expect.stringMatching(/^(pending|in_progress)$/) }),
    );
  return (await readQueue()).flatMap(({ conflictPayload }) => Object.keys(Object(conflictPayload?.values)));
}

async function discardAll(): Promise<void> {
  for (const { seqNo } of await readQueue()) await processor().discardConflicts(seqNo);
  await expect.poll(() => processor().process().then(readQueue)).toEqual([]);
}

const won = { StatusCode: 'WON', SalesStage: 'WON', WinProb: 100, EffectiveDate: '2027-01-01' };
const lost = { StatusCode: 'LOST', SalesStage: 'LOST', WinProb: 0, EffectiveDate: '2027-01-01' };
const setBack = { SalesStage: 'QUALIFICATION', WinProb: 20 };
const proposed = { SalesStage: 'PROPOSAL', WinProb: 40 };
const negotiated = { SalesStage: 'NEGOTIATION', WinProb: 80 };
const marta = { PrimaryContactPartyName: 'Marta Silva', PrimaryContactEmailAddress: 'marta@silva.test' };
const moved = { ActivityStartDate: '2027-01-08T10:00:00+00:00', ActivityEndDate: '2027-01-08T11:00:00+00:00' };
const movedInApp = { ActivityStartDate: '2027-01-08T10:00:00.000Z', ActivityEndDate: '2027-01-08T11:00:00.000Z' };
const extended = { ActivityEndDate: '2027-01-04T11:15:00+00:00' };

/** Changes of the user offline, those of a colleague in the meantime, and the values that the user is asked about. */
const cases: readonly (readonly [type: Type, own: Values, others: Values, asked: readonly string[]])[] = [
  ['opportunities', { product: { UnitPrice: 30_000 } }, won, ['StatusCode']],
  ['opportunities', { product: { UnitPrice: 30_000 } }, { CurrencyCode: 'USD' }, ['CurrencyCode']],
  ['opportunities', { product: { Quantity: 2 } }, { CurrencyCode: 'USD' }, []],
  ['opportunities', { Comments: 'They like it' }, won, []],
  ['opportunities', won, { Revenue: 35_000 }, ['Revenue']],
  ['opportunities', { Revenue: 35_000 }, { ChildRevenue: [{ Quantity: 1, UnitPrice: 900 }] }, []],
  ['opportunities', won, { Comments: 'Their credit check has failed' }, ['Comments']],
  ['opportunities', won, proposed, []],
  ['opportunities', proposed, won, []],
  ['opportunities', proposed, setBack, ['SalesStage', 'WinProb']],
  ['opportunities', { WinProb: 90 }, proposed, ['WinProb']],
  ['opportunities', setBack, won, ['SalesStage', 'WinProb', 'StatusCode', 'EffectiveDate']],
  ['opportunities', lost, { Comments: 'They like it' }, ['Comments']],
  ['opportunities', lost, { NoteTxt: 'QQ==' }, ['Note']],
  ['opportunities', proposed, { NoteTxt: 'QQ==' }, []],
  ['opportunities', lost, proposed, ['SalesStage', 'WinProb']],
  ['opportunities', proposed, lost, ['SalesStage', 'WinProb', 'StatusCode', 'EffectiveDate']],
  ['opportunities', { CurrencyCode: 'GBP' }, { Revenue: 50_000 }, ['Revenue']],
  ['leads', { BudgetAmount: 75_000 }, { StatusCode: 'CONVERTED' }, ['StatusCode']],
  ['leads', { BudgetAmount: 75_000 }, { StatusCode: 'QUALIFIED' }, []],
  ['leads', { StatusCode: 'RETIRED' }, { Description: 'They called' }, ['Description']],
  ['leads', { StatusCode: 'RETIRED', RetireReasonCode: 'NO_INTEREST' }, { Rank: 'HOT' }, ['Rank']],
  ['leads', { method: 'rejectLead' }, { BudgetAmount: 190_000, Rank: 'HOT' }, ['Rank', 'BudgetAmount']],
  ['leads', { method: 'convertLeadToOpty' }, { StatusCode: 'RETIRED' }, ['StatusCode']],
  ['leads', { method: 'convertLeadToOpty' }, { BudgetAmount: 190_000 }, []],
  ['leads', { method: 'convertLeadToOpty' }, { Description: 'They wait' }, ['Description']],
  ['leads', { method: 'convertLeadToOpty' }, { NoteTxt: 'QQ==' }, ['Note']],
  ['leads', { method: 'convertLeadToOpty' }, { OwnerId: 300800000000002 }, ['OwnerId', 'OwnerPartyName']],
  ['leads', { method: 'convertLeadToOpty' }, { StatusCode: 'CONVERTED' }, []],
  ['leads', { PrimaryContactEmailAddress: 'ann@byrne.test' }, { PrimaryContactPhoneNumber: '55999' }, []],
  ['leads', marta, { PrimaryContactAddress1: 'Quay Lane' }, ['PrimaryContactAddress1']],
  ['tasks', { StatusCode: 'COMPLETE' }, { Subject: 'Cancel the panels' }, ['Subject']],
  ['tasks', { StatusCode: 'COMPLETE' }, { NoteTxt: 'QQ==' }, ['Note']],
  ['tasks', { StatusCode: 'COMPLETE' }, { DueDate: '2027-01-08' }, []],
  ['tasks', { StatusCode: 'COMPLETE' }, { StatusCode: 'IN_PROGRESS' }, []],
  ['tasks', { StatusCode: 'COMPLETE' }, { StatusCode: 'CANCELED' }, ['StatusCode']],
  ['tasks', { DueDate: '2027-01-08' }, { StatusCode: 'CANCELED' }, ['StatusCode']],
  ['tasks', { DueDate: '2027-01-08' }, { StatusCode: 'IN_PROGRESS' }, []],
  ['tasks', { DueDate: '2027-01-08' }, { StatusCode: 'COMPLETE' }, []],
  ['appointments', { StatusCode: 'COMPLETE' }, moved, ['ActivityStartDate']],
  // The first report stays linked.
  ['appointments', { CallReportId: 300100001000001 }, { CallReportId: 300100001000002 }, []],
  ['appointments', { invited: 300800000000002 }, { StatusCode: 'CANCELED' }, ['StatusCode']],
  ['appointments', { invited: 300800000000002 }, { StatusCode: 'COMPLETE' }, []],
  ['appointments', { Location: 'Cork' }, moved, ['ActivityStartDate']],
  ['appointments', { Location: 'Mallow, gate B' }, moved, []],
  ['appointments', { ResponseCode: 'ACCEPT' }, { Location: 'Cork' }, ['Location']],
  ['appointments', { ResponseCode: 'ACCEPT' }, { ActivityEndDate: '2027-01-04T10:30:00+00:00' }, []],
  ['appointments', { ResponseCode: 'ACCEPT' }, extended, ['ActivityEndDate']],
  ['appointments', movedInApp, moved, []],
  ['appointments', extended, { ActivityStartDate: '2027-01-04T11:30:00+00:00' }, ['ActivityStartDate']],
  ['appointments', { ResponseCode: 'ACCEPT' }, { Location: 'Gate B, Mallow' }, []],
  ['accounts', { PhoneNumber: '+353 87 999 1234' }, { PhoneNumber: '+353879991234' }, []],
  ['accounts', { URL: 'https://www.rook.test' }, { URL: 'http://www.Rook.test/' }, []],
  ['accounts', { CurrencyCode: 'GBP' }, { CreditLimit: 2000 }, ['CreditLimit']],
];

test("users are asked about a colleague's changes only if their own changes rely on the old values", async () => {
  const phone = await start();
  const results: unknown[] = [];
  for (const [type, own, others] of cases) {
    // The revenue of a deal with products can't be changed.
    const { open, path } = await create(phone, type, 'Revenue' in { ...own, ...others } ? { ChildRevenue: [] } : {});
    const row = await open();
    phone.phone.network.goOffline();
    await change(row, own);
    if (others.NoteTxt) await send(phone, 'POST', `${path}/child/Note`, others);
    const changed = await send(phone, 'PATCH', path, others.NoteTxt ? {} : others);
    phone.phone.network.goOnline();
    const asked = await sendQueue();
    results.push([type, own, others, asked]);
    if (asked.length === 0) continue;
    // A discarded change leaves nothing behind, such as the closing date of a deal that stays open.
    await discardAll();
    expect([own, await send(phone, 'GET', path)]).toEqual([own, changed]);
    if (!others.NoteTxt) expect([own, (await open(local)).currentValues]).toMatchObject([own, others]);
  }
  expect(results).toEqual(cases);
});

test("insisting on an amount restores its currency, except for a price in a deal's products", async () => {
  const phone = await start();
  for (const [type, own, saved] of [
    ['accounts', { CreditLimit: 2000 }, { CreditLimit: 2000, CurrencyCode: 'EUR' }],
    [
      'opportunities',
      { product: { UnitPrice: 30_000 } },
      { ChildRevenue: { items: [{ UnitPrice: 30_000 }] }, CurrencyCode: 'GBP' },
    ],
  ] as const) {
    const { open, path } = await create(phone, type);
    const row = await open();
    phone.phone.network.goOffline();
    await change(row, own);
    await send(phone, 'PATCH', path, { CurrencyCode: 'GBP' });
    phone.phone.network.goOnline();
    expect(await sendQueue()).toEqual(['CurrencyCode']);
    await processor().retryPTQEntry((await readQueue())[0]?.seqNo ?? 0);
    expect(await sendQueue()).toEqual([]);
    expect((await open()).currentValues).toMatchObject(saved);
  }
});

test('closing a deal that the phone knows only from a list needs no decision', async () => {
  const phone = await start();
  const { open, path } = await create(phone, 'opportunities');
  await send(phone, 'PATCH', path, { OwnerPartyId: 300800000000001, Comments: 'They like it' });
  await manager().fetchObjects('opportunities', LIST_VIEW, ['default'], {}, '', 0, 500, remote);
  phone.phone.network.goOffline();
  await change(await open(local), lost);
  await send(phone, 'PATCH', path, { CriticalFlag: true });
  phone.phone.network.goOnline();
  expect(await sendQueue()).toEqual([]);
});

test('an account that the phone knows only from a list gets a new main address without a decision', async () => {
  const phone = await start();
  const { open, path } = await create(phone, 'accounts');
  await send(phone, 'POST', `${path}/child/Address`, { ...killaloe, Address1: 'Convent Hill 12' });
  await manager().fetchObjects('accounts', LIST_VIEW, ['default'], {}, '', 0, 500, remote);
  phone.phone.network.goOffline();
  const row = await open(local);
  await change(Object.assign(row.getChildRow('Address', row.addNewChildRow('Address')) ?? {}, killaloe) && row, {});
  const { Address } = (await open(local)).currentValues;
  expect(Address, 'may have more items').toMatchObject({ items: [killaloe], hasMore: true });
  phone.phone.network.goOnline();
  expect(await sendQueue()).toEqual([]);
  const { items } = await send(phone, 'GET', `${path}/child/Address`);
  expect(items).toMatchObject([{ PrimaryFlag: false }, killaloe]);
  expect((await open()).currentValues.Address).toMatchObject({ items: [{}, {}], hasMore: false });
});

test.for([
  ['converting', { method: 'convertLeadToOpty' }],
  ['rejecting', { method: 'rejectLead' }],
  ['retiring', { StatusCode: 'RETIRED', RetireReasonCode: 'NO_BUDGET' }],
] as const)('%s a lead from a list needs a decision if a colleague has taken it over', async ([, decision]) => {
  const phone = await start();
  const { open, path } = await create(phone, 'leads');
  await send(phone, 'PATCH', path, { OwnerId: 300800000000001 });
  await manager().fetchObjects('leads', LIST_VIEW, ['default'], {}, '', 0, 500, remote);
  phone.phone.network.goOffline();
  await change(await open(local), decision);
  await send(phone, 'PATCH', path, { OwnerId: 300800000000002 });
  phone.phone.network.goOnline();
  expect(await sendQueue()).toContain('OwnerId');
});

test("completing or postponing a task that a colleague has deleted needs no decision, but the user's texts do", async () => {
  const phone = await start();
  for (const [values, state] of [
    [{ StatusCode: 'COMPLETE' }, []],
    [{ DueDate: '2027-01-08', ProposedAccountId: 7 }, []],
    [{ StatusCode: 'COMPLETE', Subject: 'Order white panels' }, ['failed']],
  ] as const) {
    const { open, path } = await create(phone, 'tasks');
    const row = await open();
    phone.phone.network.goOffline();
    await change(row, values);
    await send(phone, 'DELETE', path);
    phone.phone.network.goOnline();
    await sendQueue();
    expect((await readQueue()).map(({ transactionStatus }) => transactionStatus)).toEqual(state);
  }
});

test.for([
  ['accounts', 'TargetPartyId'],
  ['contacts', 'PrimaryContactId'],
  ['contacts', 'OpportunityContact'],
] as const)('%s are only deleted if no colleague has used them since: %s', async ([type, name]) => {
  const phone = await start();
  const names = { OrganizationName: 'Rook & Son', PersonFirstName: 'Tomasz', PersonLastName: 'Rook' };
  const { PartyId } = await send(phone, 'POST', type, names);
  const request = [type, DETAIL_VIEW, ['default'], { PartyId: String(PartyId) }, '', 0, 1, remote] as const;
  const [record] = (await manager().fetchObjects(...request)).getRows();
  const { path, open } = await create(phone, 'opportunities');
  const deal = await open();
  if (!record) throw new Error('The record is missing');
  phone.phone.network.goOffline();
  if (name === 'OpportunityContact') await send(phone, 'POST', `${path}/child/${name}`, { PERPartyId: PartyId });
  else await send(phone, 'PATCH', path, { [name]: PartyId });
  if (name !== 'OpportunityContact') await change(deal, { Comments: 'They like it' });
  await manager().deleteRow(record);
  phone.phone.network.goOnline();
  await sendQueue();
  const [deletion] = await readQueue();
  expect(deletion?.exception).toBe('Another user has added or changed something related: the opportunity “Cold room”.');
  await processor().retryPTQEntry(deletion?.seqNo ?? 0);
  await sendQueue();
  expect(await readQueue()).toEqual([]);
});

test('an account that the phone knows only from searches is deleted without a decision', async () => {
  const phone = await start();
  const { key, open, path } = await create(phone, 'accounts');
  await send(phone, 'POST', `${path}/child/Address`, killaloe);
  const row = await open();
  const device = await offline.PersistenceManager.getInstance();
  await device.deleteObject({ objectType: 'accounts', primaryKey: String(key) });
  // Searches return neither ETags nor lists of items.
  row.put('links', [{ rel: 'self', href: `https://crm.test/crmRestApi/resources/latest/${path}` }]);
  delete row.currentValues.Address;
  row.createSnapshot(true);
  phone.phone.network.goOffline();
  await manager().deleteRow(row);
  phone.phone.network.goOnline();
  await sendQueue();
  expect(await readQueue()).toEqual([]);
});

test("a deleted account's deals that only the user has changed need no decision", async () => {
  const phone = await start();
  const account = await create(phone, 'accounts');
  const deal = await create(phone, 'opportunities');
  await send(phone, 'PATCH', deal.path, { TargetPartyId: account.key });
  const [accountRow, dealRow] = [await account.open(), await deal.open()];
  phone.phone.network.goOffline();
  await change(dealRow, { Comments: 'They stop' });
  await manager().deleteRow(accountRow);
  phone.phone.network.goOnline();
  await sendQueue();
  expect(await readQueue()).toEqual([]);
});

test('an account that a colleague has deleted leaves the phone when the server refuses a task for it', async () => {
  const phone = await start();
  const { key, open, path } = await create(phone, 'accounts');
  await open();
  const task = await manager().createRow('tasks', DETAIL_VIEW);
  phone.phone.network.goOffline();
  await change(task, { Subject: 'Order panels', AccountId: key });
  await send(phone, 'DELETE', path);
  phone.phone.network.goOnline();
  await sendQueue();
  expect(await readQueue()).toMatchObject([{ transactionStatus: 'failed' }]);
  await expect.poll(() => open(local).catch(() => undefined)).toBeUndefined();
});

test("the report of a new customer's appointment needs no decision", async () => {
  const phone = await start();
  phone.phone.network.goOffline();
  const account = await manager().createRow('accounts', DETAIL_VIEW);
  await change(account, { OrganizationName: 'Rook & Son' });
  const appointment = await manager().createRow('appointments', DETAIL_VIEW);
  const visit = { ...moved, Subject: 'Visit', AccountId: account.getPrimaryKeyValue() };
  await change(appointment, visit);
  const report = await manager().createRow('callReports', DETAIL_VIEW);
  await change(report, visit);
  await change(appointment, { StatusCode: 'COMPLETE', CallReportId: report.getPrimaryKeyValue() });
  phone.phone.network.goOnline();
  await sendQueue();
  expect(await readQueue()).toEqual([]);
});

test('records that were created from a new deal follow when the user replaces its deleted account', async () => {
  const phone = await start();
  const [first, second] = [await create(phone, 'accounts'), await create(phone, 'accounts')];
  await first.open();
  phone.phone.network.goOffline();
  const deal = await manager().createRow('opportunities', DETAIL_VIEW);
  await change(deal, { Name: 'Cold store', TargetPartyId: first.key });
  for (const type of ['tasks', 'appointments'])
    await change(await manager().createRow(type, DETAIL_VIEW), {
      ...(type === 'appointments' && moved),
      Subject: 'Offer',
      AccountId: first.key,
      OpportunityId: deal.getPrimaryKeyValue(),
    });
  await send(phone, 'DELETE', first.path);
  phone.phone.network.goOnline();
  const process = () => processor().process().then(readQueue);
  await expect.poll(process).toMatchObject([{ transactionStatus: 'failed' }, {}, {}]);
  await change(deal, { TargetPartyId: second.key });
  await sendQueue();
  expect(await readQueue()).toEqual([]);
  const query = new URLSearchParams({ q: `AccountId=${second.key}` });
  expect(await send(phone, 'GET', `activities?${query}`)).toMatchObject({ items: { length: 2 } });
});

test.for([
  [{ Comments: 'They like it' }, lost, 'Another user has closed the opportunity “Cold room”.'],
  [{ Comments: 'They like it' }, won, undefined],
  [lost, {}, undefined],
] as const)(
  'an appointment is only booked for a deal that a colleague has lost if the user insists',
  async ([own, others, reason]) => {
    const phone = await start();
    const { key, path, open } = await create(phone, 'opportunities');
    const deal = await open();
    const appointment = await manager().createRow('appointments', DETAIL_VIEW);
    phone.phone.network.goOffline();
    await send(phone, 'PATCH', path, others);
    // Sending this change updates the deal on the phone.
    await change(deal, own);
    await change(appointment, { Subject: 'Signing', OpportunityId: key });
    phone.phone.network.goOnline();
    await sendQueue();
    const [creation] = await readQueue();
    expect(creation?.exception).toBe(reason);
    if (creation) await processor().retryPTQEntry(creation.seqNo);
    await sendQueue();
    expect(await readQueue()).toEqual([]);
    const { items } = await send(phone, 'GET', `activities?q=OpportunityId=${key}`);
    expect(items).toMatchObject([{ Subject: 'Signing' }]);
  },
);

test.for([
  ['opportunities', 'OpportunityId', lost],
  ['opportunities', 'OpportunityId', won],
  ['leads', 'LeadId', { StatusCode: 'RETIRED' }],
  ['leads', 'LeadId', { method: 'rejectLead' }],
] as const)(
  '%s with a new appointment of a colleague are only given up if the user insists: %j',
  async ([type, name, own]) => {
    const phone = await start();
    const { key, open } = await create(phone, type);
    const row = await open();
    phone.phone.network.goOffline();
    await send(phone, 'POST', 'activities', { ...records.appointments[2], Subject: 'Signing', [name]: key });
    await change(row, own);
    phone.phone.network.goOnline();
    await sendQueue();
    const reason = 'Another user has added or changed something related: the appointment “Signing”.';
    const queue = await readQueue();
    expect(queue.map(({ exception }) => exception)).toEqual(own === won ? [] : [reason]);
    for (const { seqNo } of queue) await processor().retryPTQEntry(seqNo);
    await sendQueue();
    expect(await readQueue()).toEqual([]);
  },
);

test.for(['online', 'offline'])(
  "the user's own new appointment needs no decision when they give up its deal: %s",
  async (place) => {
    const phone = await start();
    const { key, open } = await create(phone, 'opportunities');
    const deal = await open();
    const appointment = await manager().createRow('appointments', DETAIL_VIEW);
    if (place === 'offline') phone.phone.network.goOffline();
    await change(appointment, { Subject: 'Signing', OpportunityId: key });
    phone.phone.network.goOffline();
    await change(deal, lost);
    phone.phone.network.goOnline();
    await sendQueue();
    expect(await readQueue()).toEqual([]);
  },
);

const donal = { PERPartyId: 300100002000001 };
const alarm = { InventoryItemId: 300100007000001, Description: 'Alarm', Quantity: 1, UnitPrice: 2900 };

/** New items of a deal: those of the user offline, that of a colleague in the meantime, and the items in conflict. */
test.for([
  ['OpportunityContact', [donal], donal, 0],
  ['ChildRevenue', [alarm], alarm, 0],
  ['ChildRevenue', [alarm], { ...alarm, Quantity: 2 }, 1],
  [
    'ChildRevenue',
    [alarm, { ...alarm, InventoryItemId: 300100007000002, UnitPrice: 10 }],
    { ...alarm, Quantity: 2 },
    1,
  ],
  // The second one is for another site.
  ['ChildRevenue', [alarm, { ...alarm, UnitPrice: 2800 }], alarm, 0],
] as const)(
  'a person or product that two users add to a deal is listed once: %s %j %j',
  async ([name, own, other, conflicts]) => {
    const phone = await start();
    const { open, path } = await create(phone, 'opportunities');
    const list = `${path}/child/${name}`;
    // The user knows this one, and wants another.
    await send(phone, 'POST', `${path}/child/ChildRevenue`, alarm);
    const { length: count } = [(await send(phone, 'GET', list)).items].flat();
    const deal = await open();
    phone.phone.network.goOffline();
    for (const values of own) Object.assign(deal.getChildRow(name, deal.addNewChildRow(name)) ?? {}, values);
    await change(deal, { Comments: 'They like it' });
    await send(phone, 'POST', list, other);
    phone.phone.network.goOnline();
    expect(await sendQueue()).toEqual(conflicts > 0 ? [name] : []);
    for (const { seqNo } of await readQueue()) await processor().retryPTQEntry(seqNo);
    expect(await sendQueue()).toEqual([]);
    expect(await send(phone, 'GET', path)).toMatchObject({ Comments: 'They like it' });
    expect((await send(phone, 'GET', list)).items).toMatchObject([...Array(count).fill({}), ...own]);
    expect((await open(local)).getChildRowCount(name)).toBe(count + own.length);
  },
);

const killaloe = { Address1: 'Bridge Street 3', City: 'Killaloe', Country: 'IE', PrimaryFlag: true };

test.for([
  ['a replaced product', 'opportunities', 'ChildRevenue', { UnitPrice: 36_000 }],
  ['a replaced product whose date was empty', 'opportunities', 'ChildRevenue', { EffectiveDate: '2027-02-01' }],
  ['a product that both have replaced', 'opportunities', 'ChildRevenue', { Description: 'Doors' }],
] as const)("keeping a colleague's list drops all that contradicts it: %s", async ([, type, name, values]) => {
  const phone = await start();
  const { open, path } = await create(phone, type);
  const row = await open();
  const list = `${path}/child/${name}`;
  const [item] = [(await send(phone, 'GET', list)).items].flat();
  phone.phone.network.goOffline();
  if (item) row.removeChildRow(name, 0);
  const newItem = { ...alarm, UnitPrice: 39_000 };
  await change(Object.assign(row.getChildRow(name, row.addNewChildRow(name)) ?? {}, newItem) && row, {});
  const itemPath = `${list}/${Object(item).RevnId}`;
  const isReplaced = 'Description' in values;
  if (isReplaced) await send(phone, 'DELETE', itemPath);
  await send(phone, item && !isReplaced ? 'PATCH' : 'POST', item && !isReplaced ? itemPath : list, values);
  const { items } = await send(phone, 'GET', list);
  phone.phone.network.goOnline();
  expect(await sendQueue()).toEqual([name]);
  await discardAll();
  expect((await send(phone, 'GET', list)).items).toEqual(items);
  expect((await open(local)).getChildRowCount(name)).toBe(1);
});

test.for([
  [{ Address2: 'Gate B' }, { PostalCode: 'V94 Y12X' }, []],
  [{ Address2: 'Gate B' }, { Address2: 'Gate C' }, ['Address']],
  [{ Address2: 'Gate B' }, { Address1: 'Convent Hill 12' }, ['Address']],
] as const)('%j and %j are combined if both belong to the same place', async ([own, others, asked]) => {
  const phone = await start();
  const { open, path } = await create(phone, 'accounts');
  const { AddressId } = await send(phone, 'POST', `${path}/child/Address`, { ...killaloe, PostalCode: 'V94 Y12' });
  const row = await open();
  phone.phone.network.goOffline();
  await change(Object.assign(row.getChildRow('Address', 0) ?? {}, own) && row, {});
  await send(phone, 'PATCH', `${path}/child/Address/${AddressId}`, others);
  phone.phone.network.goOnline();
  expect(await sendQueue()).toEqual(asked);
  const saved = await send(phone, 'GET', `${path}/child/Address/${AddressId}`);
  expect(saved).toMatchObject({ ...killaloe, ...(asked.length === 0 && own), ...others });
});

test.for([SERVER_WIN_POLICY, CONFLICT_RESOLUTION_POLICY])(
  "a new main address is saved without its mark if the company or the user prefers another user's: %s",
  async (policy) => {
    const phone = await start(policy);
    const { open, path } = await create(phone, 'accounts');
    const row = await open();
    phone.phone.network.goOffline();
    await change(Object.assign(row.getChildRow('Address', row.addNewChildRow('Address')) ?? {}, killaloe) && row, {});
    await send(phone, 'POST', `${path}/child/Address`, { ...killaloe, Address1: 'Convent Hill 12' });
    phone.phone.network.goOnline();
    expect(await sendQueue()).toEqual(policy === SERVER_WIN_POLICY ? [] : ['Address']);
    await discardAll();
    const { items } = await send(phone, 'GET', `${path}/child/Address`);
    expect(items).toMatchObject([
      { Address1: 'Convent Hill 12', PrimaryFlag: true },
      { Address1: 'Bridge Street 3', PrimaryFlag: false },
    ]);
  },
);

test.for([
  ['GDP,HACCP', 'GDP,ORGANIC', 'GDP,ORGANIC,HACCP'],
  [null, 'GDP,ORGANIC', 'ORGANIC'],
  ['GDP,HACCP', null, 'HACCP'],
])('the codes that two users choose are combined: %s and %s', async ([own, other, combined]) => {
  const phone = await start();
  const { open, path } = await create(phone, 'accounts');
  await send(phone, 'PATCH', path, { Certificates: 'GDP' });
  const row = await open();
  phone.phone.network.goOffline();
  await change(row, { Certificates: own });
  await send(phone, 'PATCH', path, { Certificates: other });
  phone.phone.network.goOnline();
  expect(await sendQueue()).toEqual([]);
  expect(await send(phone, 'GET', path)).toMatchObject({ Certificates: combined });
  expect((await open(local)).get('Certificates')).toBe(combined);
});

test.for([
  [proposed, negotiated],
  [negotiated, proposed],
] as const)('the later of the stages to which two users move a deal is kept: %j, %j', async ([own, other]) => {
  const phone = await start();
  const { open, path } = await create(phone, 'opportunities');
  const row = await open();
  phone.phone.network.goOffline();
  await change(row, own);
  await send(phone, 'PATCH', path, other);
  phone.phone.network.goOnline();
  expect(await sendQueue()).toEqual([]);
  expect(await send(phone, 'GET', path)).toMatchObject(negotiated);
  expect((await open(local)).currentValues).toMatchObject(negotiated);
});

/** Changes that the user makes one after the other, on screens that were opened before all of them. */
const ownChanges: readonly (readonly [Type, ...(readonly Values[])])[] = [
  // The server calculates the revenue from the products.
  ['opportunities', { product: { UnitPrice: 30_000 } }, won],
  ['opportunities', { product: { UnitPrice: 30_000 } }, { CurrencyCode: 'GBP' }],
  ['opportunities', won, { product: { UnitPrice: 35_000 } }],
  ['opportunities', { note: 'QQ==' }, won],
  ['leads', { BudgetAmount: 75_000, note: 'QQ==' }, { method: 'rejectLead' }],
  ['tasks', { Subject: 'Order white panels' }, { StatusCode: 'COMPLETE' }],
];

test.for(['online', 'offline', 'on another device'])(
  "the user's own changes are never taken for a colleague's: %s",
  async (place) => {
    const phone = await start();
    // Online, the screen reads the lead again after the call.
    const rejected: (typeof ownChanges)[number] = ['leads', { method: 'rejectLead' }, { Name: 'Cold store' }];
    for (const [type, ...changes] of place === 'offline' ? [...ownChanges, rejected] : ownChanges) {
      const { open, path } = await create(phone, type);
      const rows = await Promise.all(changes.map(() => open()));
      if (place === 'offline') phone.phone.network.goOffline();
      for (const [index, values] of changes.entries()) {
        const row = rows[index];
        const isElsewhere = place === 'on another device' && index === 0 && !values.product;
        if (isElsewhere) await send(phone, 'PATCH', path, values).then(() => open());
        else if (row) await change(row, values);
      }
      phone.phone.network.goOnline();
      expect([type, changes, await sendQueue()]).toEqual([type, changes, []]);
    }
  },
);

test('a lead that a colleague has retired since the page was opened is only converted if the user insists', async () => {
  const phone = await start();
  const { open, path } = await create(phone, 'leads');
  const row = await open();
  await send(phone, 'PATCH', path, { StatusCode: 'RETIRED' });
  await change(row, { method: 'convertLeadToOpty' });
  expect(await sendQueue()).toEqual(['StatusCode']);
  expect(await send(phone, 'GET', path)).toMatchObject({ StatusCode: 'RETIRED' });
  await processor().retryPTQEntry((await readQueue())[0]?.seqNo ?? 0);
  expect(await sendQueue()).toEqual([]);
  expect(await send(phone, 'GET', path)).toMatchObject({ StatusCode: 'CONVERTED' });
});
