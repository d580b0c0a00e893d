import type { Json } from 'platform';
import { Constants } from '../constants/index.ts';
import { isOnDevice } from '../device/device.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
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

/** Milliseconds until a log that did not get through is tried again: each time, all of it would go over the user's line. */
const pauseAfterFailure = 60 * 60 * 1000;

interface LogSyncSettings {
  readonly name: UploadedLog;
  /** Local-store key of the time of the last upload, an ISO text. */
  readonly lastSyncKey: string;
  readonly log: RecordLog;
  /** Made on devices only, when the first records are archived. */
  readonly archive: () => RecordFile;
}

/** The SHA-256 digest of a text in Base64. */
async function digest(text: string): Promise<string> {
  return encodeBlob(new Blob([await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))]));
}

async function settingOf(name: string): Promise<string> {
  try {
    return (await userSetting.current(name)) ?? '';
  } catch (error) {
    VKCoreLogger.getLogger().error(`The user setting "${name}" could not be read: `, error);
    return '';
  }
}

/**
 * Writes a log and brings it to the server from time to time. With the records goes of which app, device and user they are.
 */
export abstract class UsageInfoProvider {
  applicationInfo: ApplicationInfo | undefined;
  deviceInfo: DeviceDescription | undefined;
  #archive: RecordFile | undefined;
  #running: Promise<void> | undefined;
  #upload = new AbortController();
  #lastFailure = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly runtime: Runtime,
    private readonly settings: LogSyncSettings,
  ) {}

  /** Fails when the server does not take the log, whose records then wait for the next upload. */
  syncToServer(): Promise<void> {
    this.#running ??= this.#sync().finally(() => {
      this.#running = undefined;
    });
    return this.#running;
  }

  /** Drops the records that the server does not have yet, those on their way to it too: an answer could take minutes. */
  async forget(): Promise<void> {
    this.#upload.abort();
    await Promise.allSettled([this.#running]);
    await this.settings.log.readForServerSync();
    await this.settings.log.endSync(true);
  }

  /** Whether uploaded records are kept in an archive on the device. One switch for all logs. */
  setArchiveEnabled(on: boolean): void {
    WebStoreFactory.getLocalStore().set(Constants.LOG_ARCHIVE_ENABLED, on);
  }

  getArchiveEnabled(): boolean {
    return WebStoreFactory.getLocalStore().get(Constants.LOG_ARCHIVE_ENABLED) === true;
  }

  /** The suffix tells the logs of one app apart. */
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

  /** A digest. */
  async getUserName(): Promise<string> {
    const name = await settingOf('UserName');
    return name && digest(name);
  }

  protected async syncWhenDue(): Promise<void> {
    const last = Date.parse(String(WebStoreFactory.getLocalStore().get(this.settings.lastSyncKey))) || 0;
    const interval = developerSyncInterval() ?? Constants.LOG_SYNC_INTERVAL;
    // A time to come is one of a clock that was wrong.
    const isPast = (time: number, span: number) => Math.abs(Date.now() - time) >= span;
    const isDue = isPast(last, interval) && isPast(this.#lastFailure, Math.min(interval, pauseAfterFailure));
    if (isDue && DeviceInfoProvider.getInstance().isOnline()) await this.syncToServer();
  }

  /** Never fails: nothing that is logged is worth more than the work that is logged. */
  protected add(record: () => object): void {
    try {
      this.settings.log.delayedWrite(`${JSON.stringify(record())}\n`);
    } catch (error) {
      VKCoreLogger.getLogger().error(`A record of the ${this.settings.name} log could not be written: `, error);
    }
  }

  async #sync(): Promise<void> {
    if (!mayUploadLogs.current()) return;
    const { name, log, lastSyncKey } = this.settings;
    let received = false;
    this.#upload = new AbortController();
    try {
      const read = (await log.readForServerSync()) ?? [];
      if (read.length === 0) return;
      const records = read.map((record): Json => (typeof record === 'string' ? JSON.parse(record) : record));
      await sendLog.current(name, { usageInfo: await this.#usageInfo(), records }, this.#upload.signal);
      received = true;
      this.#keep(records);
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

  #keep(records: readonly Json[]): void {
    if (!isOnDevice() || !this.getArchiveEnabled()) return;
    this.#archive ??= this.settings.archive();
    for (const record of records) this.#archive.delayedWrite(`${JSON.stringify(record)}\n`);
  }
}
