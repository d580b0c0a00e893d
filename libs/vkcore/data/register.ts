import type { Runtime } from '../runtime/runtime.ts';
import { recentRows } from '../usage/hooks.ts';
import { LocalDataProvider } from './local/localDataProvider.ts';

export function registerData(runtime: Runtime): void {
  runtime.fill(recentRows, (items) =>
    new LocalDataProvider().getRecentSearches(
      items.map(({ EntityName, ObjectId }) => ({ objectType: EntityName, primaryKey: ObjectId })),
    ),
  );
}
