import { Config } from 'kxs/kxconfig';
import { computed, observable } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import { log, services, webstore } from 'vkcore';
import { defaultHost } from '../../auth/defaultHost.ts';
import { LoginService } from '../../auth/loginService.ts';
import { errorCodeOf } from '../../auth/signInError.ts';
import { parseEnvironment, storeEnvironment, type UserEnvironment } from '../../auth/userEnvironment.ts';
import { login } from '../../i18n/login.ts';
import { Constants, VKErrors } from '../../vocabulary/index.ts';
import { raiseLoginComplete } from './loginComplete.ts';
import './styles.css';

void Config.addStrings({ root: login });

type LoginView = '' | 'loading' | 'hostUrl' | 'basicAuthFormView';

/** What a failed sign-in tells the user to do. */
const adviceFor: Readonly<Record<string, string>> = {
  [VKErrors.INVALID_CREDENTIALS]: 'LOGIN_INVALID_CREDENTIALS',
  NETWORK_OFFLINE: 'OFFLINE_FIRST_LOGIN',
  NETWORK_UNKOWN_ERROR: 'HOST_SILENT',
};

const fieldsOf = (event: Event) =>
  event.currentTarget instanceof HTMLFormElement ? new FormData(event.currentTarget) : new FormData();
const textOf = (fields: FormData, name: string) => String(fields.get(name) ?? '');

/** Signs the user in, whoever he is and from wherever the app was left. */
export default class LoginViewModel {
  readonly currentView = observable<LoginView>('');
  /** What stands in the sheet; while something loads, that is what the user sent off. */
  readonly shownView = observable<LoginView>('');
  readonly isLoading = computed(() => this.currentView.value === 'loading');
  readonly hostUrl = observable('');
  readonly username = observable('');
  readonly password = observable('');
  readonly isCredentialsInvalid = observable(false);
  readonly isPasswordShown = observable(false);
  readonly disableBasicSubmit = observable(true);
  readonly isHostInvalid = observable(false);
  readonly disableHostSubmit = observable(true);
  /** What to do about the last failure. */
  readonly message = observable('');

  envDetails: UserEnvironment | undefined;
  hasUserLoggedOut = false;

  readonly #service = LoginService.getInstance();

  readonly text = (key: string, ...values: readonly string[]) =>
    Translations.getTranslatedString(`login.${key}`, ...values);

  connected(): void {
    void this._configureAndShowLoginPage();
  }

  async _configureAndShowLoginPage(): Promise<void> {
    await this._startLoginProcess();
  }

  async _startLoginProcess(): Promise<void> {
    const { USER_ENVIRONMENT_DETAILS, HAS_USER_LOGGED_OUT, LOGGED_IN_USER_NAME } = Constants;
    const keys = [USER_ENVIRONMENT_DETAILS, HAS_USER_LOGGED_OUT, LOGGED_IN_USER_NAME];
    const stored = (await services.UserPreferencesProvider.getInstance().getPreferences(keys)) ?? {};
    this.envDetails = parseEnvironment(stored[USER_ENVIRONMENT_DETAILS]);
    this.hasUserLoggedOut = stored[HAS_USER_LOGGED_OUT] === Constants.TRUE_KEY;
    this.hostUrl.value = this.envDetails?.hostUrl ?? defaultHost;
    if (!this.hasUserLoggedOut) this.username.value = String(stored[LOGGED_IN_USER_NAME] ?? '');

    const session = webstore.WebStoreFactory.getSessionStore();
    const isHostWanted = session.get(Constants.NAVIGATE_TO_HOST_PAGE) === Constants.TRUE_KEY;
    session.delete(Constants.NAVIGATE_TO_HOST_PAGE);
    if (isHostWanted) this.initializeHostUrlView();
    else this.#showCredentials();
  }

  readonly initializeHostUrlView = (): void => {
    this.message.value = '';
    this.disableHostSubmit.value = !this.hostUrl.value;
    this.changeCurrentView('hostUrl');
  };

  readonly hostInputListener = ({ target }: Event): void => {
    this.disableHostSubmit.value = !(target instanceof HTMLInputElement && target.value.trim());
    this.isHostInvalid.value = false;
  };

  readonly submitHost = (event: Event): void => {
    event.preventDefault();
    const host = textOf(fieldsOf(event), 'hostUrl').trim();
    if (!host || this.isLoading.value) return;
    this.hostUrl.value = host;
    void this.checkHostUrl();
  };

  async checkHostUrl(): Promise<void> {
    this.changeCurrentView('loading');
    this.message.value = '';
    if (await this.#service.isHostUrlReachable(this.hostUrl.value)) {
      this.#showCredentials();
      return;
    }
    this.isHostInvalid.value = true;
    this.initializeHostUrlView();
    this.message.value = this.text('HOST_SILENT', this.hostUrl.value);
  }

  readonly basicAuthInputListener = (event: Event): void => {
    const fields = fieldsOf(event);
    this.disableBasicSubmit.value = !textOf(fields, 'username') || !textOf(fields, 'password');
    if (!this.disableBasicSubmit.value) this.isCredentialsInvalid.value = false;
  };

  readonly toggleShowPassword = (): void => {
    this.isPasswordShown.value = !this.isPasswordShown.value;
    document.getElementById('password')?.focus();
  };

  readonly submitBasicAuth = (event: Event): void => {
    event.preventDefault();
    const fields = fieldsOf(event);
    this.username.value = textOf(fields, 'username');
    this.password.value = textOf(fields, 'password');
    if (!this.username.value || !this.password.value || this.isLoading.value) return;
    void this._doWebLogin();
  };

  async _doWebLogin(): Promise<void> {
    this.changeCurrentView('loading');
    this.message.value = '';
    try {
      await this.#service.initiateWebAuthFlow(this.hostUrl.value, this.username.value, this.password.value);
      await this._processSuccessOnlineLogin();
    } catch (error) {
      const code = errorCodeOf(error) ?? '';
      log.VKCoreLogger.getLogger().error('login: _doWebLogin', code);
      this.isCredentialsInvalid.value = code === VKErrors.INVALID_CREDENTIALS;
      this.changeCurrentView('basicAuthFormView');
      this.message.value = this.text(adviceFor[code] ?? 'HOST_IN_TROUBLE', this.hostUrl.value);
    }
  }

  async _processSuccessOnlineLogin(): Promise<void> {
    await storeEnvironment({ hostUrl: this.hostUrl.value, hostSSO: false });
    this.password.value = '';
    raiseLoginComplete();
  }

  changeCurrentView(view: LoginView): void {
    this.currentView.value = view;
    if (view !== 'loading') this.shownView.value = view;
  }

  #showCredentials(): void {
    this.changeCurrentView('basicAuthFormView');
  }
}
