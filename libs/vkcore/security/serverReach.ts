import { isAnsweredByServer } from '../connection/preAuth.ts';
import type { RequestHandler } from '../connection/requestHandler.ts';
import { RESTVersionProvider } from '../connection/restVersionProvider.ts';
import { getServerTimeout } from '../connection/silentServer.ts';
import { Constants } from '../constants/index.ts';
import { MetadataProviderFactory } from '../definition/metadataProviderFactory.ts';
import { getRequestHandler } from '../definition/serverAnswers.ts';
import { isOffline } from '../device/deviceInfoProvider.ts';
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
const retryInterval = 30_000;

async function requestAnswer(request: (handler: RequestHandler) => Promise<RestResponse>): Promise<RestResponse> {
  const answer = await request(await getRequestHandler());
  if (isAnsweredByServer(answer)) return answer;
  throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, `The server is unavailable: ${answer.status}`);
}

/** Requests the version with the user's credentials, because some servers only return it to signed-in users. */
async function fetchServerVersion(): Promise<void> {
  const handler = await getRequestHandler();
  const answer = await handler.invokePreAuthUrl(handler.getCrmRestApiUrl(), await handler.getRequestHeaders());
  if (answer.ok) RESTVersionProvider.getInstance().storeCurrentFrameworkVersionData(answer);
}

async function ping(): Promise<void> {
  const { ended } = Runtime.current;
  const answerArrived = new AbortController();
  const timeout = wait(getServerTimeout(), AbortSignal.any([ended, answerArrived.signal])).then(() => {
    // An error after the end of the runtime would switch the next one to offline mode.
    if (ended.aborted) return new Promise<never>(() => {});
    throw new RestError(VKCoreErrorCode.NETWORK_UNKOWN_ERROR, 'The server does not answer');
  });
  try {
    const answer = requestAnswer((handler) => handler.isHostReachable(handler.getCrmRestApiUrl()));
    const { ok } = await Promise.race([answer, timeout]);
    if (!ok) void runInBackground('The request for the server version', fetchServerVersion);
  } finally {
    answerArrived.abort();
  }
}

function publishReachable(): void {
  store.dispatch(networkStateUpdate(false));
  store.dispatch(serverReachableStateUpdate(true));
}

/**
 * Ends offline mode when the server answers again. The current session continues, because a new start would clear it
 * while the user works.
 */
class ServerWatch {
  #watchEnd: AbortController | undefined;

  constructor(private readonly runtime: Runtime) {}

  begin(): void {
    this.#watchEnd = new AbortController();
    const watchEnded = AbortSignal.any([this.#watchEnd.signal, this.runtime.ended]);
    const stopListening = this.runtime.platform.network.onChange(() => void this.#check(watchEnded));
    for (const end of [this.#watchEnd.signal, this.runtime.ended]) end.addEventListener('abort', stopListening);
    void this.#checkRepeatedly(watchEnded);
  }

  end(): void {
    this.#watchEnd?.abort();
  }

  async #checkRepeatedly(watchEnded: AbortSignal): Promise<void> {
    while (!watchEnded.aborted) {
      await passTime.current(retryInterval, watchEnded);
      if (!watchEnded.aborted) await this.#check(watchEnded);
    }
  }

  async #check(watchEnded: AbortSignal): Promise<void> {
    const session = WebStoreFactory.getSessionStore();
    // The user has signed out, which ends offline mode.
    if (session.get(Constants.FORCE_OFFLINE_KEY) !== true) return this.end();
    if (!this.runtime.platform.network.state.online) return;
    try {
      await requestAnswer((handler) => handler.invokePreAuthUrl(handler.getCrmRestApiUrl()));
    } catch {
      // The server is still unreachable.
      return;
    }
    if (watchEnded.aborted) return;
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
 * Switches to offline mode if the server doesn't answer and users may read records offline. Changes nothing after the
 * session has ended.
 */
export async function findServer(sessionEnded: AbortSignal): Promise<void> {
  Runtime.current.get(ServerWatch).end();
  if (isOffline()) {
    store.dispatch(networkStateUpdate(true));
    return;
  }
  try {
    await ping();
    if (!sessionEnded.aborted) publishReachable();
  } catch (error) {
    VKCoreLogger.getLogger().error('Failed to reach the server during the start: ', error);
    const canWorkOffline = error instanceof RestError && (await isOfflineReadEnabledFromCachedAppDef());
    if (canWorkOffline && !sessionEnded.aborted) setOfflineMode();
  }
}
