import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const unavailable = 'elastic_unavailable';
const fetched = 'elastic_entities_fetched';
const session = () => WebStoreFactory.getSessionStore();

/** How long the app leaves the service alone by itself after it failed. Users who open a list or search ask it again. */
const pause = 5 * 60 * 1000;

/** True unless a request showed otherwise within the last minutes. A clock that was set back does not prolong them. */
export const isElasticServerAvailable = (): boolean =>
  Math.abs(Date.now() - Number(session().get(unavailable))) >= pause;
export const setElasticServerAvailable = (): void => session().delete(unavailable);
export const setElasticServerUnavailable = (): void => session().set(unavailable, Date.now());

/** Whether the search service was asked which types it knows. */
export const getEntitiesFetchedFlag = (): boolean => session().get(fetched) === true;
export const setEntitiesFetchedFlag = (isFetched = true): void => session().set(fetched, isFetched);
