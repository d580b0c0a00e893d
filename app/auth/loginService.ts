import type { IdentityHeaders } from 'platform';
import { connection, log, model, Runtime, services, webstore } from 'vkcore';
import { Constants } from '../vocabulary/index.ts';
import { type AuthenticationManager, formatUrl } from './authenticationManager.ts';
import { basicCredentials } from './basicCredentials.ts';
import { errorCodeOf } from './signInError.ts';
import { parseEnvironment } from './userEnvironment.ts';
import { WebAuthManager } from './webAuthManager.ts';

/** What a browser keeps in the session store when the page is loaded anew, though it tells of the run before. */
const keysOfOneRun = [Constants.BOOTSTRAP_COMPLETE_FLAG, 'force_offline'];

/** Signs in and out, by whatever way. Screens reach the phone's identity service through it alone. */
export class LoginService {
  #authInstance: AuthenticationManager | undefined;

  constructor() {
    webstore.WebStoreFactory.getSessionStore().delete(keysOfOneRun);
  }

  static getInstance(): LoginService {
    return Runtime.current.get(LoginService);
  }

  /** The manager of the current sign-in. */
  getAuthInstance(): AuthenticationManager | undefined {
    return this.#authInstance;
  }

  formatUrl(host: string, path: string): string {
    return formatUrl(host, path);
  }

  async getHeaders(): Promise<IdentityHeaders> {
    return (await this.#authInstance?.getHeaders()) ?? {};
  }

  /** Whether a CRM server answers at the host, be it only to ask who is there. */
  async isHostUrlReachable(host: string): Promise<boolean> {
    try {
      const manager = await connection.ConnectionManagerFactory.getConnectionManager();
      const url = formatUrl(host, Constants.HOST_CONNECTION_CHECK_END_POINT);
      const { status } = await manager.getRequestHandler().isHostReachable(url);
      // Browsers tell nothing of a redirection, such as to a page for signing in, but the status 0.
      return status < 400 || status === 401;
    } catch (error) {
      this.#logger.error('loginService: isHostUrlReachable', errorCodeOf(error));
      return false;
    }
  }

  async initiateWebAuthFlow(host: string, username: string, password: string): Promise<void> {
    const manager = new WebAuthManager(host, basicCredentials(username, password));
    await manager.initializeFlow();
    this.#authInstance = manager;
    await this.doLoginProcess();
    await this.#preferences.setPreference(Constants.LOGGED_IN_USER_NAME, username);
  }

  /** The last step of every way to sign in. */
  async doLoginProcess(): Promise<void> {
    this.#logger.info('loginService: doLoginProcess: Starting the remote login promise');
    try {
      await this.#authInstance?.login();
      await this.#preferences.setPreference(Constants.HAS_USER_LOGGED_OUT, Constants.FALSE_KEY);
    } catch (error) {
      this.#logger.error('loginService: doLoginProcess', errorCodeOf(error));
      throw error;
    }
  }

  /** What the core has to know to start for who has signed in. */
  async getCoreProperties(): Promise<model.VKCoreProperties> {
    const keys = [Constants.USER_ENVIRONMENT_DETAILS, Constants.LOGGED_IN_USER_NAME];
    const { userenv, loggedInUserName } = (await this.#preferences.getPreferences(keys)) ?? {};
    const environment = parseEnvironment(userenv);
    return Object.assign(new model.VKCoreProperties(), {
      ...(environment && { host: environment.hostUrl, ssoEnabled: environment.hostSSO }),
      ...(typeof loggedInUserName === 'string' && { userName: loggedInUserName }),
      authHeaders: { ...(await this.getHeaders()) },
      clientVersion: Constants.CLIENT_VERSION,
    });
  }

  get #preferences() {
    return services.UserPreferencesProvider.getInstance();
  }

  get #logger() {
    return log.VKCoreLogger.getLogger();
  }
}
