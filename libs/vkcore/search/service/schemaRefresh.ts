import { Constants } from '../../constants/index.ts';
import { logged } from '../../log/attempts.ts';
import { shouldRefreshOrSync } from '../../util/refreshTimes.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { canCallService } from './searchCalls.ts';
import { SearchSchema } from './searchSchema.ts';

export interface RefreshOptions {
  readonly force?: boolean;
  /** True to skip descriptions that were fetched in this session. */
  readonly skipsFresh?: boolean;
}

/**
 * Fetches all known descriptions again if they're outdated or the application definition is new. The old ones are kept
 * until the new ones arrive: without them, stored lists couldn't be found offline.
 */
export async function refreshSchema({ force, skipsFresh }: RefreshOptions): Promise<void> {
  const store = WebStoreFactory.getLocalStore();
  const isDue =
    store.get(Constants.FETCH_ELASTIC_ENTITIES) === 'true' ||
    shouldRefreshOrSync(Constants.LAST_REFRESHED_ELASTIC_ENTITIES, Constants.ELASTIC_ENTITIES_REFRESH_DAY_LIMIT);
  store.delete(Constants.FETCH_ELASTIC_ENTITIES);
  if (!(force || isDue) || !canCallService()) return;
  const canSkip = ({ isFresh }: { readonly isFresh: boolean }) => skipsFresh && isFresh;
  await logged('refreshEntitiesMap Error while deleting/re-creating elastic entities file and map', async () => {
    const schema = SearchSchema.current;
    try {
      const entities = await (canSkip(schema.entities) ? schema.entities.get() : schema.entities.renew());
      const descriptions = [...(entities?.keys() ?? [])].flatMap((resource) => {
        const { fields, attributes, savedSearches } = schema.of(resource);
        return [fields, attributes, savedSearches];
      });
      await Promise.all(
        descriptions.map(
          async (description) => (await description.getStored()) && !canSkip(description) && description.renew(),
        ),
      );
    } catch (error) {
      // The remaining descriptions are outdated, so the next check must refresh them.
      store.delete(Constants.LAST_REFRESHED_ELASTIC_ENTITIES);
      throw error;
    }
  });
}
