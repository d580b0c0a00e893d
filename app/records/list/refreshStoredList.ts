import { log, services, util } from 'vkcore';
import { readRememberedSort } from './rememberedSort.ts';
import { readLastSearch } from './savedSearches.ts';

/**
 * Reads the first page of a type's list from the server, as the list will request it, so that it's up to date offline.
 * Never rejects.
 */
export async function refreshStoredList(objectName: string): Promise<void> {
  // Get the logger now, since the user may sign out in the meantime.
  const logger = log.VKCoreLogger.getLogger();
  try {
    const searches = await services.ElasticDataProvider.getInstance().getListOfSavedSearches(objectName);
    const lastSearch = readLastSearch(objectName);
    const search = searches.find(({ id }) => id === lastSearch) ?? searches.find((each) => each.default);
    if (!search) return;
    const sort = readRememberedSort(search.id);
    const request = Object.assign(new services.DataBrokerRequest(), {
      resourceName: objectName,
      savedSearchQueryId: search.id,
      fetchLimit: util.Constants.FETCH_LIMIT,
      ...(sort && { elasticSort: [sort] }),
    });
    await services.DataBroker.getInstance().fetchObjects(request);
  } catch (error) {
    logger.warn(`Failed to refresh the stored list of ${objectName}: `, error);
  }
}
