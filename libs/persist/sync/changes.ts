import { getValue, isObject } from '../store/paths.ts';
import type { RecordMetadata, StoreKey } from '../store/persistenceStore.ts';
import type { PersistenceStoreManager } from '../store/storeManager.ts';

export interface UndoRedoRow {
  readonly key: StoreKey;
  /** Value before the change. Undefined if there was no row, null if it couldn't be read. */
  readonly undo?: unknown;
  /** Value after the change. Null if the row was removed. */
  readonly redo: unknown;
}

/** The changes that a request makes in one of the device's stores. */
export interface UndoRedoRecord {
  readonly storeName: string;
  readonly operation: 'upsert' | 'remove';
  readonly undoRedoData: readonly UndoRedoRow[];
}

/** Name of the store with the queued requests. */
export const SYNC_LOG = 'syncLog';

/** Name of the store with the changes of queued requests. */
export const CHANGES = 'redoUndoLog';

/** Lists the changed rows separately from their contents, which may include large files. */
export const describeChanges = (changes: readonly UndoRedoRecord[]): RecordMetadata => ({
  changedKeys: Object.fromEntries(
    changes.map(({ storeName, undoRedoData }) => [storeName, undoRedoData.map(({ key }) => String(key))]),
  ),
});

/**
 * Returns the keys of the rows that queued requests have changed. If several requests have changed a row, its key is
 * listed for each of them. Answers to reads must not replace these rows.
 */
export async function findUnsentKeys(stores: PersistenceStoreManager, storeName: string): Promise<readonly string[]> {
  const readAll = async (name: string, fields: readonly string[]) => (await stores.openStore(name)).find({ fields });
  const [changes, requests] = await Promise.all([readAll(CHANGES, ['key', 'metadata']), readAll(SYNC_LOG, ['key'])]);
  // A full device may have stored the changes without their request.
  const queuedIds = new Set(requests.map((request) => getValue('key', request)));
  return changes.flatMap((record) => {
    const changedKeys = getValue('metadata.changedKeys', record);
    const keys = isObject(changedKeys) ? changedKeys[storeName] : undefined;
    return Array.isArray(keys) && queuedIds.has(getValue('key', record)) ? keys.map(String) : [];
  });
}

/** Applies the changes, or undoes them. */
export async function applyChanges(
  stores: PersistenceStoreManager,
  changes: readonly UndoRedoRecord[],
  direction: 'undo' | 'redo',
): Promise<void> {
  for (const { storeName, undoRedoData } of changes) {
    const store = await stores.openStore(storeName);
    // Undoing leaves rows unchanged if their previous value is unknown.
    const applicableRows = undoRedoData.filter((row) => direction === 'redo' || row.undo !== null);
    const rows = applicableRows.map((row) => ({ key: row.key, value: row[direction] ?? undefined }));
    await store.upsertAll(rows.filter(({ value }) => value !== undefined));
    for (const { key, value } of rows) if (value === undefined) await store.removeByKey(key);
  }
}
