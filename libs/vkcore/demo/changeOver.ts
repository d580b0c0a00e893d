import { Constants } from '../constants/index.ts';
import { untilWritesDone } from '../data/writes/turns.ts';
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

/** Whose the data on the device is once all of a demonstration is there. Every user's name has an "@". */
export const demoOwner = 'demonstration';

/** What a demonstration overwrites, and no server would bring back. */
const borrowedKeys = [Constants.USER_PREFERENCES_KEY, Constants.CURRENT_FRAMEWORK_VERSION_KEY];
const setAsideKey = 'before_demo';

/** What was worked out of the data that has just gone. */
function forgetSession(): void {
  MetadataProviderFactory.release();
  forgetOfflineSwitches();
  store.dispatch(resetObjectState());
}

/** Empties the device for a demonstration. Writes that wait for the server are put aside for the user who made them. */
export async function enterDemoMode(): Promise<void> {
  const local = WebStoreFactory.getLocalStore();
  const session = WebStoreFactory.getSessionStore();
  const wasOffline = session.get(Constants.FORCE_OFFLINE_KEY);
  // What is on its way comes to its end, or it would end among the writes of the demonstration. Nothing else sets out.
  session.set(Constants.FORCE_OFFLINE_KEY, true);
  try {
    await untilWritesDone();
    await localRecords.current.sendWaitingWrites();
    await AppCacheManager.getInstance().flushAll();
  } finally {
    session.set(Constants.FORCE_OFFLINE_KEY, wasOffline);
  }
  if (!isInDemoMode()) local.set(setAsideKey, Object.fromEntries(borrowedKeys.map((key) => [key, local.get(key)])));
  // Not before the flush, which keeps no writes in a demonstration.
  local.set(Constants.IN_DEMO_MODE, 'true');
  session.delete(Constants.USE_GQL_KEY);
  forgetSession();
}

/** Tells the rest of the session that there is no server. */
export function announceDemoMode(): void {
  setElasticServerUnavailable();
  WebStoreFactory.getSessionStore().set(Constants.HAS_TRAVERSED, 'true');
  store.dispatch(demoModeStateUpdate(true));
}

/** Leaves the demonstration, with all that belonged to it. The next start of the core brings its user's data back. */
export async function exitDemoMode(): Promise<void> {
  if (!isInDemoMode()) return;
  const local = WebStoreFactory.getLocalStore();
  currentDemo().session?.end();
  await untilWritesDone();
  await AppCacheManager.getInstance().flushAll();
  const setAside = local.get(setAsideKey);
  if (isObject(setAside)) for (const key of borrowedKeys) local.set(key, setAside[key] ?? '');
  local.set(Constants.IN_DEMO_MODE, 'false');
  local.delete(setAsideKey);
  forgetSession();
  store.dispatch(demoModeStateUpdate(false));
}
