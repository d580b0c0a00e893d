import { currentConnection, parseServer } from '../../connection/connection.ts';
import { Constants } from '../../constants/index.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';

/** The port that names leave out, as all of them did once. What phones keep lies under these names. */
function plainPortOf(host: string): string {
  const [plainHost, port] = String(WebStoreFactory.getLocalStore().get(Constants.SERVER_WITHOUT_PORT_KEY)).split(' ');
  return port && plainHost === host ? port : Constants.DEFAULT_PORT;
}

/** Tells users apart: two servers may each have one of that name, on one host too. */
export function identityOf(userName: string): string {
  const { host, port } = currentConnection();
  return `${userName.toLowerCase()}@${port === plainPortOf(host) ? host : `${host}:${port}`}`;
}

/**
 * To be called before a sign-in. A phone that was in use before names told the port keeps them for the server that it was
 * used with, or its user would no longer find their own data and waiting changes.
 */
export function keepStoredNames(lastServer: string | undefined): void {
  const store = WebStoreFactory.getLocalStore();
  if (store.get(Constants.SERVER_WITHOUT_PORT_KEY)) return;
  const { host, port } = parseServer(lastServer ?? '');
  store.set(Constants.SERVER_WITHOUT_PORT_KEY, `${host} ${port}`);
}
