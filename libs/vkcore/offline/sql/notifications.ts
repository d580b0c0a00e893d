import type { SqlRow } from 'platform';
import { Constants } from '../../constants/index.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { type ColumnValues, insert } from '../db/statements.ts';

const lifetimeInMs = 30 * Constants.MS_IN_A_DAY;

/** Notifications that the app has shown or has scheduled. Errors during the cleanup are only logged. */
export class Notifications {
  constructor(private readonly database: MobileDatabase) {}

  /** `kind` is "push" for received messages. Returns the sequence number, or -1 after an error. */
  addNotification = async (
    entityId: string,
    time: Date,
    kind: string,
    header: string,
    message?: string,
    objectType?: string,
    primaryKey?: string | number,
  ): Promise<number> => {
    const row: ColumnValues<'notifications'> = {
      entity_id: entityId,
      timestamp: time.getTime(),
      notif_type: kind,
      pri_key: primaryKey ? String(primaryKey) : null,
      obj_type: objectType ?? null,
      // The texts may contain data of records, so they are only stored if records may be.
      ...((await isOfflineReadEnabled()) && { header, message: message ?? null }),
    };
    const adding = this.database.execute('Error trying to add notification.  ERROR: ', ...insert('notifications', row));
    return adding.then(
      ({ insertId }) => insertId,
      () => -1,
    );
  };

  deleteNotifications = async (seqNos: readonly number[]): Promise<void> => {
    const sql = 'DELETE FROM notifications WHERE seq_no IN (SELECT value FROM json_each(?))';
    await this.database.execute('deleteNotifications', sql, [JSON.stringify(seqNos)]).catch(() => {});
  };

  /** Deletes notifications that are more than 30 days old. */
  deleteExpiredNotifications = async (): Promise<void> => {
    const sql = 'DELETE FROM notifications WHERE timestamp < ?';
    await this.database.execute('deleteExpiredNotifications', sql, [Date.now() - lifetimeInMs]).catch(() => {});
  };

  getAllNotifications = (): Promise<readonly SqlRow[]> => this.#select('getAllNotifications', 'TRUE');

  /** Returns the notifications whose time has come. */
  getFiredNotifications = (): Promise<readonly SqlRow[]> =>
    this.#select('getFiredNotifications', 'timestamp < ?', Date.now());

  getAllPushNotifications = (): Promise<readonly SqlRow[]> =>
    this.#select('getAllPushNotifications', "notif_type = 'push'");

  /**
   * Returns the sequence numbers of the notifications about an entity, optionally only those with this time or record
   * key.
   */
  lookupNotifications = async (
    entityId: string,
    time?: Date,
    primaryKey?: string | number,
  ): Promise<readonly number[]> => {
    const rows = await this.#select(
      'lookupNotifications',
      'entity_id = ?1 AND timestamp = coalesce(?2, timestamp) AND (?3 IS NULL OR pri_key = ?3)',
      entityId,
      time?.getTime() ?? null,
      primaryKey ? String(primaryKey) : null,
    );
    return rows.map(({ seq_no }) => Number(seq_no));
  };

  /** Does nothing without a key. */
  updateNotificationData = async (
    entityId: string,
    time: Date,
    header: string,
    message: string,
    primaryKey?: string | number,
  ): Promise<void> => {
    if (!primaryKey) return;
    const sql = 'UPDATE notifications SET timestamp = ?, header = ?, message = ? WHERE entity_id = ? AND pri_key = ?';
    const params = [time.getTime(), header, message, entityId, String(primaryKey)];
    await this.database.execute('updateNotificationData', sql, params);
  };

  async #select(
    operation: string,
    condition: string,
    ...params: (string | number | null)[]
  ): Promise<readonly SqlRow[]> {
    const sql = `SELECT * FROM notifications WHERE ${condition} ORDER BY seq_no`;
    return (await this.database.execute(operation, sql, params)).rows;
  }
}
