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

/** Begins work that nobody waits for. */
export async function begin(name: string, work: () => unknown): Promise<void> {
  // The run of the app may have ended when it fails.
  const logger = VKCoreLogger.getLogger();
  try {
    await work();
  } catch (error) {
    logger.error(`${name} failed after the start: `, error);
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

/** Tells the screens who is there, and begins what needs no server. */
export function beginLocalServices(
  factory: MetadataProviderFactory,
  userName: string,
  properties: VKCoreProperties,
): void {
  publishDefinition(factory, properties.clientVersion);
  publishUser(userName);
  void begin('The start of the session', initSessionProperties);
  void begin('The list of waiting writes', () => localRecords.current.announceWaitingWrites());
  DeviceInfoProvider.getInstance().initListeners();
}

/** Begins what works with the server, or waits for it, while the user works. */
export function beginServerServices({ pushNotificationEnabled }: VKCoreProperties): void {
  const device = DeviceInfoProvider.getInstance();
  void begin('The clean-up of notifications', () => localRecords.current.cleanExpiredNotifications());
  void begin('The download of the user info', () => fetchUserInfo(device));
  void begin('The download of the named routes', () => fetchNamedRoutes(device));
  void begin('The look at the search service', () => searchService.current.fetchEntities());
  void begin('The priming', () => startPriming.current());
  if (pushNotificationEnabled) {
    void begin('The registration for messages', () => PushNotificationProvider.getInstance().register());
  }
  void begin('The upload of logs', handleLogSync);
}
