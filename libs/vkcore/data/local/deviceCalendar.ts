import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { CalendarSyncRecord } from '../../offline/descriptors/calendarSyncRecord.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordValues } from '../../util/values.ts';

/** An appointment of the device's own calendar, with the values that it has as a record. */
export interface DeviceEvent {
  readonly id?: string;
  readonly data?: RecordValues;
  /** Milliseconds since 1970, or a date-time as the device writes it. */
  readonly lastModifiedDate?: number | string;
}

export async function storeEvents(manager: PersistenceManager, events: readonly DeviceEvent[]): Promise<void> {
  const type = (await MetadataProvider.getInstance()).findType('appointments');
  const records = events.filter((event) => Object.keys(event).length > 0).map(toRecord);
  if (type && records.length > 0) await manager.insertNativeAppointments(records, type);
}

function toRecord({ id = '', data, lastModifiedDate = '' }: DeviceEvent): CalendarSyncRecord {
  const record = new CalendarSyncRecord();
  record.setData(data);
  record.setDeviceId(id);
  record.setDeviceLastModifiedTimestamp(new Date(lastModifiedDate).getTime() || null);
  return record;
}
