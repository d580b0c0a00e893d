/*
 * Drives a screen with two steps, a list to choose records from and a confirmation, and attaches
 * the shared items to the chosen records. Opening it starts a first search, copies the shared
 * items and fills the type filter. Typing and filter changes lead to `#search`, which hands the
 * text and type to `FoundRecords`; its cards and status flow back to the page through computed
 * values. The selection object is shared with `FoundRecords`, so both work on the same chosen
 * records. `confirm` and `close` divide the cleanup of the copies between them, depending on
 * whether a save is running.
 */
import { computed, observable } from 'kxs/kxobservable';
import { actions, log, model, state } from 'vkcore';
import { openActionSheet, showMessage } from '../../dialogs/dialogUtils.ts';
import { say } from '../../i18n/shareList.ts';
import { markMatches } from '../../kestrix-composites/kx-vkm/ask-corvane/markMatches.ts';
import type { MissingPanel } from '../../kestrix-composites/kx-vkm/list-state/index.ts';
import { handleNavigation } from '../../navigation/actionHandler.ts';
import { withCheckMark } from '../../records/choosers.ts';
import { explainMissing } from '../../records/list/missingRecords.ts';
import { RecordSelection } from '../../records/list/recordSelection.ts';
import { RecordScreen } from '../../records/recordScreen.ts';
import type { ScreenVisit } from '../../records/screenVisit.ts';
import { debounce } from '../../shell/debounce.ts';
import { callPageElement } from '../../shell/pageElements.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import type { EntityDetails } from '../../userAccess/entityDetails.ts';
import { getNavigationFeatures } from '../../userAccess/navigatorItems.ts';
import { Constants } from '../../vocabulary/index.ts';
import { canHaveSharedItems, FoundRecords, type OfferedRecord } from './foundRecords.ts';
import { getShortLabel } from './recordLabel.ts';
import { type SharedItem, SharedItems } from './sharedItems.ts';
import 'kxs/kxinputtext';
import '../../kestrix-composites/kx-vkm/error-info/index.ts';
import '../../kestrix-composites/kx-vkm/list-state/index.ts';
import '../../kestrix-composites/kx-vkm/file-preview/index.ts';
import '../../kestrix-composites/kx-vkm/selector-card/index.ts';
import '../../kestrix-composites/kx-vkm/slim-header/index.ts';
import '../../records/list/recordList.css';
import '../picker/styles.css';
import './styles.css';

type SearchEntity = Pick<EntityDetails, 'name' | 'label' | 'icon'>;

/**
 * The name 'All' is a marker: `#search` turns it into an undefined type list. Each call makes a
 * new object, so entries are compared by name, not by identity.
 */
const makeAllTypesItem = (): SearchEntity => ({ name: 'All', label: say('labels.ALL'), icon: 'select_all' });

/**
 * Lets the user choose the records to which shared files and notes are attached. The router creates a new instance for
 * each share.
 */
export default class ShareListViewModel extends RecordScreen<'shareList'> {
  readonly translate = say;
  readonly shareState = observable<'list' | 'confirm'>('list');
  readonly attachmentItems = observable<readonly SharedItem[]>([]);
  readonly filterItems = observable<readonly SearchEntity[]>([makeAllTypesItem()]);
  readonly selectedFilterItem = observable(makeAllTypesItem());
  /**
   * Also acts as a lock: while it is true, `confirm` refuses to start again and `close` leaves the
   * copies alone.
   */
  readonly showSaveProgress = observable(false);
  /** True if the shared items can't be read. */
  readonly isUnreadable = observable(false);

  readonly #selection = new RecordSelection('multi');
  readonly #foundRecords = observable<FoundRecords | undefined>(undefined);
  readonly selectedRows = computed(() => this.#selection.records.value.length);
  /**
   * Counts as waiting until `open` has created the found records, so the page starts in its
   * loading state.
   */
  readonly #status = computed(() => this.#foundRecords.value?.status.value ?? 'waiting');
  readonly listItemsObs = computed(() => this.#foundRecords.value?.cards.value ?? []);
  readonly loading = computed(() => !this.isUnreadable.value && this.#status.value === 'waiting');
  /**
   * A failure takes precedence over the search text. An empty result without search text gets its
   * own panel, and undefined means that no panel is needed.
   */
  readonly missingPanel = computed((): MissingPanel | undefined => {
    const status = this.#status.value;
    if (status === 'failed') return { type: 'error' };
    if (this.searchText.value) return explainMissing({ status, isSearch: true, findsAllStored: true });
    return status === 'empty' ? { type: 'nosearchrecentresults' } : undefined;
  });
  /** "notes" only if all shared items are notes. */
  readonly attachmentType = computed(() =>
    this.attachmentItems.value.every(({ entry }) => entry.from === 'notes') ? 'notes' : 'file',
  );
  readonly title = observable('');
  readonly searchText = observable('');
  readonly slimHeaderProps = computed(() => ({
    primaryAction: { icon: 'chevron_left' },
    title: this.shareState.value === 'list' ? say('shareList.TITLE') : this.title.value,
    objectName: 'shareList',
  }));

  /**
   * True if at least one item is a note, whereas `attachmentType` needs all of them to be notes.
   * One file and one note give true here, but 'file' there.
   */
  readonly #hasNotes = this.routerState.fileUrls?.some(({ from }) => from === 'notes') ?? false;
  #shared: SharedItems | undefined;
  #visit: ScreenVisit | undefined;
  #page: HTMLElement | undefined;
  readonly #searchSoon = debounce(() => this.#search(), Constants.USER_INPUT_TIMEOUT_INTERVAL);

  protected override async open(visit: ScreenVisit, page: HTMLElement | undefined): Promise<void> {
    this.#visit = visit;
    this.#page = page;
    callPageElement('askCorvane', 'hide');
    // The highlighting waits for the next frame, so that the page can draw the new cards before
    // they are marked.
    visit.onEnd(
      () => this.#searchSoon.cancel(),
      this.listItemsObs.subscribe(() => requestAnimationFrame(() => this._highlightSearchText())),
    );
    // Must be set before the first search, because `#search` silently does nothing without it.
    this.#foundRecords.value = new FoundRecords(visit, this.#selection, this.#hasNotes);
    this.#search();
    await Promise.all([this._prepareAttachment(visit), this._populateFilterItems()]);
  }

  /**
   * Reached with a save in progress, this leaves the cleanup to `confirm`, which ends the shared
   * items once its loop is done.
   */
  protected override close(): void {
    // A save in progress still needs the copies.
    if (!this.showSaveProgress.peek()) void this.#shared?.end();
  }

  readonly onSearchInput = ({ detail }: CustomEvent<{ readonly value?: string | null }>): void => {
    const text = (detail.value ?? '').trim();
    // The search field also emits this event when it appears, before the user types.
    if (text === this.searchText.peek()) return;
    // The text changes at once but the search runs later, so further typing can still replace it.
    this.searchText.value = text;
    this.#searchSoon();
  };

  readonly toggleFilter = (): void => {
    logGesture(Constants.SHARE_TOGGLE_FITLER);
    const { name } = this.selectedFilterItem.peek();
    openActionSheet({
      title: say('picker.SHOW'),
      items: this.filterItems.peek().map((entity) => withCheckMark(entity, entity.name === name)),
      callback: (entity) => entity && this.toggleFilterItem(entity),
    });
  };

  toggleFilterItem(entity: SearchEntity): void {
    logGesture(Constants.SHARE_FILTER_SELECTION, undefined, { filterType: entity.name });
    // Falls back to the item for all types if the entity is no longer among the filter items.
    this.selectedFilterItem.value =
      this.filterItems.peek().find(({ name }) => name === entity.name) ?? makeAllTypesItem();
    this.#search();
  }

  readonly selectItem = (event: Event, { data: { item, row } }: { readonly data: OfferedRecord }): void => {
    event.preventDefault();
    // Toggles first, because the log entry below reads the new state of the item.
    this.#selection.toggle(item, row);
    logGesture(
      item.selected.peek() ? Constants.SHARE_ROW_SELECT : Constants.SHARE_ROW_UNSELECT,
      row._getResourceName(),
    );
  };

  readonly addToItems = (): void => {
    logGesture(Constants.SHARE_ADD_ITEMS_ACTION);
    const key = this.attachmentType.peek() === 'notes' ? 'SHARE_NOTE_TITLE' : 'SHARE_ATTACHMENT_TITLE';
    // The title is a snapshot of the selection, so `confirm` calls this method again after
    // failures to name the remaining records.
    this.title.value = say(`labels.${key}`, this.#describeSelection());
    this.shareState.value = 'confirm';
  };

  readonly removeItem = (_event: Event, { data }: { readonly data: SharedItem }): void => {
    logGesture(Constants.SHARE_REMOVE);
    this.attachmentItems.value = this.attachmentItems.peek().filter((item) => item !== data);
    if (this.attachmentItems.peek().length === 0) this.#leave();
  };

  readonly back = (): void => {
    if (this.shareState.peek() === 'confirm') {
      logGesture(Constants.SHARE_CANCEL);
      this.shareState.value = 'list';
      return;
    }
    logGesture(Constants.SHARE_BACK);
    this.#leave();
  };

  /** Saves one record after another. Another attempt skips the records that already have the items. */
  readonly confirm = async (): Promise<void> => {
    const shared = this.#shared;
    if (!shared || this.showSaveProgress.peek()) return;
    logGesture(Constants.SHARE_CONFIRM);
    this.showSaveProgress.value = true;
    // Taken before the selection is cleared, because the success message still needs the names.
    const label = this.#describeSelection();
    const failedRows: model.Row[] = [];
    // The records must be saved in turn: `attachTo` reads its result from one shared place in the
    // store, and the first success decides whether the next record needs new copies.
    for (const row of this.#selection.rows) {
      if (!(await shared.attachTo(row, this.attachmentItems.peek()))) failedRows.push(row);
    }
    state.store.dispatch(actions.commitAttachmentsReset());
    this.showSaveProgress.value = false;
    this.#selection.clear();
    // Only failures stay selected. If the second of three records fails, another attempt saves
    // just that one.
    this.#selection.add(failedRows);
    const isOver = this.#visit?.isOver;
    if (isOver) void shared.end();
    if (failedRows.length > 0) {
      this.addToItems();
      showMessage({ message: say('shareList.FAILED', this.#describeSelection()), type: 'MESSAGE_TYPE_ERROR' });
      return;
    }
    // Going back after the user has already left would close whichever screen is shown now.
    if (!isOver) this.#leave();
    showMessage({ message: say('shareList.ATTACHED', label), type: 'MESSAGE_TYPE_INFO', autoTimeout: 5000 });
  };

  async _prepareAttachment(visit: ScreenVisit): Promise<void> {
    try {
      // An empty list makes `open` throw, so a visit without shared items also ends as unreadable.
      const shared = await SharedItems.open(this.routerState.fileUrls ?? []);
      // The user left during the copying. `close` had no shared items to end at that time, so the
      // copies are deleted here.
      if (visit.isOver) {
        await shared.end();
        return;
      }
      // Set before the items are described, so that `close` can delete the copies even if
      // describing them fails.
      this.#shared = shared;
      this.attachmentItems.value = await shared.describe();
    } catch (error) {
      log.VKCoreLogger.getLogger().error('Failed to read the items that another app has shared: ', error);
      this.isUnreadable.value = true;
    }
  }

  async _populateFilterItems(): Promise<void> {
    const features = Object.values(await getNavigationFeatures());
    const canHaveItems = await Promise.all(features.map(({ name }) => canHaveSharedItems(name, this.#hasNotes)));
    // The answers are in the same order as the features, so the index links them. Answers of true,
    // false, true keep the first and third feature.
    this.filterItems.value = [makeAllTypesItem(), ...features.filter((_, at) => canHaveItems[at])];
  }

  _highlightSearchText(): void {
    const cards = this.#page?.querySelector('.picker-list');
    if (cards) markMatches(cards, this.searchText.peek());
  }

  #search(): void {
    const text = this.searchText.peek();
    const { name } = this.selectedFilterItem.peek();
    if (text) {
      logGesture(model.UserActionType.SHARE_ATTACHMENT_SEARCH);
      // Only a search with text drops the selection. Changing the type while the field is empty
      // keeps the chosen records.
      this.#selection.clear();
    }
    this.#foundRecords.peek()?.search(text, name === 'All' ? undefined : [name]);
  }

  #describeSelection(): string {
    return this.#selection.rows.map(getShortLabel).join(', ');
  }

  #leave(): void {
    handleNavigation(Constants.NAVIGATION_ACTION_BACK);
  }
}
