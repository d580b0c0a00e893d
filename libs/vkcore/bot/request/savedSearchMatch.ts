import { ElasticDataProvider } from '../../search/service/elasticDataProvider.ts';
import type { SavedSearchMatchResult } from '../contract/botRestRequest.ts';

/** Returns the words without punctuation, so that only different words make a difference. */
const normalize = (text: string): string => (text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? []).join(' ');

/** Finds the saved search that the user names. "My appointments" doesn't mean "My past appointments". */
export const SavedSearchMatch = {
  async matchForBestSavedSearch(resource: string, utterance: string): Promise<SavedSearchMatchResult | undefined> {
    const searches = await ElasticDataProvider.getInstance()
      .getListOfSavedSearches(resource)
      .catch(() => []);
    const found = searches.find(({ name }) => name && normalize(name) === normalize(utterance));
    return found?.id && found.name ? { savedSearch: { id: found.id, name: found.name }, score: 1 } : undefined;
  },
} as const;
