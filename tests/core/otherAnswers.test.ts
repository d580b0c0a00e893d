/*
 * Checks that changes reach the server once, whatever form its answers take and even if an answer
 * is lost. Each test starts a server with certain dialects, commits rows through DataManager, and
 * then processes the transaction queue until it is empty or holds a failed entry. The proof comes
 * from two sides: the server's log of requests shows how often something was sent, and fresh
 * remote reads show what was stored. Failures are set up just before the request that they should
 * hit.
 */
import { createSeed, type Dialects, plainHeader } from 'crm-server';
import { expect, onTestFinished, test, vi } from 'vitest';
import { actions, connection, type model, offline, services, settlingTime, state, util } from 'vkcore';
import { connect, type SignedInPhone, signIn, signInHeaders } from './support.ts';

const { DATA_FETCH_SOURCE_REMOTE: remote, DETAIL_VIEW, LIST_VIEW } = util.Constants;
const restPath = '/crmRestApi/resources/latest';

const manager = () => new services.DataManager();
/** Saves like a form, which continues to use the row. */
const save = (row: model.Row) =>
  state.store.dispatch(actions.commitRow('screen', { objectName: row._getResourceName() }, row));
/**
 * Processes the queue once. One pass may not be enough, so the tests poll this together with
 * readQueue until the queue has the expected content.
 */
const send = () => offline.PendingTransactionProcessor.getInstance().process();
const readQueue = async () => (await offline.PersistenceManager.getInstance()).getPendingTransactionQ();

/**
 * Starts with 10 accounts, which leaves room in the 50 rows that list requests for those that a
 * test adds. The settling time is set before sign-in. With writeEnabled false, a commit that fails
 * is reported to the caller instead of being queued.
 */
async function start(dialects: Dialects = [], writeEnabled = true): Promise<SignedInPhone> {
  const seed = createSeed({ accounts: 10 });
  const settings = { ...seed.app?.settings, offline: { readEnabled: true, writeEnabled, primingEnabled: false } };
  const signedIn = await connect({ ...seed, app: { ...seed.app, settings } }, dialects);
  signedIn.runtime.provide(settlingTime, 0);
  await signIn();
  return signedIn;
}

const list = async (resource = 'accounts') =>
  (await manager().fetchObjects(resource, LIST_VIEW, ['default'], {}, '', 0, 50, remote)).getRows();

/**
 * Compares names here instead of sending a filter, so the lookup also works with the dialects that
 * refuse or ignore filters.
 */
const findByName = async (name: string) => (await list()).filter((row) => row.get('OrganizationName') === name);

/** Opens the account with this name, or the first one. */
async function open(name?: string): Promise<model.Row> {
  const [found] = name ? await findByName(name) : await list();
  const PartyId = found?.getPrimaryKeyValue();
  const page = await manager().fetchObjects('accounts', DETAIL_VIEW, ['default'], { PartyId }, '', 0, 1, remote);
  const [row] = page.getRows();
  if (!row) throw new Error('The account is missing');
  return row;
}

async function createRow(resource: string, values: object): Promise<model.Row> {
  const row = await manager().createRow(resource, DETAIL_VIEW);
  Object.assign(row.getCurrentValues(), values);
  return row;
}

function addNote(row: model.Row, NoteTxt: string): void {
  // addNewChildRow returns the index of the new note, which is needed to get the row that receives
  // the text.
  Object.assign(row.getChildRow('Note', row.addNewChildRow('Note')) ?? {}, { NoteTxt });
}

const notesOf = (row: model.Row) =>
  Array.from({ length: row.getChildRowCount('Note') }, (_, index) => row.getChildRow('Note', index)?.NoteTxt);

// Nine dialect settings, each tried online and offline, give 18 cases.
test.for<[Dialects, boolean]>(
  (
    [
      ['changes-only'],
      ['links-only'],
      ['empty-object'],
      ['empty-body'],
      ['created-empty'],
      ['accepted'],
      ['no-content'],
      ['no-content', 'ignored-filter'],
      'strict',
    ] satisfies Dialects[]
  ).flatMap((dialects) => [true, false].map((isOffline): [Dialects, boolean] => [dialects, isOffline])),
)('writes are sent once if the server answers like "%s" (written offline: %s)', async ([dialects, isOffline]) => {
  const { server, phone } = await start(dialects);
  // Opened before the network is cut, because this read goes to the server.
  const existing = await open();
  if (isOffline) phone.network.goOffline();
  const created = await createRow('accounts', { OrganizationName: 'Rook & Son' });
  addNote(created, 'QQ==');
  await save(created);
  existing.put('NextStep', 'Call');
  await save(existing);
  const lead = await save(await createRow('leads', { Name: 'From the road' }));
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  phone.network.goOnline();
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  // Collects the POST requests before the PATCH requests, so the expected list holds wherever the
  // update was sent among the creations. An additional entry would mean that something was sent
  // twice.
  const sent = ['POST', 'PATCH'].flatMap((method) => server.requests.to(`${method} ${restPath}/*`));
  expect(sent.map(({ path }) => path.slice(restPath.length))).toEqual([
    '/accounts',
    '/leads',
    '/leads/action/convertLeadToOpty',
    expect.stringMatching(/^\/accounts\/\d+$/),
  ]);

  // The form of the new record is still open.
  expect([created.get('OrganizationName'), notesOf(created)]).toEqual(['Rook & Son', ['QQ==']]);
  // Edits the same row object again. This works only if the row has become the record that the
  // server created: the changes have to arrive in that record, and its note must be updated
  // instead of added a second time.
  created.put('NextStep', 'Visit');
  Object.assign(created.getChildRow('Note', 0) ?? {}, { NoteTxt: 'Qg==' });
  await save(created);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  const saved = await open('Rook & Son');
  expect([saved.get('NextStep'), notesOf(saved)]).toEqual(['Visit', ['Qg==']]);
});

/** Replaces the answers to batches. The server still processes the batches. */
function replaceBatchAnswers(data: unknown): void {
  const { prototype } = connection.RequestHandler;
  // Kept before the spy is installed, since the replacement has to call the real method. Looking
  // it up on the prototype later would find the spy and recurse.
  const { invokeBatch } = prototype;
  const spy = vi.spyOn(prototype, 'invokeBatch').mockImplementation(async function (
    this: connection.RequestHandler,
    url,
  ) {
    return Object.assign(await invokeBatch.call(this, url), { data });
  });
  onTestFinished(() => spy.mockRestore());
}

// Each answer is wrapped in an array of its own, which the callback destructures. None of the four
// tells the client what happened to the parts of its batch.
test.for([[{}], [undefined], [{ parts: [] }], ['OK']])(
  'batches that are answered with %j are sent once',
  async ([answer]) => {
    const { server } = await start();
    replaceBatchAnswers(answer);
    const row = await open();
    const notes = notesOf(row);
    row.put('NextStep', 'Call');
    row.removeChildRow('Note', 0);
    addNote(row, 'QQ==');
    await manager().commitRow(row);
    // The first note is gone and the new one is last, although the answer contained no values from
    // which the row could be updated.
    expect([row.get('NextStep'), notesOf(row)]).toEqual(['Call', [...notes.slice(1), 'QQ==']]);
    row.createSnapshot();
    row.put('NextStep', 'Visit');
    const created = await createRow('accounts', { OrganizationName: 'Rook & Son' });
    const [, saved] = await manager().commitRows([row, created]);
    // The answer contained no key for the new account, so the client must have obtained it in
    // another way. It has to be the key that the server lists.
    expect(saved?.getPrimaryKeyValue()).toBe((await findByName('Rook & Son'))[0]?.getPrimaryKeyValue());
    expect((await open()).get('NextStep')).toBe('Visit');
    // One batch for the first commit and one for commitRows. A third would mean that an unclear
    // answer made the client send again.
    expect(server.requests.to(`POST ${restPath}`)).toHaveLength(2);
    expect(await readQueue()).toEqual([]);
  },
);

const mayExistWarning = 'The server may already have this change. Check your CRM in a browser before you try again.';

test.for<Dialects>([['refused-filter'], ['ignored-filter']])(
  'with "%s", a new record is sent once, and after a lost answer, it is sent again only if the user retries it',
  async (dialects) => {
    const { server, phone } = await start(dialects);
    const create = async (OrganizationName: string) =>
      manager().commitRow(await createRow('accounts', { OrganizationName }));
    phone.network.goOffline();
    // No attempt was made while the phone was offline, so the entry may be sent later without a
    // warning.
    await create('Never sent');
    phone.network.goOnline();
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    expect(await findByName('Never sent')).toHaveLength(1);

    const creations = () => server.requests.to(`POST ${restPath}/accounts`).length;
    // The server creates the account, but its answer is lost. The queue has to notice that the
    // record exists and finish without another request, so the count goes from 1 to 2 and stays
    // there. The apostrophe and the ampersand in the name have a meaning in quoted filters and
    // URLs, so they must not disturb this search.
    server.fail({ on: `POST ${restPath}/accounts`, drop: 'after the work' });
    await create("Sent by O'Hara & Son");
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    expect(creations()).toBe(2);

    // Now the account isn't created, which the client can't tell from the previous case until it
    // looks. As it can't be certain, the entry fails with the warning after the third request, and
    // processing the queue again must not send a fourth.
    server.fail({ on: `POST ${restPath}/accounts`, drop: 'before the work' });
    await create('Lost');
    await expect
      .poll(() => send().then(readQueue))
      .toMatchObject([{ transactionStatus: 'failed', exception: mayExistWarning }]);
    await send();
    expect(creations()).toBe(3);
    const [{ seqNo = 0 } = {}] = await readQueue();
    // The user's retry is what permits the fourth request. It creates the record, so the name is
    // then found once.
    await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(seqNo);
    await expect.poll(() => send().then(readQueue)).toEqual([]);
    expect(creations()).toBe(4);
    expect(await findByName('Lost')).toHaveLength(1);

    // Simulates a form that was restored because the app had ended while saving it.
    const restored = await createRow('accounts', { OrganizationName: 'Restored' });
    // Marks the row as if an earlier attempt had got no answer. Although this commit is queued
    // offline and was not sent before, it has to end with the warning, and the count stays at 4.
    restored.isUnanswered = true;
    phone.network.goOffline();
    await manager().commitRow(restored);
    phone.network.goOnline();
    await expect
      .poll(() => send().then(readQueue))
      .toMatchObject([{ transactionStatus: 'failed', exception: mayExistWarning }]);
    expect(creations()).toBe(4);
  },
);

test.for<Dialects>([['refused-filter'], ['ignored-filter'], ['refused-filter', 'short-pages']])(
  'with "%s", a new item whose answer was lost is found among all items of its record',
  async (dialects) => {
    const { server } = await start(dialects);
    const row = await open();
    // Adds so many notes that the lost one may not be in the first page of the record's notes.
    for (let count = 0; count < 30; count++) addNote(row, `Q${count}==`);
    await manager().commitRow(row);
    row.createSnapshot();
    // In the first round the server has stored the note, so it must not be sent again; in the
    // second it hasn't, so it must be. The second note has the same text as the first, so finding
    // that text once doesn't prove that the second was saved. Two notes in the end show that both
    // rounds were judged correctly.
    for (const drop of ['after the work', 'before the work'] as const) {
      addNote(row, 'QQ==');
      server.fail({ on: `POST ${restPath}`, drop });
      await manager().commitRow(row);
      await expect.poll(() => send().then(readQueue)).toEqual([]);
      row.createSnapshot();
    }
    const answer = await fetch(`${server.url}${restPath}/accounts/${row.getPrimaryKeyValue()}/child/Note?limit=100`, {
      headers: { ...signInHeaders, [plainHeader]: 'yes' },
    });
    const { items } = await answer.json();
    expect(items.filter(({ NoteTxt }: { readonly NoteTxt: string }) => NoteTxt === 'QQ==')).toHaveLength(2);
  },
);

test('without offline writes, the user is warned that a new record may exist before it is sent again', async () => {
  const { server } = await start(['refused-filter'], false);
  const row = await createRow('accounts', { OrganizationName: 'Rook & Son' });
  server.fail({ on: `POST ${restPath}/accounts`, drop: 'before the work' });
  await expect(manager().commitRow(row)).rejects.toMatchObject({ errorCode: 'NETWORK_UNKOWN_ERROR' });
  // The second attempt stops with the warning, and the account still doesn't exist after it. The
  // third attempt counts as the user's decision to go on, and creates it.
  await expect(manager().commitRow(row)).rejects.toThrow(mayExistWarning);
  expect(await findByName('Rook & Son')).toHaveLength(0);
  await manager().commitRow(row);
  expect(await findByName('Rook & Son')).toHaveLength(1);
});

test("a method call that the server refuses to repeat doesn't block later edits", async () => {
  const { server } = await start();
  const lead = await manager().commitRow(await createRow('leads', { Name: 'From the road' }));
  // The server converts the lead, but the answer is lost. Unlike a new record, the call leaves
  // nothing that the queue could search for here, so its entry fails and waits for the user.
  server.fail({ on: `POST ${restPath}/leads/action/*`, drop: 'after the work' });
  await manager().invokeCustomMethod(lead, 'convertLeadToOpty', [{ leadId: lead.getPrimaryKeyValue() }]);
  lead.put('Name', 'From the fair');
  await manager().commitRow(lead);
  await expect
    .poll(() => send().then(readQueue))
    .toMatchObject([
      { transactionStatus: 'failed', exception: expect.stringContaining('may already have this change') },
    ]);
  // The queue keeps exactly one entry, the failed call, while each new name still reaches the
  // server. The retry at the end of the first round makes the second round test an edit that
  // follows a retried call.
  for (const name of ['From the market', 'From the pier']) {
    lead.put('Name', name);
    await manager().commitRow(lead);
    await expect.poll(() => send().then(readQueue)).toHaveLength(1);
    expect((await list('leads')).map((row) => row.get('Name'))).toContain(name);
    // The user retries the method call, which the server has already executed.
    const [call] = await readQueue();
    await offline.PendingTransactionProcessor.getInstance().retryPTQEntry(call?.seqNo ?? 0);
  }
  await send();
  // After a retry, the server's own refusal replaces the warning, since the server has now given a
  // definite answer.
  expect(await readQueue()).toMatchObject([{ exception: 'This lead is already an opportunity.', refusedStatus: 400 }]);
});

test('a change that the server has confirmed but not made is sent again, even if the server omits empty fields', async () => {
  const { server } = await start();
  const row = await open();
  // A field that the server omitted has no property in the current values. The first such field is
  // used, and the match with /./ at the end fails if there was none.
  const isEmpty = (name: string) => !(name in row.getCurrentValues());
  const name = [...row.getDefinition().fields.keys()].find(isEmpty) ?? '';
  // The answer reports success, but the value isn't stored. The client has to find this out by
  // comparing and send the change again.
  server.fail({ on: `PATCH ${restPath}/accounts/:key`, status: 204 });
  row.put(name, 'Mine');
  await manager().commitRow(row);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect([name, (await open()).get(name)]).toEqual([expect.stringMatching(/./), 'Mine']);
});

test("a confirmed update isn't sent again over a colleague's later change", async () => {
  const { server } = await start(['empty-object']);
  const row = await open();
  const path = new services.RemoteDataProvider().findSelfLink(row)?.replace('https://crm.test', server.url) ?? '';
  const { prototype } = connection.RequestHandler;
  const { invokeAction } = prototype;
  const spy = vi.spyOn(prototype, 'invokeAction');
  onTestFinished(() => spy.mockRestore());
  // Intercepts just the next call. The colleague's change is made after the server has processed
  // the update but before the client sees the answer, so a check that follows finds "Write"
  // instead of "Call". The client must not take this for an update that was lost.
  spy.mockImplementationOnce(async function (this: connection.RequestHandler, ...call) {
    const answer = await invokeAction.apply(this, call);
    const headers = { ...signInHeaders, 'content-type': 'application/json' };
    await fetch(path, { method: 'PATCH', headers, body: JSON.stringify({ NextStep: 'Write' }) });
    return answer;
  });
  row.put('NextStep', 'Call');
  await manager().commitRow(row);
  await send();
  expect(await readQueue()).toEqual([]);
  expect((await open()).get('NextStep')).toBe('Write');
});

test("a correction of a refused edit wins over a colleague's earlier change, even if an attempt got no answer", async () => {
  const { server } = await start();
  const row = await open();
  const path = new services.RemoteDataProvider().findSelfLink(row)?.replace('https://crm.test', '') ?? '';
  server.fail({ on: `PATCH ${path}`, drop: 'before the work' });
  row.put('NextStep', 'Cal');
  await manager().commitRow(row);
  // The first attempt gets no answer and stays in the queue; the second is refused, which makes
  // the entry fail. Then the colleague writes, and the user corrects the value. The correction is
  // made after that, so it must win, and the unanswered attempt must not make the client treat it
  // as done or outdated.
  server.fail({ on: `PATCH ${path}`, status: 400 });
  await send();
  expect(await readQueue()).toMatchObject([{ transactionStatus: 'failed' }]);
  const headers = { ...signInHeaders, 'content-type': 'application/json' };
  await fetch(server.url + path, { method: 'PATCH', headers, body: JSON.stringify({ NextStep: 'Write' }) });
  const corrected = await open();
  corrected.put('NextStep', 'Call');
  await manager().commitRow(corrected);
  await expect.poll(() => send().then(readQueue)).toEqual([]);
  expect((await open()).get('NextStep')).toBe('Call');
});
