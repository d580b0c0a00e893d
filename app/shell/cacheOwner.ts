import { Runtime, services, webstore } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { ApplicationCacheService } from './applicationCacheService.ts';

/** Keys whose values belong to the page, or to the next user who signs in. */
const sharedCacheKeys = [
  'accessibilityMessage',
  'navTracker',
  Constants.DEEPLINK_KEY,
  Constants.NOTIFICATION_KEY,
  Constants.LOCAL_NOTIFICATION_KEY,
  Constants.SHARELIST_FILES,
];

/** Data of a user that the app itself keeps in the local store. The core manages its own keys. */
const storedKeys = [
  Constants.RECENT_SEARCHED_ITEMS,
  Constants.RECENT_SEARCHED_TEXT,
  Constants.REDIRECT_TO_ATTACHMENT,
  Constants.SERIES_VALUES,
];

/** Preferences with choices and searches of a user. All other preferences belong to the phone and its sign-in. */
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

/** Returns the name by which `switchCacheOwner` identifies a user of a server. */
export const cacheUserOf = (user: string | undefined, host: string | undefined) => `${user} at ${host}`;

/** Returns the server of the phone's last user, as they entered it. */
export function lastServer(): string | undefined {
  const user = String(webstore.WebStoreFactory.getLocalStore().get(lastUserKey));
  return user ? user.slice(user.lastIndexOf(' ') + 1) : undefined;
}

/**
 * Must be called when a user signs in. Removes the data of a different previous user from the application cache, the
 * local store and the preferences. Returns true if that user has signed in since the app started.
 */
export async function switchCacheOwner(user: string): Promise<boolean> {
  const owner = Runtime.current.get(CacheOwner);
  const isOther = owner.user !== undefined && owner.user !== user;
  if (isOther) ApplicationCacheService.getInstance().retain(sharedCacheKeys);
  owner.user = user;
  const store = webstore.WebStoreFactory.getLocalStore();
  if (store.get(lastUserKey) !== user) {
    store.delete(storedKeys);
    await services.UserPreferencesProvider.getInstance().removePreferences(preferencesOfUser);
    store.set(lastUserKey, user);
  }
  return isOther;
}
