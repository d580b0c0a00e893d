import type { Json } from 'platform';

export type ApplicationInfo = {
  readonly applicationId: string;
  readonly applicationName: string;
  readonly applicationVersion: string;
  readonly clientVersion: string;
};

export type DeviceDescription = {
  readonly deviceModel: string;
  /** A digest, which identifies the device without revealing its name. */
  readonly deviceName?: string;
  readonly devicePlatform: string;
  readonly deviceOSVersion: string;
};

/** Describes the app, the device and the user that the records of an upload come from. */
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
