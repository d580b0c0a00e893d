import { Constants } from '../../constants/index.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readInTurn } from '../answers.ts';
import { getSearchFacts } from '../lateServices.ts';
import { phasesAt } from '../phases.ts';

/** Fetches the searches that the company has saved for a type. Resolves when the device has answered. */
export const fetchSavedSearches = (
  key: string,
  { objectName }: { readonly objectName: string },
): FunctionAction<Promise<void>> =>
  readInTurn({
    phases: phasesAt('FETCH_SAVED_SEARCHES', { key }),
    readLocal: async () => (await getSearchFacts()).getSavedSearches(objectName, Constants.DATA_FETCH_SOURCE_LOCAL),
    prepareRemote: async () => async () =>
      (await getSearchFacts()).getSavedSearches(objectName, Constants.DATA_FETCH_SOURCE_REMOTE),
  });
