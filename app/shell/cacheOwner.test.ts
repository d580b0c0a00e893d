/*
 * Checks which data survives a change of user. One user signs in, the app restarts, the same user
 * signs in again, and then another one does. Values in the local store, the preferences and the
 * application cache show what each sign-in keeps or removes.
 */
import { expect, it } from 'vitest';
import { services, webstore } from 'vkcore';
import { useOfflineApp } from '../common/offlineApp.testing.ts';
import { Constants } from '../vocabulary/index.ts';
import { ApplicationCacheService } from './applicationCacheService.ts';
import { switchCacheOwner } from './cacheOwner.ts';

const app = useOfflineApp();

const keys = [Constants.RECENT_SEARCHED_TEXT, Constants.REDIRECT_TO_ATTACHMENT];

it("keeps a user's data for their next login, and removes it when another user signs in", async () => {
  await switchCacheOwner('kim');
  const store = webstore.WebStoreFactory.getLocalStore();
  for (const key of keys) store.set(key, 'of Kim');
  const userPreferences = { [Constants.recentSearches]: '[]', [Constants.PREFERENCE_BOT_READ_OUT]: 'true' };
  const phonePreferences = { [Constants.EULA_ACCEPTED]: 'true' };
  for (const [key, value] of Object.entries({ ...userPreferences, ...phonePreferences })) {
    await services.UserPreferencesProvider.getInstance().setPreference(key, value);
  }
  await app.restart();
  const preferences = () =>
    services.UserPreferencesProvider.getInstance().getPreferences(
      Object.keys({ ...userPreferences, ...phonePreferences }),
    );
  const storedValues = () => keys.map((key) => webstore.WebStoreFactory.getLocalStore().get(key));
  // False because the name is the same, so nothing is cleared.
  expect(await switchCacheOwner('kim')).toBe(false);
  expect(storedValues()).toEqual(['of Kim', 'of Kim']);
  expect(await preferences()).toEqual({ ...userPreferences, ...phonePreferences });

  const cache = ApplicationCacheService.getInstance();
  // One key that belongs to the user and one that `switchCacheOwner` retains, to show that the
  // cache is filtered rather than emptied.
  cache.set(Constants.SAVED_SEARCHES, 'of Kim');
  cache.set(Constants.DEEPLINK_KEY, 'of nobody');
  expect(await switchCacheOwner('ann')).toBe(true);
  // The local store returns an empty string for a deleted key, the application cache undefined.
  expect([...storedValues(), cache.get(Constants.SAVED_SEARCHES)]).toEqual(['', '', undefined]);
  expect(cache.get(Constants.DEEPLINK_KEY)).toBe('of nobody');
  expect(await preferences()).toEqual(phonePreferences);
});
