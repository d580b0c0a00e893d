import type { Json } from 'platform';

export type ApplicationInfo = {
  readonly applicationId: string;
  readonly applicationName: string;
  readonly applicationVersion: string;
  readonly clientVersion: string;
};

export type DeviceDescription = {
  readonly deviceModel: string;
  /** A digest, so that the device is known again but not named. */
  readonly deviceName?: string;
  readonly devicePlatform: string;
  readonly deviceOSVersion: string;
};

/** Whose records an upload brings. */
export type UsageInfo = {
  readonly application: ApplicationInfo;
  readonly device: DeviceDescription;
  readonly region: string;
  /** A digest. */
  readonly userName: string;
};

/** One upload of a log. */
export type UsageLogSync = {
  readonly usageInfo: UsageInfo;
  readonly records: readonly Json[];
};
