import { isAnsweredByServer } from '../connection/preAuth.ts';
import type { RequestHandler } from '../connection/requestHandler.ts';
import { RESTVersionProvider } from '../connection/restVersionProvider.ts';
import { getServerTimeout } from '../connection/silentServer.ts';
import { Constants } from '../constants/index.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { getRequestHandler } from '../definition/serverAnswers.ts';
import { DeviceInfoProvider } from '../device/deviceInfoProvider.ts';
import { RestError } from '../errors/restError.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { Runtime } from '../runtime/runtime.ts';
import { passTime, wait } from '../runtime/wait.ts';
import { networkStateUpdate, serverReachableStateUpdate } from '../state/actions/common.ts';
import { store } from '../state/store.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { runInBackground } from './backgroundServices.ts';

/** Milliseconds between two attempts to reach a silent server. */
const pause = 30_000;

async function expectAnswer(request: (handler: RequestHandler) => Promise<RestResponse>): Promise<RestResponse> {
  const answer = await request(await getRequestHandler());
  if (isAnsweredByServer(answer)) return answer;
  throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, `The server is unavailable: ${answer.status}`);
}

/** Some servers tell their version only to signed-in users. */
async function fetchServerVersion(): Promise<void> {
  const handler = await getRequestHandler();
  const answer = await handler.invokePreAuthUrl(handler.getCrmRestApiUrl(), await handler.getRequestHeaders());
  if (answer.ok) RESTVersionProvider.getInstance().storeCurrentFrameworkVersionData(answer);
}

async function ping(): Promise<void> {
  const { ended } = Runtime.current;
  const answered = new AbortController();
  const timedOut = wait(getServerTimeout(), AbortSignal.any([ended, answered.signal])).then(() => {
    // An error after the end of the runtime would switch the next one to offline mode.
    if (ended.aborted) return new Promise<never>(() => {});
    throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, 'The server does not answer');
  });
  try {
    const sign = expectAnswer((handler) => handler.isHostReachable(handler.getCrmRestApiUrl()));
    const { ok } = await Promise.race([sign, timedOut]);
    if (!ok) void runInBackground('The request for the server version', fetchServerVersion);
  } finally {
    answered.abort();
  }
}

function publishReachable(): void {
  store.dispatch(networkStateUpdate(false));
  store.dispatch(serverReachableStateUpdate(true));
}

/**
 * Ends offline mode when the server answers again. Otherwise a start without reception would keep the whole day's work
 * on the device. The session continues as if it had begun without a network: a new start would clear it while the user
 * works.
 */
class ServerWatch {
  #watch: AbortController | undefined;

  constructor(private readonly runtime: Runtime) {}

  begin(): void {
    this.#watch = new AbortController();
    const over = AbortSignal.any([this.#watch.signal, this.runtime.ended]);
    const stopListening = this.runtime.platform.network.onChange(() => void this.#check(over));
    for (const end of [this.#watch.signal, this.runtime.ended]) end.addEventListener('abort', stopListening);
    void this.#lookNowAndThen(over);
  }

  end(): void {
    this.#watch?.abort();
  }

  async #lookNowAndThen(over: AbortSignal): Promise<void> {
    while (!over.aborted) {
      await passTime.current(pause, over);
      if (!over.aborted) await this.#check(over);
    }
  }

  async #check(over: AbortSignal): Promise<void> {
    const session = WebStoreFactory.getSessionStore();
    // The user has signed out.
    if (session.get(Constants.FORCE_OFFLINE_KEY) !== true) return this.end();
    if (!this.runtime.platform.network.state.online) return;
    try {
      await expectAnswer((handler) => handler.invokePreAuthUrl(handler.getCrmRestApiUrl()));
    } catch {
      // The server is still unreachable.
      return;
    }
    if (over.aborted) return;
    this.end();
    session.set(Constants.FORCE_OFFLINE_KEY, false);
    publishReachable();
  }
}

/** Whether the stored application definition allows reading records offline. */
export async function isOfflineReadEnabledFromCachedAppDef(): Promise<boolean> {
  try {
    const definition = await MetadataProviderFactory.readAppDefinitionFromStore();
    return definition?.settings?.offlineSettings?.readEnabled ?? false;
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to read the stored application definition: ', error);
    return false;
  }
}

/** Lasts until the next start, or until the server answers. */
export function setOfflineMode(): void {
  WebStoreFactory.getSessionStore().set(Constants.FORCE_OFFLINE_KEY, true);
  store.dispatch(networkStateUpdate(true));
  store.dispatch(serverReachableStateUpdate(false));
  Runtime.current.get(ServerWatch).begin();
}

/**
 * Switches to offline mode if the server doesn't answer and users may read records offline. Changes nothing once `over`
 * is aborted.
 */
export async function findServer(over: AbortSignal): Promise<void> {
  Runtime.current.get(ServerWatch).end();
  if (DeviceInfoProvider.getInstance().isOffline()) {
    store.dispatch(networkStateUpdate(true));
    return;
  }
  try {
    await ping();
    if (!over.aborted) publishReachable();
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to reach the server during the start: ', error);
    const canGoOn = error instanceof RestError && (await isOfflineReadEnabledFromCachedAppDef());
    if (canGoOn && !over.aborted) setOfflineMode();
  }
}
