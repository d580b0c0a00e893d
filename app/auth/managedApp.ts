import { Hook } from 'vkcore';

/** What a company's device management has a say in. Without one, it has none. */
export interface ManagedApp {
  /** Empty where nothing is set. */
  getConfigValue(key: string): Promise<string>;
  /** Locks copying and pasting, where the company wants that. */
  checkAndDisableCopyPaste(): void;
}

export const managedApp = new Hook<ManagedApp>({ getConfigValue: async () => '', checkAndDisableCopyPaste() {} });
