import { fetchHomePageCard as homePageCard } from '../definition/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { recentRows } from '../usage/hooks.ts';
import { findChoices, prefetchLovs, smartLists } from './actions/hooks.ts';
import { fetchHomePageCard } from './actions/lists/fetchHomePageCard.ts';
import { LocalDataProvider } from './local/localDataProvider.ts';
import { findChoicesAddress } from './lov/findChoicesAddress.ts';
import { LovPrefetcher } from './lov/lovPrefetcher.ts';
import { SmartAccessDataProvider } from './smartLists/smartAccessDataProvider.ts';

export function registerData(runtime: Runtime): void {
  runtime.fill(homePageCard, fetchHomePageCard);
  runtime.fill(prefetchLovs, (...view) => void LovPrefetcher.fetchLovDataForShapeType(...view));
  runtime.fill(smartLists, runtime.get(SmartAccessDataProvider));
  runtime.fill(findChoices, findChoicesAddress);
  runtime.fill(recentRows, (items) =>
    new LocalDataProvider().getRecentSearches(
      items.map(({ EntityName, ObjectId }) => ({ objectType: EntityName, primaryKey: ObjectId })),
    ),
  );
}
