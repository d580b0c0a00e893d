import { SimulatedPhone, type SimulatedPhoneOptions } from 'platform/simulated';
import { afterEach, beforeEach } from 'vitest';
import { type Runtime, services, startCore } from 'vkcore';
import type { Screen } from '../shell/screens.ts';
import { DefaultAppDefinitionProvider } from './defaultAppDefinitionProvider.ts';

/** Starts the core offline, with the packaged application definition. */
export async function startOffline(phone = new SimulatedPhone()): Promise<Runtime> {
  phone.network.goOffline();
  const runtime = startCore(await phone.start());
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
  return runtime;
}

/** Starts the core offline before each test of the file, on a new phone. Ends it after the test. */
export function useOfflineApp(options?: SimulatedPhoneOptions) {
  let phone: SimulatedPhone;
  let runtime: Runtime;

  const start = async () => {
    runtime = await startOffline(phone);
  };

  beforeEach(() => {
    phone = new SimulatedPhone(options);
    return start();
  });

  afterEach(() => runtime.end());

  return {
    get phone(): SimulatedPhone {
      return phone;
    },

    get runtime(): Runtime {
      return runtime;
    },

    /** Ends the core and starts it again on the same phone. */
    restart: start,
  };
}

/** Empty screen for the `screenLoader` of tests that only check where the app has navigated. */
export const emptyScreen: Screen = {
  view: '',
  ViewModel: class {
    dispose(): void {}
  },
};
