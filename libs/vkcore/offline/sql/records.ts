import type { SqlResult, SqlRow, SqlTransaction, SqlValue } from 'platform';
import { Constants } from '../../constants/index.ts';
import { getTypeAliases } from '../../definition/resourceNames.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { addMissingValues, findDifferences, mergeData } from '../../util/merge.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { textOf } from '../db/values.ts';
import { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { checkRecord } from '../hooks.ts';
import { IndexTable } from './indexTable.ts';
import { isAccessible, isNotDeleted, objectColumns, toObjectDescrip } from './objects.ts';
import { readQueuedChanges } from './queuedChanges.ts';

export interface AddingOptions {
  /**
   * True for records that may lack attributes: these keep their stored values. False for complete records. Undefined
   * for items of child collections.
   */
  readonly merge?: boolean | undefined;
  /**
   * True if the answer may be older than the stored records: a search index lags behind, and a long list can arrive
   * after a later read of one of its records.
   */
  readonly mayBeOutdated?: boolean;
  /** Identifies the items of child collections while they are merged. */
  readonly type?: TypeDefinition | undefined;
  /** Undefined for items of child collections. */
  readonly index?: IndexTable;
}

export interface RecordKey {
  readonly objectType: string;
  readonly primaryKey: string;
}

/** Refers to a record by its object id. If that is 0, by type and key. */
export type RecordReference = Partial<RecordKey> & { readonly objectId?: number };

const hasKey = 'obj_type = ? AND pri_key = ?';

export function conditionOf({
  objectId = 0,
  objectType = '',
  primaryKey = '',
}: RecordReference): readonly [string, readonly SqlValue[]] {
  return objectId > 0 ? ['o.obj_id = ?', [objectId]] : ['o.obj_type = ? AND o.pri_key = ?', [objectType, primaryKey]];
}

/** Returns the columns in which a record from the server is stored. */
export const toStoredColumns = (descriptor: ObjectDescrip) => ({
  parent_key: descriptor.parentKey,
  timestamp: Date.now(),
  data: descriptor.payloadAsString(),
  etag: descriptor.etag,
  has_canonical: descriptor.hasCanonical ?? 'n',
  is_only_listed: descriptor.isOnlyListed ? 'y' : null,
  is_favourite: descriptor.isFavourite ?? 'n',
  elastic_data: descriptor.getElasticPlayLoadAsString() || null,
});

const writtenColumns = Object.keys(toStoredColumns(new ObjectDescrip()));
const writtenValues = (descriptor: ObjectDescrip): readonly SqlValue[] => Object.values(toStoredColumns(descriptor));

/** Whether a stored record has these values. Ignores the timestamp. */
const holdsValues = (row: SqlRow, values: readonly SqlValue[]) =>
  writtenColumns.every((name, index) => name === 'timestamp' || row[name] === values[index]);

const insertSql = `INSERT INTO object (${writtenColumns.join(', ')}, obj_type, pri_key, transient_data)
  VALUES (${'?, '.repeat(writtenColumns.length)}?, ?, ?)
  ON CONFLICT (obj_type, pri_key) DO UPDATE SET ${writtenColumns.map((name) => `${name} = excluded.${name}`).join(', ')}
  RETURNING obj_id`;

const updateSql = `UPDATE object SET ${writtenColumns.map((name) => `${name} = ?`).join(', ')}, pri_key = ?
  WHERE obj_id = ?`;

/** Reads and writes single cached records by id or key. */
export class CachedRecords {
  constructor(private readonly database: MobileDatabase) {}

  /** Stores a record that the server sent, as `_addObjects` does, and returns its object id. */
  addObject = async (descriptor: ObjectDescrip, merge: boolean, type: TypeDefinition | undefined): Promise<number> => {
    const index = await IndexTable.of(descriptor.objectType);
    await this.database.transaction('addObject', (tx) => this._addObjects(tx, [descriptor], { merge, type, index }));
    return descriptor.objectId;
  };

  /**
   * Overwrites the stored record that has the descriptor's object id. This can also replace its key, such as a local
   * one with the server's.
   */
  updateObject = async (descriptor: ObjectDescrip): Promise<void> => {
    const index = await IndexTable.of(descriptor.objectType);
    await this.database.transaction('updateObject', (tx) => this._updateObject(tx, descriptor, index));
  };

  /** Returns an empty descriptor if the record doesn't exist or is deleted. */
  getObject = async (reference: RecordReference, countsAccess = false): Promise<ObjectDescrip> => {
    const found = await this.database.transaction('getObject', (tx) => this._getObject(tx, reference));
    if (countsAccess && found.objectId > 0) await this.countUse([found]);
    return found;
  };

  deleteObject = async (key: RecordKey): Promise<void> => {
    await this.database.transaction('deleteObject', (tx) => this._deleteObject(tx, key));
  };

  updateObjectAccess = async (reference: RecordReference): Promise<void> => {
    await this.database.transaction('updateObjectAccess', async (tx) => {
      const [condition, params] = conditionOf(reference);
      const { rows } = await tx.execute(`SELECT o.obj_id FROM object o WHERE ${condition}`, params);
      const ids = rows.map(({ obj_id }) => Number(obj_id));
      await this._updateObjectAccess(tx, ids);
    });
  };

  /**
   * Counts a use of records that were read. Never rejects, since they can be displayed even if the device has no space
   * for the count.
   */
  async countUse(records: readonly ObjectDescrip[]): Promise<void> {
    const ids = records.map(({ objectId }) => objectId);
    const counting = this.database.transaction('updateObjectAccess', (tx) => this._updateObjectAccess(tx, ids));
    // The database has logged the error.
    await counting.catch(() => {});
  }

  /** Returns the records with these keys, in any order. Ignores incomplete keys. */
  getSearchedObjects = async (keys: readonly Partial<RecordKey>[]): Promise<readonly ObjectDescrip[]> => {
    const pairs = keys.flatMap(({ objectType, primaryKey }) =>
      objectType && primaryKey ? [[objectType, String(primaryKey)]] : [],
    );
    if (pairs.length === 0) return [];
    const sql = `SELECT ${objectColumns} FROM json_each(?) pair JOIN object o
      ON o.obj_type = pair.value ->> 0 AND o.pri_key = pair.value ->> 1 WHERE ${isNotDeleted}`;
    const { rows } = await this.database.execute('getSearchedObjects', sql, [JSON.stringify(pairs)]);
    return rows.map(toObjectDescrip);
  };

  /** Returns a record's items in one child collection, such as "accounts.Note". */
  getChildObjectsForParent = async (childObjectType: string, parentKey: string): Promise<readonly ObjectDescrip[]> => {
    const sql = `SELECT ${objectColumns} FROM object o WHERE o.parent_key = ? AND o.obj_type = ?`;
    const { rows } = await this.database.execute('getChildObjectsForParent', sql, [parentKey, childObjectType]);
    return rows.map(toObjectDescrip);
  };

  /**
   * Creates the index table with which local queries find the resource's records. `extra` are the types of further
   * attributes by name.
   */
  createIndicesTableForResource = async (resource: string, extra?: ReadonlyMap<string, string>): Promise<void> => {
    const index = await IndexTable.of(resource, extra);
    await this.database.transaction('createIndicesTableForResource', (tx) => index.prepare(tx));
  };

  /** Returns the values by which queries find the record. Null if there are none. */
  getObjectIndicesForPrimaryKey = ({ objectType, primaryKey }: RecordKey): Promise<SqlRow | null> =>
    this.database.transaction('getObjectIndicesForPrimaryKey', (tx) => new IndexTable(objectType).read(tx, primaryKey));

  /**
   * Stores records of one type from the server, and sets the object ids of the descriptors. Keeps favorite marks and
   * search values that the server didn't send.
   */
  async _addObjects(
    tx: SqlTransaction,
    descriptors: readonly ObjectDescrip[],
    { index, ...options }: AddingOptions,
  ): Promise<void> {
    const objectType = descriptors[0]?.objectType;
    if (!objectType) return;
    const keys = JSON.stringify(descriptors.map(({ primaryKey }) => primaryKey));
    const inKeys = 'obj_type = ? AND pri_key IN (SELECT value FROM json_each(?))';
    const { rows } = await tx.execute(
      `SELECT obj_id, pri_key, ${writtenColumns.join(', ')} FROM object WHERE ${inKeys}`,
      [objectType, keys],
    );
    const storedRows = new Map(rows.map((row) => [textOf(row.pri_key), row]));
    // The values are only decoded if they will be merged.
    const knownRecords = new Map(
      rows.map((row) => [textOf(row.pri_key), toObjectDescrip(options.merge ? row : { ...row, data: '' })]),
    );
    const unchangedIds = new Set<number>();
    const changed: ObjectDescrip[] = [];
    const writes: Promise<SqlResult>[] = [];
    for (const descriptor of descriptors) {
      const { primaryKey } = descriptor;
      completeFromStored(descriptor, knownRecords.get(primaryKey), options);
      // The server may send a record twice in one answer.
      knownRecords.set(primaryKey, descriptor);
      const values = writtenValues(descriptor);
      const storedRow = storedRows.get(primaryKey);
      // A list that is opened again mostly contains the same values as before.
      if (storedRow && holdsValues(storedRow, values)) {
        descriptor.objectId = Number(storedRow.obj_id);
        unchangedIds.add(descriptor.objectId);
        continue;
      }
      storedRows.delete(primaryKey);
      if (storedRow) unchangedIds.delete(Number(storedRow.obj_id));
      changed.push(descriptor);
      writes.push(tx.execute(insertSql, [...values, objectType, primaryKey, descriptor.transientAsString()]));
    }
    const results = await Promise.all(writes);
    changed.forEach((descriptor, position) => {
      descriptor.objectId = Number(results[position]?.rows[0]?.obj_id);
    });
    await Promise.all([
      tx.execute(
        `INSERT OR IGNORE INTO object_access (obj_type, pri_key, obj_id) SELECT obj_type, pri_key, obj_id FROM object
          WHERE ${inKeys} AND data <> ''`,
        [objectType, keys],
      ),
      unchangedIds.size > 0 &&
        tx.execute('UPDATE object SET timestamp = ? WHERE obj_id IN (SELECT value FROM json_each(?))', [
          Date.now(),
          JSON.stringify([...unchangedIds]),
        ]),
      index && this._writeIndex(tx, index, descriptors, unchangedIds),
    ]);
  }

  /**
   * Like `updateObject`, but inside a transaction. Queued changes that the server has accepted must be removed first,
   * because the index includes all queued changes.
   */
  async _updateObject(tx: SqlTransaction, descriptor: ObjectDescrip, index: IndexTable): Promise<void> {
    const { objectId, objectType, primaryKey } = descriptor;
    const { rows } = await tx.execute('SELECT pri_key, is_favourite FROM object WHERE obj_id = ?', [objectId]);
    const [storedRow] = rows;
    if (!storedRow) return;
    const oldKey = textOf(storedRow.pri_key) ?? '';
    descriptor.isFavourite = textOf(storedRow.is_favourite) ?? null;
    if (oldKey !== primaryKey) await this.#removeDuplicate(tx, descriptor);
    await Promise.all([
      tx.execute(updateSql, [...writtenValues(descriptor), primaryKey, objectId]),
      tx.execute('UPDATE object_access SET pri_key = ? WHERE obj_id = ?', [primaryKey, objectId]),
      tx.execute(`UPDATE locations SET pri_key = ? WHERE ${hasKey}`, [primaryKey, objectType, oldKey]),
    ]);
    if (oldKey !== primaryKey) await index.remove(tx, oldKey);
    await this._writeIndex(tx, index, [descriptor]);
  }

  /** Returns an empty descriptor if the record doesn't exist or is deleted. */
  async _getObject(tx: SqlTransaction, reference: RecordReference): Promise<ObjectDescrip> {
    const [condition, params] = conditionOf(reference);
    const sql = `SELECT ${objectColumns} FROM object o WHERE ${condition} AND ${isAccessible} AND ${isNotDeleted}`;
    const { rows } = await tx.execute(sql, params);
    return toObjectDescrip(rows[0]);
  }

  /** Also removes the copies that the device stores under other names of the record's type. */
  async _deleteObject(tx: SqlTransaction, { objectType, primaryKey }: RecordKey): Promise<void> {
    const tables = ['object', 'record', 'object_access', 'locations'];
    await Promise.all(
      [objectType, ...getTypeAliases(objectType)].flatMap((name) => [
        ...tables.map((table) => tx.execute(`DELETE FROM ${table} WHERE ${hasKey}`, [name, primaryKey])),
        new IndexTable(name).remove(tx, primaryKey),
      ]),
    );
  }

  /** Counts one use of each record, but not again within `detailViewAccessInterval`. */
  async _updateObjectAccess(tx: SqlTransaction, objectIds: readonly number[]): Promise<void> {
    await tx.execute(
      `UPDATE object_access SET last_accessed = ?1, count = count + (last_accessed + ?2 < ?1)
        WHERE obj_id IN (SELECT value FROM json_each(?3))`,
      [Date.now(), Constants.detailViewAccessInterval * 1000, JSON.stringify(objectIds)],
    );
  }

  /**
   * Removes the copy that a list may have stored under the record's new key. The record with the old key stays, because
   * its id is in use.
   */
  async #removeDuplicate(tx: SqlTransaction, { objectId, objectType, primaryKey }: ObjectDescrip): Promise<void> {
    const duplicate = `SELECT obj_id FROM object WHERE ${hasKey}`;
    const params = [objectType, primaryKey];
    await Promise.all([
      tx.execute(`UPDATE pending_transaction_q SET obj_id = ? WHERE obj_id = (${duplicate})`, [objectId, ...params]),
      tx.execute(`DELETE FROM object_access WHERE obj_id = (${duplicate})`, params),
      tx.execute(`DELETE FROM object WHERE ${hasKey}`, params),
    ]);
  }

  /**
   * Lets local queries find records of one type by their values, including queued changes. Skips records with
   * `unchangedIds` unless they have queued changes: their values are already in the index.
   */
  async _writeIndex(
    tx: SqlTransaction,
    index: IndexTable,
    descriptors: readonly ObjectDescrip[],
    unchangedIds: ReadonlySet<number> = new Set(),
  ): Promise<void> {
    const ids = descriptors.map(({ objectId }) => objectId);
    const queued = await readQueuedChanges(tx, index.resource, ids);
    const records = descriptors.flatMap(({ objectId, primaryKey, payload }) => {
      const changed = queued.get(primaryKey);
      if (unchangedIds.has(objectId) && !changed) return [];
      return [{ primaryKey, payload: changed ? { ...payload, ...changed } : payload }];
    });
    await index.write(tx, records);
  }
}

/** Completes a record from the server with stored data that the server didn't send. */
export function completeFromStored(
  descriptor: ObjectDescrip,
  stored: ObjectDescrip | undefined,
  { merge, mayBeOutdated, type }: Omit<AddingOptions, 'index'>,
): void {
  const { payload } = descriptor;
  descriptor.isNew = payload !== null && !stored;
  // Reads the mark before the payload is merged, because the stored payload may contain an outdated one.
  const sentMark = payload && getFavoriteFieldValueFromPayload(payload, Constants.USER_FAVORITE_FIELD);
  descriptor.isFavourite = sentMark ?? stored?.isFavourite ?? 'n';
  descriptor.elasticPayload ??= stored?.elasticPayload ?? null;
  if (merge === false) descriptor.hasCanonical = 'y';
  if (!merge) return;
  descriptor.hasCanonical = stored?.hasCanonical ?? null;
  descriptor.isOnlyListed = mayBeOutdated === true && (!stored?.payload || stored.isOnlyListed);
  if (!mayBeOutdated || descriptor.isOnlyListed) {
    descriptor.payload = mergeData(payload ?? {}, stored?.payload, type);
    return;
  }
  // Either the list or the stored record may be outdated. Only reading the record itself can tell which.
  const [listed, storedValues] = [payload ?? {}, stored?.payload ?? {}];
  const differences = findDifferences(listed, storedValues, type);
  if (differences.length > 0) checkRecord.current(descriptor, differences);
  descriptor.payload = addMissingValues(listed, storedValues);
}
