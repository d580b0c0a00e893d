import { computed, observable } from 'kxs/kxobservable';
import { log, Runtime, security, services, util, webstore } from 'vkcore';
import { defaultHost } from '../../auth/defaultHost.ts';
import { readAfterReload, storeForReload } from '../../auth/developmentSession.ts';
import { createLicence } from '../../auth/licence/licence.ts';
import { LoginService } from '../../auth/loginService.ts';
import { managedApp } from '../../auth/managedApp.ts';
import { PasswordField } from '../../auth/passwordField/passwordField.ts';
import { isSameServer } from '../../auth/serverName.ts';
import { errorCodeOf } from '../../auth/signInError.ts';
import { isNoResponseError, signInFailureMessage } from '../../auth/signInFailureMessage.ts';
import { parseEnvironment, storeEnvironment, type UserEnvironment } from '../../auth/userEnvironment.ts';
import { showAlert } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/login.ts';
import type { KeyOf } from '../../i18n/translate.ts';
import { announce, messageLevel } from '../../shell/accessibility.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import { EVENTS, triggerEvent } from '../../shell/lifeCycleEvents.ts';
import { screenLoader } from '../../shell/screens.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { Constants, VKErrors } from '../../vocabulary/index.ts';
import type { DeviceSignIn } from './device/deviceSignIn.ts';
import { LinkSignIn } from './linkSignIn.ts';
import { chooseSignInFlow, hostOf } from './signInFlow.ts';
import './styles.css';

export type LoginView =
  | ''
  | 'loading'
  | 'eula'
  | 'authTypeSelection'
  | 'hostUrl'
  | 'linkQuestion'
  | 'basicAuthFormView'
  | 'localAuthSetup'
  | 'setupPin'
  | 'confirmPin'
  | 'loginPin'
  | 'setupComplete';

/** Forms that stay visible while the app processes them. */
const forms: readonly LoginView[] = ['hostUrl', 'basicAuthFormView'];

/** Names that screen readers announce when the sheet changes. */
const spokenNames: Partial<Record<LoginView, KeyOf<typeof say>>> = {
  eula: 'accessibility.acceptLegalTerms',
  hostUrl: 'accessibility.hostAddressInput',
  basicAuthFormView: 'accessibility.basicAuth',
  localAuthSetup: 'login.BIOMETRIC',
  setupPin: 'accessibility.setUpPin',
  setupComplete: 'accessibility.setUpComplete',
};

function fieldsOf({ currentTarget }: Event): FormData {
  return currentTarget instanceof HTMLFormElement ? new FormData(currentTarget) : new FormData();
}

/**
 * Restores the focus, since the focused element may have been removed with the previous view. Focuses a field only if
 * that doesn't open an on-screen keyboard.
 */
function keepFocus(): void {
  const sheet = document.getElementById('loginSheet');
  if (!sheet || !document.activeElement?.contains(sheet)) return;
  const fields = matchMedia('(pointer: fine)').matches ? [...sheet.querySelectorAll('input')] : [];
  const field = fields.find(({ value }) => value === '') ?? fields[0];
  (field ?? sheet).focus({ preventScroll: true });
}

const textOf = (fields: FormData, name: string) => String(fields.get(name) ?? '');

export default class LoginViewModel {
  readonly currentView = observable<LoginView>('');
  /** The view in the sheet. Differs from `currentView` while a form is being processed. */
  readonly shownView = observable<LoginView>('');
  readonly isLoading = computed(() => this.currentView.value === 'loading');
  readonly hostUrl = observable('');
  readonly username = observable('');
  readonly passwordField = new PasswordField();
  readonly password = this.passwordField.value;
  readonly isCredentialsInvalid = this.passwordField.isInvalid;
  readonly disableBasicSubmit = observable(true);
  readonly isHostInvalid = observable(false);
  readonly disableHostSubmit = observable(true);
  /** Advice for the last failure. */
  readonly message = observable('');
  /** True if the server doesn't respond, but the phone has the data that the user needs. */
  readonly canWorkOffline = observable(false);
  /** True if the log may explain the last failure. */
  readonly canExportLog = observable(false);
  readonly linkSignIn = new LinkSignIn(this);
  readonly licence = observable<{ readonly view: readonly Node[] }>({ view: [] });
  readonly isMobileDevice = util.Utility.isOnDevice();
  /** The phone's own sign-in methods, with their part of the view. */
  readonly deviceView = observable<{ readonly view: readonly Node[]; readonly data: DeviceSignIn } | null>(null);

  /** "basic", "sso", or a value from the company's device management. */
  userAuthType = 'sso';
  envDetails: UserEnvironment | undefined;
  hasUserLoggedOut = false;
  /** True if the host came from a link. */
  isDeeplinkFlow = false;

  readonly #service = LoginService.getInstance();
  #device: DeviceSignIn | undefined;
  #isHomePrepared = false;
  #linkTimer: ReturnType<typeof setInterval> | undefined;
  #stopFollowingNetwork = () => {};
  /** The server that the user was signed in to before the phone's storage had to be cleared. */
  #restoredEnvironment: UserEnvironment | undefined;

  readonly translate = say;

  connected(): void {
    void this._configureAndShowLoginPage();
    // A link may arrive some time after the app has started, while the login screen is already open.
    this.#linkTimer = setInterval(() => this.linkSignIn.handleNewLink(), 500);
    this.#stopFollowingNetwork = Runtime.current.platform.network.onChange(({ online }) => {
      if (!online || this.message.value !== say('login.OFFLINE_FIRST_LOGIN')) return;
      this.#removeAdvice();
      this.isHostInvalid.value = false;
    });
  }

  disconnected(): void {
    clearInterval(this.#linkTimer);
    this.#stopFollowingNetwork();
  }

  async _configureAndShowLoginPage(): Promise<void> {
    managedApp.current.checkAndDisableCopyPaste();
    try {
      if (this.isMobileDevice) await this.#prepareDevice();
      const preferences = services.UserPreferencesProvider.getInstance();
      const isAccepted = (await preferences.getPreference(Constants.EULA_ACCEPTED)) === 'true';
      if (isAccepted || (await this.#isBackAfterReset())) await this._eulaAcceptedFlow();
      else await this.#showLicence();
    } catch (error) {
      this.logFailure('_configureAndShowLoginPage', error);
      // On phones, the password form only works after the phone has asked for a password.
      if (this.#device) this.#device.showAuthTypes();
      else this.showCredentials();
    }
  }

  /**
   * Looks for data from before a reset. Called only if the app has no stored data. The user sees the restored host
   * before it is used.
   */
  async #isBackAfterReset(): Promise<boolean> {
    this.#restoredEnvironment = await this.#device?.takeHostOfReset();
    if (this.#restoredEnvironment) await this.#storeAcceptance();
    return this.#restoredEnvironment !== undefined;
  }

  #storeAcceptance(): Promise<void> {
    return services.UserPreferencesProvider.getInstance().setPreference(Constants.EULA_ACCEPTED, 'true');
  }

  async #showLicence(): Promise<void> {
    if (this.isMobileDevice) await services.AppCacheManager.getInstance().flushLogs();
    this.licence.value = { view: createLicence() };
    this.changeCurrentView('eula');
  }

  readonly acceptEula = async (): Promise<void> => {
    logGesture(Constants.LOGIN_ACCEPT_EULA);
    await this.#storeAcceptance();
    await this._eulaAcceptedFlow();
  };

  readonly declineEula = (): void => {
    logGesture(Constants.LOGIN_DECLINE_EULA);
    this.showMessage(say('login.EULA_NEEDED'));
  };

  _eulaAcceptedFlow(): Promise<void> {
    return this._startLoginProcess();
  }

  async _startLoginProcess(): Promise<void> {
    ApplicationCacheService.getInstance().set(Constants.IS_OAUTH_LOGIN_SUCCESS, false);
    await this.#readPreferences();
    const session = webstore.WebStoreFactory.getSessionStore();
    const needsHost =
      session.get(Constants.NAVIGATE_TO_HOST_PAGE) === Constants.TRUE_KEY || this.#restoredEnvironment !== undefined;
    session.delete(Constants.NAVIGATE_TO_HOST_PAGE);
    const link = this.linkSignIn.take();
    const flow = chooseSignInFlow({
      needsHost,
      link,
      isOnline: util.Utility.isOnline(),
      isLocalAuthSetUp: this.#device?.isLocalAuthSetUp ?? false,
      hasSignedIn: this.envDetails !== undefined,
      hasSignedOut: this.hasUserLoggedOut,
    });
    // The host page and links don't include the phone's PIN or biometric check, so it must come first.
    if ((flow === 'hostPage' || flow === 'link') && this.#device && !(await this.#device.verifyOwner())) return;
    if (flow === 'hostPage') this.initializeHostUrlView();
    else if (link !== undefined && flow === 'link') this.linkSignIn.ask(link);
    else if (this.#device) await this.#device.start(flow);
    else if (flow === 'offline') this.enterOffline();
    else {
      this.showCredentials();
      if (flow === 'offlineWithoutSignIn') this.showMessage(say('login.OFFLINE_FIRST_LOGIN'));
      else if (!this.hasUserLoggedOut) {
        await this.#signInAfterReload();
        await this.#checkConnection();
      }
    }
  }

  /** Offers to work offline if the connection carries no data, for example on a Wi-Fi without internet access. */
  async #checkConnection(): Promise<void> {
    const isAsking = () => this.currentView.value === 'basicAuthFormView';
    if (!this.envDetails || !isAsking()) return;
    const isReachable = await this.#service.isHostUrlReachable(this.envDetails.hostUrl);
    if (!isReachable && isAsking()) this.canWorkOffline.value = true;
  }

  readonly workOffline = (): void => {
    if (this.#device) void this.#device._startOfflineLogin();
    else this.enterOffline();
  };

  /** Opens the app with the data on the phone. */
  enterOffline(): void {
    logGesture(Constants.LOGIN_WITH_LOCAL_AUTH, 'OFFLINE LOGIN WITHOUT BIOMETRIC');
    this.#service.createLocalAuthInstanceForOfflineLogin();
    this._triggerLoginComplete();
  }

  /** Signs in with a link from a code that the user has scanned. */
  async _startQRLoginFlow(link: string): Promise<void> {
    const host = hostOf(link);
    if (!host) throw new Error('invalid QR code');
    if (this.envDetails && !isSameServer(this.envDetails.hostUrl, host)) this.linkSignIn.ask(link);
    else await this.linkSignIn.follow(link);
  }

  abandonChallenge(): void {
    this.#device?.abandonChallenge();
  }

  /** The server that the user was about to sign in to, in case they want to return to it. */
  readonly hostBefore = observable('');

  /**
   * Does nothing while a server checks the password. Otherwise, the result would count for the new server, which would
   * get the password too.
   */
  readonly changeHost = (): void => {
    if (this.isLoading.value) return;
    this.hostBefore.value = this.hostUrl.value;
    this.initializeHostUrlView();
  };

  readonly leaveHostPage = (): void => {
    if (this.isLoading.value) return;
    logGesture(Constants.LOGIN_BACK_ACTION);
    this.isHostInvalid.value = false;
    if (this.hostBefore.value) this.hostUrl.value = this.hostBefore.value;
    if (!this.#device) this.showCredentials();
    // Opening the host page has canceled the device's request for the password, so start it again.
    else if (this.hostBefore.value) void this.#device.signIn();
    else this.#device.showAuthTypes();
  };

  readonly initializeHostUrlView = (): void => {
    this.abandonChallenge();
    this.hostUrl.value ||= defaultHost;
    this.disableHostSubmit.value = false;
    this.changeCurrentView('hostUrl');
  };

  readonly hostInputListener = ({ target }: Event): void => {
    this.disableHostSubmit.value = !(target instanceof HTMLInputElement && target.value.trim());
    this.isHostInvalid.value = false;
  };

  readonly openHostInfoPopUp = (): void => {
    logGesture(Constants.SHOW_HELP, 'login.host_info_text');
    showAlert({
      title: say('login.HOST_INFO_TEXT_HEAD'),
      message: say('login.HOST_INFO_TEXT_BODY'),
      label: say('login.HOST_INFO_BUTTON_LABEL'),
    });
  };

  readonly submitHost = (event: Event): void => {
    event.preventDefault();
    const host = textOf(fieldsOf(event), 'hostUrl').trim();
    if (!host || this.isLoading.value) return;
    this.hostUrl.value = host;
    void this.checkHostUrl();
  };

  async checkHostUrl(): Promise<void> {
    logGesture(Constants.LOGIN_HOST_CHECK);
    this.changeCurrentView('loading');
    this.isHostInvalid.value = false;
    try {
      const host = this.hostUrl.value;
      if (!(await this.#service.isHostUrlReachable(host))) {
        this.showInvalidHost(say(util.Utility.isOnline() ? 'login.HOST_SILENT' : 'login.OFFLINE_FIRST_LOGIN', host));
        return;
      }
      if (this.envDetails && !isSameServer(this.envDetails.hostUrl, host)) await this.#forgetServer();
      if (this.#device) await this.#device.signIn();
      else this.showCredentials();
    } catch (error) {
      this.logFailure('checkHostUrl', error);
      this.showInvalidHost(signInFailureMessage(error, this.hostUrl.value));
    }
  }

  /** Resets the app for another server, which must not get anything that the previous one has issued. */
  async #forgetServer(): Promise<void> {
    await this.#service.resetApp();
    this.envDetails = undefined;
    this.username.value = '';
    this.password.value = '';
    this.#device?.forgetServer();
  }

  showInvalidHost(advice: string): void {
    this.isHostInvalid.value = true;
    this.initializeHostUrlView();
    this.showMessage(advice);
    this.canExportLog.value = util.Utility.isOnline();
  }

  readonly useCompanySignIn = (): void => {
    if (this.isLoading.value) return;
    this.abandonChallenge();
    this.userAuthType = 'sso';
    void this.checkHostUrl();
  };

  readonly basicAuthInputListener = (event: Event): void => {
    this.#prepareHome();
    const fields = fieldsOf(event);
    this.disableBasicSubmit.value = !textOf(fields, 'username').trim() || !textOf(fields, 'password');
    if (!this.disableBasicSubmit.value) this.isCredentialsInvalid.value = false;
  };

  /**
   * Loads the home screen while the user is typing. If that fails, it is loaded again after the sign-in, which reports
   * the error.
   */
  #prepareHome(): void {
    if (this.#isHomePrepared) return;
    this.#isHomePrepared = true;
    void Promise.allSettled([
      screenLoader.current('home'),
      import('../../kestrix-composites/signedInParts.ts'),
      security.AuthenticationManager.getInstance().prepare(),
    ]);
  }

  readonly submitBasicAuth = (event: Event): void => {
    event.preventDefault();
    const fields = fieldsOf(event);
    this.username.value = textOf(fields, 'username').trim();
    this.password.value = textOf(fields, 'password');
    if (this.isLoading.value) return;
    // The button only looks disabled, because browsers may fill in fields without an event.
    if (!this.username.value || !this.password.value) {
      document.getElementById(this.username.value ? 'password' : 'username')?.focus();
      return;
    }
    this.changeCurrentView('loading');
    if (this.#device) this.#device.submitBasicAuth();
    else void this._doWebLogin();
  };

  async #signInAfterReload(): Promise<void> {
    const credentials = await readAfterReload();
    if (!credentials) return;
    this.username.value = credentials.username;
    this.password.value = credentials.password;
    await this._doWebLogin();
  }

  async _doWebLogin(): Promise<void> {
    const credentials = { username: this.username.value, password: this.password.value };
    try {
      await this.#service.initiateWebAuthFlow(this.hostUrl.value, credentials.username, credentials.password);
      await storeForReload(credentials);
      await this.storeEnvironment(false);
      this._triggerLoginComplete();
    } catch (error) {
      this.logFailure('_doWebLogin', error);
      this.showCredentials(errorCodeOf(error) === VKErrors.INVALID_CREDENTIALS);
      this.showFailure(error);
    }
  }

  showCredentials(areInvalid = false): void {
    this.passwordField.isShown.value = false;
    this.isCredentialsInvalid.value = areInvalid;
    this.disableBasicSubmit.value = !this.username.value || !this.password.value;
    this.changeCurrentView('basicAuthFormView');
    if (areInvalid) document.getElementById('password')?.focus();
  }

  storeEnvironment(hostSSO: boolean): Promise<void> {
    return storeEnvironment({ hostUrl: this.hostUrl.value, hostSSO });
  }

  _triggerLoginComplete(): void {
    this.password.value = '';
    triggerEvent(EVENTS.LOGIN_COMPLETE);
  }

  #removeAdvice(): void {
    this.message.value = '';
    this.canWorkOffline.value = false;
    this.canExportLog.value = false;
  }

  /** Also removes the last message, which refers to the previous view. */
  changeCurrentView(view: LoginView): void {
    this.#removeAdvice();
    this.currentView.value = view;
    if (view !== 'loading' || !forms.includes(this.shownView.value)) this.shownView.value = view;
    requestAnimationFrame(keepFocus);
    const name = spokenNames[view];
    if (name) announce(`${say(name)} ${say('accessibility.page')}`);
    if (forms.includes(view)) managedApp.current.checkAndDisableCopyPaste();
  }

  /** Shows advice for a failed sign-in. */
  showFailure(error: unknown): void {
    this.showMessage(signInFailureMessage(error, this.hostUrl.value));
    this.canExportLog.value = errorCodeOf(error) !== VKErrors.INVALID_CREDENTIALS && util.Utility.isOnline();
    const isUnreachable = isNoResponseError(error) || util.Utility.isOffline();
    this.canWorkOffline.value = isUnreachable && this.envDetails !== undefined && !this.hasUserLoggedOut;
  }

  /** The export in the settings can't be reached before the first sign-in. */
  readonly exportLog = async (): Promise<void> => {
    const { exportLog } = await import('../settings/logExport.ts');
    await exportLog();
  };

  showMessage(text: string): void {
    this.message.value = text;
    announce(text, messageLevel.IMMEDIATE);
  }

  /** Logs only the error code, since the message may contain the user's input. */
  logFailure(operation: string, error: unknown): void {
    log.VKCoreLogger.getLogger().error(`login: ${operation}`, errorCodeOf(error) ?? '');
  }

  async #readPreferences(): Promise<void> {
    const keys = [Constants.USER_ENVIRONMENT_DETAILS, Constants.HAS_USER_LOGGED_OUT, Constants.LOGGED_IN_USER_NAME];
    const stored = (await services.UserPreferencesProvider.getInstance().getPreferences(keys)) ?? {};
    this.envDetails = parseEnvironment(stored[Constants.USER_ENVIRONMENT_DETAILS]);
    this.hasUserLoggedOut = stored[Constants.HAS_USER_LOGGED_OUT] === Constants.TRUE_KEY;
    this.username.value = String(stored[Constants.LOGGED_IN_USER_NAME] ?? '');
    const last = this.#restoredEnvironment ?? this.envDetails;
    this.hostUrl.value = last?.hostUrl ?? defaultHost;
    if (last) this.userAuthType = last.hostSSO ? 'sso' : 'basic';
    await this.#device?.readPreferences();
  }

  async #prepareDevice(): Promise<void> {
    const { createDeviceView } = await import('./device/deviceSignIn.ts');
    const deviceView = createDeviceView(this);
    this.deviceView.value = deviceView;
    this.#device = deviceView.data;
  }
}
