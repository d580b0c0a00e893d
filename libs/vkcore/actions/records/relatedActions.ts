/*
 * Builds the store actions for the records that are related to a shown one. A list is found by two
 * keys: `key` selects the entry in the detail state, and `relatedKey` the list within it. First
 * and further pages have different type prefixes, but both sets of phases include the same check
 * of the current state. The other functions build single actions from these sets.
 */
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { State } from '../../state/rootReducer.ts';
import { phasesAt } from '../phases.ts';
import type { RouteDef } from '../requests/routeDef.ts';

/**
 * The check concerns just the list that both keys name, not the record's other lists.
 */
const createServerCheck = (key: string, relatedKey: string) => ({
  // Takes the state as an argument, so it judges the moment of the call. A missing entry, list or
  // flag counts as not waiting, because undefined is not `true`.
  isAwaitingServer: ({ detail }: State) => detail[key]?.related?.[relatedKey]?.isRemoteLoading === true,
});

/** For the first page, which replaces the current rows. */
export const relatedPhases = (key: string, relatedKey: string, request?: RouteDef) => ({
  ...phasesAt('FETCH_RELATED_OBJECTS', { key, relatedKey, request }),
  ...createServerCheck(key, relatedKey),
});

/** For further pages, which are merged into the current rows. */
export const nextRelatedPhases = (key: string, relatedKey: string, request?: RouteDef) => ({
  ...phasesAt('FETCH_NEXT_RELATED', { key, relatedKey, request }),
  ...createServerCheck(key, relatedKey),
});

/** Also updates the current rows after one of them was written. In that case, the request has no number. */
export const fetchRelatedObjectsSuccess = (
  key: string,
  relatedKey: string,
  collection: CollectionOfRows,
  request?: RouteDef,
) => relatedPhases(key, relatedKey, request).local.success(collection);

/**
 * Sets the flag for the device's read. The server's read has its own flag and action below.
 */
export const fetchNextRelatedLoading = (key: string, relatedKey: string, isLoading: boolean, request?: RouteDef) =>
  nextRelatedPhases(key, relatedKey, request).local.loading(isLoading);

export const fetchNextRelatedSuccess = (
  key: string,
  relatedKey: string,
  collection: CollectionOfRows,
  request?: RouteDef,
) => nextRelatedPhases(key, relatedKey, request).local.success(collection);

export const fetchNextRelatedError = (key: string, relatedKey: string, message: string, request?: RouteDef) =>
  nextRelatedPhases(key, relatedKey, request).local.failure(message);

export const fetchNextRelatedRemoteLoading = (
  key: string,
  relatedKey: string,
  isRemoteLoading: boolean,
  request?: RouteDef,
) => nextRelatedPhases(key, relatedKey, request).remote.loading(isRemoteLoading);

/**
 * The arguments follow the spread and so replace the false that the phase sets for both flags.
 * With `isRemoteLoading` true, the action delivers rows and still says that the server is being
 * read.
 */
export const fetchNextRelatedRemoteSuccess = (
  key: string,
  relatedKey: string,
  isLoading: boolean,
  isRemoteLoading: boolean,
  collection: CollectionOfRows,
  request?: RouteDef,
) => ({ ...nextRelatedPhases(key, relatedKey, request).remote.success(collection), isLoading, isRemoteLoading });

/**
 * Carries the message in `error` and no `data`. The flags are replaced as in the success action.
 */
export const fetchNextRelatedRemoteError = (
  key: string,
  relatedKey: string,
  isLoading: boolean,
  isRemoteLoading: boolean,
  message: string,
  request?: RouteDef,
) => ({ ...nextRelatedPhases(key, relatedKey, request).remote.failure(message), isLoading, isRemoteLoading });
