import { Constants } from '../../constants/index.ts';
import { logged } from '../../log/attempts.ts';
import { shouldRefreshOrSync } from '../../util/refreshTimes.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { canCallService } from './searchCalls.ts';
import { SearchSchema } from './searchSchema.ts';

export interface RefreshOptions {
  readonly force?: boolean;
  /** Leaves alone what was fetched in this session. */
  readonly sparesFresh?: boolean;
}

/**
 * Fetches again all that the device knows, when it is old or the application definition is new. Nothing is dropped before
 * its successor is there: without it, no list that was stored would be found offline.
 */
export async function refreshSchema({ force, sparesFresh }: RefreshOptions): Promise<void> {
  const store = WebStoreFactory.getLocalStore();
  const isDue =
    store.get(Constants.FETCH_ELASTIC_ENTITIES) === 'true' ||
    shouldRefreshOrSync(Constants.LAST_REFRESHED_ELASTIC_ENTITIES, Constants.ELASTIC_ENTITIES_REFRESH_DAY_LIMIT);
  store.delete(Constants.FETCH_ELASTIC_ENTITIES);
  if (!(force || isDue) || !canCallService()) return;
  const isSpared = ({ isFresh }: { readonly isFresh: boolean }) => sparesFresh && isFresh;
  await logged('refreshEntitiesMap Error while deleting/re-creating elastic entities file and map', async () => {
    const schema = SearchSchema.current;
    try {
      const entities = await (isSpared(schema.entities) ? schema.entities.get() : schema.entities.renew());
      const parts = [...(entities?.keys() ?? [])].flatMap((resource) => {
        const { fields, attributes, savedSearches } = schema.of(resource);
        return [fields, attributes, savedSearches];
      });
      await Promise.all(parts.map(async (each) => (await each.getStored()) && !isSpared(each) && each.renew()));
    } catch (error) {
      // What has stayed is old, so the next check must find the refresh due.
      store.delete(Constants.LAST_REFRESHED_ELASTIC_ENTITIES);
      throw error;
    }
  });
}
