import { connectivityListener } from '../device/deviceInfoProvider.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { networkStateUpdate } from './actions/common.ts';
import { store } from './store.ts';

export function registerState(runtime: Runtime): void {
  runtime.fill(connectivityListener, (isOffline) => store.dispatch(networkStateUpdate(isOffline)));
}
