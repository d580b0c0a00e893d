import type { SqlTransaction } from 'platform';
import { records } from '../../constants/records.ts';
import { generateUID } from '../../util/ids.ts';
import { getPrimaryKeyFromObjectId, nameItemKey } from '../../util/keys.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { insert, replace } from '../db/statements.ts';
import { numberOf, textOf } from '../db/values.ts';
import type { ObjectDescrip } from '../descriptors/objectDescrip.ts';
import type { NewRecord } from '../newRecords.ts';
import { toStoredColumns } from './records.ts';

/** Maps the keys of records that were created offline to the keys that the server assigned later. */
export class LocalKeys {
  constructor(private readonly database: MobileDatabase) {}

  addToLocalKeyMap = async (localKey: string, remoteKey: string): Promise<void> => {
    await this.database.transaction('addToLocalKeyMap', (tx) => this._addToLocalKeyMap(tx, localKey, remoteKey));
  };

  /**
   * Returns null if the server hasn't assigned a key, or after a read error. Writes with the local key then stay in the
   * queue.
   */
  getRemoteKeyForLocalKey = async (localKey: string): Promise<string | null> => {
    const sql = 'SELECT remote_key FROM local_key_map WHERE local_key = ?';
    const reading = this.database.execute('getRemoteKeyForLocalKey', sql, [localKey]);
    const result = await reading.catch(() => undefined);
    return textOf(result?.rows[0]?.remote_key) ?? null;
  };

  /** Returns the record's current key. If the record is no longer stored, returns the key that the server assigned. */
  getPrimaryKeyForObjectId = async (objectId: number | string): Promise<string | null> => {
    const { rows } = await this.database.execute(
      'getPrimaryKeyForObjectId',
      `SELECT coalesce((SELECT pri_key FROM object WHERE obj_id = ?),
        (SELECT remote_key FROM local_key_map WHERE local_key = ?)) AS pri_key`,
      [objectId, getPrimaryKeyFromObjectId(objectId)],
    );
    return textOf(rows[0]?.pri_key) ?? null;
  };

  getObjectIdForPrimaryKey = async (objectType: string, primaryKey: string): Promise<number | null> => {
    const sql = 'SELECT obj_id FROM object WHERE obj_type = ? AND pri_key = ?';
    const { rows } = await this.database.execute('getObjectIdForPrimaryKey', sql, [objectType, primaryKey]);
    return numberOf(rows[0]?.obj_id) ?? null;
  };

  /** Returns the records that were created on this device and that the server has received, newest first. */
  getCreatedRecords = async (): Promise<readonly NewRecord[]> => {
    const { rows } = await this.database.execute(
      'getCreatedRecords',
      `SELECT o.obj_type, o.pri_key, k.timestamp FROM
        (SELECT * FROM local_key_map WHERE instr(local_key, '/') = 0 ORDER BY timestamp DESC LIMIT 100) k
        JOIN object o ON o.obj_id = CAST(substr(k.local_key, ?) AS INTEGER) AND o.pri_key = k.remote_key
        ORDER BY k.timestamp DESC`,
      [records.OFFLINE_LOCAL_RECORD_PRIMARY_KEY_PREFIX.length + 1],
    );
    return rows.map(({ obj_type, pri_key, timestamp }) => ({
      objectType: textOf(obj_type) ?? '',
      primaryKey: textOf(pri_key) ?? '',
      savedAt: numberOf(timestamp) ?? 0,
    }));
  };

  /** Returns the local keys of those items of the record for which the device knows the server's keys. */
  async _getCreatedItems(tx: SqlTransaction, recordKey: string): Promise<ReadonlySet<string>> {
    const prefix = nameItemKey(recordKey, '');
    const { rows } = await tx.execute('SELECT local_key FROM local_key_map WHERE instr(local_key, ?) = 1', [prefix]);
    return new Set(rows.map(({ local_key }) => String(local_key).slice(prefix.length)));
  }

  async _addToLocalKeyMap(tx: SqlTransaction, localKey: string, remoteKey: string): Promise<void> {
    const row = { local_key: localKey, remote_key: remoteKey, timestamp: Date.now() };
    await tx.execute(...replace('local_key_map', row));
  }

  /** Stores a record that the server doesn't know yet, and assigns its local key. */
  async _addObjectLocally(tx: SqlTransaction, descriptor: ObjectDescrip): Promise<void> {
    const { objectType } = descriptor;
    descriptor.payload ??= {};
    descriptor.isFavourite = 'n';
    const { insertId } = await tx.execute(
      ...insert('object', {
        ...toStoredColumns(descriptor),
        obj_type: objectType,
        // The local key contains the id, which is only known after inserting. This one is temporary.
        pri_key: getPrimaryKeyFromObjectId(generateUID()),
        transient_data: descriptor.transientAsString(),
      }),
    );
    descriptor.objectId = insertId;
    descriptor.primaryKey = getPrimaryKeyFromObjectId(insertId);
    const access = {
      obj_type: objectType,
      pri_key: descriptor.primaryKey,
      last_accessed: Date.now(),
      obj_id: insertId,
    };
    await Promise.all([
      tx.execute('UPDATE object SET pri_key = ? WHERE obj_id = ?', [descriptor.primaryKey, insertId]),
      tx.execute(...insert('object_access', access)),
    ]);
  }
}
