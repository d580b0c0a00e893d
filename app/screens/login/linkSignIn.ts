import { observable } from 'kxs/kxobservable';
import { isSameServer, registrableNameOf } from '../../auth/serverName.ts';
import { say } from '../../i18n/login.ts';
import { ApplicationCacheService } from '../../shell/applicationCacheService.ts';
import { Constants } from '../../vocabulary/index.ts';
import { hostOf } from './signInFlow.ts';
import type LoginViewModel from './viewModel.ts';
import type { LoginView } from './viewModel.ts';

/** Views that a link may replace. In all others, the phone is still checking who the user is. */
const replaceableViews: readonly LoginView[] = ['hostUrl', 'linkQuestion', 'basicAuthFormView', 'authTypeSelection'];

/**
 * Signs in to the server in a link. Anybody can write a link, and make it look familiar, so the user is asked first,
 * unless they are already signed in to that server.
 */
export class LinkSignIn {
  readonly title = observable('');
  readonly text = observable('');
  #link = '';

  constructor(private readonly screen: LoginViewModel) {}

  /**
   * Returns the link that the app was opened with. Undefined for a link to the user's own server, which only sets the
   * sign-in method.
   */
  take(): string | undefined {
    const cache = ApplicationCacheService.getInstance();
    const link = cache.get(Constants.DEEPLINK_KEY);
    if (typeof link !== 'string') return undefined;
    const host = hostOf(link);
    const { envDetails } = this.screen;
    if (!host || !envDetails || !isSameServer(envDetails.hostUrl, host)) return link;
    this.#useServer(link);
    // The link may also refer to a record, which the home screen opens.
    const linkWithoutHost = new URL(link);
    linkWithoutHost.searchParams.delete('host');
    cache.set(Constants.DEEPLINK_KEY, linkWithoutHost.href);
    return undefined;
  }

  /** Handles links that arrive while the login screen is open. */
  handleNewLink(): void {
    const { screen } = this;
    const link = ApplicationCacheService.getInstance().get(Constants.DEEPLINK_KEY);
    if (typeof link !== 'string' || !hostOf(link)) return;
    if (screen.isLoading.value || !replaceableViews.includes(screen.shownView.value)) return;
    const type = screen.userAuthType;
    const isForOtherServer = this.take() !== undefined;
    if (!isForOtherServer && screen.userAuthType === type) return;
    screen.abandonChallenge();
    if (isForOtherServer) this.ask(link);
    else void screen.checkHostUrl();
  }

  ask(link: string): void {
    const { envDetails } = this.screen;
    ApplicationCacheService.getInstance().delete(Constants.DEEPLINK_KEY);
    this.#link = link;
    this.title.value = say('login.LINK_TITLE', registrableNameOf(hostOf(link) ?? ''));
    this.text.value = envDetails ? say('login.LINK_TEXT_LEAVE', envDetails.hostUrl) : say('login.LINK_TEXT');
    this.screen.changeCurrentView('linkQuestion');
  }

  readonly accept = (): void => void this.follow(this.#link);

  /** Starts signing in as if there had been no link. */
  readonly decline = (): void => void this.screen._startLoginProcess();

  async follow(link: string): Promise<void> {
    this.#useServer(link);
    await this.screen.checkHostUrl();
  }

  #useServer(link: string): void {
    const type = new URL(link).searchParams.get('type');
    if (type === 'basic' || type === 'sso') this.screen.userAuthType = type;
    this.screen.hostUrl.value = hostOf(link) ?? '';
    this.screen.isDeeplinkFlow = true;
  }
}
