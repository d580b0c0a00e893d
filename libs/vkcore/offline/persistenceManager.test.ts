/*
 * Runs the SQL-backed persistence manager on a simulated phone, from opening the database to the
 * switches for offline mode in the session store. A restart is simulated by starting the same
 * phone again and giving its platform to a new `Runtime`, so stored data stays while the managers
 * are created anew. The tests cover a normal restart, a database that fails to open, a restart in
 * the middle of opening, and two simultaneous requests for the key.
 */
import { DatabaseError } from 'platform';
import { SimulatedPhone } from 'platform/simulated';
import { expect, it, vi } from 'vitest';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { getDatabaseKey } from './db/databaseKey.ts';
import { PersistenceManager } from './persistenceManager.ts';
import { PersistenceManagerSQL } from './persistenceManagerSQL.ts';

const readOfflineSwitches = () => {
  const session = WebStoreFactory.getSessionStore();
  return [session.get('offline_readEnabled'), session.get('offline_writeEnabled')];
};

it('finds stored values after a restart, and encrypts them with the key from the keychain', async () => {
  const phone = new SimulatedPhone({ platform: 'ios' });
  new Runtime(await phone.start()).start();
  // Both calls start before the database is open, so they must share one attempt and one manager.
  const [manager, same] = await Promise.all([PersistenceManager.getInstance(), PersistenceManager.getInstance()]);
  expect(same).toBe(manager);
  expect(manager.isDBCreated()).toBe(true);
  expect(await manager.getMaximumStorageLimit()).toBe(Number.POSITIVE_INFINITY);
  await manager.setMaximumStorageLimit(5_000_000);

  const platform = await phone.start();
  const file = { name: 'Mobile.db', location: 'Documents' };
  // Opening the file directly with another key must fail, which shows that its content is
  // encrypted.
  await expect(platform.databases.open({ ...file, key: 'guessed' })).rejects.toMatchObject({ code: 'wrong-key' });
  const runtime = new Runtime(platform).start();
  expect(await (await PersistenceManager.getInstance()).getMaximumStorageLimit()).toBe(5_000_000);
  // Switches that were never set read as empty texts. Opening successfully must leave them that
  // way, since only a failure writes false.
  expect(readOfflineSwitches()).toEqual(['', '']);
  runtime.end();
});

it('turns offline mode off when the database does not open', async () => {
  const phone = new SimulatedPhone();
  const runtime = new Runtime(await phone.start()).start();
  const log = vi.spyOn(VKCoreLogger.getLogger(), 'error');
  phone.fail('databases.execute', new DatabaseError('unsupported', 'No files'));
  const manager = await PersistenceManager.getInstance();
  expect(manager.isDBCreated()).toBe(false);
  expect(log).toHaveBeenCalledWith('Error in createOrOpenDB. ERROR: ', expect.any(DatabaseError));
  expect(readOfflineSwitches()).toEqual([false, false]);

  // Calls `createOrOpenDB` directly, because `getInstance` would reuse the finished attempt and
  // swallow its error.
  phone.fail('databases.execute', new DatabaseError('unsupported', 'No files'));
  const reopening = (await PersistenceManagerSQL.getInstance()).createOrOpenDB();
  await expect(reopening).rejects.toThrow("Current browser type doesn't support WebSQL");

  // Even without a new attempt to open, each `getInstance` call turns the switches off again while
  // the database is closed.
  WebStoreFactory.getSessionStore().set('offline_readEnabled', true);
  await PersistenceManager.getInstance();
  expect(readOfflineSwitches()).toEqual([false, false]);
  await expect(manager.getMaximumStorageLimit()).rejects.toMatchObject({ code: 'closed' });
  runtime.end();
});

it('leaves no database open when the app restarts while opening it', async () => {
  const platform = await new SimulatedPhone().start();
  new Runtime(platform).start();
  // Not awaited, so the call is bound to the first runtime while the next one takes over.
  const opening = PersistenceManager.getInstance();
  const nextRuntime = new Runtime(platform).start();
  expect((await opening).isDBCreated()).toBe(false);
  // The first runtime ended before its call finished, so it must not write false into the session
  // that the next runtime shares.
  expect(readOfflineSwitches()).toEqual(['', '']);
  expect((await PersistenceManager.getInstance()).isDBCreated()).toBe(true);
  nextRuntime.end();
  // Retries until the removal succeeds, so the test fails if the database stays in use.
  await vi.waitFor(() => platform.databases.remove({ name: 'Mobile.db' }));
});

it('shares one key between tabs that create it at the same moment', async () => {
  const phone = new SimulatedPhone();
  const runtime = new Runtime(await phone.start()).start();
  const keys = await Promise.all([getDatabaseKey(), getDatabaseKey()]);
  expect(keys.map(({ isNew }) => isNew)).toEqual([true, false]);
  expect(keys[1]?.key).toBe(keys[0]?.key);
  runtime.end();
});
