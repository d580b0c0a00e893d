/*
 * Derives what the slim header shows from its properties, and turns user input into events on its
 * element. The computed fields follow the properties, while the search keeps its own state:
 * whether it's open, the last text, whether the text was cleared, and a timer. Typed text is
 * reported after a delay; Enter, a cancel and a reset stop that timer first, so no outdated report
 * can follow them. Menus open in an action sheet, whose callback emits the chosen entry or, for
 * the search entry, opens the search.
 */
import type { ViewModel, ViewModelContext, ViewModelPropertyChange } from 'kxs/kxcomposite';
import { computed, observable, unwrap } from 'kxs/kxobservable';
import { Runtime } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../../config/emmUtils.ts';
import { handleScanException, scan } from '../../../device/deviceUtils.ts';
import { openActionSheet } from '../../../dialogs/dialogUtils.ts';
import { say } from '../../../i18n/screenHeader.ts';
import { skipToDock } from '../../../shell/accessibility.ts';
import { FrontLayer } from '../../../shell/frontLayer.ts';
import { closePhoneKeyboard } from '../../../shell/phoneKeyboard.ts';
import { logGesture } from '../../../shell/userActionLog.ts';
import type { UserActionId } from '../../../vocabulary/index.ts';
import { USER_INPUT_TIMEOUT_INTERVALx3 } from '../../../vocabulary/limits.ts';
import { ACTION_SEARCH_LIST } from '../../../vocabulary/recordActions.ts';
import {
  HEADER_ACTION_CLOSE,
  HEADER_OPEN_SECONDARY_ACTIONS,
  HEADER_SEARCH_CANCEL_ACTION,
  HEADER_SEARCH_CLEAR_ACTION,
  HEADER_SEARCH_OPEN,
} from '../../../vocabulary/userActions.ts';
import { readLine, readSecondaryControl } from './display.ts';
import type { HeaderAction, SlimHeaderEvents, SlimHeaderProperties, SlimHeaderProps } from './props.ts';

/** Delay in milliseconds before a new element is focused. The bindings have to create the element first. */
const focusDelay = 10;

export class slimHeaderViewModel implements ViewModel<SlimHeaderProperties> {
  readonly isSearchShowing = observable(false);
  /** True when the title bar returns after a canceled search. */
  readonly slidesIn = observable(false);

  readonly title = computed(() => readLine(this.#props.title));
  readonly subtitle = computed(() => readLine(this.#props.subtitle));
  readonly backIcon = computed(() => unwrap(this.#props.primaryAction?.icon));
  readonly secondary = computed(() => readSecondaryControl(this.#props));
  readonly savedSearchLabel = computed(() => unwrap(this.#props.savedSearch?.label));
  readonly hasOtherActions = computed(() => Boolean(this.context.properties.otherActions?.length));
  readonly searchType = computed(() => this.context.properties.allowSearch ?? 'text');

  readonly searchTypeAriaLabel = computed(() =>
    this.searchType.value === 'scan'
      ? this.translate('accessibility.SCAN')
      : this.translate('accessibility.LIST_VIEW', this.translate('accessibility.SEARCH')),
  );

  /**
   * An action in the footer or beside the dock has a place other than "none", so
   * `no-secondary-action` isn't set for it.
   */
  readonly slimHeaderGridClasses = computed(() => ({
    'has-search': this.searchType.value !== 'none',
    'no-secondary-action': this.secondary.value.place === 'none',
    'slim-header-root': !this.backIcon.value,
    'slide-in-left': this.slidesIn.value,
  }));

  /**
   * Does nothing until `connected` replaces it, so `disconnected` can call it unconditionally.
   */
  #unfollowSearch = () => {};
  /**
   * The last text that the field reported. `onInput` compares with it, so closing the search has
   * to empty it, or the same text typed again would go unreported.
   */
  #searchText = '';
  /**
   * Set by the clear icon and taken back only by `hideSearch`. A reset by the host leaves it as it
   * is.
   */
  #textCleared = false;
  #typingTimer: ReturnType<typeof setTimeout> | undefined;
  #focusTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly context: ViewModelContext<SlimHeaderProperties>) {
    context.element.classList.add('kx-vkm-component');
  }

  readonly translate = say;

  /** Whether a title would be cut off, or leave no room for the search beside it. */
  readonly isLong = (title: string): boolean => title.length > 22 || /\S{16}/u.test(title);

  connected(): void {
    // `hideSearch` is an arrow function, so it can be handed over without binding. A close that
    // comes through it counts as a cancel, with its event and its log entry.
    this.#unfollowSearch = Runtime.current.get(FrontLayer).follow(this.isSearchShowing, this.hideSearch);
  }

  /**
   * A header that is removed while a typed text is pending never reports that text.
   */
  disconnected(): void {
    this.#unfollowSearch();
    clearTimeout(this.#typingTimer);
    clearTimeout(this.#focusTimer);
  }

  propertyChanged({ property }: ViewModelPropertyChange): void {
    if (property === 'resetFlag') this.#closeSearch();
  }

  readonly onPrimaryAction = () => this.#emit('primaryAction', null);

  readonly onTitleAction = (event: Event): void => {
    event.preventDefault();
    this.#emit('titleAction', null);
  };

  readonly skipToDock = skipToDock;

  readonly showSearch = (): void => {
    if (this.searchType.value === 'scan') {
      // The second argument of `then` handles only a failed scan. A scan neither opens the field
      // nor logs the opening of a search.
      scan().then((searchText) => this.#emit('searchAction', { searchText }), handleScanException);
      return;
    }
    this.#log(HEADER_SEARCH_OPEN);
    this.#openSearch();
  };

  readonly hideSearch = (): void => {
    // Closing comes first because it stops the typing timer. The empty text emitted below is then
    // the last report, and a host that filters by it ends up with the full list.
    this.#closeSearch();
    this.#log(HEADER_SEARCH_CANCEL_ACTION);
    this.slidesIn.value = true;
    this.#textCleared = false;
    this.#focusSoon('.slim-header-search-button');
    this.#emit('searchAction', { searchText: '', searchCancelled: true });
  };

  readonly onInput = ({ detail }: CustomEvent<{ readonly value?: string | null }>): void => {
    const searchText = detail.value ?? '';
    // A new field reports its empty text, which nobody has typed.
    if (searchText === this.#searchText) return;
    this.#searchText = searchText;
    clearTimeout(this.#typingTimer);
    // The text is fixed at the time of typing, but `#textCleared` is read when the timer fires. A
    // click on the clear icon therefore counts even if it's handled after the change of the text.
    this.#typingTimer = setTimeout(
      () => this.#emit('searchAction', { searchText, clearedText: this.#textCleared }),
      USER_INPUT_TIMEOUT_INTERVALx3,
    );
  };

  readonly onFieldClick = ({ target }: Event): void => {
    // The class name has to match exactly, so clicks elsewhere in the field, or on an icon with
    // further classes, are ignored. The emptied text itself arrives through `onInput`.
    if (!(target instanceof Element && target.className === 'kx-inputtext-clear-icon')) return;
    this.#textCleared = true;
    this.#log(HEADER_SEARCH_CLEAR_ACTION);
  };

  readonly preventFormAction = (event: Event): void => {
    // Keeps the browser from submitting the form, which would load a page.
    event.preventDefault();
    // The text is reported at once below, so the delayed report would only repeat it.
    clearTimeout(this.#typingTimer);
    closePhoneKeyboard(this.context.element.querySelector('input'));
    this.#emit('searchAction', { searchText: this.#searchText });
  };

  readonly onSecondaryAction = (event: Event): void => {
    // `peek` reads the value without creating a dependency on it.
    if (this.secondary.peek().isBusy) return;
    const items = unwrap(this.#props.secondaryAction?.actions);
    if (!items?.length) {
      this.#emit('secondaryAction', null);
      return;
    }
    event.stopPropagation();
    this.#log(HEADER_OPEN_SECONDARY_ACTIONS);
    // The callback gets null if the sheet is closed without a choice.
    openActionSheet({ items, callback: (action) => this.#secondaryActionCallback(action) });
  };

  readonly onOtherAction = (event: Event): void => {
    event.stopPropagation();
    logGesture(HEADER_OPEN_SECONDARY_ACTIONS, this.title.value.value);
    openActionSheet({
      items: this.context.properties.otherActions ?? [],
      // Unlike the secondary menu, this one neither emits nor logs anything when it's closed
      // without a choice.
      callback: (action) => action && this.#emit('otherAction', { action }),
    });
  };

  readonly toggleSavedSearch = (): void => {
    // Emitted even if the header offers the choices itself, so a host with its own chooser must
    // not pass any, or both would open.
    this.#emit('toggleSavedSearch', null);
    const items = unwrap(this.#props.savedSearch?.choices);
    if (!items?.length) return;
    openActionSheet({ items, callback: (choice) => choice && this.#emit('changeSavedSearch', choice) });
  };

  /**
   * Reads the property on each access instead of keeping a copy, so the computed fields notice
   * when the host passes new props.
   */
  get #props(): SlimHeaderProps {
    return this.context.properties.props ?? {};
  }

  /**
   * The search entry is handled here and not emitted. It also works if `allowSearch` is "none" or
   * "scan", since it goes past `showSearch`, and thus past its log entry as well.
   */
  #secondaryActionCallback(action: HeaderAction | null): void {
    if (!action) this.#log(HEADER_ACTION_CLOSE);
    else if (action.value === ACTION_SEARCH_LIST) this.#openSearch();
    else this.#emit('secondaryAction', action);
  }

  #openSearch(): void {
    // Ends the state left by an earlier cancel, so that the next one changes the value again and
    // the class is set anew.
    this.slidesIn.value = false;
    this.isSearchShowing.value = true;
    this.#focusSoon('input');
    checkAndDisableCopyPaste();
  }

  /** Also drops pending text, which must not filter the list after the search is closed. */
  #closeSearch(): void {
    clearTimeout(this.#typingTimer);
    this.#searchText = '';
    this.isSearchShowing.value = false;
  }

  #focusSoon(selector: string): void {
    // Only the latest request counts: if a cancel follows the opening within 10 ms, only the
    // search button gets the focus. An element that doesn't exist by then is skipped.
    clearTimeout(this.#focusTimer);
    this.#focusTimer = setTimeout(() => this.context.element.querySelector<HTMLElement>(selector)?.focus(), focusDelay);
  }

  #log(id: UserActionId): void {
    logGesture(id, unwrap(this.#props.objectName));
  }

  /**
   * The type parameter ties each detail to its event name. A `CustomEvent` doesn't bubble by
   * default, which agrees with the metadata.
   */
  #emit<Name extends keyof SlimHeaderEvents>(name: Name, detail: SlimHeaderEvents[Name]): void {
    this.context.element.dispatchEvent(new CustomEvent(name, { detail }));
  }
}
