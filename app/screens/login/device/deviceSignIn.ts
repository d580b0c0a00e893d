/*
 * Runs the sign-in methods of the phone: user name and password, company sign-in, OAuth, scanned
 * codes, and the PIN or biometric check. `readPreferences` has to finish before `start`, because
 * the flows rely on the stored values. Most online flows meet in `signIn`, which picks the method,
 * and a success continues in `_processSuccessOnlineLogin`. Errors of the service go to
 * `_handleLoginException`, or to `_handleLocalAuthException` if the PIN or biometric check failed,
 * and these usually lead back to the choice of method. The host, the credentials and the current
 * view belong to the screen and are changed through it.
 */
import { HtmlUtils } from 'kxs/kxhtmlutils';
import type { BasicChallenge, BasicChallengeCallback, ChallengeHandler } from 'platform';
import { Runtime, services, util, webstore } from 'vkcore';
import { LoginService } from '../../../auth/loginService.ts';
import { isClientOf, type OAuthProperties, readOAuthProperties } from '../../../auth/oAuthProperties.ts';
import { type PasswordOption, parsePasswordOption } from '../../../auth/passwordOption.ts';
import { errorCodeOf } from '../../../auth/signInError.ts';
import { isNoResponseError, signInFailureMessage } from '../../../auth/signInFailureMessage.ts';
import { showAlert } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/login.ts';
import { ApplicationCacheService } from '../../../shell/applicationCacheService.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { Constants, VKErrors } from '../../../vocabulary/index.ts';
import { hostOf, type SignInFlow } from '../signInFlow.ts';
import type LoginViewModel from '../viewModel.ts';
import { PinViews } from './pinViews.ts';
import { readManagedSignIn, scanLink } from './signInSources.ts';
import { offerStorageReset, takeHostOfReset } from './storageReset.ts';
import view from './view.html?raw';
import '../../../kestrix-composites/kx-vkm/pin-input/index.ts';

const preferences = () => services.UserPreferencesProvider.getInstance();

/** Sign-in methods that exist on phones, but not in browsers. */
export class DeviceSignIn {
  readonly pin: PinViews;
  readonly takeHostOfReset = takeHostOfReset;

  /**
   * Undefined means that there is no decision yet, so the setup is offered after the next sign-in.
   * The completed value demands the check, and any other value means neither an offer nor a check.
   */
  isLocalAuthSetupDone: unknown;
  passwordProfileOption: PasswordOption | undefined;
  /**
   * Takes effect only together with `oAuthProps` that belong to the current host, see `signIn`.
   */
  useOAuth = false;
  oAuthProps: OAuthProperties | undefined;

  readonly #service = LoginService.getInstance();
  /**
   * Kept because the answer has to contain the other fields of the challenge too.
   */
  #basicChallenge: BasicChallenge = {};
  /**
   * Defined only while the phone waits for the user's password. `abandonChallenge` relies on this
   * to know whether there is something to cancel.
   */
  #basicChallengeCallback: ChallengeHandler<BasicChallenge> | undefined;
  /**
   * Tells `_handleLoginException` that a cancellation comes from choosing another method, so that
   * it doesn't replace the view that the user has just opened.
   */
  #isAbandoned = false;
  /** True when the user has passed the PIN or biometric check since the login screen opened. */
  #hasPassed = false;

  constructor(readonly screen: LoginViewModel) {
    // Receives errors from setting up a PIN. `PinViews` handles a canceled setup itself, by
    // showing the offer again.
    this.pin = new PinViews(screen, (operation, error) => this._handleLoginException(operation, error));
  }

  get isLocalAuthSetUp(): boolean {
    return this.isLocalAuthSetupDone === Constants.LOCAL_AUTH_SETUP_COMPLETED;
  }

  /**
   * Until this has finished, `isLocalAuthSetUp` is false, and `verifyOwner` would not ask for the
   * PIN.
   */
  async readPreferences(): Promise<void> {
    const keys = [
      Constants.IS_LOCAL_AUTH_SETUP_DONE,
      Constants.PASSWORD_PROFILE_OPTION,
      Constants.OAUTH_PROFILE_OPTION,
      Constants.OAUTH_PROPS,
    ];
    const stored = (await preferences().getPreferences(keys)) ?? {};
    this.isLocalAuthSetupDone = stored[Constants.IS_LOCAL_AUTH_SETUP_DONE];
    this.passwordProfileOption = parsePasswordOption(stored[Constants.PASSWORD_PROFILE_OPTION]);
    this.useOAuth = stored[Constants.OAUTH_PROFILE_OPTION] === Constants.PROFILE_OPTION_YES;
    this.oAuthProps = await readOAuthProperties(stored[Constants.OAUTH_PROPS]);
  }

  async start(flow: SignInFlow): Promise<void> {
    if (flow === 'online') await this._startOnlineLogin();
    else if (flow === 'biometric') await this._startBiometricLogin();
    else if (flow === 'offline') await this._startOfflineLogin();
    else {
      // The choice of method stays behind the alert. When the user picks a method there, the
      // connection is checked again.
      this.showAuthTypes();
      this.showOffline();
    }
  }

  /**
   * Returns whether the user may continue. If they have set up a PIN or biometric sign-in, they have to pass that check
   * first, no matter how the app was opened.
   */
  async verifyOwner(): Promise<boolean> {
    // Evaluated from left to right, so the check only starts if both shortcuts fail. With a PIN
    // set up and the app already running, `#isFreshStart` is false and the user continues without
    // a prompt. The connection state only affects the text of the log entry.
    return !this.isLocalAuthSetUp || !this.#isFreshStart || this.#passLocalAuth(util.Utility.isOnline());
  }

  /** Discards the sign-in requirements of the previous server. */
  forgetServer(): void {
    this.passwordProfileOption = undefined;
    this.useOAuth = false;
    this.oAuthProps = undefined;
  }

  async _startOnlineLogin(): Promise<void> {
    if (this.screen.envDetails) {
      logGesture(Constants.LOGIN_WITHOUT_LOCAL_AUTH, 'BIOMETRIC LOGIN NOT OPTED');
      return this._startSubsequentLogin();
    }
    const managed = await readManagedSignIn();
    // The host is used even if there is no method: incomplete OAuth settings, for example, yield a
    // host without a type, and the user then chooses.
    if (managed) this.screen.hostUrl.value = managed.host;
    if (!managed?.type) return this.showAuthTypes();
    this.screen.userAuthType = managed.type;
    // Only the type "oauth" comes with properties. If those turn out to belong to another host,
    // `signIn` finds neither "basic" nor "sso" as the type and shows the choice of method.
    this.useOAuth = managed.properties !== undefined;
    this.oAuthProps = managed.properties;
    await this.screen.checkHostUrl();
  }

  async _startSubsequentLogin(): Promise<void> {
    this.screen.changeCurrentView('loading');
    const { value, hasChanged } = this.passwordProfileOption ?? {};
    // Has to happen before `signIn`, so that credentials saved under the former setting aren't
    // used once more. A setting that is unchanged, or still unknown, leaves automatic sign-in as
    // it is.
    if (hasChanged && value === Constants.PROFILE_OPTION_NO) this.#service.disableAutoLogin();
    if (this.screen.userAuthType === 'basic' || (await this.#checkHost())) await this.signIn();
  }

  /**
   * Checks the connection first, because without it a sign-in window would only show an error. Basic sign-ins don't
   * need this: they also work with the credentials on the phone.
   */
  async #checkHost(): Promise<boolean> {
    if (await this.#service.isHostUrlReachable(this.screen.hostUrl.value)) return true;
    this.showAuthTypes();
    this.screen.showFailure({ errorCode: 'no-answer' });
    return false;
  }

  /** Uses the method that the user has chosen, or that the company requires. */
  async signIn(): Promise<void> {
    // OAuth takes precedence over the chosen type, but only for the host that its properties
    // belong to. With `useOAuth` set, the type "basic" and properties of a different host, the
    // user gets the basic sign-in.
    const client = this.useOAuth ? this.oAuthProps : undefined;
    if (client && isClientOf(this.screen.hostUrl.value, client)) await this._startOAuthLogin(client);
    else if (this.screen.userAuthType === 'basic') await this._startBasicLogin();
    else if (this.screen.userAuthType === 'sso') await this._startSSOLogin();
    else this.showAuthTypes();
  }

  async _startBiometricLogin(): Promise<void> {
    if (await this.verifyOwner()) await this._startSubsequentLogin();
  }

  /**
   * Sends nothing to the server. Unlike `verifyOwner`, this also asks for the PIN when the app is
   * already running, unless the user has passed the check on this screen.
   */
  async _startOfflineLogin(): Promise<void> {
    if (!this.isLocalAuthSetUp) this.screen.enterOffline();
    else if (await this.#passLocalAuth(false)) this.screen._triggerLoginComplete();
  }

  async _startBasicLogin(): Promise<void> {
    // Has to come first, since a later logout would hit the new sign-in.
    await this.#leaveRunningApp();
    try {
      await this.#service.initiateBasicAuthFlow(this.basicAuthCallback, this.screen.hostUrl.value);
      // Inside the `try`, so that an error while storing the environment also reaches the user.
      await this.#finishSignIn();
    } catch (error) {
      this._handleLoginException('_startBasicLogin', error);
    }
  }

  /** Called when the phone needs a user name and a password, because it has none, or because they were rejected. */
  readonly basicAuthCallback: BasicChallengeCallback = (challenge, handler) => {
    this.#basicChallenge = challenge;
    this.#basicChallengeCallback = handler;
    this.screen.username.value = challenge.username_key ?? '';
    this.screen.password.value = challenge.password_key ?? '';
    // The phone calls this again after a rejected password, with the error in the challenge. Other
    // errors show the form without a complaint.
    const areInvalid = challenge.error?.errorCode === VKErrors.INVALID_CREDENTIALS;
    this.screen.showCredentials(areInvalid);
    if (!areInvalid) return;
    logGesture(Constants.LOGIN_INVALID_AUTH);
    this.screen.showMessage(signInFailureMessage(challenge.error, this.screen.hostUrl.value));
  };

  submitBasicAuth(): void {
    const handler = this.#basicChallengeCallback;
    // Cleared before submitting, so a second press does nothing, and choosing another method
    // afterwards has nothing to cancel.
    this.#basicChallengeCallback = undefined;
    const option = this.passwordProfileOption?.value;
    const shouldRemember = option === Constants.PROFILE_OPTION_YES;
    // The typed values come after the challenge, so they replace its own. Without a password
    // option, the two preference keys aren't added and the challenge keeps what it had. With an
    // option other than yes, both become false.
    handler?.submit({
      ...this.#basicChallenge,
      username_key: this.screen.username.value,
      password_key: this.screen.password.value,
      ...(option && {
        autoLogin_ui_preference_key: shouldRemember,
        remember_credentials_ui_preference_key: shouldRemember,
      }),
    });
  }

  /** Call this when the user chooses another sign-in method while the phone is waiting for their password. */
  abandonChallenge(): void {
    // Has to be read before the handler is cleared below. Without a waiting challenge it stays
    // false, because no cancellation would follow to reset it, and the next real one would be
    // swallowed.
    this.#isAbandoned = this.#basicChallengeCallback !== undefined;
    this.#basicChallengeCallback?.cancel();
    this.#basicChallengeCallback = undefined;
  }

  async _startSSOLogin(): Promise<void> {
    try {
      // A missing option counts as permission here. Only an explicit no prevents saving.
      const savesPassword = this.passwordProfileOption?.value !== Constants.PROFILE_OPTION_NO;
      await this.#service.initiateFedAuthFlow(this.screen.hostUrl.value, savesPassword);
      await this.#finishSignIn();
    } catch (error) {
      this._handleLoginException('_startSSOLogin', error);
    }
  }

  async _startOAuthLogin(properties: OAuthProperties): Promise<void> {
    try {
      await this.#service.initiateOAuthFlow(properties);
      logGesture(Constants.LOGIN_SUBMIT_AUTH, 'OAuth');
      // Set before the next step, because that may already complete the login.
      ApplicationCacheService.getInstance().set(Constants.IS_OAUTH_LOGIN_SUCCESS, true);
      await this._processSuccessOnlineLogin(false);
    } catch (error) {
      // These two say nothing about the OAuth setup: an internal error may need a storage reset,
      // and a missing response is a matter of the connection. After any other error, the app
      // explains the problem and signs in without OAuth.
      if (errorCodeOf(error) === VKErrors.IDM_INTERNAL_ERROR || isNoResponseError(error)) {
        this._handleLoginException('_startOAuthLogin', error);
        return;
      }
      this.screen.logFailure('_startOAuthLogin', error);
      showAlert({
        title: say('labels.ERROR'),
        message: say('errorMessages.OAUTH_SETUP_FAILED'),
        callback: () => void this.#continueWithoutOAuth(),
      });
    }
  }

  async _processSuccessOnlineLogin(hostSSO: boolean): Promise<void> {
    await this.screen.storeEnvironment(hostSSO);
    // Must run before the test below. If a forgotten PIN was removed, the value changes from
    // completed to undefined, and the user is offered a new setup instead of going straight into
    // the app.
    if (await this.#service.removeForgottenPin()) this.isLocalAuthSetupDone = undefined;
    if (this.isLocalAuthSetupDone === undefined) await this.pin.checkLocalAuthSetup();
    else this.screen._triggerLoginComplete();
  }

  /** Lets the user choose how to sign in. */
  showAuthTypes(message = ''): void {
    logGesture(Constants.LOGIN_SHOW_AUTH);
    this.screen.changeCurrentView('authTypeSelection');
    if (message) this.screen.showMessage(message);
  }

  readonly selectBasic = (): void => this.authTypeSelection('basic');
  readonly selectCompany = (): void => this.authTypeSelection('sso');
  readonly selectCode = (): void => this.authTypeSelection('qrcode');
  /** For users who have canceled entering the PIN. */
  readonly selectLocalAuth = (): void => void this.screen._startLoginProcess();

  authTypeSelection(type: 'basic' | 'sso' | 'qrcode'): void {
    logGesture(Constants.LOGIN_AUTH_SELECTION, type);
    // Applies to scanning too, since a scanned link also leads to a server.
    if (util.Utility.isOffline()) {
      this.showOffline();
      return;
    }
    if (type === 'qrcode') {
      void this._startQRLogin();
      return;
    }
    this.screen.userAuthType = type;
    this.screen.hostBefore.value = '';
    this.screen.initializeHostUrlView();
  }

  showOffline(): void {
    showAlert({ title: say('login.UNABLE_TO_SIGN_IN'), message: say('login.OFFLINE_FIRST_LOGIN') });
  }

  async _startQRLogin(): Promise<void> {
    try {
      const link = await scanLink();
      if (hostOf(link)) {
        // Awaited inside the `try`, so that a failure in this flow is logged here instead of
        // becoming an unhandled rejection.
        await this.screen._startQRLoginFlow(link);
        return;
      }
      this.screen.logFailure('_startQRLogin', 'invalid QR code');
      showAlert({ title: say('login.QR_NOT_RECOGNIZED'), message: say('login.INVALID_QR_CODE') });
    } catch (error) {
      // Scan errors need no message here, because `scanLink` has passed them to
      // `handleScanException` before throwing them again.
      this.screen.logFailure('_startQRLogin', error);
    }
  }

  /**
   * Logs the error, then decides where the user goes next: back to the host with advice, to the
   * choice of method, or to the offer to reset the storage. Unknown codes show the choice together
   * with the failure.
   */
  _handleLoginException(operation: string, error: unknown): void {
    this.screen.logFailure(operation, error);
    const code = errorCodeOf(error);
    const advice = signInFailureMessage(error, this.screen.hostUrl.value);
    switch (code) {
      case VKErrors.INVALID_CREDENTIALS:
        logGesture(Constants.LOGIN_INVALID_AUTH);
        this.screen.showInvalidHost(advice);
        break;
      case VKErrors.INVALID_BASIC_AUTH_URL:
      case VKErrors.UNTRUSTED_SERVER_ERROR:
        this.screen.showInvalidHost(advice);
        break;
      case VKErrors.MAX_LOGIN_ATTEMPTS_DONE:
        this.showAuthTypes(say('login.TOO_MANY_ATTEMPTS'));
        break;
      case VKErrors.AUTH_CANCELLED:
        // If the user switched methods while the password form was open, the new view stays. The
        // flag is used up by that, so the next cancellation shows the choice again.
        if (!this.#isAbandoned) this.showAuthTypes();
        this.#isAbandoned = false;
        break;
      case VKErrors.IDM_INTERNAL_ERROR:
        this._clearStorage(advice);
        break;
      default:
        this.showAuthTypes();
        this.screen.showFailure(error);
    }
  }

  /**
   * Each outcome ends at the choice of method. A cancellation gets no message, as the user caused
   * it.
   */
  _handleLocalAuthException(error: unknown): void {
    this.screen.logFailure('_handleLocalAuthException', error);
    // The user hasn't passed the check, so stored credentials must not open the app.
    this.#service.disableAutoLogin();
    this.#service.callLogout = true;
    const code = errorCodeOf(error);
    if (code === VKErrors.AUTH_CANCELLED) this.showAuthTypes();
    else if (code === VKErrors.AUTH_FAILED) this.showAuthTypes(say('login.PIN_WRONG_TOO_OFTEN'));
    else this.showAuthTypes(signInFailureMessage(error, this.screen.hostUrl.value));
  }

  _clearStorage(advice: string): void {
    // Passed along so that the host can be restored after the reset has cleared the preferences.
    const environment = { hostUrl: this.screen.hostUrl.value, hostSSO: this.screen.userAuthType === 'sso' };
    const restart = () => void this.screen._configureAndShowLoginPage();
    // The reset is offered on Android only. Elsewhere the user gets the advice and chooses a
    // method.
    if (!offerStorageReset(environment, restart)) this.showAuthTypes(advice);
  }

  /** Returns false if the user didn't pass the check. They have already got a message. */
  async #passLocalAuth(isOnline: boolean): Promise<boolean> {
    // One success counts for as long as this object exists, so later steps on the same login
    // screen don't ask again.
    if (this.#hasPassed) return true;
    try {
      // Also updates `pin.biometricType`, which the log entry below uses.
      const isActive = await this.pin.findBiometric();
      // Must come before the flow starts: if the phone needs the PIN, the callback switches to the
      // PIN view, which "loading" would otherwise cover.
      this.screen.changeCurrentView('loading');
      // Asks for the PIN if there is no fingerprint or face recognition.
      await this.#service.initiateLocalAuthLoginFlow(this.pin._pinChallengeCallback);
      if (isActive) {
        const type = this.pin.biometricType.value;
        logGesture(Constants.LOGIN_WITH_BIOMETRIC_AUTH, `${isOnline ? 'ONLINE' : 'OFFLINE'} LOGIN WITH ${type}`);
      } else {
        logGesture(Constants.LOGIN_WITHOUT_LOCAL_AUTH, 'BIOMETRIC OPTED BUT NOT ENABLED ON DEVICE');
      }
      this.#hasPassed = true;
      return true;
    } catch (error) {
      this._handleLocalAuthException(error);
      return false;
    }
  }

  get #isFreshStart(): boolean {
    return !this.#isAppRunning() && !this.screen.hasUserLoggedOut;
  }

  #isAppRunning(): boolean {
    return webstore.WebStoreFactory.getSessionStore().get(Constants.BOOTSTRAP_COMPLETE_FLAG) === 'yes';
  }

  /** Signs out the previous user, since the new one may be somebody else. */
  async #leaveRunningApp(): Promise<void> {
    // Has to be computed before the deep link flag is cleared. The flag spares the user the logout
    // for one sign-in only.
    const isNewUser = this.#isAppRunning() && !this.screen.hasUserLoggedOut && !this.screen.isDeeplinkFlow;
    this.screen.isDeeplinkFlow = false;
    if (!isNewUser) return;
    const manager = this.#service.getAuthInstance();
    // Without an instance there is no session to end, so it's enough to stop the automatic
    // sign-in.
    if (!manager) {
      this.#service.disableAutoLogin();
      return;
    }
    try {
      await manager.logout(true);
      // Only reached if the logout succeeded. A failed one is logged, and the new sign-in goes
      // ahead anyway.
      await preferences().setPreference(Constants.HAS_USER_LOGGED_OUT, Constants.TRUE_KEY);
    } catch (error) {
      this.screen.logFailure('Exception while doing logout on basic auth instance.', error);
    }
  }

  /**
   * Shared end of the basic and company sign-ins. OAuth doesn't come through here, as it already
   * has its properties.
   */
  async #finishSignIn(): Promise<void> {
    // Not awaited, since only the next sign-in needs it. With a poor connection, the answer may never arrive.
    void this._fetchOAuthProps();
    const type = this.screen.userAuthType;
    logGesture(Constants.LOGIN_SUBMIT_AUTH, type);
    await this._processSuccessOnlineLogin(type === 'sso');
  }

  /**
   * Fetches the OAuth properties for the next sign-in. Errors are ignored: some servers don't support OAuth, and this
   * sign-in has succeeded.
   */
  async _fetchOAuthProps(): Promise<void> {
    // Read before waiting, because another runtime may be current by the time the answer arrives.
    // Errors that come after this one has ended aren't logged.
    const { ended } = Runtime.current;
    try {
      this.oAuthProps = await this.#service.fetchOAuthProps(this.screen.hostUrl.value);
    } catch (error) {
      if (!ended.aborted) this.screen.logFailure('_fetchOAuthProps', error);
    }
  }

  async #continueWithoutOAuth(): Promise<void> {
    await preferences().setPreference(Constants.OAUTH_PROPS, Constants.FETCH_OAUTH_PROPS_AGAIN);
    // Makes `signIn` fall back to the chosen type, even though `useOAuth` is still true. The
    // stored marker above replaces the properties that failed.
    this.oAuthProps = undefined;
    await this._startSubsequentLogin();
  }
}

/** Creates the phone's part of the login view, with its view model. */
export function createDeviceView(screen: LoginViewModel) {
  // Each call creates a new object, so a check that was passed on an earlier login screen doesn't
  // count.
  return { view: HtmlUtils.stringToNodeArray(view), data: new DeviceSignIn(screen) };
}
