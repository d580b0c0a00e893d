import { Constants } from '../constants/index.ts';
import { LocalStoreUserPreferencesProvider } from '../definition/screens/localStoreUserPreferencesProvider.ts';
import { PerformanceLogSyncProvider } from '../usage/performanceLogSyncProvider.ts';
import { RecentItemsProvider } from '../usage/recentItemsProvider.ts';
import { UsageStatisticsProvider } from '../usage/usageStatisticsProvider.ts';
import { UserActionStatisticsProvider } from '../usage/userActionStatisticsProvider.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { begin } from './backgroundServices.ts';

/** What a user chose and opened waits for him when he has signed out, until somebody else signs in. */
export async function claimChoices(owner: string): Promise<void> {
  const store = WebStoreFactory.getLocalStore();
  const former = store.get(Constants.CHOICES_OWNER_KEY);
  if (former === owner) return;
  LocalStoreUserPreferencesProvider.getInstance().flush();
  // They would be uploaded under this user's name. Without a former one, they tell of his own sign-in.
  const usageLogs = former ? [UsageStatisticsProvider, UserActionStatisticsProvider, PerformanceLogSyncProvider] : [];
  const logs = [RecentItemsProvider, ...usageLogs].map((provider) => provider.getInstance());
  await Promise.all(logs.map((log) => begin("The removal of the former user's log", () => log.forget())));
  store.set(Constants.CHOICES_OWNER_KEY, owner);
}
