import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const unavailableKey = 'elastic_unavailable';
const missingKey = 'elastic_missing';
const fetchedKey = 'elastic_entities_fetched';
const session = () => WebStoreFactory.getSessionStore();

/**
 * Milliseconds after a failure during which the app doesn't call the search service on its own. When users open a list
 * or search, it's called anyway.
 */
const pauseAfterFailure = 5 * 60 * 1000;

/**
 * False if the user has no search service, or if a request has failed within the last minutes. `Math.abs` prevents a
 * clock that was set back from extending the pause.
 */
export const isElasticServerAvailable = (): boolean =>
  !isSearchServiceMissing() && Math.abs(Date.now() - Number(session().get(unavailableKey))) >= pauseAfterFailure;

/**
 * Milliseconds after the server has answered that there is no search service. During this time, nothing calls the
 * service, not even a search by the user.
 */
const pauseWithoutService = 60 * 60 * 1000;

/** Whether the server has answered that there is no search service for the user. */
export const isSearchServiceMissing = (): boolean =>
  Math.abs(Date.now() - Number(session().get(missingKey))) < pauseWithoutService;
export const setSearchServiceMissing = (): void => session().set(missingKey, Date.now());
/** Call this when the user changes, since the next user may have access. */
export const forgetMissingSearchService = (): void => session().delete(missingKey);

export const setElasticServerAvailable = (): void => session().delete(unavailableKey);
export const setElasticServerUnavailable = (): void => session().set(unavailableKey, Date.now());

/** Whether the search service was asked for the types it supports. */
export const getEntitiesFetchedFlag = (): boolean => session().get(fetchedKey) === true;
export const setEntitiesFetchedFlag = (isFetched = true): void => session().set(fetchedKey, isFetched);
