import { ElasticDataProvider } from '../../search/service/elasticDataProvider.ts';
import { findBestMatch } from '../../util/fuzzyMatch.ts';
import type { SavedSearchMatchResult } from '../contract/botRestRequest.ts';
import { withoutCommand } from '../transform/selection.ts';

const wordsOf = (text: string) => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];

/** Minimum similarity between two spellings of a word, such as "favorites" and "favourites". */
const sameWordThreshold = 0.7;

/** Whether the user has said all words of a name. "My appointments" doesn't mean "My past appointments". */
function saysAllWords(utterance: string, name: string): boolean {
  const spokenWords = wordsOf(utterance);
  return wordsOf(name).every((word) => (findBestMatch(word, spokenWords)[0]?.[0] ?? 0) >= sameWordThreshold);
}

/** Finds the saved search whose name is most similar to the user's words, and contains no others. */
export const SavedSearchMatch = {
  async matchForBestSavedSearch(resource: string, utterance: string): Promise<SavedSearchMatchResult | undefined> {
    const searches = await ElasticDataProvider.getInstance()
      .getListOfSavedSearches(resource)
      .catch(() => []);
    const savedSearches = searches.flatMap(({ id, name }) =>
      id && name && saysAllWords(utterance, name) ? [{ id, name }] : [],
    );
    const [score, bestName] =
      findBestMatch(
        withoutCommand(utterance),
        savedSearches.map(({ name }) => name),
      )[0] ?? [];
    const savedSearch = savedSearches.find(({ name }) => name.toLowerCase() === bestName);
    return savedSearch && { savedSearch, score };
  },
} as const;
