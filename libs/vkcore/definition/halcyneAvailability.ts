import { ConnectionManagerFactory } from '../connection/connectionManager.ts';
import { setHalcyneEndpoint } from '../connection/halcyneEndpoint.ts';
import { isOffline } from '../device/deviceInfoProvider.ts';
import { isInDemoMode } from './demoMode.ts';

/** Whether the server has a service for activity feeds. Stores its URL for the session. */
export async function isHalcyneAvailable(): Promise<boolean> {
  if (isOffline() || isInDemoMode()) return false;
  try {
    const handler = (await ConnectionManagerFactory.getConnectionManager()).getHalcyneRequestHandler();
    const endpoint = await handler.fetchHalcyneEndpoint();
    if (endpoint) setHalcyneEndpoint(endpoint);
    return Boolean(endpoint);
  } catch {
    return false; // The request handler has logged the reason.
  }
}
