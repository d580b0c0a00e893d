/*
 * Hands the application's options to the running session and loads the settings it needs.
 * `updateVKCoreProperties` keeps the whole object in the current `CoreSession` and copies single
 * values into the session store, where code without access to that object can read them by key.
 */
import { Constants } from '../constants/index.ts';
import { initGraphqlProperties } from '../definition/graphQL.ts';
import { isOfflineReadEnabled, isOfflineWriteEnabled } from '../definition/offlineSwitches.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { VKCoreProperties } from '../model/coreProperties.ts';
import { CoreSession } from '../model/coreSession.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Stores the properties that the application sets before the start. */
export function updateVKCoreProperties(properties: VKCoreProperties): void {
  CoreSession.current.properties = properties;
  const session = WebStoreFactory.getSessionStore();
  if (properties.host) session.set(Constants.HOST_KEY, properties.host);
  // Port 0 counts as missing. The port is written on every call, so a call without one replaces an
  // earlier port with the default.
  session.set(Constants.PORT_KEY, properties.port || Constants.DEFAULT_PORT);
  if (properties.sslEnabled !== undefined) session.set(Constants.SSL_ENABLED_KEY, properties.sslEnabled);
  if (properties.ssoEnabled !== undefined) session.set(Constants.SSO_ENABLED_KEY, properties.ssoEnabled);
  // False leaves a stored true in place, so `forceOffline: false` doesn't end an offline mode that
  // `setOfflineMode` has begun.
  if (properties.forceOffline) session.set(Constants.FORCE_OFFLINE_KEY, true);
  if (properties.enableGQL) session.set(Constants.USE_GQL_KEY, true);
  if (properties.useDefaultAppDef) session.set(Constants.USE_DEFAULT_APP_DEF, true);
}

/** Loads the settings that stay the same for the whole session. */
export async function initSessionProperties(): Promise<void> {
  try {
    // One rejection is enough to skip the deletion below and fail the call, though the other loads
    // run on.
    await Promise.all([isOfflineReadEnabled(), isOfflineWriteEnabled(), initGraphqlProperties()]);
    WebStoreFactory.getLocalStore().delete('logObjectUsageEnabled');
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to load the settings of the session: ', error);
    throw error;
  }
}
