import { Hook } from 'vkcore';

/** Settings and restrictions that a company's device management imposes. Without it, nothing is set or restricted. */
export interface ManagedApp {
  /** Returns an empty string if nothing is set. */
  getConfigValue(key: string): Promise<string>;
  /** Disables copy and paste if the company wants that. */
  checkAndDisableCopyPaste(): void;
}

export const managedApp = new Hook<ManagedApp>({ getConfigValue: async () => '', checkAndDisableCopyPaste() {} });
