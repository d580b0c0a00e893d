import type { StoreKey } from '../store/persistenceStore.ts';
import type { PersistenceStoreManager } from '../store/storeManager.ts';

export interface UndoRedoRow {
  readonly key: StoreKey;
  /** Before the change. Undefined when there was no row, null when it could not be read. */
  readonly undo?: unknown;
  /** Null when the row was removed. */
  readonly redo: unknown;
}

/** What a request changes in one store of the device. */
export interface UndoRedoRecord {
  readonly storeName: string;
  readonly operation: 'upsert' | 'remove';
  readonly undoRedoData: readonly UndoRedoRow[];
}

/** Makes the changes, or takes them back. */
export async function applyChanges(
  stores: PersistenceStoreManager,
  changes: readonly UndoRedoRecord[],
  side: 'undo' | 'redo',
): Promise<void> {
  for (const { storeName, undoRedoData } of changes) {
    const store = await stores.openStore(storeName);
    // What was there before is not always known, and stays as it is then.
    const known = undoRedoData.filter((row) => side === 'redo' || row.undo !== null);
    const rows = known.map((row) => ({ key: row.key, value: row[side] ?? undefined }));
    await store.upsertAll(rows.filter(({ value }) => value !== undefined));
    for (const { key, value } of rows) if (value === undefined) await store.removeByKey(key);
  }
}
