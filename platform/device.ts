import type { KeyValueStore } from './storage/keyValue.ts';

export type DevicePlatform = 'ios' | 'android' | 'web';

export interface MemoryUse {
  readonly used: number;
  readonly capacity: number;
}

export interface Device {
  /** Identifies this installation, and never changes. */
  readonly uuid: string;
  readonly model: string;
  readonly manufacturer: string;
  readonly platform: DevicePlatform;
  /** True for a simulator on a computer. */
  readonly virtual: boolean;
  /** Version of the operating system. Empty if the device can't tell. */
  readonly version: string;
  /** The user's languages, such as "de-DE", preferred one first. */
  readonly locales: readonly string[];
  readonly timeZone: string;
  /** Returns the bytes of memory in use, and the maximum. Undefined if the device can't tell. */
  memory(): Promise<MemoryUse | undefined>;
}

const systemPatterns = [
  /(?<model>iPhone|iPad|iPod).*? OS (?<version>\d[\d_]*)/,
  /Android (?<version>\d[\d.]*)(?:; (?<model>[^;)]+))?/,
  /(?<model>Macintosh).*? OS X (?<version>\d[\d_.]*)/,
  /(?<model>Windows) NT (?<version>\d[\d.]*)/,
  /(?<model>CrOS|Linux)/,
];

/** Reads the model and system version from a browser's user agent, as far as it contains them. */
export function readUserAgent(userAgent: string): Pick<Device, 'model' | 'version'> {
  const match = systemPatterns.map((pattern) => pattern.exec(userAgent)?.groups).find((groups) => groups !== undefined);
  return { model: match?.model ?? 'Browser', version: match?.version?.replaceAll('_', '.') ?? '' };
}

function isMemory(value: unknown): value is { readonly usedJSHeapSize: number; readonly jsHeapSizeLimit: number } {
  return typeof value === 'object' && value !== null && 'usedJSHeapSize' in value && 'jsHeapSizeLimit' in value;
}

const uuidKey = 'device.uuid';

export class BrowserDevice implements Device {
  readonly uuid: string;
  readonly model: string;
  readonly version: string;
  readonly manufacturer = navigator.vendor;
  readonly platform = 'web';
  readonly virtual = false;
  readonly timeZone = Intl.DateTimeFormat().resolvedOptions().timeZone;

  constructor(store: KeyValueStore) {
    this.uuid = store.get(uuidKey) ?? crypto.randomUUID();
    store.set(uuidKey, this.uuid);
    ({ model: this.model, version: this.version } = readUserAgent(navigator.userAgent));
  }

  get locales(): readonly string[] {
    return navigator.languages;
  }

  async memory(): Promise<MemoryUse | undefined> {
    const memory = 'memory' in performance ? performance.memory : undefined;
    return isMemory(memory) ? { used: memory.usedJSHeapSize, capacity: memory.jsHeapSizeLimit } : undefined;
  }
}
