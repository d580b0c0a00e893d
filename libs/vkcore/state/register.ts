/*
 * Forwards connectivity reports to the store: the listener provided here turns each offline flag
 * into a dispatched action.
 */
import { connectivityListener } from '../device/deviceInfoProvider.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { networkStateUpdate } from './actions/common.ts';
import { store } from './store.ts';

export function registerState(runtime: Runtime): void {
  runtime.provide(connectivityListener, (isOffline) => store.dispatch(networkStateUpdate(isOffline)));
}
