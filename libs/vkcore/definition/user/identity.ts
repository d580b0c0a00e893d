import { currentConnection, parseServer } from '../../connection/connection.ts';
import { Constants } from '../../constants/index.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';

/**
 * Returns the port that identities omit. Older versions omitted every port, and phones still have data that was stored
 * under such identities.
 */
function getOmittedPort(host: string): string {
  const [hostOfPort, port] = String(WebStoreFactory.getLocalStore().get(Constants.SERVER_WITHOUT_PORT_KEY)).split(' ');
  return port && hostOfPort === host ? port : Constants.DEFAULT_PORT;
}

/** Returns an identity that is unique across servers, even if several on one host have a user with this name. */
export function identityOf(userName: string): string {
  const { host, port } = currentConnection();
  return `${userName.toLowerCase()}@${port === getOmittedPort(host) ? host : `${host}:${port}`}`;
}

/**
 * Call this before a sign-in. After an update from a version whose identities contained no port, identities on the
 * server that was used last continue to omit it. Otherwise, that server's users would no longer find their data and
 * pending changes.
 */
export function keepStoredIdentities(lastServer: string | undefined): void {
  const store = WebStoreFactory.getLocalStore();
  if (store.get(Constants.SERVER_WITHOUT_PORT_KEY)) return;
  const { host, port } = parseServer(lastServer ?? '');
  store.set(Constants.SERVER_WITHOUT_PORT_KEY, `${host} ${port}`);
}
