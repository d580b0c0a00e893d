import { Constants } from '../../../constants/index.ts';
import type { FunctionAction } from '../../../state/store.ts';
import { readInTurn } from '../answers.ts';
import { searchFacts } from '../hooks.ts';
import { phasesAt } from '../phases.ts';

/** Fetches the searches that the company has saved for a type. Resolves when the device has answered. */
export function fetchSavedSearches(
  key: string,
  { objectName }: { readonly objectName: string },
): FunctionAction<Promise<void>> {
  const { getSavedSearches } = searchFacts.current;
  return readInTurn({
    phases: phasesAt('FETCH_SAVED_SEARCHES', { key }),
    readLocal: () => getSavedSearches(objectName, Constants.DATA_FETCH_SOURCE_LOCAL),
    prepareRemote: async () => () => getSavedSearches(objectName, Constants.DATA_FETCH_SOURCE_REMOTE),
  });
}
