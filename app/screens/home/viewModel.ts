import { Config } from 'kxs/kxconfig';
import type { ModuleViewModel } from 'kxs/kxmodule';
import { computed, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import { log, type model, state, util, webstore } from 'vkcore';
import { LoginService } from '../../auth/loginService.ts';
import { home } from '../../i18n/home.ts';
import { updateTranslations } from '../../i18n/localisation.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { isAppReady } from '../../navigation/arrival.ts';
import { bootstrap, subscribeToPath } from '../../shell/coreConfig.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import type { ScreenParameters, VkRouter } from '../../shell/router.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { followUpSentMail } from './hooks.ts';
import { openPendingTarget } from './pendingTargets.ts';
import './styles.css';

void Config.addStrings({ root: home });

const makeTranslate =
  () =>
  (key: string, ...values: readonly unknown[]) =>
    Translations.getTranslatedString(key, ...values);

const formatToday = () =>
  new Date().toLocaleDateString(util.Utility.getUserLocale(), { weekday: 'long', day: 'numeric', month: 'long' });

const greetingAt = (hour: number) => `home.GREETING_${hour < 12 ? 'MORNING' : hour < 18 ? 'AFTERNOON' : 'EVENING'}`;

function nameOf(user: model.Row): string {
  const names = [user.get('PersonFirstName'), user.get('PersonLastName')];
  return names.every(Boolean) ? names.join(' ') : String(user.get('PartyName') ?? '');
}

/** Starts the app for who has signed in, and then opens what waited for him, or shows his day. */
export default class HomeViewModel implements ModuleViewModel {
  readonly username = observable('');
  readonly host = observable('');
  readonly loading = observable(true);
  /** Takes the place of the page. */
  readonly showNotAllowedMessage = observable('');
  /** Another function after the start, which may bring another language or the company's own words. */
  readonly translate = observable(makeTranslate());
  readonly today = observable(formatToday());
  readonly greeting: ReadonlyObservable<string>;

  isBootstrapSuccessful: boolean | undefined;
  /** The user's own record, once somebody has read it. */
  currentRow: model.Row | undefined;

  readonly #router: VkRouter;
  readonly #currentStateId: string;
  #unsubscribers: (() => void)[] = [];

  constructor({ router }: ScreenParameters) {
    this.#router = router;
    this.#currentStateId = router.getCurrentStateId();
    this.greeting = computed(() => {
      const [firstName] = this.username.value.split(' ');
      return firstName ? this.translate.value(greetingAt(new Date().getHours()), firstName) : '';
    });
  }

  connected(): void {
    this.#unsubscribers.push(
      subscribeToPath('detail.userdetails.data.rows', ({ detail }) => {
        if (detail.userdetails?.data) this._setUsername();
      }),
    );
    if (isAppReady()) this._populateHomePage();
    else void this._bootstrapApp();
  }

  disconnected(): void {
    for (const unsubscribe of this.#unsubscribers) unsubscribe();
    this.#unsubscribers = [];
  }

  readonly tryAgain = (): void => {
    this.showNotAllowedMessage.value = '';
    this.loading.value = true;
    void this._bootstrapApp();
  };

  readonly openSettings = (): void => handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'settings');

  readonly signInAgain = (): void => handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'login');

  async _bootstrapApp(): Promise<void> {
    const logger = log.VKCoreLogger.getLogger();
    logger.info(`home: the app starts at ${new Date().toISOString()}`);
    try {
      await bootstrap();
      if (this.#isLeft) return;
      followUpSentMail.current();
      webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
      this.isBootstrapSuccessful = true;
      await updateTranslations();
      this.translate.value = makeTranslate();
      this.today.value = formatToday();
    } catch (error) {
      logger.error('home: _bootstrapApp', error);
      if (this.#isLeft) return;
      this.isBootstrapSuccessful = false;
      callPageElement('askCorvane', 'hide');
      this.showNotAllowedMessage.value = this.translate.value('home.BOOTSTRAP_ERROR');
      this.loading.value = false;
      return;
    }
    try {
      void this.#keepSignInOptions();
      document.getElementById('globalBody')?.dispatchEvent(new CustomEvent('bootstrapComplete'));
      await openPendingTarget();
      await this.#router.settled;
    } catch (error) {
      logger.error('home: _bootstrapApp', error);
    }
    // Nothing waited, or its screen could not be shown.
    if (this.#router.getCurrentStateId() === this.#currentStateId) this._populateHomePage();
  }

  /** Whoever has signed out during the start is not to be taken for signed in. No way back leads him here. */
  get #isLeft(): boolean {
    return this.#router.localStore.get(this.#currentStateId) === undefined;
  }

  /** The company may have changed how its people sign in next time. */
  async #keepSignInOptions(): Promise<void> {
    const login = LoginService.getInstance();
    try {
      await Promise.all([login.savePasswordProfileOption(), login.saveOAuthProfileOptionAndProps()]);
    } catch (error) {
      log.VKCoreLogger.getLogger().error('home: the options for signing in were not kept: ', error);
    }
  }

  _populateHomePage(): void {
    callPageElement('askCorvane', 'show');
    this._setUsername();
    this.host.value = String(webstore.WebStoreFactory.getSessionStore().get('host'));
    this.loading.value = false;
  }

  _setUsername(): void {
    this.currentRow = state.store.getState().detail.userdetails?.data?.rows[0];
    this.username.value = this.currentRow
      ? nameOf(this.currentRow)
      : (getUserInfo(Constants.USER_SETTINGS_KEY_PARTYNAME) ?? '');
  }
}
