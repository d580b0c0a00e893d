import { finishWrites } from '../definition/hooks.ts';
import { queueReplay } from '../offline/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { recentRows } from '../usage/hooks.ts';
import { LocalDataProvider } from './local/localDataProvider.ts';
import { QueueSender } from './replay/queueSender.ts';
import { OpenSaves } from './writes/openSaves.ts';
import { finishTurns } from './writes/turns.ts';

export function registerData(runtime: Runtime): void {
  runtime.fill(queueReplay, runtime.get(QueueSender));
  runtime.fill(finishWrites, () =>
    OpenSaves.current.leave(async () => {
      await finishTurns();
      await runtime.get(QueueSender).untilIdle();
    }),
  );
  runtime.fill(recentRows, (items) =>
    new LocalDataProvider().getRecentSearches(
      items.map(({ EntityName, ObjectId }) => ({ objectType: EntityName, primaryKey: ObjectId })),
    ),
  );
}
