import type { Device, Position } from 'platform';
import { Constants } from '../constants/index.ts';
import { Hook } from '../runtime/hook.ts';
import { Runtime } from '../runtime/runtime.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Called when the device goes offline or comes back. */
export const connectivityListener = new Hook<(isOffline: boolean) => void>(() => {});

/** What the core knows of the device, and whether it reaches the network. */
export class DeviceInfoProvider {
  readonly #runtime: Runtime;
  #listens = false;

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

  /** A simulator on a computer. */
  isVirtual(): boolean {
    return this.#device.virtual;
  }

  /** Also while the core works offline because no server answered, or because the user said so. */
  isOffline(): boolean {
    return (
      !this.#runtime.platform.network.state.online ||
      WebStoreFactory.getSessionStore().get(Constants.FORCE_OFFLINE_KEY) === true
    );
  }

  isOnline(): boolean {
    return !this.isOffline();
  }

  /** Tells the `connectivityListener` of every change from now on. Further calls change nothing. */
  initListeners(): void {
    if (this.#listens) return;
    this.#listens = true;
    const end = this.#runtime.platform.network.onChange(() => connectivityListener.current(this.isOffline()));
    this.#runtime.ended.addEventListener('abort', end);
  }

  /** Fails when the user refuses, or the device does not find out. */
  getCurrentPosition(options?: PositionOptions): Promise<Position> {
    return this.#runtime.platform.geolocation.currentPosition(options);
  }

  /** A host app could describe the device to the logs in its own words. This one leaves it to them. */
  getClientDeviceInfo(): undefined {
    return undefined;
  }

  get #device(): Device {
    return this.#runtime.platform.device;
  }
}

export const isOnline = (): boolean => DeviceInfoProvider.getInstance().isOnline();
export const isOffline = (): boolean => DeviceInfoProvider.getInstance().isOffline();
