/*
 * Checks the phone as a whole, through the platform that `start` returns: requested failures, full
 * storage, answers in place of a server, lost connections and killed runs. Tests steer the phone
 * from outside while the app's side of the platform makes calls. Restart tests keep objects of the
 * old run, to show that it has no more effect.
 */
import { expect, it, vi } from 'vitest';
import { FileError } from '../files/index.ts';
import { HttpError } from '../http/index.ts';
import { SimulatedPhone } from './index.ts';

const url = 'https://crm.test/rest';

it('fails the calls that the test chooses, each once', async () => {
  const phone = new SimulatedPhone();
  const { files } = await phone.start();
  const place = { root: 'data', path: 'a.txt' } as const;
  phone.fail('files.write', new FileError('no-room', 'The device is full'));
  await expect(files.write(place, 'a')).rejects.toMatchObject({ code: 'no-room' });
  // The same call now succeeds, because the failure was used up by the first one.
  await files.write(place, 'b');
  expect(await files.readText(place)).toBe('b');
});

it('rejects writes while it is full, and keeps its data', async () => {
  const phone = new SimulatedPhone();
  const { databases, files } = await phone.start();
  const database = await databases.open({ name: 'crm', key: 'secret' });
  await database.execute('CREATE TABLE orders (id INTEGER)');
  const insert = (id: number) => database.transaction((tx) => tx.execute('INSERT INTO orders VALUES (?)', [id]));
  // Reading must go on working while the phone is full, so this uses a transaction as `insert`
  // does.
  const read = async () => (await database.transaction((tx) => tx.execute('SELECT id FROM orders'))).rows;
  await insert(1);
  phone.room.fillUp();
  await expect(insert(2)).rejects.toMatchObject({ code: 'no-room' });
  await expect(database.execute('DELETE FROM orders')).rejects.toThrow('full');
  await expect(files.write({ root: 'data', path: 'a.txt' }, 'a')).rejects.toMatchObject({ code: 'no-room' });
  expect(await read()).toEqual([{ id: 1 }]);
  phone.room.makeRoom();
  await insert(3);
  // Rows 1 and 3. Row 2 was rejected, and the failed DELETE removed nothing.
  expect(await read()).toHaveLength(2);
});

it('responds to requests with a function in place of a server', async () => {
  const phone = new SimulatedPhone();
  const { http } = await phone.start();
  phone.http.answer(({ method, data }) => ({ status: 201, headers: { ETag: '"1"' }, data: { method, data } }));
  // Header names come back in lower case, and the content type is derived from the object in the
  // answer.
  expect(await http.request({ url, method: 'POST', data: { a: 1 } })).toMatchObject({
    status: 201,
    headers: { etag: '"1"', 'content-type': 'application/json' },
    data: { method: 'POST', data: { a: 1 } },
  });
  // This request has neither method nor data, and JSON leaves out undefined properties.
  expect((await http.request({ url, responseType: 'text' })).data).toBe('{}');
});

it('reaches no server while it is offline', async () => {
  const phone = new SimulatedPhone();
  const { http, network } = await phone.start();
  const events: boolean[] = [];
  const receivedUrls: string[] = [];
  network.onChange(({ online }) => events.push(online));
  phone.http.answer((request) => {
    receivedUrls.push(request.url);
    // The first request gets no answer at all, so only the loss of the connection can settle it.
    // Later ones get a 204.
    return receivedUrls.length === 1 ? new Promise(() => {}) : { status: 204 };
  });

  const pendingRequest = http.request({ url });
  phone.network.goOffline();
  await expect(pendingRequest).rejects.toMatchObject({ code: 'no-answer' });
  await expect(http.request({ url })).rejects.toThrow(HttpError);
  // The second request was rejected before the answering function was called.
  expect(receivedUrls).toHaveLength(1);

  phone.network.goOnline();
  expect((await http.request({ url })).status).toBe(204);
  expect(events).toEqual([false, true]);
});

it('keeps stored data across restarts, and no longer notifies a killed run', async () => {
  const phone = new SimulatedPhone();
  const first = await phone.start();
  first.localStore.set('user', 'lena');
  first.sessionStore.set('screen', 'home');
  const events: unknown[] = [];
  first.network.onChange((state) => events.push(state));
  phone.http.answer(() => ({}));
  // Both outcomes are recorded, so `events` would reveal a promise that settles in any way.
  void first.http.request({ url }).then(
    (answer) => events.push(answer),
    (error) => events.push(error),
  );
  phone.kill();
  // A late write by the killed run, which must not replace "lena".
  first.localStore.set('user', 'late');
  phone.network.goOffline();

  const second = await phone.start();
  // Gives late answers and events of the old run a chance to arrive before `events` is checked.
  await second.clipboard.readText();
  expect(events).toEqual([]);
  expect(second.localStore.get('user')).toBe('lena');
  // The session store is new with each start, whereas the local store, the network state and the
  // device belong to the phone.
  expect(second.sessionStore.keys()).toEqual([]);
  expect(second.network.state.online).toBe(false);
  expect(second.device.uuid).toBe(first.device.uuid);
});

it('is killed at the statement that the test chooses', async () => {
  const phone = new SimulatedPhone();
  // Each call restarts the app, so the second one below reads what the killed run left behind.
  const open = async () => (await phone.start()).databases.open({ name: 'crm', key: 'secret' });
  const database = await open();
  await database.execute('CREATE TABLE orders (id INTEGER)');
  const onSettled = vi.fn();
  // Has to follow `open`, since a planned kill applies to the run that is current at this moment.
  phone.kill(2);
  const work = database.transaction(async (tx) => {
    await tx.execute('INSERT INTO orders VALUES (1)');
    await tx.execute('INSERT INTO orders VALUES (2)');
  });
  void work.then(onSettled, onSettled);
  // Awaiting `work` would hang, because promises of a killed run never settle.
  await phone.killed;
  // The first INSERT had been executed, but its transaction was never committed.
  expect((await (await open()).execute('SELECT * FROM orders')).rows).toEqual([]);
  expect(onSettled).not.toHaveBeenCalled();
});
