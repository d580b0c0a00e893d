import { Constants } from '../constants/index.ts';
import { untilWritesDone } from '../data/writes/writeOrder.ts';
import { AppCacheManager } from '../definition/appCacheManager.ts';
import { isInDemoMode } from '../definition/demoMode.ts';
import { localRecords } from '../definition/hooks.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { forgetOfflineSwitches } from '../definition/offlineSwitches.ts';
import { setElasticServerUnavailable } from '../definition/searchAvailability.ts';
import { isObject } from '../runtime/isObject.ts';
import { demoModeStateUpdate, resetObjectState } from '../state/actions/common.ts';
import { store } from '../state/store.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { currentDemo } from './currentDemo.ts';

/**
 * Owner of the cached data if a demonstration is completely loaded. Can't be a user, since their identities contain an
 * "@".
 */
export const demoOwner = 'demonstration';

/** Local store keys that a demonstration overwrites, and that no server would restore. */
const borrowedKeys = [Constants.USER_PREFERENCES_KEY, Constants.CURRENT_FRAMEWORK_VERSION_KEY];
const setAsideKey = 'before_demo';

/** Clears everything in memory that was derived from the removed data. */
function forgetSession(): void {
  MetadataProviderFactory.release();
  forgetOfflineSwitches();
  store.dispatch(resetObjectState());
}

/** Clears the device for a demonstration. Pending writes are parked for their user. */
export async function enterDemoMode(): Promise<void> {
  const local = WebStoreFactory.getLocalStore();
  const session = WebStoreFactory.getSessionStore();
  const wasOffline = session.get(Constants.FORCE_OFFLINE_KEY);
  // Writes in flight must finish first, or they would end up among the demonstration's writes. Offline mode prevents
  // new ones.
  session.set(Constants.FORCE_OFFLINE_KEY, true);
  try {
    await untilWritesDone();
    await localRecords.current.sendPendingWrites();
    await AppCacheManager.getInstance().flushAll();
  } finally {
    session.set(Constants.FORCE_OFFLINE_KEY, wasOffline);
  }
  if (!isInDemoMode()) local.set(setAsideKey, Object.fromEntries(borrowedKeys.map((key) => [key, local.get(key)])));
  // Must be set after the flush, which would otherwise delete the user's pending writes instead of parking them.
  local.set(Constants.IN_DEMO_MODE, 'true');
  session.delete(Constants.USE_GQL_KEY);
  forgetSession();
}

/** Makes the rest of the session treat the server as unavailable. */
export function announceDemoMode(): void {
  setElasticServerUnavailable();
  WebStoreFactory.getSessionStore().set(Constants.HAS_TRAVERSED, 'true');
  store.dispatch(demoModeStateUpdate(true));
}

/** Ends the demonstration and removes its data. The next start of the core restores the user's data. */
export async function exitDemoMode(): Promise<void> {
  if (!isInDemoMode()) return;
  const local = WebStoreFactory.getLocalStore();
  currentDemo().session?.end();
  await untilWritesDone();
  await AppCacheManager.getInstance().flushAll();
  const savedValues = local.get(setAsideKey);
  if (isObject(savedValues)) for (const key of borrowedKeys) local.set(key, savedValues[key] ?? '');
  local.set(Constants.IN_DEMO_MODE, 'false');
  local.delete(setAsideKey);
  forgetSession();
  store.dispatch(demoModeStateUpdate(false));
}
