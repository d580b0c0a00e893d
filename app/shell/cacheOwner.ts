import { Runtime, services, webstore } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { ApplicationCacheService } from './applicationCacheService.ts';

/** What belongs to the page, and what waits for the next user to sign in. */
const keysOfNobody = [
  'accessibilityMessage',
  'navTracker',
  Constants.DEEPLINK_KEY,
  Constants.NOTIFICATION_KEY,
  Constants.LOCAL_NOTIFICATION_KEY,
  Constants.SHARELIST_FILES,
];

/** What the app itself keeps of a user in the local store. The core sees to its own. */
const storedKeys = [Constants.RECENT_SEARCHED_ITEMS, Constants.RECENT_SEARCHED_TEXT, Constants.REDIRECT_TO_ATTACHMENT];

/** What a user has chosen and looked for, among the preferences. All others there belong to the phone and its sign-in. */
const preferencesOfUser = [
  Constants.PREFERENCE_BOT_READ_OUT,
  Constants.PREFERENCE_LOCAL_NOTIF_APPT,
  Constants.recentSearches,
  Constants.landingRadius,
  Constants.landingRadiusMetric,
  Constants.aroundMeResources,
  Constants.resource_selectedSavedSearch_map,
  Constants.resource_savedSearchList_map,
];

const lastUserKey = 'lastUser';

class CacheOwner {
  user: string | undefined;
}

/** The name by which `handCacheTo` knows a user of a server. */
export const cacheUserOf = (user: string | undefined, host: string | undefined) => `${user} at ${host}`;

/** The server of the phone's last user, as they entered it. */
export function lastServer(): string | undefined {
  const user = String(webstore.WebStoreFactory.getLocalStore().get(lastUserKey));
  return user ? user.slice(user.lastIndexOf(' ') + 1) : undefined;
}

/**
 * What a user left in the application cache, the local store and the preferences outlives their logout, but nobody else
 * finds it. True when somebody else has used the app since its start.
 */
export async function handCacheTo(user: string): Promise<boolean> {
  const owner = Runtime.current.get(CacheOwner);
  const isOther = owner.user !== undefined && owner.user !== user;
  if (isOther) ApplicationCacheService.getInstance().retain(keysOfNobody);
  owner.user = user;
  const store = webstore.WebStoreFactory.getLocalStore();
  if (store.get(lastUserKey) !== user) {
    store.delete(storedKeys);
    await services.UserPreferencesProvider.getInstance().removePreferences(preferencesOfUser);
    store.set(lastUserKey, user);
  }
  return isOther;
}
