/*
 * Builds the actions that bring the loading, success and failure of list requests into the state.
 * They all derive from `phasesOf`, which ties them to the list's key, the request and its search
 * text. Fetching code passes whole sets of phases to its readers, either plain or with a merge
 * step, while the exported action creators each pick one phase for a single action.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Phases } from '../answers.ts';
import { phasesAt } from '../phases.ts';
import type { RouteDef } from '../requests/routeDef.ts';

/**
 * An empty search text becomes undefined, so that having no search looks the same in all actions.
 */
const phasesOf = (key: string, request?: RouteDef) =>
  phasesAt('FETCH_OBJECTS', { key, request, searchText: request?.elastic?.searchText || undefined });

export const listPhases = (key: string, request: RouteDef): Phases<CollectionOfRows> => ({
  ...phasesOf(key, request),
  // The comparison turns the undefined of a list that isn't in the state into false.
  isAwaitingServer: ({ list }) => list[key]?.isRemoteLoading === true,
});

/** Like `listPhases`, for a page that is merged into the current rows. They stay if it fails. */
export function mergingPhases(
  key: string,
  request: RouteDef,
  merge: (page: CollectionOfRows) => CollectionOfRows,
): Phases<CollectionOfRows> {
  // `merge` runs only when a success action is built, so it can use the rows of that moment. The
  // local phase borrows the remote `failure`, so a page that fails on the device is reported just
  // like one that fails on the server.
  const phases = listPhases(key, request);
  const { local, remote } = phases;
  return {
    ...phases,
    local: { ...local, success: (page) => local.success(merge(page)), failure: remote.failure },
    remote: { ...remote, success: (page) => remote.success(merge(page)) },
  };
}

export const fetchObjectsLoading = (key: string, isLoading: boolean, request?: RouteDef) =>
  phasesOf(key, request).local.loading(isLoading);

/** Also updates the current rows after one of them was written. In that case, the request has no number. */
export const fetchObjectsSuccess = (key: string, collection: CollectionOfRows, request?: RouteDef) =>
  phasesOf(key, request).local.success(collection);

export const fetchObjectsError = (key: string, message: string, request?: RouteDef) =>
  phasesOf(key, request).local.failure(message);

export const fetchObjectsRemoteLoading = (key: string, isRemoteLoading: boolean, request?: RouteDef) =>
  phasesOf(key, request).remote.loading(isRemoteLoading);

/**
 * The last three properties replace those of the phase. This includes `searchText`: if the caller
 * omits it, the action has undefined, even if the request contains a text.
 */
export const fetchObjectsRemoteSuccess = (
  key: string,
  isLoading: boolean,
  isRemoteLoading: boolean,
  collection: CollectionOfRows,
  request?: RouteDef,
  searchText?: string,
) => ({ ...phasesOf(key, request).remote.success(collection), isLoading, isRemoteLoading, searchText });

export const fetchObjectsRemoteError = (
  key: string,
  isLoading: boolean,
  isRemoteLoading: boolean,
  message: string,
  request?: RouteDef,
) => ({ ...phasesOf(key, request).remote.failure(message), isLoading, isRemoteLoading });
