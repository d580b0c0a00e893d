import { currentConnection } from '../connection/connection.ts';
import { ServiceAddresses } from '../connection/serviceAddresses.ts';
import { Constants } from '../constants/index.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Whether records are read through GraphQL, as chosen by the app at the start. */
export function useGQL(): boolean {
  return WebStoreFactory.getSessionStore().get(Constants.USE_GQL_KEY) === true;
}

export async function initGraphqlProperties(): Promise<void> {
  WebStoreFactory.getSessionStore().set(Constants.USE_GQL_KEY, useGQL());
}

/** Returns the URL under which answers to GraphQL requests are cached. */
export function getGraphQLPrefixURL(): string {
  return new ServiceAddresses(currentConnection()).getGraphQLBaseUrl();
}
