/*
 * Answers questions about the device by asking the runtime's DeviceInfoProvider, and adds a memory
 * for the position. That memory lets a position request fall back to an earlier result where the
 * provider would reject.
 */
import type { Position } from 'platform';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { DeviceInfoProvider } from './deviceInfoProvider.ts';

/** Device information for business scripts. */
export class DeviceInfoCollector {
  readonly #provider: DeviceInfoProvider;
  /**
   * Undefined until a request succeeds. A failed one leaves it unchanged.
   */
  #position: Position | undefined;

  constructor(runtime: Runtime) {
    this.#provider = runtime.get(DeviceInfoProvider);
  }

  static getInstance(): DeviceInfoCollector {
    return Runtime.current.get(DeviceInfoCollector);
  }

  getOs(): string {
    return this.#provider.getOS();
  }

  getPlatform(): string {
    return this.#provider.getPlatform();
  }

  getVersion(): string {
    return this.#provider.getVersion();
  }

  getModel(): string {
    return this.#provider.getModel();
  }

  isDeviceOnline(): boolean {
    return this.#provider.isOnline();
  }

  /** Returns the last known position if the device doesn't find a new one. Times are in milliseconds. */
  async getCurrentPosition(
    enableHighAccuracy = false,
    timeout = Number.POSITIVE_INFINITY,
    maximumAge = 0,
  ): Promise<Position | undefined> {
    try {
      // Assigned only once the provider has answered. If requests overlap, the last to succeed
      // determines what is remembered, and the age of a remembered position isn't checked.
      this.#position = await this.#provider.getCurrentPosition({ enableHighAccuracy, timeout, maximumAge });
    } catch (error) {
      VKCoreLogger.getLogger().error('Error trying to execute getCurrentPosition : ', error);
    }
    return this.#position;
  }
}
