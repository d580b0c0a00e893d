import { Config } from 'kxs/kxconfig';
import type { ModuleViewModel } from 'kxs/kxmodule';
import { computed, observable, type ReadonlyObservable } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import { log, webstore } from 'vkcore';
import { LoginService } from '../../auth/loginService.ts';
import { home } from '../../i18n/home.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { isAppReady } from '../../navigation/arrival.ts';
import { navigateToEntityViews } from '../../navigation/deepLinking.ts';
import { handleNotificationNavigation, type NotifiedRecord } from '../../navigation/notificationUtils.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import { bootstrap } from '../../shell/coreConfig.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import type { ScreenParameters, VkRouter } from '../../shell/router.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import './styles.css';

void Config.addStrings({ root: home });

const greetingAt = (hour: number) => `home.GREETING_${hour < 12 ? 'MORNING' : hour < 18 ? 'AFTERNOON' : 'EVENING'}`;

/** Starts the app for who has signed in, and then opens what waited for him, or shows his day. */
export default class HomeViewModel implements ModuleViewModel {
  readonly username = observable('');
  readonly host = observable('');
  readonly loading = observable(true);
  /** Takes the place of the page. */
  readonly showNotAllowedMessage = observable('');

  readonly today: string;
  readonly greeting: ReadonlyObservable<string>;

  readonly translate = (key: string, ...values: readonly unknown[]) => Translations.getTranslatedString(key, ...values);

  readonly #router: VkRouter;
  readonly #stateId: string;

  constructor({ router }: ScreenParameters) {
    this.#router = router;
    this.#stateId = router.getCurrentStateId();
    const now = new Date();
    const day = { weekday: 'long', day: 'numeric', month: 'long' } as const;
    this.today = now.toLocaleDateString(Config.getLocale(), day);
    this.greeting = computed(() => {
      const [firstName] = this.username.value.split(' ');
      return firstName ? this.translate(greetingAt(now.getHours()), firstName) : '';
    });
  }

  connected(): void {
    if (isAppReady()) this._populateHomePage();
    else void this._bootstrapApp();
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
      webstore.WebStoreFactory.getSessionStore().set(Constants.BOOTSTRAP_COMPLETE_FLAG, 'yes');
    } catch (error) {
      logger.error('home: _bootstrapApp', error);
      callPageElement('askCorvane', 'hide');
      this.showNotAllowedMessage.value = this.translate('home.BOOTSTRAP_ERROR');
      this.loading.value = false;
      return;
    }
    try {
      void this.#keepSignInOptions();
      document.getElementById('globalBody')?.dispatchEvent(new CustomEvent('bootstrapComplete'));
      await this.#openWhatWaited();
    } catch (error) {
      logger.error('home: _bootstrapApp', error);
    }
    // Nothing waited, or its screen could not be shown.
    if (this.#router.getCurrentStateId() === this.#stateId) this._populateHomePage();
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
    this._setUsername();
    this.host.value = String(webstore.WebStoreFactory.getSessionStore().get('host'));
    this.loading.value = false;
  }

  _setUsername(): void {
    this.username.value = getUserInfo(Constants.USER_SETTINGS_KEY_PARTYNAME) ?? '';
  }

  /** Only the first is opened, the others are forgotten. */
  async #openWhatWaited(): Promise<void> {
    const cache = ApplicationCacheService.getInstance();
    const link = cache.getAndDelete<string>(Constants.DEEPLINK_KEY);
    const notification = cache.getAndDelete<NotifiedRecord>(Constants.NOTIFICATION_KEY);
    const isOpened = link !== undefined && URL.canParse(link) && navigateToEntityViews(new URL(link));
    if (!isOpened && notification) await handleNotificationNavigation(notification);
    await this.#router.settled;
  }
}
