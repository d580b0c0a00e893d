/*
 * Builds searches, versioned writes and renaming on storage that handles single keys. A search
 * lists the keys, reads each record, then filters and sorts in memory, so its cost grows with the
 * whole store even if the selector names one key. Writes end in `_insert` and deletions in
 * `removeByKey`, which subclasses supply along with `getItem` and `keys`.
 */
import { logger } from '../logger.ts';
import { assembleObject } from './paths.ts';
import {
  type FindExpression,
  PersistenceStore,
  type RecordMetadata,
  type StoredRecord,
  type StoreKey,
  type UpsertRow,
  versionConflict,
} from './persistenceStore.ts';
import { compileSelector } from './selectors.ts';
import { sortRows } from './sorting.ts';

/** Implements all methods of a store with a few basic operations: get, insert, remove, and list the keys. */
export abstract class KeyValuePersistenceStore extends PersistenceStore {
  protected abstract getItem(key: StoreKey): Promise<StoredRecord | undefined>;
  protected abstract _insert(key: StoreKey, metadata: RecordMetadata | undefined, value: unknown): Promise<void>;

  async findByKey(key: StoreKey): Promise<unknown> {
    return (await this.getItem(key))?.value;
  }

  async find({ selector, fields, sort }: FindExpression = {}): Promise<unknown[]> {
    const test = compileSelector(selector);
    const records = await Promise.all(
      (await this.keys()).map(async (key) => {
        const record = await this.getItem(key);
        // A record removed since the keys were listed stays undefined and is filtered out below.
        // The listed key replaces the stored one, so selectors and sorting see what `keys`
        // returns.
        return record && { ...record, key };
      }),
    );
    const found = sortRows(
      records.filter((record) => record !== undefined && test(record)),
      sort,
    );
    return found.map((record) => (fields ? assembleObject(record, fields) : record?.value));
  }

  async upsert(
    key: StoreKey,
    metadata: RecordMetadata | undefined,
    value: unknown,
    expectedVersionIdentifier?: string,
  ): Promise<void> {
    // Without an expected version, the write overwrites unread. With one, a missing record is
    // still inserted.
    const current = expectedVersionIdentifier ? await this.getItem(key) : undefined;
    if (current) {
      const version = current.metadata?.versionIdentifier;
      if (version !== expectedVersionIdentifier) throw versionConflict;
      // If "a" is stored and expected, new metadata with "a" writes nothing, even for a different
      // value, while "b" is written.
      if (metadata?.versionIdentifier === version) return;
    }
    await this._insert(key, metadata, value);
  }

  async upsertAll(rows: readonly UpsertRow[] = []): Promise<void> {
    await Promise.all(
      rows.map(({ key, metadata, value, expectedVersionIndentifier }) =>
        this.upsert(key, metadata, value, expectedVersionIndentifier),
      ),
    );
  }

  async delete(expression?: FindExpression): Promise<void> {
    if (!expression) return this.deleteAll();
    const test = compileSelector(expression.selector);
    for (const key of await this.keys()) {
      const record = await this.getItem(key);
      if (record && test({ ...record, key })) await this.removeByKey(key);
    }
  }

  async deleteAll(): Promise<void> {
    await Promise.all((await this.keys()).map((key) => this.removeByKey(key)));
  }

  async updateKey(currentKey: StoreKey, newKey: StoreKey): Promise<void> {
    logger.log('Moving a record', currentKey, newKey);
    const record = await this.getItem(currentKey);
    if (!record) throw new Error('No existing key found to update');
    // Keys count as text: moving 5 to "5" would otherwise insert the record and then remove it.
    if (String(currentKey) === String(newKey)) return;
    // Inserting first means that a failed insert leaves the old record in place.
    await this._insert(newKey, record.metadata, record.value);
    await this.removeByKey(currentKey);
  }
}
