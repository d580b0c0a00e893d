/*
 * Drives the screen that shows a record's planned and past activities as two feeds. Opening takes
 * the feeds from the router state or creates them, then loads both; choosing or removing a filter
 * chip, reconnecting and sending queued writes all lead back to `processSearchRequest`, which
 * turns the chips into a query. Its `keepsShown` flag separates quiet refreshes from loads that
 * the user asked for. On closing, feeds and chips go back into the router state, so that a return
 * can show them at once.
 */
import { computed, observable } from 'kxs/kxobservable';
import { Runtime, state } from 'vkcore';
import { checkAndDisableCopyPaste } from '../../config/emmUtils.ts';
import { say } from '../../i18n/activityStream.ts';
import {
  type EditRights,
  editInteractionAction,
  findEditRights,
  openActivity,
} from '../../kestrix-composites/kx-vkm/activity-stream/feed/activityActions.ts';
import { ActivityFeed, type RecordFeeds } from '../../kestrix-composites/kx-vkm/activity-stream/feed/activityFeed.ts';
import type { Activity } from '../../kestrix-composites/kx-vkm/activity-stream/feed/transformFeed.ts';
import { getCurrentRow, handleNavigation } from '../../navigation/actionHandler.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { announce } from '../../shell/accessibility.ts';
import { followReconnection } from '../../shell/followNetwork.ts';
import { followSent } from '../../shell/followSent.ts';
import { FrontLayer } from '../../shell/frontLayer.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { getFailurePanelType } from '../../shell/verdictOf.ts';
import {
  ACTIVITY_STREAM_RESOURCE_NAME,
  EDIT_CONVERSATIONMESSAGE_ACTION,
  EDIT_INTERACTION_WRAPUP_ACTION,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import { choose, type FilterOption, suggest, toQuery } from './filterOptions.ts';
import { hasPendingItems } from './pendingItems.ts';
import 'kxs/kxinputtext';
import '../../kestrix-composites/kx-vkm/activity-panel/index.ts';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import './styles.css';

/** Maximum number of activities in each feed. */
const limits = { todo: 500, history: 50 };
/** Maximum number of planned activities to expand at first. More would push the history out of sight. */
const maxExpanded = 3;
/** Delay before an element that was just shown can be focused, in milliseconds. */
const focusDelay = 10;

/** State that is restored when the user returns to this screen. */
interface StoredState {
  /**
   * These are the live feed objects rather than copies of their activities, so their contents are
   * there before any new request is answered.
   */
  readonly feeds: RecordFeeds;
  readonly selectedFilterOptions: readonly FilterOption[];
}

/** All past and planned activities of a record. */
export default class ActivityStreamListViewModel extends RecordScreen<'activityStreamList', StoredState> {
  readonly feeds = observable<RecordFeeds | undefined>(undefined);
  /**
   * Empty until `open` has set the feeds. Planned activities come before the history.
   */
  readonly panels = computed(() => (this.feeds.value ? [this.feeds.value.toDo, this.feeds.value.history] : []));
  /**
   * Both rights stay false until `open` has looked them up, so editing isn't offered too early.
   */
  readonly editRights = observable<EditRights>({ interactions: false, emails: false });
  readonly lacksPendingItems = observable(false);

  readonly isSearchShowing = observable(false);
  readonly showSearchFilters = observable(false);
  readonly currentSearchText = observable('');
  readonly selectedFilterOptions = observable<readonly FilterOption[]>([]);
  readonly smartFilterOptions = computed(() => suggest(this.currentSearchText.value));

  /**
   * One failed or empty feed isn't enough: the other may still have something to show. If one feed
   * failed and the other is empty, neither panel type applies. The length check matters because
   * `every` is true for an empty list, which would report a failure before the feeds exist.
   */
  readonly missing = computed(() => {
    const states = this.panels.value.map(({ status }) => status.value);
    if (this.renderState.value || (states.length > 0 && states.every((state) => state === 'failed'))) {
      return getFailurePanelType();
    }
    return states.length > 0 && states.every((state) => state === 'empty') ? 'activityStreamnoresults' : undefined;
  });

  readonly slimHeaderProps = {
    objectName: ACTIVITY_STREAM_RESOURCE_NAME,
    title: this.routerState.parentRecordName,
    subtitle: say('labels.activityStreamTitle'),
    primaryAction: { icon: 'chevron_left' },
    secondaryAction: { icon: 'search', ariaLabel: say('activityStream.SEARCH') },
  };
  readonly translate = say;

  #page: HTMLElement | undefined;

  /**
   * Everything that has to stop with the visit is registered before the first load. A missing
   * record throws, since both feeds and the check for pending items depend on its row.
   */
  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    this.#page = page;
    const { objectName, parentRecordName: name, currentRow: row = getCurrentRow() } = this.routerState;
    if (!row) throw new Error('No record was opened');
    const record = { objectName, name, row };
    // On a first visit both are undefined. `storedFeeds` is kept apart from `feeds` because it
    // decides further down whether the load is a quiet one.
    const { feeds: storedFeeds, selectedFilterOptions = [] } = this.routerState;
    const feeds = storedFeeds ?? ActivityFeed.create(record);
    this.feeds.value = feeds;
    this.selectedFilterOptions.value = selectedFilterOptions;
    // Restored chips need the search to be visible, or the stream would be filtered with no sign
    // of it.
    this.isSearchShowing.value = selectedFilterOptions.length > 0;
    visit.onEnd(
      () => feeds.toDo.end(),
      () => feeds.history.end(),
      Runtime.current.get(FrontLayer).follow(this.isSearchShowing, this.hideSearch),
      followReconnection(() =>
        this.missing.peek() === 'erroroffline' ? this.tryAgain() : this.processSearchRequest(true),
      ),
      // A call that was logged offline appears in the stream as soon as the server has it.
      followSent(() => this.processSearchRequest(true)),
    );
    const showPending = () => {
      this.lacksPendingItems.value = hasPendingItems(row, state.store.getState().ptq.transactions);
    };
    visit.follow(({ ptq }) => ptq.transactions?.data, showPending);
    // Covers the writes that are already waiting when the screen opens; the line above covers
    // later changes.
    showPending();
    announce(`${name} ${say('labels.activityStreamTitle')}`);
    // Restored activities stay visible while they load again, since the user may have changed something.
    this.processSearchRequest(storedFeeds !== undefined);
    // Comes last, so that the feeds don't wait for the rights.
    this.editRights.value = await findEditRights();
  }

  /**
   * Writes into the existing router state object. If `open` failed before it set the feeds, there
   * is nothing to keep.
   */
  protected override close(): void {
    const feeds = this.feeds.peek();
    const selectedFilterOptions = this.selectedFilterOptions.peek();
    if (feeds) Object.assign(this.routerState, { feeds, selectedFilterOptions } satisfies StoredState);
  }

  readonly back = () => handleNavigation(Constants.NAVIGATION_ACTION_BACK);

  readonly openItem = ({ detail: activity }: CustomEvent<Activity>): void => {
    openActivity(activity);
    logGesture(Constants.NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY, ACTIVITY_STREAM_RESOURCE_NAME);
  };

  readonly editItem = ({ detail: activity }: CustomEvent<Activity>): void => {
    const row = this.routerState.currentRow ?? getCurrentRow();
    if (!row) return;
    // The row is needed to edit, so without one the method has already returned, and no gesture is
    // logged either.
    editInteractionAction(activity, row, this.currentStateId);
    const isEmail = activity.objectType === 'ConversationMessage';
    logGesture(
      isEmail ? EDIT_CONVERSATIONMESSAGE_ACTION : EDIT_INTERACTION_WRAPUP_ACTION,
      ACTIVITY_STREAM_RESOURCE_NAME,
    );
  };

  readonly tryAgain = (): void => {
    // A render failure concerns the whole screen, so the view model is reset. Otherwise only the
    // feeds failed, and loading them again is enough.
    if (this.renderState.peek()) this._resetViewModel(this.currentStateId);
    else this.processSearchRequest();
  };

  readonly showSearch = (): void => {
    this.isSearchShowing.value = true;
    this.showSearchFilters.value = true;
    logGesture(Constants.ACTIVITY_HEADER_SEARCH_OPEN, ACTIVITY_STREAM_RESOURCE_NAME);
    checkAndDisableCopyPaste();
    // The input may not be in the page yet right after the search is shown. The optional calls
    // cover a page or field that doesn't exist when the timer fires.
    setTimeout(
      () => this.#page?.querySelector<HTMLElement>('#activity-stream-search-input input')?.focus(),
      focusDelay,
    );
  };

  readonly hideSearch = (): void => {
    logGesture(Constants.ACTIVITY_HEADER_SEARCH_CANCEL_ACTION, ACTIVITY_STREAM_RESOURCE_NAME);
    // Must be read before the chips are cleared below. Without filters the full stream is already
    // there, so closing the search needs no new request.
    const hadFilters = this.selectedFilterOptions.peek().length > 0;
    this.isSearchShowing.value = false;
    this.showSearchFilters.value = false;
    this.currentSearchText.value = '';
    this.selectedFilterOptions.value = [];
    if (hadFilters) this.processSearchRequest();
  };

  readonly onSearchActivitySearchBoxClick = (): void => {
    this.showSearchFilters.value = true;
  };

  readonly onSmartInput = ({ detail }: CustomEvent<{ readonly value?: string | null }>): void => {
    const text = detail.value ?? '';
    // A new field reports its empty text, although the user hasn't typed anything.
    if (text === this.currentSearchText.peek()) return;
    this.currentSearchText.value = text;
    this.showSearchFilters.value = true;
  };

  /** Enter chooses the first suggestion for the typed text. Without text, it returns to the stream. */
  readonly onSearchSubmit = (event: Event): void => {
    // Keeps the browser from submitting a form by itself, which would leave the app's page.
    event.preventDefault();
    const [first] = this.smartFilterOptions.peek();
    // For 'quote', which matches no type, the first suggestion is the search for that text. Text
    // of spaces only counts as no text.
    if (first && this.currentSearchText.peek().trim() !== '') this.#choose(first);
    else this.showSearchFilters.value = false;
  };

  readonly onFilterOptionSelection = (_event: Event, { data }: { readonly data: FilterOption }): void =>
    this.#choose(data);

  readonly removeSearchFilter = (_event: Event, { data: chip }: { readonly data: FilterOption }): void => {
    // Compares ids, because suggestions are created anew for each text and equal chips needn't be
    // the same object.
    const chips = this.selectedFilterOptions.peek().filter(({ id }) => id !== chip.id);
    this.selectedFilterOptions.value = chips;
    this.processSearchRequest();
    logGesture(Constants.ACTIVITY_HEADER_SEARCH_OPTION_REMOVED, ACTIVITY_STREAM_RESOURCE_NAME, {
      optionRemoved: chip,
      currentselectedOptions: chips,
    });
  };

  /**
   * Loads both feeds with the current chips. By default it acts as a new search: it closes the
   * suggestions, scrolls to the top and decides anew whether the planned activities are expanded.
   * With `keepsShown` it leaves these as they are, so that a refresh after reconnecting doesn't
   * disturb someone who is reading or typing.
   */
  processSearchRequest(keepsShown = false): void {
    const feeds = this.feeds.peek();
    if (!feeds) return;
    const query = toQuery(this.selectedFilterOptions.peek());
    if (!keepsShown) this.showSearchFilters.value = false;
    // Neither load waits for the other, so a slow history doesn't hold back the planned
    // activities.
    void feeds.history.load({ ...query, limit: limits.history }, { isWhole: true, keepsShown });
    const toDo = feeds.toDo.load({ ...query, limit: limits.todo }, { keepsShown });
    if (keepsShown) return;
    this.#page?.querySelector('#activity-stream-view-container')?.scrollTo({ top: 0 });
    // The count is only known after loading: 3 planned activities are expanded, 4 stay collapsed.
    void toDo.then(() => {
      feeds.toDo.isExpanded.value = feeds.toDo.count.peek() <= maxExpanded;
    });
  }

  /**
   * The chips must be set before the request, which reads them from the observable. Clearing the
   * text makes the suggestions start again with the full list of types.
   */
  #choose(option: FilterOption): void {
    const chips = choose(this.selectedFilterOptions.peek(), option);
    this.selectedFilterOptions.value = chips;
    this.currentSearchText.value = '';
    logGesture(Constants.ACTIVITY_HEADER_SEARCH_OPTION_SELECTED, ACTIVITY_STREAM_RESOURCE_NAME, {
      optionAdded: option,
      currentSelectedOptions: chips,
    });
    this.processSearchRequest();
  }
}
