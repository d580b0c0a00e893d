import { finishWrites, fetchHomePageCard as homePageCard } from '../definition/hooks.ts';
import { queueReplay } from '../offline/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { recentRows } from '../usage/hooks.ts';
import { findChoices, pictures, prefetchLovs, smartLists } from './actions/hooks.ts';
import { fetchHomePageCard } from './actions/lists/fetchHomePageCard.ts';
import { setFavoriteRemote } from './actions/writes/favoriteMarks.ts';
import { finishTurns } from './actions/writes/turns.ts';
import { recordPictures } from './attachments/recordPictures.ts';
import { LocalDataProvider } from './local/localDataProvider.ts';
import { findChoicesAddress } from './lov/findChoicesAddress.ts';
import { LovPrefetcher } from './lov/lovPrefetcher.ts';
import { markFavorite } from './replay/hooks.ts';
import { QueueSender } from './replay/queueSender.ts';
import { SmartAccessDataProvider } from './smartLists/smartAccessDataProvider.ts';

export function registerData(runtime: Runtime): void {
  runtime.fill(homePageCard, fetchHomePageCard);
  runtime.fill(queueReplay, runtime.get(QueueSender));
  runtime.fill(finishWrites, async () => {
    await finishTurns();
    await runtime.get(QueueSender).untilIdle();
  });
  runtime.fill(markFavorite, setFavoriteRemote);
  runtime.fill(prefetchLovs, (...view) => void LovPrefetcher.fetchLovDataForShapeType(...view));
  runtime.fill(smartLists, runtime.get(SmartAccessDataProvider));
  runtime.fill(findChoices, findChoicesAddress);
  runtime.fill(pictures, recordPictures);
  runtime.fill(recentRows, (items) =>
    new LocalDataProvider().getRecentSearches(
      items.map(({ EntityName, ObjectId }) => ({ objectType: EntityName, primaryKey: ObjectId })),
    ),
  );
}
