import { ElasticDataProvider } from '../../search/service/elasticDataProvider.ts';
import { findBestMatch } from '../../util/fuzzyMatch.ts';
import type { SavedSearchMatchResult } from '../contract/botRestRequest.ts';
import { withoutCommand } from '../transform/selection.ts';

/** Finds the saved search whose name is most similar to the user's words. */
export const SavedSearchMatch = {
  async matchForBestSavedSearch(resource: string, utterance: string): Promise<SavedSearchMatchResult | undefined> {
    const searches = await ElasticDataProvider.getInstance()
      .getListOfSavedSearches(resource)
      .catch(() => []);
    const savedSearches = searches.flatMap(({ id, name }) => (id && name ? [{ id, name }] : []));
    const [score, bestName] =
      findBestMatch(
        withoutCommand(utterance),
        savedSearches.map(({ name }) => name),
      )[0] ?? [];
    const savedSearch = savedSearches.find(({ name }) => name.toLowerCase() === bestName);
    return savedSearch && { savedSearch, score };
  },
} as const;
