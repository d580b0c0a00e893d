import { actions, services, state, util, webstore } from 'vkcore';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';

/** What belongs to the phone and its owner, not to the server that they leave. */
const keysOfPhone = [Constants.IS_LOCAL_AUTH_SETUP_DONE, Constants.EULA_ACCEPTED, Constants.HAS_USER_LOGGED_OUT];

/** Only the local store tells whose the waiting writes and the logs are, so it stays unless they are seen to. */
export async function clearStores(): Promise<void> {
  await services.AppCacheManager.getInstance().flushAll();
  await util.Utility.forgetUsageLogs();
  webstore.WebStoreFactory.getLocalStore().flushAll();
  webstore.WebStoreFactory.getSessionStore().flushAll();
}

/**
 * Makes the app as new, for another server or, when it keeps nothing, for another user. Writes that still wait stay for
 * who made them, and go to no other.
 */
export async function resetApp(keptKeys: readonly string[] = keysOfPhone): Promise<void> {
  const preferences = services.UserPreferencesProvider.getInstance();
  const kept = (await preferences.getPreferences(keptKeys)) ?? {};
  await preferences.clearAllUserPreferences();
  for (const [key, value] of Object.entries(kept)) await preferences.setPreference(key, value);
  await clearStores();
  logGesture('clear_bot_messages', Constants.ROUTER_STATE_BOT);
  await state.store.dispatch(actions.deleteBotMessage());
  state.store.dispatch(actions.resetObjectState());
}
