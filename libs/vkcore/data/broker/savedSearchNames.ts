import { Constants } from '../../constants/index.ts';
import { getGlobalSearchEnabledResources } from '../../definition/globalSearch.ts';
import { orElse } from '../../log/attempts.ts';
import { findBestMatch } from '../../util/fuzzyMatch.ts';
import type { GraphQLService, SavedSearch, SearchService } from '../recordServices.ts';

/**
 * Finds saved searches by name, ordered by type and then by similarity. Empty if the searches of any type can't be
 * read, because the best match may be among them.
 */
export const findSavedSearches = (
  resources: readonly string[] | undefined,
  phrase: string,
  service: GraphQLService | SearchService | undefined,
): Promise<readonly SavedSearch[]> =>
  orElse('Failed to read the saved searches: ', [], async () => {
    if (!service) return [];
    const searchedResources = resources?.length ? resources : await getGlobalSearchEnabledResources();
    const lists = await Promise.all(searchedResources.map((resource) => service.getSavedSearches(resource)));
    return lists.flatMap((list) => matchNames(list, phrase));
  });

function matchNames(list: readonly SavedSearch[], phrase: string): readonly SavedSearch[] {
  const matches = findBestMatch(
    phrase,
    list.map(({ name }) => name),
  );
  return matches
    .filter(([score]) => score > Constants.GLOBAL_SAVED_SEARCH_THRESHOLD)
    .flatMap(([, matchedName]) => list.find(({ name }) => name.toLowerCase() === matchedName) ?? []);
}
