import type { ViewModel, ViewModelContext } from 'kxs/kxcomposite';
import { attachGestures, detachGestures, type RecognizedGestureEvent } from 'kxs/kxgesture-extension';
import { batch, computed, observable, untracked, watch } from 'kxs/kxobservable';
import { log, model, state, util } from 'vkcore';
import { say } from '../../../i18n/drawer.ts';
import { handleNavigation } from '../../../navigation/actionHandler.ts';
import { isAppReady } from '../../../navigation/arrival.ts';
import { getNavigationTracker } from '../../../navigation/navigationTracker.ts';
import { announce } from '../../../shell/accessibility.ts';
import { EVENTS, triggerEvent } from '../../../shell/lifeCycleEvents.ts';
import { VkRouter } from '../../../shell/router.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { getItems, isFixedItem, type NavigationItem } from '../../../userAccess/navigatorItems.ts';
import { iconMapping } from '../../../vocabulary/iconMapping.ts';
import { Constants } from '../../../vocabulary/index.ts';
import { readList } from '../arranged-cards/storedLists.ts';
import type { ItemSelection } from '../navigation-strip/index.ts';
import { currentStateId } from './globalSearch.ts';
import { PageCover } from './pageCover.ts';
import { SearchSheet } from './searchSheet.ts';

const { UserActionType } = model;

const mapItemName = 'aroundMe';

export class askCorvaneViewModel implements ViewModel {
  readonly translate = say;

  readonly sheet: SearchSheet;
  /** Contains the settings from the start, since users sign out there. */
  readonly navigationPaneItems = observable<readonly NavigationItem[]>([
    { name: 'settings', icon: iconMapping.settings, label: this.translate('settings.SETTINGS') },
  ]);
  /** Adds the map if the user has hidden its card on the home page. */
  readonly menuItems = computed(() => {
    const items = this.navigationPaneItems.value;
    if (!this.#isMapHidden.value || items.some(({ name }) => name === mapItemName)) return items;
    const label = this.translate('labels.aroundMe');
    return items.toSpliced(-1, 0, { name: mapItemName, icon: iconMapping.aroundMe, label });
  });
  readonly navigationItemsLoaded = observable(false);
  readonly botEnabled = observable(false);
  readonly isAtHome = computed(() => VkRouter.getInstance().depth === 0);

  isNavigationPaneOpen = false;
  unsubscribers: (() => void)[] = [];

  readonly #element: HTMLElement;
  readonly #cover = new PageCover();
  readonly #isMapHidden = observable(false);

  constructor({ element }: ViewModelContext) {
    element.classList.add('kx-vkm-component');
    this.#element = element;
    this.sheet = new SearchSheet(element, this.#cover);
  }

  readonly openPane = (): void => {
    logGesture(UserActionType.NAVIGATOR_OPEN);
    this.#isMapHidden.value = readList('hiddenCards').includes(mapItemName);
    this.#cover.show(this.closePane);
    this.#slidePane(true);
    // Must not load entries before the user's permissions are known: their screens would have no create button.
    const hasMissingItems = isAppReady() && this.navigationPaneItems.peek().every(isFixedItem);
    if (hasMissingItems) void this._populateNavigationPaneItems();
    this.#find('.navigation-strip-container')?.scrollTo(0, 0);
    this.#find('.navigation-item')?.focus({ preventScroll: true });
  };

  readonly closePane = (): void => {
    logGesture(UserActionType.NAVIGATOR_CLOSE);
    this.#hidePane();
    this.#find('#toggle-drawer')?.focus();
  };

  readonly navigationSelection = ({ detail: item }: CustomEvent<ItemSelection>): void => {
    logGesture(UserActionType.NAVIGATOR_ITEM_ACTION, item.name);
    // Must happen in one step, or the browser's history would go back and then forward again.
    batch(() => {
      this.#hidePane();
      triggerEvent(EVENTS.NAVIGATION_SELECT, item);
    });
  };

  readonly chatbotListener = (): void =>
    handleNavigation(Constants.NAVIGATION_ACTION_BOT, 'chatbot', undefined, Constants.ASK_CORVANE_BOT_OPEN);

  readonly homeListener = (): void =>
    handleNavigation(Constants.NAVIGATION_ACTION_MENU, 'home', undefined, Constants.ASK_CORVANE_HOME_NAVIGATION);

  readonly handleSwipe = ({ gesture }: RecognizedGestureEvent): void => {
    // Dragging with a mouse selects text, and must not close the search.
    if (gesture.pointerType !== 'mouse') this.sheet.toggleGlobalSearch();
  };

  readonly handleKey = (event: KeyboardEvent): void => {
    const { key, isComposing, target } = event;
    this.sheet.focusForTyping(event);
    const isInDialog = target instanceof Element && target.closest('.vkm-modal') !== null;
    if (key !== 'Escape' || isComposing || isInDialog || this.sheet.filter.isFilterShown.peek()) return;
    if (this.isNavigationPaneOpen) this.closePane();
    else if (this.sheet.expanded.peek()) this.sheet.toggleGlobalSearch();
  };

  connected(): void {
    // The first screen after sign-in wasn't opened from the menu, so the tracker must be set here.
    if (this.isAtHome.peek()) getNavigationTracker().value = 'home';
    // Listens on the document, since no element has the focus after the keyboard was closed.
    document.addEventListener('keydown', this.handleKey, true);
    this.unsubscribers.push(
      () => document.removeEventListener('keydown', this.handleKey, true),
      // Announces the home screen. The other screens announce themselves.
      watch(() => {
        if (!this.isAtHome.value) return;
        // Changes of the texts must not repeat the announcement.
        untracked(() => announce(`${this.translate('home.HOME_LABEL')} ${this.translate('accessibility.page')}`));
      }),
      state.follow(
        ({ search }) => search[currentStateId],
        () => void this.sheet.search._searchSubscribe(),
      ),
      state.follow(({ lov }) => lov, this.sheet.search.explainCodes),
    );
    const container = this.#find('#ask-corvane-container');
    if (!container) return;
    attachGestures(container, { swipe: 'down' });
    this.unsubscribers.push(() => detachGestures(container));
  }

  disconnected(): void {
    this.sheet.hideGlobalSearch();
    this.#hidePane();
    for (const unsubscribe of this.unsubscribers.splice(0)) unsubscribe();
  }

  toggleDrawer(): void {
    this.sheet.hideGlobalSearch();
    if (this.isNavigationPaneOpen) this.closePane();
    else this.openPane();
  }

  showBar(): void {
    this.#element.hidden = false;
  }

  hideBar(): void {
    this.sheet.hideGlobalSearch();
    this.#hidePane();
    this.#element.hidden = true;
  }

  hideSearchAndNavigation(): void {
    this.sheet.hideGlobalSearch();
    this.#hidePane();
    document.getElementById('globalBody')?.focus({ preventScroll: true });
  }

  async _populateNavigationPaneItems(): Promise<void> {
    try {
      // Must come before the search filter is filled: `getItems` disables the search for record types that the user
      // can't access.
      this.navigationPaneItems.value = await getItems();
      await this.sheet.filter._populateGlobalSearchEntities();
      const isBotEnabled = await util.Utility.isBotEnabled();
      // In one step, so that the assistant's button never leaves the dock in between.
      batch(() => {
        this.botEnabled.value = isBotEnabled;
        this.navigationItemsLoaded.value = true;
      });
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to load the menu: ', error);
    }
  }

  #hidePane(): void {
    if (!this.isNavigationPaneOpen) return;
    this.#slidePane(false);
    this.#cover.hide();
  }

  #slidePane(isOpen: boolean): void {
    this.isNavigationPaneOpen = isOpen;
    const pane = this.#find('#ask-corvane-navigation-pane-container');
    pane?.classList.toggle('slideRightOpen', isOpen);
    pane?.classList.toggle('slideRightClose', !isOpen);
    pane?.toggleAttribute('inert', !isOpen);
  }

  #find(selector: string): HTMLElement | null {
    return this.#element.querySelector<HTMLElement>(selector);
  }
}
