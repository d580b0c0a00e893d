import { actions, services, state, util, webstore } from 'vkcore';
import { logGesture } from '../shell/userActionLog.ts';
import { Constants } from '../vocabulary/index.ts';

/** Preferences that belong to the phone and its owner, not to the previous server. */
const keysOfPhone = [Constants.IS_LOCAL_AUTH_SETUP_DONE, Constants.EULA_ACCEPTED, Constants.HAS_USER_LOGGED_OUT];

/**
 * Clears the local store last. If an earlier step fails, it's still needed to tell which user the pending writes and
 * logs belong to.
 */
export async function clearStores(): Promise<void> {
  await services.AppCacheManager.getInstance().flushAll();
  await util.Utility.deleteUsageLogs();
  webstore.WebStoreFactory.getLocalStore().flushAll();
  webstore.WebStoreFactory.getSessionStore().flushAll();
}

/**
 * Resets the app for another server, or for another user if `keptKeys` is empty. Pending writes stay stored for the
 * user who made them, and are never sent as another user's.
 */
export async function resetApp(keptKeys: readonly string[] = keysOfPhone): Promise<void> {
  const preferences = services.UserPreferencesProvider.getInstance();
  const preservedPreferences = (await preferences.getPreferences(keptKeys)) ?? {};
  await preferences.clearAllUserPreferences();
  for (const [key, value] of Object.entries(preservedPreferences)) await preferences.setPreference(key, value);
  await clearStores();
  logGesture('clear_bot_messages', Constants.ROUTER_STATE_BOT);
  await state.store.dispatch(actions.deleteBotMessage());
  state.store.dispatch(actions.resetObjectState());
}
