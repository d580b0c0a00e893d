import { Constants } from '../constants/index.ts';
import { AppCacheManager } from '../definition/appCacheManager.ts';
import { isInDemoMode } from '../definition/demoMode.ts';
import { localRecords } from '../definition/hooks.ts';
import { orElse } from '../log/attempts.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { queueReplay } from './hooks.ts';
import { QueueAnnouncer } from './overlay/queueAnnouncer.ts';
import { documentCache, PersistenceManager } from './persistenceManager.ts';

/** Does nothing if the device has no database. */
async function withDatabase(work: (manager: PersistenceManager) => Promise<unknown>): Promise<void> {
  const manager = await PersistenceManager.getInstance();
  if (manager.isDBCreated() || manager.isNonSQL()) await work(manager);
}

async function removeOldRows(manager: PersistenceManager): Promise<void> {
  await Promise.all([manager.deleteExpiredNotifications(), manager.clearOldUrls(), manager.clearOldTransactionLogs()]);
}

/**
 * Stores the owner of the pending writes in the database, too. A browser that is killed may lose the last minute of its
 * local store.
 */
async function storeOwner(manager: PersistenceManager, owner: string): Promise<void> {
  if (manager.isDBCreated()) await manager.addPreference(Constants.CACHE_OWNER_KEY, owner);
}

export function registerOffline(runtime: Runtime): void {
  runtime.provide(documentCache, async () => {
    const { PersistenceManagerDocStore } = await import('./documents/persistenceManagerDocStore.ts');
    runtime.ended.throwIfAborted();
    return PersistenceManagerDocStore.getInstance();
  });
  runtime.provide(localRecords, {
    open: () => PersistenceManager.getInstance(),
    claim: async () => (await PersistenceManager.getInstance()).claim(),
    flush: async (owner) => {
      const manager = await PersistenceManager.getInstance();
      // Writes made in demo mode are never sent.
      await manager.clearAllTables(isInDemoMode() ? '' : owner);
      await storeOwner(manager, '');
      // The app may have used the document database before, and may use it again for the next user.
      if (!manager.isNonSQL()) await (await runtime.platform.documents.open(Constants.RECORD_CACHE_STORE)).destroy();
    },
    readOwner: () =>
      orElse('Failed to read the owner of the database: ', '', async () => {
        const manager = await PersistenceManager.getInstance();
        return (manager.isDBCreated() && (await manager.getPreference(Constants.CACHE_OWNER_KEY))) || '';
      }),
    flushTexts: () => withDatabase((manager) => manager.expireLists()),
    clearTypes: (resources) => withDatabase((manager) => manager.clearTypes(resources)),
    cleanExpiredNotifications: () => withDatabase(removeOldRows),
    sendPendingWrites: () => withDatabase(() => queueReplay.current.finishBeforeSignOut()),
    announcePendingWrites: () =>
      withDatabase(async (manager) => {
        const announcer = QueueAnnouncer.getInstance();
        const owner = AppCacheManager.getInstance().getCacheOwner();
        await Promise.all([
          storeOwner(manager, isInDemoMode() ? '' : owner),
          manager.bringBackWrites(owner).finally(() => announcer.announce()),
        ]);
      }),
  });
}
