import { Constants } from '../constants/index.ts';
import { deleteUsageLogs } from '../usage/deleteUsageLogs.ts';
import { RecentItemsProvider } from '../usage/recentItemsProvider.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { runInBackground } from './backgroundServices.ts';

/**
 * Sets the previous user's preferences aside until that user signs in again, and restores those of `owner`. Deletes the
 * previous user's recent records and logs. Does nothing if `owner` is the same user.
 */
export async function switchPreferences(owner: string): Promise<void> {
  const store = WebStoreFactory.getLocalStore();
  const previousOwner = store.get(Constants.CHOICES_OWNER_KEY);
  if (previousOwner === owner) return;
  // Without a previous owner, the logs are about this user's own sign-in.
  if (previousOwner) await deleteUsageLogs();
  await runInBackground("The removal of the former user's recent items", () =>
    RecentItemsProvider.getInstance().forget(),
  );
  for (const key of [Constants.USER_PREFERENCES_KEY, Constants.BOT_TIPS_KEY]) {
    if (previousOwner) store.set(`${key}/${previousOwner}`, store.get(key));
    store.set(key, store.get(`${key}/${owner}`));
    store.delete(`${key}/${owner}`);
  }
  store.set(Constants.CHOICES_OWNER_KEY, owner);
}
