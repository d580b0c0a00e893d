/*
 * Loads the saved searches of one object type into the state under the caller's key, with the same
 * service call for both sources: first the device, then the server.
 */
import { Constants } from '../../constants/index.ts';
import { searchInfo } from '../../search/service/searchHooks.ts';
import type { FunctionAction } from '../../state/store.ts';
import { readDeviceThenServer } from '../answers.ts';
import { phasesAt } from '../phases.ts';

/** Fetches the saved searches of an object type. Resolves when the device has answered. */
export const fetchSavedSearches = (
  key: string,
  { objectName }: { readonly objectName: string },
): FunctionAction<Promise<void>> =>
  readDeviceThenServer({
    phases: phasesAt('FETCH_SAVED_SEARCHES', { key }),
    readLocal: () => searchInfo.getSavedSearches(objectName, Constants.DATA_FETCH_SOURCE_LOCAL),
    // The outer function is the preparation, which has nothing to do here; the inner one sends the
    // request.
    prepareRemote: async () => () => searchInfo.getSavedSearches(objectName, Constants.DATA_FETCH_SOURCE_REMOTE),
  });
