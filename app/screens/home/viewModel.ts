import { Config } from 'kxs/kxconfig';
import { batch, computed, observable } from 'kxs/kxobservable';
import { log, type model, Runtime, security, state, util } from 'vkcore';
import { say } from '../../i18n/home.ts';
import { updateTranslations } from '../../i18n/localisation.ts';
import { getTextLocale } from '../../i18n/textLocale.ts';
import { Personalisation } from '../../kestrix-composites/kx-vkm/arranged-cards/personalisation.ts';
import { PersonaliseView } from '../../kestrix-composites/kx-vkm/arranged-cards/personaliseView.ts';
import type { HomeCardEvent } from '../../kestrix-composites/kx-vkm/home-card/index.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { isAppReady } from '../../navigation/arrival.ts';
import { offerDraft } from '../../records/drafts/earlierDrafts.ts';
import { followReportedCalls } from '../../records/saving/settledCalls.ts';
import { skipToDock } from '../../shell/accessibility.ts';
import { returnFocus } from '../../shell/focusPlace.ts';
import { followNetwork } from '../../shell/followNetwork.ts';
import { followSent } from '../../shell/followSent.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import type { ScreenViewModel } from '../../shell/pageModule.ts';
import { returnTo } from '../../shell/returnTo.ts';
import type { ScreenParameters, VkRouter } from '../../shell/router.ts';
import { followPendingChanges } from '../../templates/pendingChanges.ts';
import { getUserInfo } from '../../userAccess/userSettings.ts';
import { Constants } from '../../vocabulary/index.ts';
import { CardContents } from './cardContents.ts';
import type { CardEntry } from './cardEntry.ts';
import { answerSuggestion, openCard, openList } from './cardTaps.ts';
import { readHomeList, readOfferedCards } from './offeredCards.ts';
import { finishStart, startCore } from './startUp.ts';
import '../../kestrix-composites/kx-vkm/arranged-cards/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/home-card/index.ts';
import './styles.css';

/**
 * Milliseconds between refreshes of a page that stays open. Otherwise it would show yesterday's date, or an appointment
 * that is over.
 */
const refreshInterval = 5 * 60_000;

const greetingAt = (hour: number) =>
  `home.GREETING_${hour < 12 ? 'MORNING' : hour < 18 ? 'AFTERNOON' : 'EVENING'}` as const;

const describeCards = (cards: readonly CardEntry[]) =>
  JSON.stringify(cards.map(({ cardConfig, defaultHead }) => [cardConfig, defaultHead]));

function nameOf(user: model.Row): string {
  const names = [user.get('PersonFirstName'), user.get('PersonLastName')];
  return names.every(Boolean) ? names.join(' ') : String(user.get('PartyName') ?? '');
}

/** Context that listeners in the list of cards get with their event. */
interface CardContext {
  readonly data: CardEntry;
}

/** State that is restored when the user returns to this screen. */
interface RestorableState {
  scrollTop?: number;
}

/** Starts the app for the signed-in user. Then opens a pending target, or shows the user's day. */
export default class HomeViewModel implements ScreenViewModel {
  readonly username = observable('');
  readonly loading = observable(true);
  /** Message that is shown instead of the page. Empty if there is none. */
  readonly showNotAllowedMessage = observable('');
  readonly translate = say;

  readonly #now = observable(new Date());
  /** Blank until the user's language is known. */
  readonly today = computed(() =>
    this.loading.value
      ? '\u00a0'
      : this.#now.value.toLocaleDateString(getTextLocale(), { weekday: 'long', day: 'numeric', month: 'long' }),
  );
  readonly greeting = computed(() => {
    const [firstName] = this.username.value.split(' ');
    return firstName ? say(greetingAt(this.#now.value.getHours()), firstName) : '';
  });

  readonly #availableCards = observable<readonly CardEntry[]>([]);
  readonly choices = new Personalisation();
  /** Includes hidden cards. */
  readonly cards = computed(() =>
    this.choices.reorderHomePageCards(this.#availableCards.value.filter(({ isLeftOut }) => !isLeftOut.value)),
  );
  /** Shown instead of cards if the user has none. */
  readonly homeItemsList = observable<readonly CardEntry[]>([]);
  readonly showCards = computed(() => this.cards.value.length > 0);
  readonly shownCards = computed(() =>
    this.showCards.value ? this.cards.value.filter((card) => !this.choices.isHidden(card)) : this.homeItemsList.value,
  );
  /** True until the device has answered, which is soon. All cards appear together, so that none moves the others. */
  readonly cardsLoading = computed(() => this.loading.value || this.cards.value.some(({ isUnread }) => isUnread.value));
  readonly personalise = new PersonaliseView(this.choices, this.cards);
  readonly contents: CardContents;

  readonly isBootstrapSuccessful = observable(isAppReady());
  /** The user's own record. Undefined until it is loaded. */
  currentRow: model.Row | undefined;

  readonly #router: VkRouter;
  readonly #currentStateId: string;
  readonly #unsubscribers: (() => void)[] = [];
  readonly #restorableState: RestorableState;
  /** Scroll position to restore when the page is shown again. */
  #scrollTopToRestore = 0;
  /** Aborted when the page is closed. */
  #pageClosed = new AbortController();
  #isShown = false;

  constructor({ router, localStore }: ScreenParameters) {
    this.#router = router;
    this.#currentStateId = router.getCurrentStateId();
    this.#restorableState = localStore.get<RestorableState>(this.#currentStateId) ?? {};
    const isArranging = this.personalise.showHideView;
    const isSeen = (card: CardEntry) => !isArranging.peek() && !this.choices.isHidden(card);
    this.contents = new CardContents(this.#currentStateId, isSeen);
  }

  connected(): void {
    this.#isShown = true;
    this.#pageClosed = new AbortController();
    this.#scrollTopToRestore = this.#restorableState.scrollTop ?? 0;
    let wasOnline = util.Utility.isOnline();
    const timer = setInterval(() => {
      const [last, now] = [this.#now.peek(), new Date()];
      const isDue = last.getDate() !== now.getDate() || now.getTime() - last.getTime() >= refreshInterval;
      if (document.visibilityState !== 'visible') return;
      if (isDue) this.#refresh();
      else this.contents.showNextAppointment();
    }, 60_000);
    this.#unsubscribers.push(
      () => clearInterval(timer),
      state.follow(
        ({ detail }) => detail.userdetails?.data?.rows,
        (rows) => {
          if (rows) this._setUsername();
        },
      ),
      followNetwork((hasSignedInAgain) => {
        if (wasOnline === util.Utility.isOnline() && !hasSignedInAgain) return;
        wasOnline = util.Utility.isOnline();
        this.#refresh();
      }),
      followPendingChanges(() => this.contents.showPendingChanges()),
      followSent(() => this.#refresh()),
      followReportedCalls(() => this.#refresh()),
      this.personalise.showHideView.subscribe((isOpen) => {
        if (!isOpen) this.contents.fillCharts();
      }),
      // The app may have been left open since the day before.
      Runtime.current.platform.appLife.on('activeChange', ({ active }) => active && this.#refresh()),
    );
    void (isAppReady() ? this._populateHomePage() : this._bootstrapApp());
  }

  /** Stores the scroll position now, because the next screen scrolls to the top while this one is still in the page. */
  leave(): void {
    if (!this.loading.peek()) this.#restorableState.scrollTop = scrollY;
  }

  disconnected(): void {
    this.#isShown = false;
    this.#pageClosed.abort();
    this.personalise.end();
    this.contents.end();
    for (const unsubscribe of this.#unsubscribers.splice(0)) unsubscribe();
  }

  readonly skipToDock = skipToDock;

  readonly tryAgain = (): void => {
    this.showNotAllowedMessage.value = '';
    this.loading.value = true;
    void (this.isBootstrapSuccessful.value ? this._populateHomePage() : this._bootstrapApp());
  };

  readonly signInAgain = (): void => handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'login');

  readonly fetchCard = (_: Event, { data: card }: CardContext): void => this.contents.fetch(card);

  readonly selectCard = ({ detail }: HomeCardEvent<'cardAction'>, { data: card }: CardContext): void => {
    if (card.cardConfig.type === 'list') openList(card);
    else openCard(detail, this.#currentStateId, this.currentRow, card.shownAt);
  };

  readonly suggestionCardActionHandler = async (
    { detail, currentTarget: element }: HomeCardEvent<'cardButtonAction'>,
    { data: card }: CardContext,
  ): Promise<void> => {
    const { signal } = this.#pageClosed;
    await answerSuggestion(detail, this.#currentStateId);
    this.contents.redraw(card);
    if (detail.action.id !== 'dismissSuggestion' || signal.aborted || !(element instanceof Element)) return;
    // The next suggestion appears in the same card, which was empty in the meantime.
    const place = { element: element.localName, index: 0, name: '', button: 1 };
    if (element.parentElement) returnFocus(element.parentElement, place, signal);
  };

  async _bootstrapApp(): Promise<void> {
    const outcome = await startCore(this.#currentStateId);
    if (outcome === 'left') return;
    this.isBootstrapSuccessful.value = outcome === 'started';
    callPageElement('askCorvane', outcome === 'started' ? 'show' : 'hide');
    if (outcome !== 'started') {
      this.#showError(outcome === 'in-use' ? 'home.IN_USE' : 'home.BOOTSTRAP_ERROR');
      return;
    }
    await finishStart();
    // There was no pending target, or its screen couldn't be shown.
    if (this.#router.getCurrentStateId() === this.#currentStateId) await this._populateHomePage();
    void this.#applyCompanyChanges();
  }

  /**
   * Updates the menu and this page if the company has changed something. They were shown before the server had
   * answered.
   */
  async #applyCompanyChanges(): Promise<void> {
    if (!(await security.AuthenticationManager.getInstance().upToDate)) return;
    const previousLocale = Config.getLocale();
    await updateTranslations();
    callPageElement('askCorvane', 'populateNavigationItems');
    if (!this.#isShown) return;
    const previousCards = this.#availableCards.value;
    const isSame =
      previousCards.length > 0 &&
      // The page has written its dates and numbers in the locale of the last session.
      Config.getLocale() === previousLocale &&
      describeCards(await readOfferedCards()) === describeCards(previousCards);
    if (!isSame) await this._populateHomePage();
  }

  #restoreScrollPosition(): void {
    const { scrollingElement } = document;
    if (scrollingElement) returnTo(scrollingElement, this.#scrollTopToRestore, this.#pageClosed.signal);
    this.#scrollTopToRestore = 0;
  }

  async _populateHomePage(): Promise<void> {
    try {
      this.#now.value = new Date();
      this._setUsername();
      // Doesn't interrupt users who are already arranging their cards.
      if (!this.personalise.showHideView.peek()) {
        callPageElement('askCorvane', 'show');
        // The start may have found another user than the one whose choices were loaded.
        this.choices.revert();
      }
      const cards = await readOfferedCards();
      const homeList = cards.length > 0 ? [] : await readHomeList();
      if (!this.#isShown) return;
      this.contents._homeCardSubscription(cards);
      this.contents.fetch();
      batch(() => {
        this.#availableCards.value = cards;
        this.homeItemsList.value = homeList;
        this.loading.value = false;
      });
      this.#restoreScrollPosition();
      void offerDraft(this.#pageClosed.signal);
    } catch (error) {
      if (!this.#isShown) return;
      log.VKCoreLogger.getLogger().error('home: _populateHomePage', error);
      this.#showError('home.PAGE_ERROR');
    }
  }

  _setUsername(): void {
    this.currentRow = state.store.getState().detail.userdetails?.data?.rows[0];
    this.username.value = this.currentRow
      ? nameOf(this.currentRow)
      : (getUserInfo(Constants.USER_SETTINGS_KEY_PARTYNAME) ?? '');
  }

  #refresh(): void {
    this.#now.value = new Date();
    if (isAppReady()) this.contents.fetch();
  }

  #showError(messageKey: 'home.BOOTSTRAP_ERROR' | 'home.IN_USE' | 'home.PAGE_ERROR'): void {
    this.showNotAllowedMessage.value = say(messageKey);
    this.loading.value = false;
  }
}
