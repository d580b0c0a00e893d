import type { RecordValues } from '../../util/values.ts';
import { withAccessors } from './accessors.ts';

class AppointmentFields {
  calendarId = 0;
  deviceId = '';
  deviceLastModifiedTimestamp: number | null = null;
  serverLastModifiedEtag: string | null = null;
  data: RecordValues | null = null;
  upsyncState: string | null = null;
  downsyncState: string | null = null;
  /** Id of the cached appointment. 0 until there is one. */
  objectId = 0;

  getData(): RecordValues {
    return this.data ?? {};
  }

  setData(data: RecordValues | null | undefined): void {
    this.data = data ?? {};
  }
}

/** An appointment in the device's calendar, with its sync state. */
export class CalendarSyncRecord extends withAccessors(AppointmentFields) {
  toJson(): Omit<AppointmentFields, 'deviceId' | 'getData' | 'setData'> & { readonly id: string } {
    const { deviceId: id, ...others }: CalendarSyncRecord = this;
    return { id, ...others };
  }
}
