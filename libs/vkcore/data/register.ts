/*
 * Connects hooks to the classes that send, check and read records, so that callers of a hook don't
 * depend on those classes.
 */
import { finishWrites } from '../definition/hooks.ts';
import { checkRecord, queueReplay } from '../offline/hooks.ts';
import type { Runtime } from '../runtime/runtime.ts';
import { recentRows } from '../usage/hooks.ts';
import { LocalDataProvider } from './local/localDataProvider.ts';
import { RecordChecks } from './manager/recordChecks.ts';
import { QueueSender } from './replay/queueSender.ts';
import { OtherTabs } from './writes/otherTabs.ts';
import { RunningWrites } from './writes/runningWrites.ts';
import { untilWritesDone } from './writes/writeOrder.ts';

export function registerData(runtime: Runtime): void {
  runtime.get(OtherTabs).follow();
  runtime.provide(queueReplay, runtime.get(QueueSender));
  // Looks up the checks on each call instead of once at registration, because they belong to a
  // user, who can change.
  runtime.provide(checkRecord, (...args) => runtime.getOfUser(RecordChecks).add(...args));
  runtime.provide(finishWrites, () =>
    RunningWrites.current.runWithUploadTimeout(async () => {
      // The writes come first, so that the wait for the sender includes what they have queued by
      // then.
      await untilWritesDone();
      await runtime.get(QueueSender).untilIdle();
    }),
  );
  runtime.provide(recentRows, (items) =>
    new LocalDataProvider().getRecentSearches(
      items.map(({ EntityName, ObjectId }) => ({ objectType: EntityName, primaryKey: ObjectId })),
    ),
  );
}
