import type { SqlRow } from 'platform';
import { Constants } from '../../constants/index.ts';
import { isAndroid, isOnDevice } from '../../device/device.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { mergeData } from '../../util/merge.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { numberOf, textOf } from '../db/values.ts';
import { CalendarSyncRecord } from '../descriptors/calendarSyncRecord.ts';
import { encodeJSON } from '../descriptors/json.ts';

const {
  CALENDAR_SYNC_STATE_PENDING: pending,
  CALENDAR_SYNC_STATE_PROCESSED: processed,
  CALENDAR_STATE_TYPE_UPSYNC: upsync,
  CALENDAR_STATE_TYPE_DOWNSYNC: downsync,
} = Constants;

/** The appointments of the device's own calendar, and how far they are in step with the server. */
export class CalendarSync {
  constructor(private readonly database: MobileDatabase) {}

  /** Keeps appointments of the device that are new or changed, to be sent to the server. */
  async insertNativeAppointments(records: readonly CalendarSyncRecord[], type: TypeDefinition): Promise<void> {
    const known = await this.#getAppointmentsByDeviceId(records.map(({ deviceId }) => deviceId));
    const changed = records.flatMap((record) => {
      const before = known.get(record.deviceId);
      if (before && !isNewer(record, before)) return [];
      const data = mergeData(record.getData(), before?.data, type);
      return [[record.deviceId, encodeJSON(data), record.deviceLastModifiedTimestamp || null]];
    });
    if (changed.length === 0) return;
    await this.database.execute(
      'insertNativeAppointments',
      `INSERT INTO calendar_sync (device_id, data, device_last_modified, upsync_state)
        SELECT value ->> 0, value ->> 1, value ->> 2, '${pending}' FROM json_each(?) WHERE TRUE
        ON CONFLICT (device_id) DO UPDATE SET data = excluded.data, device_last_modified = excluded.device_last_modified,
          upsync_state = excluded.upsync_state, downsync_state = NULL`,
      [JSON.stringify(changed)],
    );
  }

  async getAppointmentsBySyncState(
    column: typeof upsync | typeof downsync,
    states: readonly string[] = [pending, processed],
  ): Promise<readonly CalendarSyncRecord[]> {
    const { rows } = await this.database.execute(
      'getAppointmentsBySyncState',
      `SELECT * FROM calendar_sync WHERE CASE ? WHEN '${upsync}' THEN upsync_state WHEN '${downsync}' THEN downsync_state
        END IN (SELECT value FROM json_each(?))`,
      [column, JSON.stringify(states)],
    );
    return rows.map(toCalendarSyncRecord);
  }

  /** Remembers which cached appointment it is. */
  async updateAppointmentObjectId({ calendarId, objectId }: CalendarSyncRecord): Promise<void> {
    const sql = 'UPDATE calendar_sync SET obj_id = ? WHERE calendar_id = ?';
    await this.database.execute('updateAppointmentObjectId', sql, [objectId, calendarId]);
  }

  /** The server took the appointment. */
  async updateAppointment({ calendarId, objectId, serverLastModifiedEtag }: CalendarSyncRecord): Promise<void> {
    const sql = `UPDATE calendar_sync SET obj_id = ?, server_last_modified = ?, upsync_state = '${processed}'
      WHERE calendar_id = ?`;
    await this.database.execute('updateAppointment', sql, [objectId, serverLastModifiedEtag || null, calendarId]);
  }

  async #getAppointmentsByDeviceId(deviceIds: readonly string[]): Promise<ReadonlyMap<string, CalendarSyncRecord>> {
    const sql = 'SELECT * FROM calendar_sync WHERE device_id IN (SELECT value FROM json_each(?))';
    const { rows } = await this.database.execute('getAppointmentsByDeviceId', sql, [JSON.stringify(deviceIds)]);
    return new Map(rows.map((row) => [textOf(row.device_id) ?? '', toCalendarSyncRecord(row)]));
  }
}

/** Some Android calendars don't say when an appointment changed, and browsers never do. */
function isNewer(record: CalendarSyncRecord, before: CalendarSyncRecord): boolean {
  const time = record.deviceLastModifiedTimestamp;
  if (!isOnDevice()) return true;
  return time ? time > (before.deviceLastModifiedTimestamp ?? 0) : isAndroid();
}

function toCalendarSyncRecord(row: SqlRow): CalendarSyncRecord {
  const record = new CalendarSyncRecord();
  record.calendarId = numberOf(row.calendar_id) ?? 0;
  record.deviceId = textOf(row.device_id) ?? '';
  record.deviceLastModifiedTimestamp = numberOf(row.device_last_modified) ?? null;
  record.serverLastModifiedEtag = textOf(row.server_last_modified) ?? null;
  record.dataFromString(textOf(row.data));
  record.upsyncState = textOf(row.upsync_state) ?? null;
  record.downsyncState = textOf(row.downsync_state) ?? null;
  record.objectId = numberOf(row.obj_id) ?? 0;
  return record;
}
