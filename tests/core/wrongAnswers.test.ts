/*
 * Checks that changes made offline outlast wrong answers to their replay and then reach the server
 * once. The helpers sign in, read accounts from the server or the device, and queue thirteen
 * writes while the phone is offline. The test then goes online with faults on chosen endpoints,
 * replays the queue twice, and compares the device's records with those from before. Only after
 * the faults end does it let the queue drain and read the result straight from the server. The
 * rows must be opened before the phone goes offline, because they come from the remote source.
 */
import { createSeed, type FaultEffect } from 'crm-server';
import { expect, test } from 'vitest';
import { actions, type model, offline, services, settlingTime, state, util } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;
const restPath = '/crmRestApi/resources/latest';
const jsonHeaders = { 'content-type': 'application/json' };
const signInPage = '<!doctype html><title>Hotel Rook</title><p>Welcome! Please accept our terms.</p>';

const manager = () => new services.DataManager();
const send = () => offline.PendingTransactionProcessor.getInstance().process();

async function start(): Promise<SignedInPhone> {
  const seed = createSeed({ accounts: 10 });
  const settings = {
    ...seed.app?.settings,
    offline: { readEnabled: true, writeEnabled: true, primingEnabled: false },
  };
  const { accounts = { key: 'PartyId', records: [] }, ...others } = seed.resources;
  // Gives the accounts two notes each, with NoteId 1 and 2, so that writeAll can edit the first
  // note of one account, remove its second, and add a third to another account.
  const Note = ['Zm9v', 'YmFy'].map((NoteTxt, index) => ({ NoteId: index + 1, NoteTxt }));
  const resources = {
    ...others,
    accounts: { ...accounts, records: accounts.records.map((each) => ({ ...each, Note })) },
  };
  const signedIn = await connect({ ...seed, resources, app: { ...seed.app, settings } });
  signedIn.runtime.provide(settlingTime, 0);
  await signIn();
  return signedIn;
}

const fetchAccounts = async (source: typeof local | typeof remote, view: string = LIST_VIEW, values = {}) =>
  (await manager().fetchObjects('accounts', view, ['default'], values, '', 0, 50, source)).getRows();

/**
 * Asks the remote source, so the test needs a connection here. An empty result throws, which stops
 * the test at the cause and not at a later edit of undefined.
 */
async function open(PartyId: unknown): Promise<model.Row> {
  const [row] = await fetchAccounts(remote, DETAIL_VIEW, { PartyId });
  if (!row) throw new Error(`The account ${PartyId} is missing`);
  return row;
}

/**
 * Returns the row from commitRow, so that a later write can refer to its key. In writeAll, the
 * contact and the conversion of the lead do so while the phone is still offline.
 */
async function create(resource: string, values: Readonly<Record<string, unknown>>): Promise<model.Row> {
  const row = await manager().createRow(resource, 'edit');
  Object.assign(row.getCurrentValues(), values);
  return manager().commitRow(row);
}

const notesOf = (row: model.Row) =>
  Array.from({ length: row.getChildRowCount('Note') }, (_, index) => row.getChildRow('Note', index) ?? {});

/** Makes each of the thirteen changes that a salesperson can make. */
async function writeAll([first, second, third, fourth]: readonly model.Row[]): Promise<void> {
  if (!first || !second || !third || !fourth) throw new Error('There are too few accounts');
  const account = await create('accounts', { OrganizationName: 'Rook & Son' });
  await create('contacts', { PersonLastName: 'Rook', AccountPartyId: account.getPrimaryKeyValue() });
  await create('accounts', { OrganizationName: 'Quay Ices' });
  const lead = await create('leads', { Name: 'From the road' });
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  first.put('NextStep', 'Call');
  await manager().commitRow(first);
  Object.assign(first.getChildRow('Note', first.addNewChildRow('Note')) ?? {}, { NoteTxt: 'QQ==' });
  await manager().commitRow(first);
  const [note] = notesOf(second);
  Object.assign(note ?? {}, { NoteTxt: 'Qg==' });
  await manager().commitRow(second);
  second.removeChildRow('Note', 1);
  await manager().commitRow(second);
  for (const row of [second, third]) row.put('NextStep', 'Visit');
  await manager().commitRows([second, third]);
  await state.store.dispatch(actions.toggleFavorite('screen', { objectName: 'accounts' }, third));
  // Twelve entries are due here: five for the created records and the lead's conversion, one for
  // the first account, three for notes, two from commitRows and one for the favorite. Waiting for
  // them puts the deletion last, as the thirteenth write.
  await expect.poll(readQueue).toHaveLength(12);
  await manager().deleteRow(fourth);
}

/**
 * Turns each transaction into one line of text, so that a failed expectation shows the status and
 * the exception of what is still waiting.
 */
const readQueue = async () =>
  (await (await offline.PersistenceManager.getInstance()).getPendingTransactionQ()).map(
    ({ type, objectType, transactionStatus, exception }) => [type, objectType, transactionStatus, exception].join(' '),
  );

const allEndpoints = ['* /crmRestApi/*', '* /mobileRestApi/favorites/*'];
/**
 * Saves need two POST patterns, one for the bare REST path and one for a resource type below it.
 */
const saveEndpoints = [`POST ${restPath}`, `POST ${restPath}/:type`, 'PATCH /crmRestApi/*'];
/**
 * Leaves out method calls and favorites: any successful answer confirms them, because nothing can prove the opposite.
 */
const allButCallsAndFavorites = [...saveEndpoints, 'GET /crmRestApi/*', 'DELETE /crmRestApi/*'];

// A case has a name, a fault and optionally the endpoints that it hits. Without the third entry,
// allEndpoints applies, so that method calls and favorites must survive the answer too. The half
// record is such a case: its JSON is cut off and can't be parsed.
test.for<[string, FaultEffect, (readonly string[])?]>([
  ['an empty object', { status: 200, body: {} }, allButCallsAndFavorites],
  ['an empty object for a new record', { status: 201, body: {} }, allButCallsAndFavorites],
  ['nothing', { status: 200 }, allButCallsAndFavorites],
  // For a deletion, this would be the right answer.
  ['"no content"', { status: 204 }, saveEndpoints],
  ['a sign-in page', { status: 200, body: signInPage, headers: { 'content-type': 'text/html' } }],
  ['a sign-in page called JSON', { status: 200, body: signInPage, headers: jsonHeaders }],
  ['a list', { status: 200, body: [] }, allButCallsAndFavorites],
  ['null', { status: 200, body: 'null', headers: jsonHeaders }, allButCallsAndFavorites],
  ['a text', { status: 200, body: '"OK"', headers: jsonHeaders }, allButCallsAndFavorites],
  ['half a record', { status: 200, body: '{"PartyId": 30010', headers: jsonHeaders }],
  [
    'another record',
    { status: 200, body: { PartyId: 1, ConflictId: 'other', OrganizationName: 'Wren' } },
    allButCallsAndFavorites,
  ],
  ['an unrelated answer', { status: 200, body: { parts: [], status: 'accepted' } }, allButCallsAndFavorites],
  ['"not found" everywhere', { status: 404, body: signInPage }],
  ['"bad gateway"', { status: 502, body: signInPage }],
  ['"unavailable"', { status: 503 }],
  ['"sign in to this network first"', { status: 511, body: signInPage }],
])(
  'thirteen writes survive if something else answers instead of the server: %s',
  async ([, fault, requests = allEndpoints]) => {
    const { server, phone } = await start();
    const rows = await Promise.all(
      (await fetchAccounts(remote)).slice(0, 4).map((row) => open(row.getPrimaryKeyValue())),
    );
    // The keys are noted now because the expectations need them after the rows were changed and
    // the fourth was deleted.
    const [first, second, third, fourth] = rows.map((row) => row.getPrimaryKeyValue());
    // Separately opened rows supply the seeded notes, because writeAll is about to change the
    // notes of the others.
    const notes = await Promise.all([first, second].map(async (key) => notesOf(await open(key))));
    phone.network.goOffline();
    await writeAll(rows);
    const recordsBefore = (await fetchAccounts(local)).map((row) => row.getCurrentValues());

    phone.network.goOnline();
    // One fault per pattern, with no limit on its uses, so that matching requests of both replays
    // and of the reads get the wrong answer.
    const faults = requests.map((on) => server.fail({ ...fault, on, times: Infinity }));
    // The second replay starts from the queue as the first one left it, so the writes have to
    // survive more than a single wrong answer.
    for (let replay = 0; replay < 2; replay++) await send();
    // Reads must not change the stored records either.
    await Promise.allSettled([
      fetchAccounts(remote),
      open(first),
      ...rows.map((row) => manager().backgroundRefreshRow(row)),
    ]);
    // The comparison is with the device's records after the offline writes, so the user's changes
    // must still be visible.
    expect((await fetchAccounts(local)).map((row) => row.getCurrentValues())).toEqual(recordsBefore);

    for (const endFault of faults) endFault();
    // Each attempt replays the queue before reading it, so the writes get as many rounds as fit
    // into ten seconds. An empty queue means that nothing is left to send.
    await expect.poll(() => send().then(readQueue), { timeout: 10_000 }).toEqual([]);
    const read = async (path: string) => {
      const answer = await fetch(`${server.url}${path}`, { headers: signInHeaders });
      return (await answer.json()).items as readonly Record<string, unknown>[];
    };
    const accounts = await read(`${restPath}/accounts?limit=50`);
    const findByKey = (key: unknown) => accounts.filter(({ PartyId }) => PartyId === key);
    const findByName = (name: string) => accounts.filter(({ OrganizationName }) => OrganizationName === name);
    // Ten seeded accounts, plus two created, minus one deleted, make 11.
    expect(accounts).toHaveLength(11);
    expect([findByName('Rook & Son').length, findByName('Quay Ices').length, findByKey(fourth).length]).toEqual([
      1, 1, 0,
    ]);
    expect([first, second, third].map((key) => findByKey(key)[0]?.NextStep)).toEqual(['Call', 'Visit', 'Visit']);
    const contacts = await read(`${restPath}/contacts?limit=500`);
    // The contact was queued with the key that its account had on the device. It must end up with
    // the key under which the server lists that account.
    expect(contacts.filter(({ PersonLastName }) => PersonLastName === 'Rook')).toMatchObject([
      { AccountPartyId: findByName('Rook & Son')[0]?.PartyId },
    ]);
    const opportunities = await read(`${restPath}/opportunities?limit=500`);
    // A lost conversion would give 0 here, a repeated one could give 2.
    expect(opportunities.filter(({ Name }) => Name === 'From the road')).toHaveLength(1);
    const textsOf = async (key: unknown) =>
      (await read(`${restPath}/accounts/${key}/child/Note?limit=50`)).map(({ NoteTxt }) => NoteTxt);
    expect(await textsOf(first)).toEqual([...(notes[0] ?? []).map(({ NoteTxt }) => NoteTxt), 'QQ==']);
    // The first of the two seeded notes was edited and the second removed. slice(2) skips both, so
    // only the edited text is expected.
    expect(await textsOf(second)).toEqual(['Qg==', ...(notes[1] ?? []).slice(2).map(({ NoteTxt }) => NoteTxt)]);
    expect(await read('/mobileRestApi/favorites')).toEqual([{ type: 'accounts', key: String(third) }]);
  },
);
