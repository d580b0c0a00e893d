import { observable } from 'kxs/kxobservable';
import { actions, model, services, state, util } from 'vkcore';
import { logGesture } from '../../shell/userActionLog.ts';
import { listAppointments, removeSeries, showSeriesChanges } from '../../templates/occurrences.ts';
import { isOver } from '../../templates/values/activityTimes.ts';
import { Constants } from '../../vocabulary/index.ts';
import { findCallsToLog, markCallSettled } from '../saving/settledCalls.ts';
import { type ListChoice, localRequestFor, requestFor } from './listRequest.ts';
import { byRelevance, type ListSort, type Sort, type SortChoice } from './listSort.ts';
import type { CardOptions } from './recordCards.ts';
import { type ListReach, RecordList } from './recordList.ts';
import { readRememberedSort, rememberSort } from './rememberedSort.ts';
import { listSource, type RowSource, recentsSource } from './rowSource.ts';
import { type SavedSearch, SavedSearches } from './savedSearches.ts';

const { LIST_SEARCH_ACTION, LIST_SEARCH_CANCEL_ACTION, SAVED_SEARCH_CLOSE, SAVED_SEARCH_ITEM_ACTION } =
  model.UserActionType;

/** State of the list, to restore it when the user returns from another screen. */
export interface ListPlace {
  readonly choice: ListChoice;
  readonly reach: ListReach;
}

/** List of one object type, with the selected saved search, search text and sort order. */
export class ObjectList {
  readonly stateId: string;
  readonly objectName: string;
  readonly records: RecordList;
  readonly searches: SavedSearches;
  readonly searchText = observable('');
  readonly showRecents = observable(false);
  /**
   * True while the list shows the phone's own records instead of stored results of the selected saved search. Offline,
   * all text searches do this, because the phone has only the first results of a saved search. So do lists whose saved
   * searches are unknown.
   */
  readonly showsStored = observable(false);
  /** False if the search service doesn't know the object type. Only this service can sort by relevance. */
  isElasticEnabled = true;

  #choice: ListChoice = {};
  #placeToResume: ListPlace | undefined;

  /** Calls `onRestart` when the list starts at its top again. */
  constructor(
    plan: CardOptions,
    readonly sort: ListSort,
    private readonly onRestart: () => void,
  ) {
    this.stateId = plan.stateId;
    this.objectName = plan.objectName;
    this.searches = new SavedSearches(plan.stateId, plan.objectName, () => this.#showSavedSearch());
    this.records = new RecordList({
      ...plan,
      arrange: (records) =>
        plan.objectName === 'callsToLog'
          ? showSeriesChanges(removeSeries(records))
              .filter(({ currentValues }) => isOver(currentValues))
              .filter(findCallsToLog())
          : listAppointments(records),
      onAnswer: (page) => page instanceof model.CollectionOfRows && this._setSortDetails(page),
      findSourceOnline: () => this.#findSourceOnline(),
    });
  }

  /** Part of the store that contains the displayed rows. */
  get storeType(): 'list' | 'recents' {
    return this.showRecents.peek() ? 'recents' : 'list';
  }

  /** Undefined for recent records, because their order changes each time. */
  get place(): ListPlace | undefined {
    return this.showRecents.peek() ? undefined : { choice: this.#choice, reach: this.records.reach };
  }

  start(place?: ListPlace): void {
    if (place) {
      this.#placeToResume = place;
      this.#choice = place.choice;
      this.searchText.value = place.choice.searchText ?? '';
      this.showsStored.value = this.#isPhoneSearched;
      this.records.resume(this.#source, place.reach);
    }
    this.searches.start();
    void this._checkForElastic();
  }

  end(): void {
    this.searches.end();
    this.records.end();
  }

  async _checkForElastic(): Promise<void> {
    const entity = await services.ElasticEntityHandler.getInstance().getElasticEntity(this.objectName);
    this.isElasticEnabled = entity !== undefined;
  }

  changeSavedSearch(search: SavedSearch | null): void {
    logGesture(search ? SAVED_SEARCH_ITEM_ACTION : SAVED_SEARCH_CLOSE, this.objectName);
    if (!search) return;
    if (search.id === this.searches.queryId) this.showsStored.peek() ? this.#show() : this.onRestart();
    else this.searches.choose(search);
  }

  search(searchText: string, isCancelled = false): void {
    logGesture(isCancelled ? LIST_SEARCH_CANCEL_ACTION : LIST_SEARCH_ACTION, this.objectName);
    this.searchText.value = searchText.trim();
    if (this.searchText.peek() || isCancelled || this.objectName === 'callsToLog') {
      this.#show();
      return;
    }
    this.showRecents.value = true;
    this.showsStored.value = false;
    this.records.open(recentsSource(this.stateId, this.objectName));
    this.onRestart();
  }

  /** Shows the records on the phone, for users who don't want to wait for the server any longer. */
  showStored(): void {
    this.showsStored.value = true;
    this.records.open(this.#source);
    this.onRestart();
  }

  toggleSortAttribute({ name: attribute }: SortChoice): void {
    const direction = this.sort.selectedSortDetails.peek()?.direction;
    logGesture(Constants.LIST_TOGGLE_SORT_ATTRIBUTE, this.objectName, { ...(direction && { direction }), attribute });
    this.#show({ attribute, direction: 'descending' });
  }

  toggleSortDirection(): void {
    const { reversed } = this.sort;
    if (!reversed) return;
    logGesture(Constants.LIST_TOGGLE_SORT_DIRECTION, this.objectName, { ...reversed });
    this.#show(reversed);
  }

  tryAgain(): void {
    this.records.tryAgain();
    if (this.searches.savedSearches.peek().length === 0) this.searches._fetchSavedSearches();
  }

  /** Removes a dismissed call from the calls to log. */
  hideRecord(row: model.Row): void {
    markCallSettled(row);
    const { objectName, stateId, records } = this;
    const request = { objectName, elastic: { searchText: this.#choice.searchText } };
    if (records.collection)
      state.store.dispatch(actions.fetchObjectsSuccess(stateId, records.collection.clone(), request));
  }

  /**
   * Remembers a sort order only after a successful answer, so that an order that the server refuses isn't used again.
   */
  _setSortDetails(page: model.CollectionOfRows): void {
    if (this.showRecents.peek()) return;
    const { queryId, searchText, sort: requestedSort } = this.#choice;
    const sort = this.sort.read(page.sort) ?? requestedSort;
    this.sort.select(sort);
    this.sort.offer(this.sort.read(this.searches.selectedSavedSearch.peek()?.sort));
    if (sort && queryId && !searchText && page.querySuccessful) rememberSort(queryId, sort);
  }

  _getStickySortForSavedSearch(): Sort | undefined {
    const { queryId } = this.searches;
    return queryId ? readRememberedSort(queryId) : undefined;
  }

  get #source() {
    const toRequest = this.showsStored.peek() ? localRequestFor : requestFor;
    return listSource(this.stateId, toRequest(this.objectName, this.#choice));
  }

  get #isPhoneSearched(): boolean {
    const { searchText, queryId } = this.#choice;
    return (Boolean(searchText) || !queryId) && util.Utility.isOffline();
  }

  #showSavedSearch(): void {
    const resumedPlace = this.#placeToResume;
    this.#placeToResume = undefined;
    if (!resumedPlace || resumedPlace.choice.queryId !== this.searches.queryId) this.#show();
  }

  /**
   * Returns the sort order for a new request. Searches are sorted by relevance if the search service answers them.
   * Everything else uses the remembered order of the saved search.
   */
  #getDefaultSort(): Sort | undefined {
    const isRanked = this.searchText.peek() !== '' && util.Utility.isOnline() && this.isElasticEnabled;
    return isRanked ? byRelevance : this._getStickySortForSavedSearch();
  }

  /** After a reconnect, searches on the server instead of the phone. Keeps a sort order that the user has chosen. */
  #findSourceOnline(): RowSource | undefined {
    const { searchText, queryId } = this.#choice;
    if (!this.showsStored.peek() || (!searchText && queryId)) return undefined;
    this.showsStored.value = false;
    if (!this.#choice.isSortChosen) this.#setSort(this.#getDefaultSort());
    return this.#source;
  }

  #setSort(sort: Sort | undefined): void {
    this.#choice = { ...this.#choice, sort };
    if (sort) this.sort.select(sort);
  }

  #show(chosenSort?: Sort): void {
    this.showRecents.value = false;
    const isSortChosen = chosenSort !== undefined;
    this.#choice = { queryId: this.searches.queryId, searchText: this.searchText.peek(), isSortChosen };
    this.showsStored.value = this.#isPhoneSearched;
    this.#setSort(chosenSort ?? this.#getDefaultSort());
    this.records.open(this.#source);
    this.onRestart();
  }
}
