/*
 * Runs the persistence manager in a real browser page against a fake server that lives in a few
 * shared variables. `start` puts the fake behind `window.fetch` and then lets the manager take
 * over, so `sent` lists what really leaves the device. Tests change the server's behaviour by
 * replacing `respond`, and cut the connection with `forceOffline` or a rejected promise. They then
 * compare offline answers, the sync log and the server's accounts. The stored data outlives a
 * manager, so `afterEach` has to clean up.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import {
  corvaneRestJsonShredding,
  corvaneRestQueryHandler,
  DefaultResponseProxy,
  PersistenceManager,
  requestToJSON,
  type SyncFailure,
  simpleBinaryDataShredding,
} from './index.ts';

interface Account {
  readonly id: number;
  readonly name: string;
}

const url = 'https://crm.test/accounts';
/**
 * Taken when the module loads, before `start` replaces anything, so that `afterEach` can put the
 * originals back.
 */
const browser = { fetch: window.fetch, XMLHttpRequest: window.XMLHttpRequest };

/** The server's accounts, and the requests that it received. */
let accounts: Map<number, Account>;
let sent: string[];
let respond: (request: Request) => Promise<Response>;

/**
 * `more.headers` has to be a plain object, since spreading a `Headers` instance yields no entries.
 */
const json = (body: unknown, more: ResponseInit = {}) =>
  new Response(JSON.stringify(body), { ...more, headers: { 'content-type': 'application/json', ...more.headers } });

async function serve(request: Request): Promise<Response> {
  // For the list address this is NaN, which counts as false below and so selects the whole list.
  // Query parameters are ignored: a search or a limit gets the same list.
  const id = Number(/accounts\/(\d+)/.exec(request.url)?.[1]);
  // Answers the check that a sync makes before it sends requests, unless the test disables it.
  if (request.method === 'OPTIONS') return new Response();
  if (request.method === 'GET')
    return json(id ? accounts.get(id) : { items: [...accounts.values()], count: accounts.size });
  if (request.method === 'DELETE') {
    accounts.delete(id);
    return new Response(null, { status: 204 });
  }
  // The ID comes from the address if the body has none: `{"name":"Other"}` sent to `/6` is stored
  // with ID 6. Fields that the body doesn't mention keep their values.
  const account = { ...accounts.get(id), id, ...(await request.json()) };
  accounts.set(id, account);
  return json(account);
}

/** Never answers. */
const hang = ({ signal }: Request) =>
  new Promise<Response>((_, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason));
    // A signal that is already aborted fires no further event, for example if the page cancels
    // right after sending.
    if (signal.aborted) reject(signal.reason);
  });

let manager: PersistenceManager;

async function start(): Promise<PersistenceManager> {
  const started = new PersistenceManager();
  window.fetch = async (input) => {
    const request = new Request(input);
    // Requests are noted relative to the list address, so the list itself appears as `GET ` with a
    // space at the end.
    sent.push(`${request.method} ${request.url.replace(url, '')}`);
    return respond(request);
  };
  // The fake server must be in place by now, so that the manager passes requests on to it and not
  // to the network.
  await started.init();
  const options = {
    jsonProcessor: {
      shredder: corvaneRestJsonShredding.getShredder('accounts', 'id'),
      unshredder: corvaneRestJsonShredding.getUnshredder(),
    },
    queryHandler: corvaneRestQueryHandler,
  };
  const registration = await started.register({ scope: '/accounts' });
  // The capital letter doesn't matter, because the registration converts event types to lower
  // case.
  registration.addEventListener('Fetch', new DefaultResponseProxy(options, started).getFetchEventListener());
  return started;
}

beforeEach(async () => {
  accounts = new Map([1, 2].map((id) => [id, { id, name: `Account ${id}` }]));
  sent = [];
  respond = serve;
  manager = await start();
});

// Cached answers and queued requests would otherwise reach the next test, whose manager opens the
// same stores.
afterEach(async () => {
  await manager.getCache()?.clear();
  for (const { requestId } of await manager.getSyncManager().getSyncLog()) {
    await manager.getSyncManager().removeRequest(requestId);
  }
  Object.assign(window, browser);
});

const namesOf = async (response: Response) => {
  const { items } = await response.json();
  return items.map(({ name }: Account) => name);
};

const put = (id: number, name: string, headers = {}) =>
  fetch(`${url}/${id}`, {
    method: 'PUT',
    headers: { 'content-type': 'application/json', ...headers },
    body: JSON.stringify({ id, name }),
  });

// The list must be loaded once while online, since that is what makes it known to the device.
test('answers a known list offline, including local changes, which the next sync sends to the server', async () => {
  expect(await namesOf(await fetch(url))).toEqual(['Account 1', 'Account 2']);
  manager.forceOffline(true);
  const answer = await put(2, 'Zwei', { 'if-match': '"v1"', authorization: 'secret' });
  expect(await answer.json()).toEqual({ id: 2, name: 'Zwei' });
  // The device makes up an ETag for its own answer, and repeats it in a second header by which the
  // page can recognize it as generated.
  const etag = answer.headers.get('etag');
  expect([answer.status, answer.headers.get('x-corvane-zolrq-etag-generated')]).toEqual([200, etag]);
  expect(etag).toMatch(/^\d{13}$/);
  // Uses the generated ETag as a page would, to show that a second change can build on the first.
  await put(2, 'Zwo', { 'if-match': etag });
  expect(await namesOf(await fetch(url))).toEqual(['Account 1', 'Zwo']);

  const log = await manager.getSyncManager().getSyncLog();
  // The offline read is queued too, after the writes, so that the sync refreshes the list.
  expect(log.map(({ request }) => request.method)).toEqual(['PUT', 'PUT', 'GET']);
  // Credentials must not end up in the stored log.
  expect(log[0]?.request.headers.has('authorization')).toBe(false);
  sent = [];
  manager.forceOffline(false);
  await manager.getSyncManager().sync();
  // The check with OPTIONS happens once for each address, not for each request: the two changes of
  // account 2 share one.
  expect(sent).toEqual(['OPTIONS /2', 'PUT /2', 'PUT /2', 'OPTIONS ', 'GET ']);
  expect(accounts.get(2)?.name).toBe('Zwo');
  expect(await manager.getSyncManager().getSyncLog()).toEqual([]);
});

test('can undo changes that were made offline', async () => {
  await fetch(url);
  manager.forceOffline(true);
  await put(2, 'Zwei');
  await put(3, 'New');
  // The offline answer to a DELETE is the account as it was before.
  expect(await (await fetch(`${url}/1`, { method: 'DELETE' })).json()).toEqual({ id: 1, name: 'Account 1' });
  const store = await manager.stores.openStore('accounts');
  // With `fields`, the results are nested like the stored entries. Without it, as below, they are
  // the plain values. Account 1 is missing because of the DELETE.
  expect(await store.find({ fields: ['value.name'], sort: ['key'] })).toEqual([
    { value: { name: 'Zwei' } },
    { value: { name: 'New' } },
  ]);
  // Goes from the newest change to the oldest, so that each undo finds the state that its change
  // left behind. Account 3 didn't exist before, so its undo removes it.
  for (const entry of (await manager.getSyncManager().getSyncLog()).reverse()) expect(await entry.undo()).toBe(true);
  expect(await store.find({ sort: ['key'] })).toEqual([1, 2].map((id) => ({ id, name: `Account ${id}` })));
});

test('answers searches from stored lists, and deletes stored accounts that are missing from a complete list', async () => {
  await fetch(url);
  manager.forceOffline(true);
  // The device evaluates the condition itself, on the accounts from the stored list.
  expect(await namesOf(await fetch(`${url}?q=name LIKE '%2'`))).toEqual(['Account 2']);
  // Account 17 was never loaded, so the device can't tell whether it exists.
  expect((await fetch(`${url}/17`)).status).toBe(503);
  manager.forceOffline(false);
  accounts.delete(1);
  const store = await manager.stores.openStore('accounts');
  // The server leaves out account 1 from now on, but a list that starts at an offset proves
  // nothing about the accounts before it.
  await fetch(`${url}?offset=10`);
  expect(await store.keys()).toHaveLength(2);
  // Account 1 is missing again, but `hasMore` says that the list goes on.
  respond = async () => json({ items: [accounts.get(2)], count: 1, hasMore: true });
  await fetch(url);
  expect(await store.keys()).toHaveLength(2);
  // A broken answer doesn't show which accounts exist.
  respond = async () => new Response('{"items": [', { headers: { 'content-type': 'application/json' } });
  await fetch(url);
  expect(await store.keys()).toHaveLength(2);
  respond = serve;
  // The answer contains as many accounts as requested, so there may be more.
  await fetch(`${url}?limit=1`);
  expect(await store.keys()).toHaveLength(2);
  await fetch(`${url}?limit=2`);
  // One account in answer to a limit of 2 means that there are no more, so account 1 is deleted at
  // last.
  expect(await store.keys()).toEqual(['2']);
});

test.each(['PUT', 'PATCH'])(
  'shows the result of a %s offline, even if the server has answered without content',
  async (method) => {
    await fetch(url);
    // The stored account can then be updated from nothing but the request body.
    respond = async () => new Response(null, { status: 204 });
    const headers = { 'content-type': 'application/json' };
    await fetch(`${url}/2`, { method, headers, body: JSON.stringify({ id: 2, name: 'Zwei' }) });
    // The device doesn't know the other fields of this account.
    await fetch(`${url}/3`, { method: 'PATCH', headers, body: JSON.stringify({ id: 3, name: 'Drei' }) });
    manager.forceOffline(true);
    expect(await namesOf(await fetch(url))).toEqual(['Account 1', 'Zwei']);
    expect((await fetch(`${url}/3`)).status).toBe(503);
  },
);

test('returns nothing offline that may be old, incomplete, private or deleted', async () => {
  const registration = await manager.register({ scope: '/plain' });
  // Without a JSON processor and a query handler, answers are kept whole for their address, not
  // split into records.
  registration.addEventListener('fetch', new DefaultResponseProxy({}, manager).getFetchEventListener());
  const plain = 'https://crm.test/plain';
  const load = async (address: string, init?: RequestInit) => (await fetch(address, init)).status;

  respond = async ({ method }) => new Response(method === 'GET' ? 'old' : 'done');
  // The addresses cover a list, a single record, one with a fragment and one with a query, which
  // the later steps treat differently.
  for (const address of [plain, `${plain}/1`, `${plain}/2#top`, `${plain}/3?page=2`]) await load(address);
  // Makes two stored answers outdated: the one for this address and the list above it, which may
  // contain the record.
  await load(`${plain}/1`, { method: 'PUT', body: 'new' });
  await load(`${plain}/private`, { headers: { 'cache-control': 'no-store' } });
  await load(`${plain}/uncached`, { cache: 'no-store' });
  // A part of a file must not be passed off as the whole file later.
  respond = async () => new Response('part', { status: 206 });
  await load(`${plain}/file`, { headers: { range: 'bytes=0-3' } });
  respond = serve;
  await load(url);
  await load(`${url}/1`);
  // A 404 shows that account 1 is gone. It has to disappear from the stored list as well, which is
  // why only account 2 is left at the end.
  respond = async () => new Response('', { status: 404 });
  await load(`${url}/1`);

  manager.forceOffline(true);
  // Fragments don't count when answers are looked up, so `#bottom` finds what `#top` stored. The
  // device can't evaluate `finder`, so it gives no answer. The search for `%7` is different: it
  // can be evaluated, and an empty result is a valid answer.
  const answers: Record<string, number> = {
    [plain]: 503,
    [`${plain}/1`]: 503,
    [`${plain}/2#bottom`]: 200,
    [`${plain}/3?page=2`]: 200,
    [`${plain}/private`]: 503,
    [`${plain}/uncached`]: 503,
    [`${plain}/file`]: 503,
    [`${url}/1`]: 503,
    [`${url}?finder=Nearby`]: 503,
    [`${url}?q=name LIKE '%7'`]: 200,
  };
  const found = await Promise.all(Object.keys(answers).map(async (address) => [address, await load(address)]));
  expect(Object.fromEntries(found)).toEqual(answers);
  expect(await namesOf(await fetch(url))).toEqual(['Account 2']);
  await fetch(`${url}/2`, { method: 'DELETE' });
  expect(await load(`${url}/2`)).toBe(503);
});

test('keeps changes that were not sent yet when the server answers reads', async () => {
  await fetch(url);
  // Fails like a lost connection while the manager still counts as online, so both writes are
  // queued.
  respond = async () => Promise.reject(new TypeError('Failed to fetch'));
  await put(2, 'Zwei');
  await fetch(url, { method: 'POST', body: '{"id": 3, "name": "New"}' });
  const headers = { 'cache-control': 'no-store' };
  const readOffline = async () => {
    // Goes offline just for this read, so that the next one in the loop reaches the server again.
    manager.forceOffline(true);
    const names = await namesOf(await fetch(url));
    manager.forceOffline(false);
    return [names, await (await manager.stores.openStore('accounts')).keys()];
  };
  respond = serve;
  // Each read brings data that contradicts the queue: the server still has the old name of account
  // 2 and doesn't know account 3. With a limit of 9, its two accounts even form a complete list,
  // which would normally delete account 3.
  const reads: (() => Promise<unknown>)[] = [
    () => fetch(url, { headers }),
    () => fetch(url),
    () => fetch(`${url}?limit=9`),
    () => fetch(`${url}/2`),
  ];
  // Account 3 is in the store, but the stored list was loaded before it existed and doesn't name
  // it.
  const expected = [
    ['Account 1', 'Zwei'],
    ['1', '2', '3'],
  ];
  for (const read of reads) {
    await read();
    expect(await readOffline()).toEqual(expected);
  }
  // Even a 404 must not remove accounts 2 and 3, since their changes are still waiting to be sent.
  respond = async () => new Response('', { status: 404 });
  for (const address of [`${url}/2`, `${url}/3`, `${url}?limit=9`]) await fetch(address);
  expect(await readOffline()).toEqual(expected);
});

test('shows the last offline change, even if only an earlier one was sent', async () => {
  await fetch(url);
  manager.forceOffline(true);
  await put(2, 'Zwei');
  await put(2, 'Zwo');
  manager.forceOffline(false);
  let puts = 0;
  // Counts just the PUTs, so OPTIONS requests still succeed. The first PUT arrives and the second
  // one fails.
  respond = (request) =>
    request.method === 'PUT' && ++puts > 1 ? Promise.reject(new TypeError('Failed to fetch')) : serve(request);
  await manager
    .getSyncManager()
    .sync()
    .catch(() => {});
  manager.forceOffline(true);
  // The server's answer to the first PUT says `Zwei`. It must not replace the newer `Zwo`, which
  // is still queued.
  expect([accounts.get(2)?.name, await namesOf(await fetch(url))]).toEqual(['Zwei', ['Account 1', 'Zwo']]);
});

test('shows only current data offline after a write that does not return the account', async () => {
  const read = async (address: string) => {
    const response = await fetch(address);
    return response.ok ? response.text() : response.status;
  };
  const write = async (method: string, path: string, body: unknown) => {
    // The server confirms the write without content and without changing its own accounts, so the
    // device has just the request to go by.
    respond = async () => new Response(null, { status: 204 });
    await fetch(`${url}${path}`, { method, body: JSON.stringify(body) });
    respond = serve;
  };
  // `Object.assign` gets the additional field past the type check for object literals. The field
  // shows below whether a PUT really replaces the account.
  accounts.set(2, Object.assign({ id: 2, name: 'Account 2' }, { phone: '1' }));
  await fetch(url);
  // A PUT replaces the whole account, whose ID is often only in the address.
  await write('PUT', '/2', { name: 'Zwei' });
  manager.forceOffline(true);
  // The closing brace matters: it proves that the phone number is gone, and that the ID was taken
  // from the address.
  expect(await read(url)).toContain('{"id":2,"name":"Zwei"}');
  manager.forceOffline(false);
  // This body is a list of operations, not a set of fields. The device doesn't know the resulting
  // account, so neither the list nor a search may show it.
  await write('PATCH', '/2', [{ op: 'replace', path: '/name', value: 'Zwo' }]);
  manager.forceOffline(true);
  expect([await read(url), await read(`${url}?q=name LIKE 'Z%'`)]).toEqual([503, 503]);
  manager.forceOffline(false);
  await fetch(url);
  // The new account has no known ID, so the stored list can't be completed and is no longer
  // current.
  await write('POST', '', { name: 'New' });
  manager.forceOffline(true);
  expect(await read(url)).toBe(503);
});

test('reuses an answer only for requests with the same values in all headers that the answer depends on', async () => {
  // A `vary` of `*` means that no later request counts as equal, so the answer for `/7` can't be
  // reused.
  respond = async ({ url: requested }) =>
    json({ id: 7 }, { headers: { vary: requested.endsWith('7') ? '*' : 'x-unit, x-team' } });
  const load = async (id: number, unit: string) =>
    (await fetch(`${url}/${id}`, { headers: { 'x-unit': unit } })).status;
  await load(7, 'north');
  await load(8, 'north');
  const search = async (unit: string) => (await fetch(`${url}?q=id = 7`, { headers: { 'x-unit': unit } })).status;
  manager.forceOffline(true);
  // Account 8 is available to `north` but not to `south`. `x-team` is missing from both requests,
  // which counts as the same value.
  expect([await load(7, 'north'), await load(8, 'north'), await load(8, 'south')]).toEqual([503, 200, 503]);
  // A search is put together from stored accounts, yet it has to respect the headers with which
  // they were loaded.
  expect([await search('north'), await search('south')]).toEqual([200, 503]);
  manager.forceOffline(false);
  // All answers contain account 7, so this one replaces the stored account.
  await load(9, 'south');
  manager.forceOffline(true);
  // The stored account now belongs to `south`, so the older answer for `north` can't be built from
  // it any more.
  expect([await load(8, 'north'), await load(9, 'south')]).toEqual([503, 200]);
});

test('queues a write that did not reach the server, but not one that the server rejects', async () => {
  respond = async () => Promise.reject(new TypeError('Failed to fetch'));
  // The page sees success, because the change is queued and will be sent later.
  expect((await put(2, 'Zwei')).ok).toBe(true);
  respond = async () => json({ detail: 'no' }, { status: 400, statusText: 'Bad Request' });
  // A rejection is a real answer. The page gets it, and nothing is queued.
  expect((await put(1, 'Drei')).status).toBe(400);
  const log = await manager.getSyncManager().getSyncLog();
  expect(await Promise.all(log.map(({ request }) => request.json()))).toEqual([{ id: 2, name: 'Zwei' }]);
  const failure: SyncFailure = await manager
    .getSyncManager()
    .sync()
    .then(
      () => ({ error: '' }),
      (error) => error,
    );
  expect(failure).toMatchObject({ error: 'Bad Request', requestId: log[0]?.requestId, response: { status: 400 } });
  // The rejected request stays in the log, so it isn't lost and can be handled by the page.
  expect(await manager.getSyncManager().getSyncLog()).toHaveLength(1);
});

test('queues a change while an earlier change of the same account is pending, and never sends a canceled change', async () => {
  respond = async () => Promise.reject(new TypeError('Failed to fetch'));
  await put(2, 'Zwei');
  // The server can be reached again, but the first change is still queued. If the second one were
  // sent right away, the next sync would overwrite it with the older name.
  respond = serve;
  expect(await (await put(2, 'Zwo')).json()).toEqual({ id: 2, name: 'Zwo' });
  expect(accounts.get(2)?.name).toBe('Account 2');
  respond = hang;
  // The page gives up after 5 ms, while the server is still silent. Such a change must not be
  // queued, as the page was told that it failed.
  const signal = AbortSignal.timeout(5);
  await expect(fetch(`${url}/1`, { method: 'PUT', body: '{"name":"Late"}', signal })).rejects.toThrow('timed out');
  respond = serve;
  await manager.getSyncManager().sync();
  expect([...accounts.values()].map(({ name }) => name)).toEqual(['Account 1', 'Zwo']);
});

test('sends a queued form unchanged, including the names of its files', async () => {
  const form = new FormData();
  form.append('Title', 'Offer');
  form.append('file.pdf', new File(['one'], 'offer.pdf', { type: 'application/pdf' }));
  // Two files share one field name, which a form allows, so neither may replace the other. The
  // field `file.pdf` has a dot in its name for a similar reason: names must survive as they are.
  for (const name of ['a.png', 'b.png']) form.append('photo', new File([name], name, { type: 'image/png' }));
  manager.forceOffline(true);
  expect((await fetch(`${url}/1/files`, { method: 'POST', body: form })).ok).toBe(true);
  manager.forceOffline(false);
  const read: string[] = [];
  respond = async (request) => {
    for (const [field, value] of await request.formData()) {
      read.push(
        value instanceof File ? `${field}: ${value.name} ${value.type} ${await value.text()}` : `${field}: ${value}`,
      );
    }
    return new Response();
  };
  // The check with OPTIONS has to be off, because `respond` reads a form from each request and
  // would fail on one without a body.
  await manager.getSyncManager().sync({ preflightOptionsRequest: 'disabled' });
  expect(read).toEqual([
    'Title: Offer',
    'file.pdf: offer.pdf application/pdf one',
    'photo: a.png image/png a.png',
    'photo: b.png image/png b.png',
  ]);
});

test('listeners can drop a request, replace it, or end the sync', async () => {
  manager.forceOffline(true);
  for (const id of [5, 6, 7, 8]) await put(id, `New ${id}`);
  manager.forceOffline(false);
  const syncManager = manager.getSyncManager();
  // Account 5 is skipped, 6 is sent with another body, 7 goes out unchanged because the listener
  // returns nothing, and 8 ends the sync.
  syncManager.addEventListener('beforeSyncRequest', ({ request }) => {
    if (request.url.endsWith('5')) return { action: 'skip' };
    // Credentials aren't kept in the log, so a listener like this one is the place to add new
    // ones.
    const headers = { authorization: 'fresh', 'content-type': 'application/json' };
    const body = JSON.stringify({ name: 'Other' });
    if (request.url.endsWith('6'))
      return { action: 'replay', request: new Request(request.url, { method: 'PUT', headers, body }) };
    return request.url.endsWith('8') ? { action: 'stop' } : undefined;
  });
  sent = [];
  const first = syncManager.sync({ preflightOptionsRequest: 'disabled' });
  // The first sync must still be running here, so it is awaited afterwards. The rejection is a
  // plain string, not an `Error`.
  await expect(syncManager.sync()).rejects.toBe('Cannot start sync while sync is in progress');
  await first;
  expect([sent, accounts.get(6)?.name]).toEqual([['PUT /6', 'PUT /7'], 'Other']);
  // A skipped request leaves the log although it was never sent. The one at which the sync stopped
  // remains for the next sync.
  expect((await syncManager.getSyncLog()).map(({ request }) => request.url)).toEqual([`${url}/8`]);
});

test('waits for the listener that handles a request, until the page cancels the request', async () => {
  const registration = await manager.register({ scope: '/late' });
  registration.addEventListener('fetch', (event) => {
    // Answers after the listener has returned. Requests that end in `never` get no answer at all,
    // so just their signal can end them.
    if (event.request.url.endsWith('late')) setTimeout(() => event.respondWith(() => json('late')));
  });
  expect(await (await fetch('https://crm.test/late')).json()).toBe('late');
  const never = fetch('https://crm.test/late/never', { signal: AbortSignal.timeout(5) });
  await expect(never).rejects.toThrow('timed out');
  // The manager must not turn to the server while a listener is still to answer.
  expect(sent).toEqual([]);
});

test('returns an answer that depends on credentials only to the same user, and does not store the credentials', async () => {
  respond = async () => json({ id: 7 }, { headers: { vary: 'Authorization' } });
  const sendRequest = async (authorization?: string) =>
    (await fetch(`${url}/7`, authorization ? { headers: { authorization } } : {})).status;
  await sendRequest('Basic Ann');
  manager.forceOffline(true);
  // The stored answer is reused for Ann, but neither for Bob nor for a request without
  // credentials.
  expect([await sendRequest('Basic Ann'), await sendRequest('Basic Bob'), await sendRequest()]).toEqual([
    200, 503, 503,
  ]);
  const store = await manager.stores.openStore('offlineCaches-systemCache');
  // The credentials must be comparable without being readable in the stored keys or values.
  expect(JSON.stringify(await store.find({ fields: ['key', 'value'] }))).not.toContain('Basic Ann');
});

test('a sync repeats each offline read once, and continues if a record no longer exists', async () => {
  for (const address of [url, `${url}/1`, `${url}/2`]) await fetch(address);
  manager.forceOffline(true);
  // Five reads of three addresses. The expected order below follows the last read of each: `/1` is
  // third, `/2` fourth and the list fifth.
  for (const address of [`${url}/1`, url, `${url}/1`, `${url}/2`, url]) await fetch(address);
  manager.forceOffline(false);
  sent = [];
  // A 404 for a read just means that the record is gone, so the sync goes on and the log still
  // ends up empty.
  respond = async (request) => (request.url.endsWith('1') ? new Response('', { status: 404 }) : serve(request));
  await manager.getSyncManager().sync({ preflightOptionsRequest: 'disabled' });
  expect(sent).toEqual(['GET /1', 'GET /2', 'GET ']);
  expect(await manager.getSyncManager().getSyncLog()).toEqual([]);
});

test('keeps the last uploaded photo whatever the server answers, and can undo the upload', async () => {
  const jsonProcessor = {
    shredder: simpleBinaryDataShredding.getShredder('photos'),
    unshredder: simpleBinaryDataShredding.getUnshredder(),
  };
  const registration = await manager.register({ scope: '/photos' });
  registration.addEventListener('fetch', new DefaultResponseProxy({ jsonProcessor }, manager).getFetchEventListener());
  const photoUrl = 'https://crm.test/photos/1';
  const headers = { 'content-type': 'image/png' };
  // The byte 0xff never occurs in valid UTF-8, so the photo would change if it were stored as
  // text. The second byte tells the uploads apart.
  const upload = (byte: number) => fetch(photoUrl, { method: 'PUT', headers, body: Uint8Array.of(0xff, byte) });
  const readOffline = async () => {
    manager.forceOffline(true);
    return [...new Uint8Array(await (await fetch(photoUrl)).arrayBuffer())];
  };
  respond = async ({ method }) => {
    const response = method === 'GET' ? new Response(Uint8Array.of(0xff, 1), { headers }) : json({ isSaved: true });
    // A constructed response has an empty `url`, and the property can't be assigned, so it is
    // defined on the object itself.
    return Object.defineProperty(response, 'url', { value: photoUrl });
  };
  await fetch(photoUrl);
  await upload(2);
  // The answer to the upload was JSON, which must not be stored in place of the photo. The page
  // stays offline from here on, so the next upload is queued.
  expect(await readOffline()).toEqual([0xff, 2]);
  await upload(3);
  expect(await readOffline()).toEqual([0xff, 3]);
  const [change] = await manager.getSyncManager().getSyncLog();
  // Undoes the upload of byte 3. The photo returns to byte 2, the last upload that reached the
  // server, and not to byte 1, which was loaded first.
  await change?.undo();
  expect(await readOffline()).toEqual([0xff, 2]);
});

test('neither shows nor sends a file that an earlier version has damaged', async () => {
  const headers = { 'content-type': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet' };
  const request = new Request(`${url}/sheet`, { method: 'PUT', headers, body: 'PK' });
  // U+FFFD is what a decoder inserts for bytes that it can't read, so the original bytes of this
  // spreadsheet can't be recovered from the text.
  const damaged = { ...(await requestToJSON(request)), body: { text: 'PK\uFFFD' } };
  const log = await manager.stores.openStore('syncLog');
  // Written straight into the store, because a queued request would be kept correctly. The key `1`
  // returns as the request ID in the failure.
  await log.upsert('1', manager.handler.constructMetadata(request), damaged);
  const failure = manager.getSyncManager().sync({ preflightOptionsRequest: 'disabled' });
  await expect(failure).rejects.toMatchObject({ requestId: '1', error: expect.stringContaining('not kept whole') });
  expect(sent).toEqual([]);
  const cached = new Request(`${url}/sheet`);
  const cache = await manager.stores.openStore('offlineCaches-systemCache');
  const value = { requestData: await requestToJSON(cached), responseData: { ...damaged, status: 200, statusText: '' } };
  // Puts the same damaged body into the cache as an answer to a GET, which `match` then has to
  // ignore.
  await cache.upsert(`${cached.url}$GET$`, manager.handler.constructMetadata(cached), value);
  expect(await manager.getCache()?.match(cached)).toBeUndefined();
});

test('XMLHttpRequest goes through fetch, and reports its states as usual', async () => {
  const request = new XMLHttpRequest();
  const events: string[] = [];
  for (const type of ['readystatechange', 'loadstart', 'load', 'loadend', 'error', 'abort', 'timeout']) {
    // Notes the state at the moment of the event, because `readyState` has moved on by the time
    // the test compares it.
    request.addEventListener(type, () => events.push(type === 'readystatechange' ? String(request.readyState) : type));
  }
  // Added after the listeners above, so `loadend` is already in the list when the promise
  // resolves.
  const ended = () => new Promise((resolve) => request.addEventListener('loadend', resolve, { once: true }));
  request.open('GET', `${url}/1`);
  request.responseType = 'json';
  request.send();
  await ended();
  expect([request.status, request.response, request.responseURL]).toEqual([200, accounts.get(1), `${url}/1`]);
  // State 3 is missing because the body is read in one go.
  expect(events.splice(0)).toEqual(['1', 'loadstart', '2', '4', 'load', 'loadend']);

  respond = hang;
  request.open('GET', 'https://crm.test/slow');
  request.timeout = 5;
  request.send();
  await ended();
  expect(events.splice(0)).toEqual(['1', 'loadstart', '4', 'timeout', 'loadend']);
  request.open('GET', 'https://crm.test/slow');
  // The timeout survives `open`, so the previous 5 ms would still apply and could end the request
  // before `abort` is tested.
  request.timeout = 0;
  request.send();
  request.abort();
  // It isn't too late to wait here, because `abort` leads to events only after the pending `fetch`
  // has rejected.
  await ended();
  expect(events).toEqual(['1', 'loadstart', 'abort', 'loadend']);
  expect(() => request.open('GET', url, false)).toThrow('Synchronous requests are disabled');
});

// The bytes 4b f6 6c 6e are read in two ways. ISO-8859-1 turns f6 into U+00F6, while
// `x-user-defined` moves bytes from 80 upwards to U+F780 and above, which makes it U+F7F6. As
// UTF-8, f6 would be lost.
test.each([
  ['text/csv; charset=ISO-8859-1', undefined, 'K\xF6ln'],
  ['text/csv', 'text/plain; charset=x-user-defined', 'K\uF7F6ln'],
])('XMLHttpRequest reads text in the right encoding: %s, overridden by %s', async (type, forced, expected) => {
  respond = async () => new Response(Uint8Array.of(0x4b, 0xf6, 0x6c, 0x6e), { headers: { 'content-type': type } });
  const request = new XMLHttpRequest();
  request.open('GET', 'https://crm.test/cities');
  // Has to happen before the headers arrive, since the encoding is derived from them at that
  // point.
  if (forced) request.overrideMimeType(forced);
  const ended = new Promise((resolve) => request.addEventListener('loadend', resolve));
  request.send();
  await ended;
  expect(request.responseText).toBe(expected);
});

test('a page that is opened again answers from the data that it stored before', async () => {
  await fetch(url);
  // As after a reload, the page starts with the browser's own functions and a manager that has
  // nothing in memory. Assigning it to `manager` lets `afterEach` clean up through it.
  Object.assign(window, browser);
  manager = await start();
  manager.forceOffline(true);
  expect(await namesOf(await fetch(url))).toEqual(['Account 1', 'Account 2']);
});
