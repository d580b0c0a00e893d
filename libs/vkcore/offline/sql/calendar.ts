/*
 * Tracks each appointment of the device as a row of `calendar_sync`, with one state for each
 * direction of the sync. An appointment enters as pending through `insertNativeAppointments`, is
 * picked up with `getAppointmentsBySyncState`, and becomes processed when `updateAppointment`
 * stores the server's object id and etag. A later change on the device sets the same row back to
 * pending, but keeps that id and etag. Inserts find the row by device id, updates by calendar id.
 */
import type { SqlRow } from 'platform';
import { Constants } from '../../constants/index.ts';
import { isAndroid, isOnDevice } from '../../device/device.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { mergeData } from '../../util/merge.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { readFields } from '../db/statements.ts';
import { textOf } from '../db/values.ts';
import { CalendarSyncRecord } from '../descriptors/calendarSyncRecord.ts';
import { encodeJSON } from '../descriptors/json.ts';

/**
 * These values are written into the SQL below as literals, not bound, so they must not contain
 * quotes.
 */
const {
  CALENDAR_SYNC_STATE_PENDING: pending,
  CALENDAR_SYNC_STATE_PROCESSED: processed,
  CALENDAR_STATE_TYPE_UPSYNC: upsync,
  CALENDAR_STATE_TYPE_DOWNSYNC: downsync,
} = Constants;

/** The appointments of the device's own calendar, and whether they were synced with the server. */
export class CalendarSync {
  constructor(private readonly database: MobileDatabase) {}

  /** Stores new and changed appointments of the device, and marks them to be sent to the server. */
  insertNativeAppointments = async (records: readonly CalendarSyncRecord[], type: TypeDefinition): Promise<void> => {
    // The stored rows are needed twice: to skip appointments that haven't changed, and as the base
    // into which the new data is merged.
    const storedRecords = await this.#getAppointmentsByDeviceId(records.map(({ deviceId }) => deviceId));
    const changed = records.flatMap((record) => {
      const stored = storedRecords.get(record.deviceId);
      if (stored && !isNewer(record, stored)) return [];
      const data = mergeData(record.getData(), stored?.data, type);
      // The order must match `value ->> 0` to `value ->> 2` in the statement. A change time of 0
      // is stored as NULL, which means unknown.
      return [[record.deviceId, encodeJSON(data), record.deviceLastModifiedTimestamp || null]];
    });
    if (changed.length === 0) return;
    // SQLite needs `WHERE TRUE` here: without it, the parser takes `ON CONFLICT` after a `SELECT`
    // for the `ON` of a join.
    await this.database.execute(
      'insertNativeAppointments',
      `INSERT INTO calendar_sync (device_id, data, device_last_modified, upsync_state)
        SELECT value ->> 0, value ->> 1, value ->> 2, '${pending}' FROM json_each(?) WHERE TRUE
        ON CONFLICT (device_id) DO UPDATE SET data = excluded.data, device_last_modified = excluded.device_last_modified,
          upsync_state = excluded.upsync_state, downsync_state = NULL`,
      [JSON.stringify(changed)],
    );
  };

  getAppointmentsBySyncState = async (
    column: typeof upsync | typeof downsync,
    states: readonly string[] = [pending, processed],
  ): Promise<readonly CalendarSyncRecord[]> => {
    // The `CASE` picks the column by a bound value, so the name never becomes part of the SQL.
    // Rows whose state is NULL match no list of states.
    const { rows } = await this.database.execute(
      'getAppointmentsBySyncState',
      `SELECT * FROM calendar_sync WHERE CASE ? WHEN '${upsync}' THEN upsync_state WHEN '${downsync}' THEN downsync_state
        END IN (SELECT value FROM json_each(?))`,
      [column, JSON.stringify(states)],
    );
    return rows.map(toCalendarSyncRecord);
  };

  /** Stores which cached record the appointment belongs to. */
  updateAppointmentObjectId = async ({ calendarId, objectId }: CalendarSyncRecord): Promise<void> => {
    // Leaves the sync state alone, so a pending appointment is still sent afterwards.
    const sql = 'UPDATE calendar_sync SET obj_id = ? WHERE calendar_id = ?';
    await this.database.execute('updateAppointmentObjectId', sql, [objectId, calendarId]);
  };

  /** Marks an appointment as sent after the server has accepted it. */
  updateAppointment = async ({ calendarId, objectId, serverLastModifiedEtag }: CalendarSyncRecord): Promise<void> => {
    const sql = `UPDATE calendar_sync SET obj_id = ?, server_last_modified = ?, upsync_state = '${processed}'
      WHERE calendar_id = ?`;
    await this.database.execute('updateAppointment', sql, [objectId, serverLastModifiedEtag || null, calendarId]);
  };

  async #getAppointmentsByDeviceId(deviceIds: readonly string[]): Promise<ReadonlyMap<string, CalendarSyncRecord>> {
    // All ids travel as one JSON parameter, so their number isn't bound by SQLite's limit on
    // parameters.
    const sql = 'SELECT * FROM calendar_sync WHERE device_id IN (SELECT value FROM json_each(?))';
    const { rows } = await this.database.execute('getAppointmentsByDeviceId', sql, [JSON.stringify(deviceIds)]);
    return new Map(rows.map((row) => [textOf(row.device_id) ?? '', toCalendarSyncRecord(row)]));
  }
}

/**
 * Whether the appointment has changed on the device. If the calendar doesn't say when, assumes that it has: some
 * Android calendars don't, and browsers never do.
 */
function isNewer(record: CalendarSyncRecord, stored: CalendarSyncRecord): boolean {
  // With 5 stored, 6 is newer, but 5 is not. If no time was stored, it counts as 0, so any
  // positive time is newer. A missing time or 0 means changed on Android and unchanged on iOS.
  const changedAt = record.deviceLastModifiedTimestamp;
  if (!isOnDevice()) return true;
  return changedAt ? changedAt > (stored.deviceLastModifiedTimestamp ?? 0) : isAndroid();
}

function toCalendarSyncRecord(row: SqlRow): CalendarSyncRecord {
  const record = readFields(new CalendarSyncRecord(), row, {
    calendarId: 'calendar_id',
    deviceId: 'device_id',
    deviceLastModifiedTimestamp: 'device_last_modified',
    serverLastModifiedEtag: 'server_last_modified',
    upsyncState: 'upsync_state',
    downsyncState: 'downsync_state',
    objectId: 'obj_id',
  });
  // The data is JSON in a single column, so the record has to parse it itself, apart from the
  // plain fields.
  record.dataFromString(textOf(row.data));
  return record;
}
