import { SimulatedPhone, type SimulatedPhoneOptions } from 'platform/simulated';
import { afterEach, beforeEach } from 'vitest';
import { type Runtime, services, startCore } from 'vkcore';
import type { Screen } from '../shell/screens.ts';
import { DefaultAppDefinitionProvider } from './defaultAppDefinitionProvider.ts';

/** A run that knows the packaged definition and reaches no server. */
export async function startOffline(phone = new SimulatedPhone()): Promise<Runtime> {
  phone.network.goOffline();
  const runtime = startCore(await phone.start());
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider(DefaultAppDefinitionProvider);
  return runtime;
}

/** Provides each test of a file with a run as `startOffline` has it, on a phone of its own, and ends it after it. */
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

    /** Ends the run and starts the next one on the same phone. */
    restart: start,
  };
}

/** A screen for the `screenLoader` of tests that only ask where the app has gone. */
export const emptyScreen: Screen = {
  view: '',
  ViewModel: class {
    dispose(): void {}
  },
};
