import type { Json } from 'platform';
import { Constants } from '../constants/index.ts';
import { isOnDevice } from '../device/device.ts';
import { DeviceInfoProvider, isOnline } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { CoreSession } from '../model/coreSession.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { encodeBlob } from '../stores/base64.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { developerSyncInterval } from './developerSettings.ts';
import { mayUploadLogs, sendLog, type UploadedLog, userSetting } from './hooks.ts';
import type { RecordFile } from './recordFile.ts';
import type { RecordLog } from './recordLog.ts';
import type { ApplicationInfo, DeviceDescription, UsageInfo } from './usageInfo.ts';

/** Milliseconds before a failed upload is tried again. Each attempt sends the whole log over the user's connection. */
const pauseAfterFailure = 60 * 60 * 1000;

interface LogSyncSettings {
  readonly name: UploadedLog;
  /** Local-store key for the time of the last upload, as ISO text. */
  readonly lastSyncKey: string;
  readonly log: RecordLog;
  /** Called only on devices, when the first records are archived. */
  readonly archive: () => RecordFile;
}

/** Returns the SHA-256 digest of a text, in Base64. */
async function digest(text: string): Promise<string> {
  return encodeBlob(new Blob([await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))]));
}

async function settingOf(name: string): Promise<string> {
  try {
    return (await userSetting.current(name)) ?? '';
  } catch (error) {
    VKCoreLogger.getLogger().error(`Failed to read the user setting "${name}": `, error);
    return '';
  }
}

/** Writes a log, and uploads it regularly with information about the app, the device and the user. */
export abstract class UsageInfoProvider {
  applicationInfo: ApplicationInfo | undefined;
  deviceInfo: DeviceDescription | undefined;
  #archive: RecordFile | undefined;
  #currentUpload: Promise<void> | undefined;
  #uploadAbort = new AbortController();
  #lastFailure = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly runtime: Runtime,
    private readonly settings: LogSyncSettings,
  ) {}

  /** Rejects if the server doesn't accept the log. The records then stay for the next upload. */
  syncToServer(): Promise<void> {
    this.#currentUpload ??= this.#sync().finally(() => {
      this.#currentUpload = undefined;
    });
    return this.#currentUpload;
  }

  /**
   * Deletes the records that the server doesn't have yet. Cancels a current upload, because its answer could take
   * minutes.
   */
  async forget(): Promise<void> {
    this.#uploadAbort.abort();
    await Promise.allSettled([this.#currentUpload]);
    await this.settings.log.readForServerSync();
    await this.settings.log.endSync(true);
  }

  /** Whether to archive uploaded records on the device. Applies to all logs. */
  setArchiveEnabled(on: boolean): void {
    WebStoreFactory.getLocalStore().set(Constants.LOG_ARCHIVE_ENABLED, on);
  }

  getArchiveEnabled(): boolean {
    return WebStoreFactory.getLocalStore().get(Constants.LOG_ARCHIVE_ENABLED) === true;
  }

  /** The suffix distinguishes the app's different logs. */
  initApplicationInfo(suffix: string): ApplicationInfo {
    const { definition, properties } = this.runtime.get(CoreSession);
    const { applicationId = '', applicationName = '', applicationVersion = '' } = definition ?? {};
    this.applicationInfo = {
      applicationId: `${applicationId}${suffix}`,
      applicationName,
      applicationVersion,
      clientVersion: properties?.clientVersion ?? '',
    };
    return this.applicationInfo;
  }

  getApplicationInfo(): ApplicationInfo | undefined {
    return this.applicationInfo;
  }

  async initDeviceInfo(): Promise<DeviceDescription> {
    const { uuid, model, platform, version } = this.runtime.platform.device;
    this.deviceInfo = DeviceInfoProvider.getInstance().getClientDeviceInfo() ?? {
      deviceModel: model,
      ...(uuid && { deviceName: await digest(uuid) }),
      devicePlatform: platform,
      deviceOSVersion: version,
    };
    return this.deviceInfo;
  }

  getDeviceInfo(): DeviceDescription | undefined {
    return this.deviceInfo;
  }

  async getRegion(): Promise<string> {
    return (await settingOf('Territory')) || 'US';
  }

  /** Returns a digest of the name. */
  async getUserName(): Promise<string> {
    const name = await settingOf('UserName');
    return name && digest(name);
  }

  protected async syncWhenDue(): Promise<void> {
    const lastUpload = Date.parse(String(WebStoreFactory.getLocalStore().get(this.settings.lastSyncKey))) || 0;
    const interval = developerSyncInterval() ?? Constants.LOG_SYNC_INTERVAL;
    // A time in the future comes from a clock that was wrong.
    const hasPassed = (time: number, span: number) => Math.abs(Date.now() - time) >= span;
    const isDue =
      hasPassed(lastUpload, interval) && hasPassed(this.#lastFailure, Math.min(interval, pauseAfterFailure));
    if (isDue && isOnline()) await this.syncToServer();
  }

  /** Never throws: an error in logging must not affect the logged work. */
  protected add(record: () => object): void {
    try {
      this.settings.log.delayedWrite(`${JSON.stringify(record())}\n`);
    } catch (error) {
      VKCoreLogger.getLogger().error(`Failed to write a record of the ${this.settings.name} log: `, error);
    }
  }

  async #sync(): Promise<void> {
    if (!mayUploadLogs.current()) return;
    const { name, log, lastSyncKey } = this.settings;
    let received = false;
    this.#uploadAbort = new AbortController();
    try {
      const storedRecords = (await log.readForServerSync()) ?? [];
      if (storedRecords.length === 0) return;
      const records = storedRecords.map((record): Json => (typeof record === 'string' ? JSON.parse(record) : record));
      await sendLog.current(name, { usageInfo: await this.#usageInfo(), records }, this.#uploadAbort.signal);
      received = true;
      this.#addToArchive(records);
      WebStoreFactory.getLocalStore().set(lastSyncKey, new Date().toISOString());
    } catch (error) {
      this.#lastFailure = Date.now();
      throw error;
    } finally {
      await log.endSync(received);
    }
  }

  async #usageInfo(): Promise<UsageInfo> {
    return {
      application: this.initApplicationInfo(`.${this.settings.name}`),
      device: this.deviceInfo ?? (await this.initDeviceInfo()),
      region: await this.getRegion(),
      userName: await this.getUserName(),
    };
  }

  #addToArchive(records: readonly Json[]): void {
    if (!isOnDevice() || !this.getArchiveEnabled()) return;
    this.#archive ??= this.settings.archive();
    for (const record of records) this.#archive.delayedWrite(`${JSON.stringify(record)}\n`);
  }
}
