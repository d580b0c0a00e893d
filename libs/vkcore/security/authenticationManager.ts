import { parseServer } from '../connection/connection.ts';
import { EarlyAnswers } from '../connection/earlyAnswers.ts';
import { answerTimeout } from '../connection/exchange.ts';
import type { RequestHeaders } from '../connection/headers.ts';
import { Constants } from '../constants/index.ts';
import { finishWrites, loadRecordsModules, localRecords, stopPriming } from '../definition/hooks.ts';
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
import { runInBackground } from './backgroundServices.ts';
import { handleLogSync } from './logSync.ts';
import { isOfflineReadEnabledFromCachedAppDef } from './serverReach.ts';
import { initSessionProperties, updateVKCoreProperties } from './sessionProperties.ts';
import { fetchNamedRoutes, fetchUserAccess, fetchUserInfo, fetchUserSettings } from './userFetches.ts';
import { setUserLocale } from './userLocale.ts';

/** Milliseconds until the server must begin to answer during a start. The user can do nothing else in the meantime. */
const startTimeout = 20_000;

/** Loaded on demand, because the sign-in screen doesn't need it. */
async function loadStart() {
  const [start] = await Promise.all([import('./startSession.ts'), loadRecordsModules.current()]);
  return start;
}

function serverOf({ host = '', port: givenPort }: VKCoreProperties): string {
  const { host: name, port } = parseServer(host, givenPort);
  return `${name}:${port}`;
}

/** With single sign-on, the user name isn't known yet. Two logins without a name may belong to different users. */
function isSameLogin(current: VKCoreProperties, previous: VKCoreProperties | undefined): boolean {
  if (!current.userName || !previous) return current === previous;
  return current.userName === previous.userName && serverOf(current) === serverOf(previous);
}

/** Starts the core for the signed-in user. */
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
   * After a start from stored data, resolves when the server has been asked for updates, or can't be reached. False if
   * there can't be any updates.
   */
  upToDate: Promise<boolean> = Promise.resolve(false);

  #lastStart: Promise<unknown> = Promise.resolve();
  #session = new AbortController();

  static getInstance(): AuthenticationManager {
    return Runtime.current.get(AuthenticationManager);
  }

  /** Loads the code for a start while the user is still typing their password. */
  async prepare(): Promise<void> {
    Runtime.current.platform.databases.prepare?.();
    await loadStart();
  }

  /** Opens the database while the server checks the password. From then on, other tabs can't use it. */
  openDatabase(): Promise<void> {
    return runInBackground('The early opening of the database', async () => {
      await loadStart();
      await localRecords.current.open();
    });
  }

  /** Rejects with a `VKCoreError`. Starts run one after another, since each begins with an empty session. */
  bootstrap(properties: VKCoreProperties): Promise<true> {
    const start = this.#lastStart.then(() => this.#start(properties));
    this.#lastStart = start.catch(() => undefined);
    return start;
  }

  /** Resolves when no start is in progress, even if the last one failed. */
  get settled(): Promise<unknown> {
    return this.#lastStart;
  }

  /** Leaves offline mode if the server can be reached. */
  async retryBootstrap(): Promise<true> {
    WebStoreFactory.getSessionStore().set(Constants.FORCE_OFFLINE_KEY, false);
    return this.bootstrap(this.getVKCoreProperties() ?? new VKCoreProperties());
  }

  /** Call this when the user signs out. Otherwise the rest of a start would run without a user, or for the next one. */
  endSession(): void {
    this.#session.abort();
  }

  getVKCoreProperties(): VKCoreProperties | undefined {
    return CoreSession.current.properties;
  }

  /** Gets a new token from the server that the user last signed in to. */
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
      VKCoreLogger.getLogger().error('Failed to refresh the token: ', error);
      throw error;
    }
  }

  /** For browsers only: checks whether the browser's own sign-in is still valid. */
  async checkWebAuthentication(url: string, headers?: RequestHeaders): Promise<RestResponse> {
    return (await getRequestHandler()).checkWebAuthentication(url, headers);
  }

  async #start(properties: VKCoreProperties): Promise<true> {
    // Holds back performance records, because the device is busy writing while the app starts.
    const performanceLog = isOnDevice() ? PerformanceLogFileWriter.getInstance() : undefined;
    performanceLog?.setLogFlush(false);
    const runtime = Runtime.current;
    runtime.provide(answerTimeout, startTimeout);
    this.#session.abort();
    this.#session = new AbortController();
    try {
      const { startSession } = await loadStart();
      await stopPriming.current();
      // Otherwise, the remaining writes would be sent with the next user's credentials.
      if (!isSameLogin(properties, this.getVKCoreProperties())) await finishWrites.current();
      // Stops if the runtime has ended. Otherwise, this user would be signed in to the next runtime.
      runtime.ended.throwIfAborted();
      WebStoreFactory.getSessionStore().flushAll();
      runtime.get(EarlyAnswers).forget();
      updateVKCoreProperties(properties);
      const finish = await startSession(properties, AbortSignal.any([this.#session.signal, runtime.ended]));
      this.upToDate = finish();
      return true;
    } catch (error) {
      VKCoreLogger.getLogger().error('Failed to start the core: ', error);
      if (error instanceof VKCoreError) throw error;
      throw new VKCoreError(VKCoreErrorCode.BOOTSTRAP_ERROR, 'Bootstrap error', error);
    } finally {
      runtime.provide(answerTimeout, answerTimeout.fallback);
      performanceLog?.setLogFlush(true);
    }
  }
}
