import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const unavailable = 'elastic_unavailable';
const fetched = 'elastic_entities_fetched';
const session = () => WebStoreFactory.getSessionStore();

/**
 * Milliseconds after a failure during which the app doesn't call the search service on its own. When users open a list
 * or search, it's called anyway.
 */
const pause = 5 * 60 * 1000;

/**
 * False if a request has failed within the last minutes. `Math.abs` prevents a clock that was set back from extending
 * the pause.
 */
export const isElasticServerAvailable = (): boolean =>
  Math.abs(Date.now() - Number(session().get(unavailable))) >= pause;
export const setElasticServerAvailable = (): void => session().delete(unavailable);
export const setElasticServerUnavailable = (): void => session().set(unavailable, Date.now());

/** Whether the search service was asked for the types it supports. */
export const getEntitiesFetchedFlag = (): boolean => session().get(fetched) === true;
export const setEntitiesFetchedFlag = (isFetched = true): void => session().set(fetched, isFetched);
