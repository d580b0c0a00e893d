import { Constants } from '../constants/index.ts';
import { localRecords, searchService, startPriming } from '../definition/hooks.ts';
import type { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import type { VKCoreProperties } from '../model/coreProperties.ts';
import { ActionTypes } from '../state/actionTypes.ts';
import { store } from '../state/store.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { handleLogSync } from './logSync.ts';
import { PushNotificationProvider } from './pushNotificationProvider.ts';
import { initSessionProperties } from './sessionProperties.ts';
import { fetchNamedRoutes, fetchUserInfo } from './userFetches.ts';

/** Runs work in the background. Errors are only logged. */
export async function runInBackground(name: string, work: () => unknown): Promise<void> {
  // Fetched now because the runtime may have ended when the work fails.
  const logger = VKCoreLogger.getLogger();
  try {
    await work();
  } catch (error) {
    logger.error(`${name} failed: `, error);
  }
}

export function publishDefinition(factory: MetadataProviderFactory, clientVersion: string | undefined): void {
  const local = WebStoreFactory.getLocalStore();
  store.dispatch({
    type: ActionTypes.APP_DEF_INFO_UPDATE,
    applicationVersion: factory.getAppDefinition().applicationVersion,
    clientVersion,
    appDefLastSync: Number(local.get(Constants.APP_DEF_LAST_SYNC_KEY)) || undefined,
    sandboxName: String(local.get(Constants.APP_DEF_SANDBOX_NAME)),
  });
}

function publishUser(userName: string): void {
  store.dispatch({ type: ActionTypes.USER_LOGIN_STATE_UPDATE, userName, lastLoginTimestamp: Date.now() });
  store.dispatch({ type: ActionTypes.USER_AUTHENTICATION_STATE, isUserAuthenticated: true });
}

/** Publishes the user and the definition to the screens, and starts the services that need no server. */
export function beginLocalServices(
  factory: MetadataProviderFactory,
  userName: string,
  properties: VKCoreProperties,
): void {
  publishDefinition(factory, properties.clientVersion);
  publishUser(userName);
  void runInBackground('The loading of session settings', initSessionProperties);
  void runInBackground('The list of pending writes', () => localRecords.current.announcePendingWrites());
  DeviceInfoProvider.getInstance().initListeners();
}

/** Starts the services that need the server. They run while the user works. */
export function beginServerServices({ pushNotificationEnabled }: VKCoreProperties): void {
  const device = DeviceInfoProvider.getInstance();
  void runInBackground('The cleanup of notifications', () => localRecords.current.cleanExpiredNotifications());
  void runInBackground('The download of the user info', () => fetchUserInfo(device));
  void runInBackground('The download of the named routes', () => fetchNamedRoutes(device));
  void runInBackground('The request to the search service', () => searchService.current.fetchEntities());
  void runInBackground('The priming', () => startPriming.current());
  if (pushNotificationEnabled) {
    void runInBackground('The registration for push notifications', () =>
      PushNotificationProvider.getInstance().register(),
    );
  }
  void runInBackground('The upload of logs', handleLogSync);
}
