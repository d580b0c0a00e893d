/*
 * Builds the actions that report a search's progress and results, all of the SEARCH_OBJECTS kind
 * and tied to the caller's key and request.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Phases } from '../answers.ts';
import { phasesAt } from '../phases.ts';
import type { RouteDef } from '../requests/routeDef.ts';

export const searchPhases = (key: string, request?: RouteDef): Phases<CollectionOfRows> => ({
  ...phasesAt('SEARCH_OBJECTS', { key, request }),
  // A key without a search yet gives undefined, which the comparison turns into false.
  isAwaitingServer: ({ search }) => search[key]?.isRemoteLoading === true,
});

/** Reports the records of a search, with the matching actions and saved searches. */
export const searchObjectsSuccess = (
  key: string,
  collection: CollectionOfRows,
  actions?: readonly unknown[],
  savedSearches?: readonly unknown[],
  request?: RouteDef,
) => ({ ...phasesAt('SEARCH_OBJECTS', { key, request }).local.success(collection), actions, savedSearches });
