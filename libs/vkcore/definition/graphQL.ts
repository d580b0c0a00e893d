import { currentConnection } from '../connection/connection.ts';
import { ServiceAddresses } from '../connection/serviceAddresses.ts';
import { Constants } from '../constants/index.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Whether records are read by GraphQL, as the app said at the start. */
export function useGQL(): boolean {
  return WebStoreFactory.getSessionStore().get(Constants.USE_GQL_KEY) === true;
}

export async function initGraphqlProperties(): Promise<void> {
  WebStoreFactory.getSessionStore().set(Constants.USE_GQL_KEY, useGQL());
}

/** Under which answers to GraphQL requests are kept. */
export function getGraphQLPrefixURL(): string {
  return new ServiceAddresses(currentConnection()).getGraphQLBaseUrl();
}
