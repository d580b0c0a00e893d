import type { BasicChallengeCallback, IdentityHeaders, PinChallengeCallback } from 'platform';
import { connection, log, model, Runtime, security, services, util, webstore } from 'vkcore';
import { EVENTS, triggerEvent } from '../shell/lifeCycleEvents.ts';
import { VkRouter } from '../shell/router.ts';
import { Constants, VKErrors } from '../vocabulary/index.ts';
import { type AuthenticationManager, formatUrl } from './authenticationManager.ts';
import { basicCredentials } from './basicCredentials.ts';
import { type BiometricType, findBiometricType } from './biometrics.ts';
import { inTime } from './inTime.ts';
import { LocalAuthManager } from './localAuthManager.ts';
import { fetchOAuthProperties, type OAuthProperties } from './oAuthProperties.ts';
import { parsePasswordOption } from './passwordOption.ts';
import { BasicAuthManager, FedAuthManager, OAuthManager } from './phoneSignIns.ts';
import { saveOAuthProfileOptionAndProps, savePasswordProfileOption } from './profileOptions.ts';
import { resetApp } from './resetApp.ts';
import { signInAgain } from './signInAgain.ts';
import { errorCodeOf } from './signInError.ts';
import { SignInPause } from './signInPause.ts';
import { parseEnvironment } from './userEnvironment.ts';
import { WebAuthManager } from './webAuthManager.ts';

/**
 * What the session store says of the run that a sign-in begins. A browser keeps it when the page is reloaded, though it
 * tells of the run before.
 */
export const keysOfOneRun: readonly string[] = [Constants.BOOTSTRAP_COMPLETE_FLAG, 'force_offline'];

/** Has the phone remember the name alone. */
const nameAlone = { autoLogin_ui_preference_key: false, remember_credentials_ui_preference_key: false } as const;

/** Signs in and out, by whatever way. Screens reach the phone's identity service through it alone. */
export class LoginService {
  authInstance: AuthenticationManager | undefined;
  localAuthInstance: LocalAuthManager | undefined;
  /** Somebody may be remembered who has signed out: the next login begins by forgetting them. */
  callLogout = false;
  isPinSetupDone = false;
  biometricType: BiometricType | undefined;
  /** From a sign-in by OAuth until the profile options are read after it. */
  isOAuthLogin = false;
  #isAutoLoginOff = false;
  /** Who has signed in here. What the phone remembers may be of another tab. */
  #userName: string | undefined;
  /**
   * "lost": the user was asked for the PIN, could not or would not give it, and gets in by their password alone. "failed":
   * that was while they were signed in, when what the phone remembers may still renew their sign-in.
   */
  #pin: 'known' | 'failed' | 'lost' = 'known';
  #forgetting = Promise.resolve();

  constructor() {
    webstore.WebStoreFactory.getSessionStore().delete(keysOfOneRun);
  }

  static getInstance(): LoginService {
    return Runtime.current.get(LoginService);
  }

  getAuthInstance(): AuthenticationManager | undefined {
    return this.authInstance;
  }

  getBiometricType(): BiometricType | undefined {
    return this.biometricType;
  }

  formatUrl(host: string, path: string): string {
    return formatUrl(host, path);
  }

  async getHeaders(): Promise<IdentityHeaders> {
    return (await this.authInstance?.getHeaders()) ?? {};
  }

  /** Hands the core what its requests need from now on. */
  async updateLoginHeaders(): Promise<void> {
    const properties = security.AuthenticationManager.getInstance().getVKCoreProperties();
    if (properties) properties.authHeaders = { ...(await this.getHeaders()) };
  }

  /** Whether a CRM server answers at the host. */
  async isHostUrlReachable(host: string): Promise<boolean> {
    try {
      const manager = await connection.ConnectionManagerFactory.getConnectionManager();
      const url = formatUrl(host, Constants.HOST_CONNECTION_CHECK_END_POINT);
      return connection.isSignOfServer(await inTime(manager.getRequestHandler().isHostReachable(url)));
    } catch (error) {
      this.#logger.error('loginService: isHostUrlReachable', errorCodeOf(error));
      return false;
    }
  }

  /** The next sign-in with user name and password asks for them, though the phone may remember them. */
  disableAutoLogin(): void {
    this.#isAutoLoginOff = true;
  }

  async initiateBasicAuthFlow(challenge: BasicChallengeCallback, host: string): Promise<void> {
    const manager = new BasicAuthManager(host);
    const option = parsePasswordOption(await this.#preferences.getPreference(Constants.PASSWORD_PROFILE_OPTION));
    const isPasswordKept = option?.value !== Constants.PROFILE_OPTION_NO;
    let username: string | undefined;
    // The phone may still have one from the time before the company forbade it.
    const remember: BasicChallengeCallback = (asked, handler) =>
      challenge(isPasswordKept || asked.error ? asked : { ...asked, password_key: '' }, {
        submit(answer) {
          username = answer.username_key;
          handler.submit(isPasswordKept ? answer : { ...answer, ...nameAlone });
        },
        cancel: () => handler.cancel(),
      });
    await manager.initializeFlow(remember, isPasswordKept && !this.#isAutoLoginOff);
    this.#isAutoLoginOff = false;
    await this.#signIn(manager);
    if (username !== undefined) await this.#noteUser(username);
  }

  async initiateFedAuthFlow(host: string, savesPassword: boolean): Promise<void> {
    const manager = new FedAuthManager(host, savesPassword);
    await manager.initializeFlow(false);
    await this.#signIn(manager);
    await this.#noteUser('');
  }

  async initiateOAuthFlow(properties: OAuthProperties): Promise<void> {
    const manager = new OAuthManager();
    await manager.initializeFlow(properties);
    await this.#signIn(manager);
    this.isOAuthLogin = true;
    await this.#noteUser('');
  }

  async initiateWebAuthFlow(host: string, username: string, password: string): Promise<void> {
    const manager = new WebAuthManager(host, basicCredentials(username, password));
    await manager.initializeFlow();
    await this.#signIn(manager);
    await this.#noteUser(username);
  }

  /** Resolves once the phone knows its user. */
  async initiateLocalAuthLoginFlow(challenge: PinChallengeCallback): Promise<void> {
    const manager = new LocalAuthManager(false);
    await manager.initializeFlow(challenge);
    this.#pin = 'lost';
    await manager.login();
    this.#pin = 'known';
    this.#enter(manager);
    // They have proved to be the one whom the phone remembers.
    this.#isAutoLoginOff = false;
    this.callLogout = false;
  }

  createLocalAuthInstanceForOfflineLogin(): void {
    this.#enter(new LocalAuthManager(true));
  }

  /** The last step of every way to sign in. */
  async doLoginProcess(): Promise<void> {
    this.#logger.info('loginService: doLoginProcess: Starting the remote login promise');
    const manager = this.authInstance;
    if (!manager) throw new Error('There is no way to sign in');
    // What still goes of the user before must not take this one's sign-in or data along.
    await this.#forgetting;
    // The app may have ended since they signed out.
    const hasLoggedOut = (await this.#preferences.getPreference(Constants.HAS_USER_LOGGED_OUT)) === Constants.TRUE_KEY;
    if (this.callLogout || hasLoggedOut) await this.#finishLogout(manager);
    try {
      await manager.login();
      SignInPause.getInstance().end();
      VkRouter.getInstance().initialiseRouteGuard(this);
      await this.#set(Constants.HAS_USER_LOGGED_OUT, Constants.FALSE_KEY);
    } catch (error) {
      this.#logger.error('loginService: doLoginProcess', errorCodeOf(error));
      throw error;
    }
  }

  /** What the core has to know to start for the user who has signed in. */
  async getCoreProperties(): Promise<model.VKCoreProperties> {
    const keys = [Constants.USER_ENVIRONMENT_DETAILS, Constants.LOGGED_IN_USER_NAME];
    const { userenv, loggedInUserName } = (await this.#preferences.getPreferences(keys)) ?? {};
    const userName = this.#userName ?? loggedInUserName;
    const environment = parseEnvironment(userenv);
    return Object.assign(new model.VKCoreProperties(), {
      ...(environment && { host: environment.hostUrl, ssoEnabled: environment.hostSSO }),
      ...(typeof userName === 'string' && userName && { userName }),
      authHeaders: { ...(await this.getHeaders()) },
      clientVersion: Constants.CLIENT_VERSION,
    });
  }

  async fetchOAuthProps(host: string): Promise<OAuthProperties> {
    return fetchOAuthProperties(host, await this.getHeaders());
  }

  savePasswordProfileOption(): Promise<void> {
    return savePasswordProfileOption();
  }

  saveOAuthProfileOptionAndProps(): Promise<void> {
    return saveOAuthProfileOptionAndProps(this);
  }

  /** When the server no longer accepts the user's requests. */
  handleAuthenticationException(): Promise<void> {
    return signInAgain(this);
  }

  resetApp(): Promise<void> {
    return resetApp();
  }

  /**
   * Takes effect at once, on a dead line too: nobody gets in any more, and the login is shown. What has to be sent waits
   * for the user to come back. Resolves when the phone has forgotten them as well.
   */
  async logout(forgets?: unknown): Promise<void> {
    const manager = this.authInstance;
    this.authInstance = undefined;
    this.callLogout = true;
    if (this.#pin === 'failed') this.#pin = 'lost';
    security.AuthenticationManager.getInstance().endSession();
    let forgetting: Promise<void> | undefined;
    try {
      await this.#set(Constants.HAS_USER_LOGGED_OUT, Constants.TRUE_KEY);
      // The next one to see the login may be somebody else.
      await this.#noteUser('');
      await this.updateLoginHeaders();
    } finally {
      forgetting = this.#forget(manager, Boolean(forgets));
      this.#forgetting = forgetting.catch(() => {});
      triggerEvent(EVENTS.LOGOUT_COMPLETE);
    }
    await forgetting;
  }

  async doesDeviceHasActiveBiometric(): Promise<boolean> {
    const type = await findBiometricType();
    if (type) this.biometricType = type;
    return type !== undefined;
  }

  /** Sets up a PIN first, unless there is one. */
  enableBiometric(challenge: PinChallengeCallback): Promise<void> {
    return this.#changeLocalAuth('enableBiometric', challenge, async (manager) => {
      const isPinSetupDone = await this.#preferences.getPreference(Constants.IS_PIN_SETUP_DONE);
      this.isPinSetupDone = isPinSetupDone === Constants.PIN_SETUP_COMPLETED;
      if (!this.isPinSetupDone) {
        await manager.enablePin();
        await this.#set(Constants.IS_PIN_SETUP_DONE, Constants.PIN_SETUP_COMPLETED);
      }
      await manager.enableBiometric();
      await this.#set(Constants.IS_LOCAL_AUTH_SETUP_DONE, Constants.LOCAL_AUTH_SETUP_COMPLETED);
    });
  }

  disableBiometric(challenge: PinChallengeCallback): Promise<void> {
    return this.#changeLocalAuth('disableBiometric', challenge, async (manager) => {
      await manager.disableBiometric();
      await this.#set(Constants.IS_LOCAL_AUTH_SETUP_DONE, Constants.FALSE_KEY);
    });
  }

  /** The user wants neither PIN nor finger, at least not now. */
  declineLocalAuth(): Promise<void> {
    return this.#set(Constants.IS_LOCAL_AUTH_SETUP_DONE, Constants.FALSE_KEY);
  }

  disablePin(challenge: PinChallengeCallback): Promise<void> {
    return this.#changeLocalAuth('disablePin', challenge, async (manager) => {
      await manager.disablePin();
      await this.#set(Constants.IS_PIN_SETUP_DONE, Constants.FALSE_KEY);
    });
  }

  /**
   * To be called after each sign-in: a user who was asked for the PIN before it, and has signed in otherwise, has forgotten
   * the PIN, and could never be rid of it. True when it was removed, and another one can be offered.
   */
  async dropLostPin(): Promise<boolean> {
    if (this.#pin !== 'lost') return false;
    try {
      await this.#changeLocalAuth(
        'dropLostPin',
        (_, { cancel }) => cancel(),
        (manager) => manager.forgetPin(),
      );
      await this.#set(Constants.IS_PIN_SETUP_DONE, Constants.FALSE_KEY);
      await this.#set(Constants.IS_LOCAL_AUTH_SETUP_DONE, Constants.FALSE_KEY);
      return true;
    } catch {
      // They have signed in all the same.
      return false;
    }
  }

  async #changeLocalAuth(
    name: string,
    challenge: PinChallengeCallback,
    change: (manager: LocalAuthManager) => Promise<void>,
  ): Promise<void> {
    try {
      this.localAuthInstance = new LocalAuthManager(false);
      await this.localAuthInstance.initializeFlow(challenge);
      await change(this.localAuthInstance);
      this.#pin = 'known';
    } catch (error) {
      if (errorCodeOf(error) === VKErrors.AUTH_FAILED) this.#pin = 'failed';
      this.#logger.error(`loginService: ${name}`, errorCodeOf(error));
      throw error;
    }
  }

  /** Makes the manager the current one, unless it lets nobody in. */
  async #signIn(manager: AuthenticationManager): Promise<void> {
    const before = this.authInstance;
    this.authInstance = manager;
    try {
      await this.doLoginProcess();
    } catch (error) {
      this.authInstance = before;
      throw error;
    }
  }

  /** Lets the user in without the server, which will ask for them once it can be reached. */
  #enter(manager: LocalAuthManager): void {
    this.authInstance = manager;
    VkRouter.getInstance().initialiseRouteGuard(this);
  }

  async #forget(manager: AuthenticationManager | undefined, forgets: boolean): Promise<void> {
    try {
      if (manager instanceof FedAuthManager && !manager.isSaveSSOPasswordAllowed) await manager.initializeFlow(true);
      const ends = [manager?.logout(forgets)];
      if (util.Utility.isOnDevice()) ends.push(services.AppCacheManager.getInstance().flushAll());
      for (const end of await Promise.allSettled(ends)) if (end.status === 'rejected') throw end.reason;
      if (manager) this.callLogout = manager instanceof LocalAuthManager;
    } catch (error) {
      this.#logger.error('loginService: logout', errorCodeOf(error));
      throw error;
    }
  }

  async #finishLogout(manager: AuthenticationManager): Promise<void> {
    this.callLogout = false;
    const endsSession = manager instanceof FedAuthManager && !manager.isSaveSSOPasswordAllowed;
    try {
      if (endsSession) await manager.initializeFlow(true);
      await manager.logout(true);
      await this.#set(Constants.HAS_USER_LOGGED_OUT, Constants.TRUE_KEY);
      if (endsSession) await manager.initializeFlow(false);
    } catch (error) {
      this.#logger.error('Failed to finish logout before starting login promise.', errorCodeOf(error));
    }
  }

  #noteUser(name: string): Promise<void> {
    this.#userName = name;
    return this.#set(Constants.LOGGED_IN_USER_NAME, name);
  }

  #set(key: string, value: string): Promise<void> {
    return this.#preferences.setPreference(key, value);
  }

  get #preferences() {
    return services.UserPreferencesProvider.getInstance();
  }

  get #logger() {
    return log.VKCoreLogger.getLogger();
  }
}
