import type { Device, Position } from 'platform';
import { Constants } from '../constants/index.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Called when the device goes offline or online. */
export const connectivityListener = new Hook<(isOffline: boolean) => void>(() => {});

/** Information about the device, and whether it's online. */
export class DeviceInfoProvider {
  readonly #runtime: Runtime;
  #isListening = false;

  constructor(runtime: Runtime) {
    this.#runtime = runtime;
  }

  static getInstance(): DeviceInfoProvider {
    return Runtime.current.get(DeviceInfoProvider);
  }

  getOS(): string {
    return this.#device.platform;
  }

  getPlatform(): string {
    return this.#device.platform;
  }

  getVersion(): string {
    return this.#device.version;
  }

  getModel(): string {
    return this.#device.model;
  }

  /** True for a simulator on a computer. */
  isVirtual(): boolean {
    return this.#device.virtual;
  }

  /** Also true while offline mode is forced, by the user or because no server responded. */
  isOffline(): boolean {
    return (
      !this.#runtime.platform.network.state.online ||
      WebStoreFactory.getSessionStore().get(Constants.FORCE_OFFLINE_KEY) === true
    );
  }

  isOnline(): boolean {
    return !this.isOffline();
  }

  /** Starts notifying the `connectivityListener` about changes. Further calls do nothing. */
  initListeners(): void {
    if (this.#isListening) return;
    this.#isListening = true;
    const removeListener = this.#runtime.platform.network.onChange(() =>
      connectivityListener.current(this.isOffline()),
    );
    this.#runtime.ended.addEventListener('abort', removeListener);
  }

  /** Rejects if the user refuses, or if the device can't determine the position. */
  getCurrentPosition(options?: PositionOptions): Promise<Position> {
    return this.#runtime.platform.geolocation.currentPosition(options);
  }

  /**
   * Host apps could describe the device here, for the usage logs. This app doesn't, so the logs use their own
   * description.
   */
  getClientDeviceInfo(): undefined {
    return undefined;
  }

  get #device(): Device {
    return this.#runtime.platform.device;
  }
}

export const isOnline = (): boolean => DeviceInfoProvider.getInstance().isOnline();
export const isOffline = (): boolean => DeviceInfoProvider.getInstance().isOffline();
