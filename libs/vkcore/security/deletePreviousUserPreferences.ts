import { Constants } from '../constants/index.ts';
import { LocalStoreUserPreferencesProvider } from '../definition/screens/localStoreUserPreferencesProvider.ts';
import { deleteUsageLogs } from '../usage/deleteUsageLogs.ts';
import { RecentItemsProvider } from '../usage/recentItemsProvider.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { runInBackground } from './backgroundServices.ts';

/** Deletes the preferences and recent records of the previous user, unless `owner` is the same user. */
export async function deletePreviousUserPreferences(owner: string): Promise<void> {
  const store = WebStoreFactory.getLocalStore();
  const previousOwner = store.get(Constants.CHOICES_OWNER_KEY);
  if (previousOwner === owner) return;
  LocalStoreUserPreferencesProvider.getInstance().flush();
  store.delete(Constants.BOT_TIPS_KEY);
  // Without a previous owner, the logs are about this user's own sign-in.
  if (previousOwner) await deleteUsageLogs();
  await runInBackground("The removal of the former user's recent items", () =>
    RecentItemsProvider.getInstance().forget(),
  );
  store.set(Constants.CHOICES_OWNER_KEY, owner);
}
