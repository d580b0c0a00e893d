import { parseServer } from '../connection/connection.ts';
import { EarlyAnswers } from '../connection/earlyAnswers.ts';
import { answerTimeout } from '../connection/exchange.ts';
import type { RequestHeaders } from '../connection/headers.ts';
import { Constants } from '../constants/index.ts';
import { finishWrites, loadRecordsHalf, stopPriming } from '../definition/hooks.ts';
import { getRequestHandler } from '../definition/serverAnswers.ts';
import { isOnDevice } from '../device/device.ts';
import type { RestResponse } from '../errors/restResponse.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import { VKCoreProperties } from '../model/coreProperties.ts';
import { CoreSession } from '../model/coreSession.ts';
import { isObject } from '../runtime/isObject.ts';
import { Runtime } from '../runtime/runtime.ts';
import { UserPreferencesProvider } from '../stores/userPreferencesProvider.ts';
import { PerformanceLogFileWriter } from '../usage/recordFiles.ts';
import { WebStoreFactory } from '../webstore/webStoreFactory.ts';
import { handleLogSync } from './logSync.ts';
import { isOfflineReadEnabledFromCachedAppDef } from './serverReach.ts';
import { initSessionProperties, updateVKCoreProperties } from './sessionProperties.ts';
import { fetchNamedRoutes, fetchUserAccess, fetchUserInfo, fetchUserSettings } from './userFetches.ts';
import { setUserLocale } from './userLocale.ts';

/** Milliseconds until a server that does not begin to answer counts as silent. The user has nothing else to look at. */
const startTimeout = 20_000;

/** The login needs none of it. */
async function loadStart() {
  const [start] = await Promise.all([import('./startSession.ts'), loadRecordsHalf.current()]);
  return start;
}

function serverOf({ host = '', port: givenPort }: VKCoreProperties): string {
  const { host: name, port } = parseServer(host, givenPort);
  return `${name}:${port}`;
}

/** Nobody has a name yet who comes by the company's sign-in, so two of them may be two people. */
function isSameLogin(now: VKCoreProperties, before: VKCoreProperties | undefined): boolean {
  if (!now.userName || !before) return now === before;
  return now.userName === before.userName && serverOf(now) === serverOf(before);
}

/** Starts the core for the user who has signed in. */
export class AuthenticationManager {
  readonly updateVKCoreProperties = updateVKCoreProperties;
  readonly setUserLocale = setUserLocale;
  readonly fetchUserSettings = fetchUserSettings;
  readonly fetchUserAccess = fetchUserAccess;
  readonly fetchUserInfo = fetchUserInfo;
  readonly fetchNamedRoutes = fetchNamedRoutes;
  readonly isOfflineReadEnabledFromCachedAppDef = isOfflineReadEnabledFromCachedAppDef;
  readonly initSessionProperties = initSessionProperties;
  readonly handleLogSync = handleLogSync;

  /**
   * After a start from what the device keeps, resolves when the server has said what is new, or could not be asked. Tells
   * whether there can be news at all.
   */
  upToDate: Promise<boolean> = Promise.resolve(false);

  #lastStart: Promise<unknown> = Promise.resolve();
  #session = new AbortController();

  static getInstance(): AuthenticationManager {
    return Runtime.current.get(AuthenticationManager);
  }

  /** Loads what a start will need, for the time while the user still writes their password. */
  async prepare(): Promise<void> {
    Runtime.current.platform.databases.prepare?.();
    await loadStart();
  }

  /** Fails with a `VKCoreError`. Starts run one after the other, since each begins with an empty session. */
  bootstrap(properties: VKCoreProperties): Promise<true> {
    const start = this.#lastStart.then(() => this.#start(properties));
    this.#lastStart = start.catch(() => undefined);
    return start;
  }

  /** Resolves when no start is under way, however the last one ended. */
  get settled(): Promise<unknown> {
    return this.#lastStart;
  }

  /** Leaves offline mode, if the server can be reached now. */
  async retryBootstrap(): Promise<true> {
    WebStoreFactory.getSessionStore().set(Constants.FORCE_OFFLINE_KEY, false);
    return this.bootstrap(this.getVKCoreProperties() ?? new VKCoreProperties());
  }

  /** The user signs out: what a start has left to do would meet nobody, or the next user. */
  endSession(): void {
    this.#session.abort();
  }

  getVKCoreProperties(): VKCoreProperties | undefined {
    return CoreSession.current.properties;
  }

  /** Gets a new token from the server that the user signed in to last. */
  async refreshJWTToken(headers?: RequestHeaders): Promise<RestResponse> {
    try {
      const stored = await UserPreferencesProvider.getInstance().getPreference(Constants.USER_ENVIRONMENT_DETAILS);
      const server: unknown = typeof stored === 'string' && stored ? JSON.parse(stored) : undefined;
      if (!isObject(server)) {
        const code = VKCoreErrorCode.USER_ENV_NOT_AVAILABLE;
        throw new VKCoreError(code, 'User environment (host, port) not available.');
      }
      const port = String(server.port || Constants.DEFAULT_PORT);
      return await (await getRequestHandler()).refreshJWTToken(String(server.hostUrl), port, headers);
    } catch (error) {
      VKCoreLogger.getLogger().error('The token could not be refreshed: ', error);
      throw error;
    }
  }

  /** In a browser: whether its own sign-in still holds. */
  async checkWebAuthentication(url: string, headers?: RequestHeaders): Promise<RestResponse> {
    return (await getRequestHandler()).checkWebAuthentication(url, headers);
  }

  async #start(properties: VKCoreProperties): Promise<true> {
    // The device has enough to write while the app starts.
    const performanceLog = isOnDevice() ? PerformanceLogFileWriter.getInstance() : undefined;
    performanceLog?.setLogFlush(false);
    const runtime = Runtime.current;
    runtime.fill(answerTimeout, startTimeout);
    this.#session.abort();
    this.#session = new AbortController();
    try {
      const { startSession } = await loadStart();
      await stopPriming.current();
      // What is left of them would be sent with the next user's credentials.
      if (!isSameLogin(properties, this.getVKCoreProperties())) await finishWrites.current();
      // What follows would sign this user in to the next run of the app.
      runtime.ended.throwIfAborted();
      WebStoreFactory.getSessionStore().flushAll();
      runtime.get(EarlyAnswers).forget();
      updateVKCoreProperties(properties);
      const finish = await startSession(properties, AbortSignal.any([this.#session.signal, runtime.ended]));
      this.upToDate = finish();
      return true;
    } catch (error) {
      VKCoreLogger.getLogger().error('The core could not start: ', error);
      if (error instanceof VKCoreError) throw error;
      throw new VKCoreError(VKCoreErrorCode.BOOTSTRAP_ERROR, 'Bootstrap error', error);
    } finally {
      runtime.fill(answerTimeout, answerTimeout.fallback);
      performanceLog?.setLogFlush(true);
    }
  }
}
