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

/** Name of the store with the changes of queued requests. */
export const CHANGES = 'redoUndoLog';

/** Lists the changed rows separately from their contents, which may include large files. */
export const describeChanges = (changes: readonly UndoRedoRecord[]): RecordMetadata => ({
  changedKeys: Object.fromEntries(
    changes.map(({ storeName, undoRedoData }) => [storeName, undoRedoData.map(({ key }) => String(key))]),
  ),
});

/** Returns the keys of the rows that queued requests have changed. Answers to reads must not replace these rows. */
export async function findUnsentKeys(stores: PersistenceStoreManager, storeName: string): Promise<readonly string[]> {
  const queued = await (await stores.openStore(CHANGES)).find({ fields: ['metadata'] });
  return queued.flatMap((record) => {
    const changedKeys = getValue('metadata.changedKeys', record);
    const keys = isObject(changedKeys) ? changedKeys[storeName] : undefined;
    return Array.isArray(keys) ? keys.map(String) : [];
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
    // Rows stay unchanged if their previous value is unknown.
    const applicableRows = undoRedoData.filter((row) => direction === 'redo' || row.undo !== null);
    const rows = applicableRows.map((row) => ({ key: row.key, value: row[direction] ?? undefined }));
    await store.upsertAll(rows.filter(({ value }) => value !== undefined));
    for (const { key, value } of rows) if (value === undefined) await store.removeByKey(key);
  }
}
