import { Constants } from '../../constants/index.ts';
import { getGlobalSearchEnabledResources } from '../../definition/globalSearch.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { findBestMatch } from '../../util/fuzzyMatch.ts';
import type { GraphQLService, SavedSearch, SearchService } from '../recordServices.ts';

/**
 * Finds saved searches by name, ordered by type and then by similarity. Empty if the searches of any type can't be
 * read, because the best match may be among them.
 */
export async function findSavedSearches(
  resources: readonly string[] | undefined,
  phrase: string,
  service: GraphQLService | SearchService | undefined,
): Promise<readonly SavedSearch[]> {
  if (!service) return [];
  try {
    const searchedResources = resources?.length ? resources : await getGlobalSearchEnabledResources();
    const lists = await Promise.all(searchedResources.map((resource) => service.getSavedSearches(resource)));
    return lists.flatMap((list) => matchNames(list, phrase));
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to read the saved searches: ', error);
    return [];
  }
}

function matchNames(list: readonly SavedSearch[], phrase: string): readonly SavedSearch[] {
  const matches = findBestMatch(
    phrase,
    list.map(({ name }) => name),
  );
  return matches
    .filter(([score]) => score > Constants.GLOBAL_SAVED_SEARCH_THRESHOLD)
    .flatMap(([, matchedName]) => list.find(({ name }) => name.toLowerCase() === matchedName) ?? []);
}
