import type { SqlResult, SqlRow, SqlTransaction, SqlValue } from 'platform';
import { Constants } from '../../constants/index.ts';
import { getFavoriteFieldValueFromPayload } from '../../model/favorites.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { addMissingValues, findDifferences, mergeData } from '../../util/merge.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { textOf } from '../db/values.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import { checkRecord } from '../hooks.ts';
import { IndexTable } from './indexTable.ts';
import { isKept, isListed, objectColumns, toObjectDescrip } from './objects.ts';
import { readQueuedChanges } from './queuedChanges.ts';

export interface AddingOptions {
  /**
   * True for records that may lack attributes: what is kept of these stays. False for records that came in one piece.
   * Neither for items of child collections.
   */
  readonly merge?: boolean;
  /**
   * Whether the answer may show the records as they were before their last change: a search index lags behind, and a long list
   * can arrive after a later look at one of its records.
   */
  readonly mayBeOutdated?: boolean;
  /** Tells the items of child collections apart while they are merged. */
  readonly type?: TypeDefinition | undefined;
  /** Undefined for items of child collections. */
  readonly index?: IndexTable;
}

interface RecordKey {
  readonly objectType: string;
  readonly primaryKey: string;
}

/** Without an object id, type and key say which record is meant. */
type RecordReference = RecordKey & { readonly objectId: number };

const ofKey = 'obj_type = ? AND pri_key = ?';

export function conditionOf({
  objectId,
  objectType,
  primaryKey,
}: RecordReference): readonly [string, readonly SqlValue[]] {
  return objectId > 0 ? ['o.obj_id = ?', [objectId]] : ['o.obj_type = ? AND o.pri_key = ?', [objectType, primaryKey]];
}

const writtenColumns = [
  'parent_key',
  'timestamp',
  'data',
  'etag',
  'has_canonical',
  'is_only_listed',
  'is_favourite',
  'elastic_data',
] as const;

function writtenValues(descriptor: ObjectDescrip): readonly SqlValue[] {
  return [
    descriptor.parentKey,
    Date.now(),
    descriptor.payloadAsString(),
    descriptor.etag,
    descriptor.hasCanonical ?? 'n',
    descriptor.isOnlyListed ? 'y' : null,
    descriptor.isFavourite ?? 'n',
    descriptor.getElasticPlayLoadAsString() || null,
  ];
}

/** Whether a stored record has these values, whenever it got them. */
const holdsValues = (row: SqlRow, values: readonly SqlValue[]) =>
  writtenColumns.every((name, at) => name === 'timestamp' || row[name] === values[at]);

const addRecord = `INSERT INTO object (${writtenColumns.join(', ')}, obj_type, pri_key, transient_data)
  VALUES (${'?, '.repeat(writtenColumns.length)}?, ?, ?)
  ON CONFLICT (obj_type, pri_key) DO UPDATE SET ${writtenColumns.map((name) => `${name} = excluded.${name}`).join(', ')}
  RETURNING obj_id`;

const updateRecord = `UPDATE object SET ${writtenColumns.map((name) => `${name} = ?`).join(', ')}, pri_key = ?
  WHERE obj_id = ?`;

/** The cached records, one by one and by key. */
export class CachedRecords {
  constructor(private readonly database: MobileDatabase) {}

  /** Stores a record that the server sent, as `_addObjects` does, and returns its object id. */
  async addObject(descriptor: ObjectDescrip, merge: boolean, type: TypeDefinition | undefined): Promise<number> {
    const index = await IndexTable.of(descriptor.objectType);
    await this.database.transaction('addObject', (tx) => this._addObjects(tx, [descriptor], { merge, type, index }));
    return descriptor.objectId;
  }

  /** Rewrites the record with the descriptor's object id, which may get another key: the server's for a local one. */
  async updateObject(descriptor: ObjectDescrip): Promise<void> {
    const index = await IndexTable.of(descriptor.objectType);
    await this.database.transaction('updateObject', (tx) => this._updateObject(tx, descriptor, index));
  }

  /** An empty descriptor when there is no such record, or when it is deleted. */
  async getObject(reference: ObjectDescrip, countsAccess = false): Promise<ObjectDescrip> {
    const found = await this.database.transaction('getObject', (tx) => this._getObject(tx, reference));
    if (countsAccess && found.objectId > 0) await this.countUse([found]);
    return found;
  }

  async deleteObject(key: RecordKey): Promise<void> {
    await this.database.transaction('deleteObject', (tx) => this._deleteObject(tx, key));
  }

  async updateObjectAccess(reference: RecordReference): Promise<void> {
    await this.database.transaction('updateObjectAccess', async (tx) => {
      const [condition, params] = conditionOf(reference);
      const { rows } = await tx.execute(`SELECT o.obj_id FROM object o WHERE ${condition}`, params);
      const ids = rows.map(({ obj_id }) => Number(obj_id));
      await this._updateObjectAccess(tx, ids);
    });
  }

  /** Counts a use of records that were read. Never fails: they can be shown on a device without room for the count. */
  async countUse(records: readonly ObjectDescrip[]): Promise<void> {
    const ids = records.map(({ objectId }) => objectId);
    const counting = this.database.transaction('updateObjectAccess', (tx) => this._updateObjectAccess(tx, ids));
    // The database has logged it.
    await counting.catch(() => {});
  }

  /** The records with these keys, in no order. Incomplete keys are passed over. */
  async getSearchedObjects(keys: readonly Partial<RecordKey>[]): Promise<readonly ObjectDescrip[]> {
    const pairs = keys.flatMap(({ objectType, primaryKey }) =>
      objectType && primaryKey ? [[objectType, String(primaryKey)]] : [],
    );
    if (pairs.length === 0) return [];
    const sql = `SELECT ${objectColumns} FROM json_each(?) pair JOIN object o
      ON o.obj_type = pair.value ->> 0 AND o.pri_key = pair.value ->> 1 WHERE ${isKept}`;
    const { rows } = await this.database.execute('getSearchedObjects', sql, [JSON.stringify(pairs)]);
    return rows.map(toObjectDescrip);
  }

  /** The items of one child collection, such as "accounts.Note", that belong to one record. */
  async getChildObjectsForParent(childObjectType: string, parentKey: string): Promise<readonly ObjectDescrip[]> {
    const sql = `SELECT ${objectColumns} FROM object o WHERE o.parent_key = ? AND o.obj_type = ?`;
    const { rows } = await this.database.execute('getChildObjectsForParent', sql, [parentKey, childObjectType]);
    return rows.map(toObjectDescrip);
  }

  /** Lets local queries find the resource's records. `extra` are the types of further attributes by name. */
  async createIndicesTableForResource(resource: string, extra?: ReadonlyMap<string, string>): Promise<void> {
    const index = await IndexTable.of(resource, extra);
    await this.database.transaction('createIndicesTableForResource', (tx) => index.prepare(tx));
  }

  /** The values that a record is found by; null when there are none. */
  getObjectIndicesForPrimaryKey({ objectType, primaryKey }: RecordKey): Promise<SqlRow | null> {
    return this.database.transaction('getObjectIndicesForPrimaryKey', (tx) =>
      new IndexTable(objectType).read(tx, primaryKey),
    );
  }

  /**
   * Stores records of one type as the server sent them, and gives the descriptors their object ids. Favourite marks and
   * search-service values that the server did not send stay.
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
    const stored = new Map(rows.map((row) => [textOf(row.pri_key), row]));
    // What nobody merges need not be decoded.
    const known = new Map(
      rows.map((row) => [textOf(row.pri_key), toObjectDescrip(options.merge ? row : { ...row, data: '' })]),
    );
    const repeated = new Set<number>();
    const changed: ObjectDescrip[] = [];
    const writes: Promise<SqlResult>[] = [];
    for (const descriptor of descriptors) {
      const { primaryKey } = descriptor;
      complete(descriptor, known.get(primaryKey), options);
      // The server may send a record twice in one answer.
      known.set(primaryKey, descriptor);
      const values = writtenValues(descriptor);
      const before = stored.get(primaryKey);
      // A list that is opened again mostly says what it said before.
      if (before && holdsValues(before, values)) {
        descriptor.objectId = Number(before.obj_id);
        repeated.add(descriptor.objectId);
        continue;
      }
      stored.delete(primaryKey);
      if (before) repeated.delete(Number(before.obj_id));
      changed.push(descriptor);
      writes.push(tx.execute(addRecord, [...values, objectType, primaryKey, descriptor.transientAsString()]));
    }
    const results = await Promise.all(writes);
    changed.forEach((descriptor, place) => {
      descriptor.objectId = Number(results[place]?.rows[0]?.obj_id);
    });
    await Promise.all([
      tx.execute(
        `INSERT OR IGNORE INTO object_access (obj_type, pri_key, obj_id) SELECT obj_type, pri_key, obj_id FROM object
          WHERE ${inKeys} AND data <> ''`,
        [objectType, keys],
      ),
      repeated.size > 0 &&
        tx.execute('UPDATE object SET timestamp = ? WHERE obj_id IN (SELECT value FROM json_each(?))', [
          Date.now(),
          JSON.stringify([...repeated]),
        ]),
      index && this._writeIndex(tx, index, descriptors, repeated),
    ]);
  }

  /**
   * `updateObject` inside a transaction. Queued changes that the server has taken must be gone before: the record is
   * found by what is still queued.
   */
  async _updateObject(tx: SqlTransaction, descriptor: ObjectDescrip, index: IndexTable): Promise<void> {
    const { objectId, objectType, primaryKey } = descriptor;
    const { rows } = await tx.execute('SELECT pri_key, is_favourite FROM object WHERE obj_id = ?', [objectId]);
    const [old] = rows;
    if (!old) return;
    const oldKey = textOf(old.pri_key) ?? '';
    descriptor.isFavourite = textOf(old.is_favourite) ?? null;
    if (oldKey !== primaryKey) await this.#makeRoom(tx, descriptor);
    await Promise.all([
      tx.execute(updateRecord, [...writtenValues(descriptor), primaryKey, objectId]),
      tx.execute('UPDATE object_access SET pri_key = ? WHERE obj_id = ?', [primaryKey, objectId]),
      tx.execute(`UPDATE locations SET pri_key = ? WHERE ${ofKey}`, [primaryKey, objectType, oldKey]),
    ]);
    if (oldKey !== primaryKey) await index.remove(tx, oldKey);
    await this._writeIndex(tx, index, [descriptor]);
  }

  /** An empty descriptor when there is no such record, or when it is deleted. */
  async _getObject(tx: SqlTransaction, reference: ObjectDescrip): Promise<ObjectDescrip> {
    const [condition, params] = conditionOf(reference);
    const sql = `SELECT ${objectColumns} FROM object o WHERE ${condition} AND ${isListed} AND ${isKept}`;
    const { rows } = await tx.execute(sql, params);
    return toObjectDescrip(rows[0]);
  }

  async _deleteObject(tx: SqlTransaction, { objectType, primaryKey }: RecordKey): Promise<void> {
    const tables = ['object', 'record', 'object_access', 'locations'];
    await Promise.all([
      ...tables.map((table) => tx.execute(`DELETE FROM ${table} WHERE ${ofKey}`, [objectType, primaryKey])),
      new IndexTable(objectType).remove(tx, primaryKey),
    ]);
  }

  /** Counts one use of each record, but not again within `detailViewAccessInterval`. */
  async _updateObjectAccess(tx: SqlTransaction, objectIds: readonly number[]): Promise<void> {
    await tx.execute(
      `UPDATE object_access SET last_accessed = ?1, count = count + (last_accessed + ?2 < ?1)
        WHERE obj_id IN (SELECT value FROM json_each(?3))`,
      [Date.now(), Constants.detailViewAccessInterval * 1000, JSON.stringify(objectIds)],
    );
  }

  /** A list may have brought the record under its new key already. The one with the old key stays: its id is in use. */
  async #makeRoom(tx: SqlTransaction, { objectId, objectType, primaryKey }: ObjectDescrip): Promise<void> {
    const double = `SELECT obj_id FROM object WHERE ${ofKey}`;
    const params = [objectType, primaryKey];
    await Promise.all([
      tx.execute(`UPDATE pending_transaction_q SET obj_id = ? WHERE obj_id = (${double})`, [objectId, ...params]),
      tx.execute(`DELETE FROM object_access WHERE obj_id = (${double})`, params),
      tx.execute(`DELETE FROM object WHERE ${ofKey}`, params),
    ]);
  }

  /**
   * Lets local queries find records of one type as the user left them. Of the `repeated` ones, by their object ids, the
   * values are there already, unless changes wait that are not in them.
   */
  async _writeIndex(
    tx: SqlTransaction,
    index: IndexTable,
    descriptors: readonly ObjectDescrip[],
    repeated: ReadonlySet<number> = new Set(),
  ): Promise<void> {
    const ids = descriptors.map(({ objectId }) => objectId);
    const queued = await readQueuedChanges(tx, index.resource, ids);
    const records = descriptors.flatMap(({ objectId, primaryKey, payload }) => {
      const changed = queued.get(primaryKey);
      if (repeated.has(objectId) && !changed) return [];
      return [{ primaryKey, payload: changed ? { ...payload, ...changed } : payload }];
    });
    await index.write(tx, records);
  }
}

/** Adds to a record from the server what is kept of it and was not sent. */
export function complete(
  descriptor: ObjectDescrip,
  known: ObjectDescrip | undefined,
  { merge, mayBeOutdated, type }: Omit<AddingOptions, 'index'>,
): void {
  const { payload } = descriptor;
  descriptor.isNew = payload !== null && !known;
  // Of what was sent, before it is merged: the mark may have been changed since the server said it last.
  const sentMark = payload && getFavoriteFieldValueFromPayload(payload, Constants.USER_FAVORITE_FIELD);
  descriptor.isFavourite = sentMark ?? known?.isFavourite ?? 'n';
  descriptor.elasticPayload ??= known?.elasticPayload ?? null;
  if (merge === false) descriptor.hasCanonical = 'y';
  if (!merge) return;
  descriptor.hasCanonical = known?.hasCanonical ?? null;
  descriptor.isOnlyListed = mayBeOutdated === true && (!known?.payload || known.isOnlyListed);
  if (!mayBeOutdated || descriptor.isOnlyListed) {
    descriptor.payload = mergeData(payload ?? {}, known?.payload, type);
    return;
  }
  // Either the list or the device may be outdated. Only reading the record itself can tell.
  const [listed, stored] = [payload ?? {}, known?.payload ?? {}];
  const differences = findDifferences(listed, stored, type);
  if (differences.length > 0) checkRecord.current(descriptor, differences);
  descriptor.payload = addMissingValues(listed, stored);
}
