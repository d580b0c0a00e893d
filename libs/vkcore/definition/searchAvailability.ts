import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const unavailable = 'elastic_unavailable';
const fetched = 'elastic_entities_fetched';
const session = () => WebStoreFactory.getSessionStore();

/** True until a request showed otherwise. */
export const isElasticServerAvailable = (): boolean => session().get(unavailable) !== true;
export const setElasticServerAvailable = (): void => session().delete(unavailable);
export const setElasticServerUnavailable = (): void => session().set(unavailable, true);

/** Whether the search service was asked which types it knows. */
export const getEntitiesFetchedFlag = (): boolean => session().get(fetched) === true;
export const setEntitiesFetchedFlag = (isFetched = true): void => session().set(fetched, isFetched);
