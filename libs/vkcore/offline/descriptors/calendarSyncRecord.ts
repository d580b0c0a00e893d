import type { RecordValues } from '../../util/values.ts';
import { decodeValues, encodeJSON } from './json.ts';

/** An appointment in the device's calendar, with its sync state. */
export class CalendarSyncRecord {
  calendarId = 0;
  deviceId = '';
  deviceLastModifiedTimestamp: number | null = null;
  serverLastModifiedEtag: string | null = null;
  data: RecordValues | null = null;
  upsyncState: string | null = null;
  downsyncState: string | null = null;
  /** Id of the cached appointment. 0 until there is one. */
  objectId = 0;

  getCalendarId(): number {
    return this.calendarId;
  }

  setCalendarId(calendarId: number): void {
    this.calendarId = calendarId;
  }

  getDeviceId(): string {
    return this.deviceId;
  }

  setDeviceId(deviceId: string): void {
    this.deviceId = deviceId;
  }

  getDeviceLastModifiedTimestamp(): number | null {
    return this.deviceLastModifiedTimestamp;
  }

  setDeviceLastModifiedTimestamp(deviceLastModifiedTimestamp: number | null): void {
    this.deviceLastModifiedTimestamp = deviceLastModifiedTimestamp;
  }

  getServerLastModifiedEtag(): string | null {
    return this.serverLastModifiedEtag;
  }

  setServerLastModifiedEtag(serverLastModifiedEtag: string | null): void {
    this.serverLastModifiedEtag = serverLastModifiedEtag;
  }

  getUpsyncState(): string | null {
    return this.upsyncState;
  }

  setUpsyncState(upsyncState: string | null): void {
    this.upsyncState = upsyncState;
  }

  getDownsyncState(): string | null {
    return this.downsyncState;
  }

  setDownsyncState(downsyncState: string | null): void {
    this.downsyncState = downsyncState;
  }

  getObjectId(): number {
    return this.objectId;
  }

  setObjectId(objectId: number): void {
    this.objectId = objectId;
  }

  getData(): RecordValues {
    return this.data ?? {};
  }

  setData(data: RecordValues | null | undefined): void {
    this.data = data ?? {};
  }

  dataAsString(): string {
    return encodeJSON(this.data);
  }

  dataFromString(text: string | null | undefined): void {
    this.data = decodeValues(text);
  }

  toJson() {
    const { deviceId: id, calendarId, data, deviceLastModifiedTimestamp, serverLastModifiedEtag } = this;
    const { upsyncState, downsyncState, objectId } = this;
    return {
      id,
      calendarId,
      data,
      deviceLastModifiedTimestamp,
      serverLastModifiedEtag,
      upsyncState,
      downsyncState,
      objectId,
    };
  }
}
