import { batch, observable, watch } from 'kxs/kxobservable';
import { device, model } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../../config/emmUtils.ts';
import { say } from '../../../i18n/drawer.ts';
import { handleNavigation } from '../../../navigation/actionHandler.ts';
import { announce } from '../../../shell/accessibility.ts';
import { debounce } from '../../../shell/debounce.ts';
import { keepFocusInLists } from '../../../shell/focusPlace.ts';
import { closePhoneKeyboard } from '../../../shell/phoneKeyboard.ts';
import { TapPause } from '../../../shell/tapPause.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import { addToSearchedList } from '../../../templates/searchUtils.ts';
import { Constants } from '../../../vocabulary/index.ts';
import { GlobalSearch } from './globalSearch.ts';
import { markMatches } from './markMatches.ts';
import type { PageCover } from './pageCover.ts';
import type { ResultCard } from './resultCards.ts';
import type { ResultGroup } from './resultGroups.ts';
import { SearchFilter } from './searchFilter.ts';

/**
 * On iOS, fixed elements slide away when the keyboard opens. Until the keyboard closes, the sheet therefore has an
 * absolute position on the page.
 */
class KeyboardRoom {
  #scrollPosition: number | undefined;

  open(sheet: HTMLElement): void {
    if (!device.isIOS()) return;
    this.#scrollPosition = scrollY;
    const excess = (document.querySelector('#pageContent > main')?.clientHeight ?? 0) - innerHeight;
    if (excess > innerHeight) scrollTo(scrollX, excess);
    sheet.style.position = 'absolute';
    sheet.style.marginBlock = `${scrollY}px ${-scrollY}px`;
  }

  close(sheet: HTMLElement): void {
    if (this.#scrollPosition === undefined) return;
    sheet.style.position = '';
    sheet.style.marginBlock = '';
    scrollTo(scrollX, this.#scrollPosition);
    this.#scrollPosition = undefined;
  }
}

const { UserActionType } = model;

/** Time for a screen reader to announce the sheet before the field takes the focus, in milliseconds. */
const announcementTime = 1000;

const typingPause = Constants.USER_INPUT_TIMEOUT_INTERVALx2;

/** Values of `key` when the user begins to compose a character, for example with an accent key. */
const composingKeys: readonly string[] = ['Dead', 'Process'];

/** Sheet that the dock expands into, with the search field and the results. */
export class SearchSheet {
  readonly expanded = observable(false);
  readonly search = new GlobalSearch(() => this._highlightSearchText());
  readonly searchAgain = (): void => void this.search.run(this.search.searchText.peek(), this.filter.resourceName);
  readonly filter = new SearchFilter(this.searchAgain);
  readonly placeholders = Array.from({ length: 10 }, (_, row) => row);

  readonly #keyboard = new KeyboardRoom();
  #closed = new AbortController();
  readonly #searchSoon = debounce((text: string) => this.#search(text), typingPause);
  readonly _highlightSearchText = debounce(() => markMatches(this.host, this.search.searchText.peek()), typingPause);
  readonly #tapPause = new TapPause(() => this.#find('.ask-corvane-results'));
  readonly #focusSoon = debounce(() => this.#find('#global-search-input input')?.focus(), announcementTime);

  constructor(
    private readonly host: HTMLElement,
    private readonly cover: PageCover,
  ) {}

  readonly toggleGlobalSearch = (): void => {
    if (this.expanded.peek()) {
      logGesture(UserActionType.GLOBAL_SEARCH_CLOSE);
      this.#leave();
    } else {
      logGesture(UserActionType.GLOBAL_SEARCH_OPEN);
      checkAndDisableCopyPaste();
      this.showGlobalSearch();
    }
  };

  readonly textChanged = ({ detail }: CustomEvent<{ readonly value?: string | null }>): void => {
    if (this.expanded.peek()) this.#searchSoon(detail.value?.trim() ?? '');
  };

  /** Also called when the form is submitted. There's nothing to submit, since the search runs by itself. */
  readonly closeKeyboard = (event: Event): void => {
    event.preventDefault();
    this.#focusSoon.cancel();
    closePhoneKeyboard(this.#find('#global-search-input input'));
  };

  readonly searchFocus = (): void => {
    this.#focusSoon.cancel();
    this.#keyboard.open(this.#container);
    logGesture(UserActionType.GLOBAL_SEARCH_FOCUS);
  };

  readonly searchBlur = (): void => {
    this.#keyboard.close(this.#container);
    logGesture(Constants.GLOBAL_SEARCH_BLUR);
  };

  readonly selectSearchItem = (_event: Event, { data: { row } }: { readonly data: ResultCard }): void => {
    const gesture = this.search.hasSearched.peek()
      ? UserActionType.GLOBAL_SEARCH_ITEM_SELECTION
      : UserActionType.GLOBAL_SEARCH_RECENT_ITEM_SELECTION;
    addToSearchedList(row, true);
    // Must happen in one step, or the browser's history would go back and then forward again.
    batch(() => {
      this.hideGlobalSearch();
      handleNavigation(Constants.NAVIGATION_ACTION_SUMMARY, row._getResourceName(), row, gesture);
    });
  };

  readonly showAll = (_event: Event, { data: { type, label } }: { readonly data: ResultGroup }): void => {
    this.filter.toggleEntity({ name: type, label, icon: undefined });
    // The pressed button is gone, so the filter takes the focus.
    this.#find('.ask-corvane-summary > button')?.focus();
  };

  /**
   * Focuses the search field when the user starts typing before the field has the focus, so that it receives the text.
   */
  focusForTyping({ key, target, altKey, ctrlKey, metaKey }: KeyboardEvent): void {
    const isTyping = (key.length === 1 && !altKey && !ctrlKey && !metaKey) || composingKeys.includes(key);
    if (isTyping && this.expanded.peek() && target === this.#container)
      this.#find('#global-search-input input')?.focus();
  }

  showGlobalSearch(): void {
    this.filter.reset();
    this.#setExpanded(true);
    this.cover.show(() => this.#leave());
    announce(say('accessibility.GLOBAL_SEARCH'));
    // The button that had the focus is gone, so the sheet takes the focus.
    this.#container.focus({ preventScroll: true });
    this.#closed = new AbortController();
    keepFocusInLists(this.#container, this.#closed.signal);
    const stopWatching = watch(() =>
      this.#tapPause.update(this.search.listItemsObs.value.map(({ row }) => row.getUniqueKey())),
    );
    this.#closed.signal.addEventListener('abort', () => {
      stopWatching();
      this.#tapPause.end();
    });
    this.#focusSoon();
    this.#searchSoon('');
  }

  hideGlobalSearch(): void {
    if (!this.expanded.peek()) return;
    this.#closed.abort();
    for (const pendingCall of [this.#searchSoon, this._highlightSearchText, this.#focusSoon]) pendingCall.cancel();
    this.#setExpanded(false);
    this.filter.reset();
    this.search._reset();
    this.#keyboard.close(this.#container);
    this.cover.hide();
  }

  get #container(): HTMLElement {
    return this.#find('#ask-corvane-container') ?? this.host;
  }

  #find(selector: string): HTMLElement | null {
    return this.host.querySelector<HTMLElement>(selector);
  }

  #setExpanded(isExpanded: boolean): void {
    const { classList } = this.#container;
    classList.toggle('expanded', isExpanded);
    classList.toggle('ask-corvane-content-body-slide-up', isExpanded);
    classList.toggle('ask-corvane-content-body-slide-down', !isExpanded);
    this.expanded.value = isExpanded;
  }

  /** Closes the search. The user stays on the current screen. */
  #leave(): void {
    this.hideGlobalSearch();
    this.#find('#toggle-ask-corvane')?.focus();
  }

  #search(text: string): void {
    if (text) logGesture(UserActionType.GLOBAL_SEARCH_SEARCH_ACTION);
    else this.filter.reset();
    void this.search.run(text, this.filter.resourceName);
  }
}
