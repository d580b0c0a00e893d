import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

const key = 'halcyneEndpoint';

/** Returns the address of the signed-in server's activity feeds. Undefined until the server has been asked for it. */
export function getHalcyneEndpoint(): string | undefined {
  return String(WebStoreFactory.getSessionStore().get(key)) || undefined;
}

export function setHalcyneEndpoint(endpoint: string): void {
  WebStoreFactory.getSessionStore().set(key, endpoint);
}
