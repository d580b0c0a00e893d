import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const key = 'halcyneEndpoint';

/** Where the activity feeds of the signed-in server are, once it was asked. */
export function getHalcyneEndpoint(): string | undefined {
  return String(WebStoreFactory.getSessionStore().get(key)) || undefined;
}

export function setHalcyneEndpoint(endpoint: string): void {
  WebStoreFactory.getSessionStore().set(key, endpoint);
}
