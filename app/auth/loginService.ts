import type { BasicChallengeCallback, IdentityHeaders, PinChallengeCallback } from 'platform';
import { connection, log, model, Runtime, security, services, util, webstore } from 'vkcore';
import { EVENTS, triggerEvent } from '../shell/lifeCycleEvents.ts';
import { VkRouter } from '../shell/router.ts';
import { Constants, VKErrors } from '../vocabulary/index.ts';
import { type AuthenticationManager, formatUrl } from './authenticationManager.ts';
import { basicCredentials } from './basicCredentials.ts';
import { type BiometricType, findBiometricType } from './biometrics.ts';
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
import { withServerTimeout } from './withServerTimeout.ts';

/**
 * Keys in the session store that are only valid during one run of the app. Browsers keep them when the page is
 * reloaded, so each run deletes those of the previous one.
 */
export const sessionKeysOfRun: readonly string[] = [Constants.BOOTSTRAP_COMPLETE_FLAG, 'force_offline'];

/** Makes the phone remember only the user name. */
const rememberNameOnly = { autoLogin_ui_preference_key: false, remember_credentials_ui_preference_key: false } as const;

/**
 * Signs users in and out, in all supported ways. Screens must use the phone's identity service only through this class.
 */
export class LoginService {
  authInstance: AuthenticationManager | undefined;
  localAuthInstance: LocalAuthManager | undefined;
  /**
   * True if the phone may still remember a user who has signed out. The next sign-in then makes the phone forget them
   * first.
   */
  callLogout = false;
  isPinSetupDone = false;
  biometricType: BiometricType | undefined;
  /** True from a sign-in by OAuth until the profile options have been read. */
  isOAuthLogin = false;
  #isAutoLoginOff = false;
  /** Name of the user who signed in here. Another tab may have stored another name. */
  #userName: string | undefined;
  /**
   * "lost": the user didn't enter the correct PIN at the login. "failed": they didn't enter it in the settings, but are
   * still signed in. It becomes "lost" when they sign out.
   */
  #pin: 'known' | 'failed' | 'lost' = 'known';
  #userDataDeletion = Promise.resolve();

  constructor() {
    webstore.WebStoreFactory.getSessionStore().delete(sessionKeysOfRun);
  }

  static getInstance(): LoginService {
    return Runtime.current.get(LoginService);
  }

  getAuthInstance(): AuthenticationManager | undefined {
    return this.authInstance;
  }

  /** Whether the user works with the data on the phone, without having signed in to the server. */
  get isWithoutServer(): boolean {
    return this.authInstance instanceof LocalAuthManager;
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

  /** Updates the headers that the core adds to its requests. */
  async updateLoginHeaders(): Promise<void> {
    const properties = security.AuthenticationManager.getInstance().getVKCoreProperties();
    if (properties) properties.authHeaders = { ...(await this.getHeaders()) };
  }

  /** Whether a CRM server answers at the host. */
  async isHostUrlReachable(host: string): Promise<boolean> {
    try {
      const manager = await connection.ConnectionManagerFactory.getConnectionManager();
      const url = formatUrl(host, Constants.HOST_CONNECTION_CHECK_END_POINT);
      return connection.isAnsweredByServer(await withServerTimeout(manager.getRequestHandler().isHostReachable(url)));
    } catch (error) {
      this.#logger.error('loginService: isHostUrlReachable', errorCodeOf(error));
      return false;
    }
  }

  /** Makes the next sign-in with a password ask for it, even if the phone remembers it. */
  disableAutoLogin(): void {
    this.#isAutoLoginOff = true;
  }

  async initiateBasicAuthFlow(challenge: BasicChallengeCallback, host: string): Promise<void> {
    const manager = new BasicAuthManager(host);
    const option = parsePasswordOption(await this.#preferences.getPreference(Constants.PASSWORD_PROFILE_OPTION));
    const canStorePassword = option?.value !== Constants.PROFILE_OPTION_NO;
    let username: string | undefined;
    // The phone may still have a password from the time before the company forbade storing it.
    const filteredChallenge: BasicChallengeCallback = (question, handler) =>
      challenge(canStorePassword || question.error ? question : { ...question, password_key: '' }, {
        submit(answer) {
          username = answer.username_key;
          handler.submit(canStorePassword ? answer : { ...answer, ...rememberNameOnly });
        },
        cancel: () => handler.cancel(),
      });
    await manager.initializeFlow(filteredChallenge, canStorePassword && !this.#isAutoLoginOff);
    this.#isAutoLoginOff = false;
    await this.#signIn(manager);
    if (username !== undefined) await this.#storeUserName(username);
  }

  async initiateFedAuthFlow(host: string, savesPassword: boolean): Promise<void> {
    const manager = new FedAuthManager(host, savesPassword);
    await manager.initializeFlow(false);
    await this.#signIn(manager);
    await this.#storeUserName('');
  }

  async initiateOAuthFlow(properties: OAuthProperties): Promise<void> {
    const manager = new OAuthManager();
    await manager.initializeFlow(properties);
    await this.#signIn(manager);
    this.isOAuthLogin = true;
    await this.#storeUserName('');
  }

  async initiateWebAuthFlow(host: string, username: string, password: string): Promise<void> {
    const manager = new WebAuthManager(host, basicCredentials(username, password));
    await manager.initializeFlow();
    await this.#signIn(manager);
    await this.#storeUserName(username);
  }

  /** Resolves when the phone has authenticated the user. */
  async initiateLocalAuthLoginFlow(challenge: PinChallengeCallback): Promise<void> {
    const manager = new LocalAuthManager(false);
    await manager.initializeFlow(challenge);
    this.#pin = 'lost';
    await manager.login();
    this.#pin = 'known';
    this.#useLocalAuth(manager);
    // The PIN proves that this is the user whom the phone remembers.
    this.#isAutoLoginOff = false;
    this.callLogout = false;
  }

  createLocalAuthInstanceForOfflineLogin(): void {
    this.#useLocalAuth(new LocalAuthManager(true));
  }

  /** Completes the sign-in. All ways to sign in end with this step. */
  async doLoginProcess(): Promise<void> {
    this.#logger.info('loginService: doLoginProcess: Starting the remote login promise');
    const manager = this.authInstance;
    if (!manager) throw new Error('No sign-in method has been chosen');
    // The app may still be deleting the previous user's data. That must not affect this user's sign-in or data.
    await this.#userDataDeletion;
    // `callLogout` is false if the app has been restarted since the user signed out.
    const hasLoggedOut = (await this.#preferences.getPreference(Constants.HAS_USER_LOGGED_OUT)) === Constants.TRUE_KEY;
    if (this.callLogout || hasLoggedOut) await this.#finishLogout(manager);
    void security.AuthenticationManager.getInstance().openDatabase();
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

  /** Returns the properties that the core needs to start for the signed-in user. */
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

  /** Called when the server no longer accepts the user's requests. */
  handleAuthenticationException(): Promise<void> {
    return signInAgain(this);
  }

  resetApp(): Promise<void> {
    return resetApp();
  }

  /**
   * Signs out immediately, even without a connection: access ends and the login is shown. Unsent data stays pending
   * until the user comes back. Resolves when the phone has also deleted the user's data. If `deletesCredentials` is
   * true, that includes their stored credentials or session.
   */
  async logout(deletesCredentials?: unknown): Promise<void> {
    const manager = this.authInstance;
    this.authInstance = undefined;
    this.callLogout = true;
    if (this.#pin === 'failed') this.#pin = 'lost';
    security.AuthenticationManager.getInstance().endSession();
    let deletion: Promise<void> | undefined;
    try {
      await this.#set(Constants.HAS_USER_LOGGED_OUT, Constants.TRUE_KEY);
      // The next person who sees the login may be another user.
      await this.#storeUserName('');
      await this.updateLoginHeaders();
    } finally {
      deletion = this.#deleteUserData(manager, Boolean(deletesCredentials));
      this.#userDataDeletion = deletion.catch(() => {});
      triggerEvent(EVENTS.LOGOUT_COMPLETE);
    }
    await deletion;
  }

  async doesDeviceHasActiveBiometric(): Promise<boolean> {
    const type = await findBiometricType();
    if (type) this.biometricType = type;
    return type !== undefined;
  }

  /** Sets up a PIN first if there is none. */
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

  /** Called when the user doesn't want to set up a PIN or biometrics, at least for now. */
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
   * Removes a forgotten PIN. A PIN counts as forgotten if the user was asked for it, but then signed in another way.
   * Call this after each sign-in. Returns true if the PIN was removed, so that the app can offer to set up a new one.
   */
  async removeForgottenPin(): Promise<boolean> {
    if (this.#pin !== 'lost') return false;
    try {
      await this.#changeLocalAuth(
        'removeForgottenPin',
        (_, { cancel }) => cancel(),
        (manager) => manager.forgetPin(),
      );
      await this.#set(Constants.IS_PIN_SETUP_DONE, Constants.FALSE_KEY);
      await this.#set(Constants.IS_LOCAL_AUTH_SETUP_DONE, Constants.FALSE_KEY);
      return true;
    } catch {
      // Must not fail the sign-in, which has already succeeded.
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

  /** Signs in with the manager, and makes it the current one unless that fails. */
  async #signIn(manager: AuthenticationManager): Promise<void> {
    const previousManager = this.authInstance;
    this.authInstance = manager;
    try {
      await this.doLoginProcess();
    } catch (error) {
      this.authInstance = previousManager;
      throw error;
    }
  }

  /** Lets the user in without the server. When the server can be reached again, the app asks them to sign in. */
  #useLocalAuth(manager: LocalAuthManager): void {
    this.authInstance = manager;
    VkRouter.getInstance().initialiseRouteGuard(this);
  }

  async #deleteUserData(manager: AuthenticationManager | undefined, deletesCredentials: boolean): Promise<void> {
    try {
      if (manager instanceof FedAuthManager && !manager.isSaveSSOPasswordAllowed) await manager.initializeFlow(true);
      const logouts = [manager?.logout(deletesCredentials)];
      if (util.Utility.isOnDevice()) logouts.push(services.AppCacheManager.getInstance().flushAll());
      for (const result of await Promise.allSettled(logouts)) if (result.status === 'rejected') throw result.reason;
      if (manager) this.callLogout = manager instanceof LocalAuthManager;
    } catch (error) {
      this.#logger.error('loginService: logout', errorCodeOf(error));
      throw error;
    }
  }

  async #finishLogout(manager: AuthenticationManager): Promise<void> {
    this.callLogout = false;
    const endsCompanySession = manager instanceof FedAuthManager && !manager.isSaveSSOPasswordAllowed;
    try {
      if (endsCompanySession) await manager.initializeFlow(true);
      await manager.logout(true);
      await this.#set(Constants.HAS_USER_LOGGED_OUT, Constants.TRUE_KEY);
      if (endsCompanySession) await manager.initializeFlow(false);
    } catch (error) {
      this.#logger.error('Failed to finish logout before starting login promise.', errorCodeOf(error));
    }
  }

  #storeUserName(name: string): Promise<void> {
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
