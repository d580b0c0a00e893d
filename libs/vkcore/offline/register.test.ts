/*
 * Checks what happens to pending writes when `AppCacheManager` flushes the caches, with the whole
 * core started on a simulated phone. A sign-in sets the cache owner and then announces the pending
 * writes, which brings back those of that owner. A sign-out is a call of `flushAll`.
 */
import { SimulatedPhone } from 'platform/simulated';
import { expect, it } from 'vitest';
import { Constants } from '../constants/index.ts';
import { AppCacheManager } from '../definition/appCacheManager.ts';
import { localRecords } from '../definition/hooks.ts';
import { startCore } from '../start.ts';
import { startCoreForSignIn } from '../startForSignIn.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { PendingTransactionQDescrip } from './descriptors/pendingTransactionQDescrip.ts';
import { PersistenceManager } from './persistenceManager.ts';

const addWrite = (manager: PersistenceManager) =>
  manager.addToPendingTransactionQExclusiveLy(
    Object.assign(new PendingTransactionQDescrip(), { type: 'm', modifiedPayload: { method: 'submit' } }),
  );

it('keeps pending writes when users sign out, except those made in demo mode', async () => {
  const runtime = startCore(await new SimulatedPhone().start());
  const caches = AppCacheManager.getInstance();
  const manager = await PersistenceManager.getInstance();
  /** Returns the number of pending writes after this user has signed in. */
  const signIn = async (owner: string) => {
    // The owner must be set first, because `announcePendingWrites` reads it to decide whose writes
    // return to the queue.
    caches.updateCacheOwner(owner);
    await localRecords.current.announcePendingWrites();
    return (await manager.getPendingTransactionQ()).length;
  };

  await signIn('lars@crm');
  await addWrite(manager);
  await caches.flushAll();
  // Lars's write is set aside under his name, so Lea's queue is empty.
  expect(await signIn('lea@crm')).toBe(0);

  WebStoreFactory.getLocalStore().set(Constants.IN_DEMO_MODE, 'true');
  await addWrite(manager);
  await caches.flushAll();
  // Demo mode ends only after the flush, which checks it to decide whether to keep the writes.
  // Lea's demo write is therefore gone when she signs in again, while Lars's write is still there
  // at the end.
  WebStoreFactory.getLocalStore().set(Constants.IN_DEMO_MODE, 'false');
  expect(await signIn('lea@crm')).toBe(0);
  await caches.flushAll();
  expect(await signIn('lars@crm')).toBe(1);
  runtime.end();
});

it('empties the database even in a run that has loaded only the code for signing in', async () => {
  const phone = new SimulatedPhone();
  startCore(await phone.start());
  await addWrite(await PersistenceManager.getInstance());

  // Restarts on the same phone, so the write from the first run is still in the database when the
  // flush begins.
  const runtime = startCoreForSignIn(await phone.start());
  await AppCacheManager.getInstance().flushAll();
  expect(await (await PersistenceManager.getInstance()).getPendingTransactionQ()).toEqual([]);
  runtime.end();
});
