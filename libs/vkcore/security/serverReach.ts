import { Constants } from '../constants/index.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { askServer } from '../definition/serverAnswers.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { RestError } from '../errors/restError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { networkStateUpdate, serverReachableStateUpdate } from '../state/actions/common.ts';
import { store } from '../state/store.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';

/** Milliseconds that a user waits for a sign of the server before the app starts without it. */
const patience = 15_000;

async function ping(): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<never>((_, fail) => {
    const error = new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, 'The server gives no sign');
    timer = setTimeout(() => fail(error), patience);
  });
  try {
    await Promise.race([askServer((handler) => handler.isHostReachable(handler.getCrmRestApiUrl())), silence]);
  } finally {
    clearTimeout(timer);
  }
}

/** Whether the definition on the device lets users read without a server. */
export async function isOfflineReadEnabledFromCachedAppDef(): Promise<boolean> {
  try {
    const definition = await MetadataProviderFactory.readAppDefinitionFromStore();
    return definition?.settings?.offlineSettings?.readEnabled ?? false;
  } catch (error) {
    VKCoreLogger.getLogger().error('The stored application definition could not be read: ', error);
    return false;
  }
}

/** Until the next start. */
export function setOfflineMode(): void {
  WebStoreFactory.getSessionStore().set(Constants.FORCE_OFFLINE_KEY, true);
  store.dispatch(networkStateUpdate(true));
  store.dispatch(serverReachableStateUpdate(false));
}

/** Without a sign of the server the core goes on offline, if users may read then. */
export async function findServer(): Promise<void> {
  if (DeviceInfoProvider.getInstance().isOffline()) {
    store.dispatch(networkStateUpdate(true));
    return;
  }
  try {
    await ping();
    store.dispatch(networkStateUpdate(false));
    store.dispatch(serverReachableStateUpdate(true));
  } catch (error) {
    if (error instanceof RestError && (await isOfflineReadEnabledFromCachedAppDef())) setOfflineMode();
  }
}
