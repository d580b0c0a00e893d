import { Constants } from '../constants/index.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { CoreSession } from '../model/coreSession.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { encodeBlob } from '../stores/base64.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { userSetting } from './hooks.ts';
import type { ApplicationInfo, DeviceDescription } from './usageInfo.ts';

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

/** Tells of which app, device and user the records of a log are. */
export abstract class UsageInfoProvider {
  applicationInfo: ApplicationInfo | undefined;
  deviceInfo: DeviceDescription | undefined;

  constructor(protected readonly runtime: Runtime) {}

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
}
