import { fetchHomePageCard as homePageCard } from '../definition/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { recentRows } from '../usage/hooks.ts';
import { fetchHomePageCard } from './actions/lists/fetchHomePageCard.ts';
import { LocalDataProvider } from './local/localDataProvider.ts';

export function registerData(runtime: Runtime): void {
  runtime.fill(homePageCard, fetchHomePageCard);
  runtime.fill(recentRows, (items) =>
    new LocalDataProvider().getRecentSearches(
      items.map(({ EntityName, ObjectId }) => ({ objectType: EntityName, primaryKey: ObjectId })),
    ),
  );
}
