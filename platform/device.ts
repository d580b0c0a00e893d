export type DevicePlatform = 'ios' | 'android' | 'web';

export interface Device {
  /** Stays the same for this installation. */
  readonly uuid: string;
  readonly model: string;
  readonly manufacturer: string;
  readonly platform: DevicePlatform;
  /** Version of the operating system. */
  readonly version: string;
  /** The user's languages, the preferred one first, such as "de-DE". */
  readonly locales: readonly string[];
  readonly timeZone: string;
  /** Bytes of memory in use and at hand, where the device tells. */
  memory(): Promise<{ readonly used: number; readonly capacity: number } | undefined>;
}
