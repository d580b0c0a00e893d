import { computed, observable } from 'kxs/kxobservable';
import { model, offline, util } from 'vkcore';
import { findChildItem } from '../../navigation/recordFacts.ts';
import { getRouteDefForFeatureWithQuery } from '../../navigation/routeDefHelper.ts';
import { localRequestFor, requestFor } from '../../records/list/listRequest.ts';
import { byRelevance, type ListSort, type Sort, type SortChoice } from '../../records/list/listSort.ts';
import type { CardOptions } from '../../records/list/recordCards.ts';
import { RecordList } from '../../records/list/recordList.ts';
import type { RecordSelection } from '../../records/list/recordSelection.ts';
import { readRememberedSort, rememberSort } from '../../records/list/rememberedSort.ts';
import { listSource, memorySource, type RecordPage, type RowSource } from '../../records/list/rowSource.ts';
import { SavedSearches } from '../../records/list/savedSearches.ts';
import { CurrentFirst } from '../../records/relatedOrder.ts';
import type { FilterItems } from '../../shell/navigationParameters.ts';
import { logGesture } from '../../shell/userActionLog.ts';
import { isEmptyConclusive } from '../../shell/verdictOf.ts';
import { isEmpty, rowOf, type ShownRecord } from '../../templates/record.ts';
import { fieldsOf } from '../../templates/templateItem.ts';
import { Constants } from '../../vocabulary/index.ts';
import {
  type FilterPlan,
  fieldNameOf,
  isProductType,
  type PickerFilter,
  type Purpose,
  rememberedFilter,
  selectedRecords,
} from './filters.ts';
import { choicesSource, foundSource } from './sources.ts';

const { UserActionType } = model;

export interface PickerPlan extends CardOptions {
  readonly selection: RecordSelection;
  readonly mode: 'single' | 'multi';
  readonly purpose: Purpose;
  readonly filters: FilterPlan;
  /** Records that are already assigned. They aren't offered again. */
  readonly existing: FilterItems | undefined;
}

/** State of the picker when the user went on to another screen. */
export interface PickerSnapshot {
  readonly filter: PickerFilter | undefined;
  readonly searchText: string;
}

/** The rows of a picker aren't as tall as the cards of other lists. Every second step fetches the next page. */
const windowSizes = { rowHeight: 75, rowsPerStep: 15, rowsPerRequest: 29, rowsBefore: 15 };

const gestures: Readonly<Record<string, model.UserActionType | undefined>> = {
  All: UserActionType.PICKER_FILTER_ALL_ACTION,
  My: UserActionType.PICKER_FILTER_MY_ACTION,
  Selected: UserActionType.PICKER_FILTER_SELECTED_ACTION,
  Favorites: UserActionType.PICKER_FILTER_FAVORITE_ACTION,
};

/** A saved search may be sorted differently here than in the list of its type. */
const orderScope = (queryId: string) => `${queryId}_picker`;

/** The records that can be picked, depending on the filter, the searched text and the order. */
export class PickerList {
  readonly records: RecordList;
  readonly searchText = observable('');
  readonly currentFilter = observable<PickerFilter | undefined>(undefined);
  readonly filterItems = computed(() => this.#getFilters());
  /** A remembered saved search has no name until the saved searches are loaded. */
  readonly filterLabel = computed(() => {
    const current = this.currentFilter.value;
    return current && (this.filterItems.value.find((filter) => isSameFilter(filter, current)) ?? current).label;
  });
  /** True if the field offers nothing until the user searches for a text. */
  readonly isWaitingForText = computed(
    () =>
      this.currentFilter.value?.kind === 'choices' &&
      this.searchText.value === '' &&
      this.plan.purpose.field.showUnsearchedResults !== true,
  );

  /** True while the list shows the phone's own records instead of the results of a saved search. */
  readonly showsStored = observable(false);
  /** Other filters always include what is on the phone. */
  readonly canShowStored = computed(() => this.currentFilter.value?.kind === 'savedSearch' && !this.showsStored.value);

  /** True if the list is empty because all its records are already assigned. */
  readonly isAllAssigned = observable(false);

  readonly #searches: SavedSearches | undefined;
  /** The order that the user has requested. The order of an answer takes precedence. */
  #requested: Sort | undefined;
  /** True as soon as a filter is chosen. Saved searches that are loaded later don't replace that filter. */
  #isFilterChosen = false;

  /** `onRestart` is called when the list starts again at the top. */
  constructor(
    private readonly plan: PickerPlan,
    readonly sort: ListSort,
    private readonly onRestart: () => void,
  ) {
    const { stateId, objectName, filters, existing } = plan;
    // Ignores empty values: two records without a value aren't the same record.
    const assignedValues = new Set(existing?.values?.filter((value) => !isEmpty(value)).map(String));
    const isUnassigned = ({ currentValues }: ShownRecord) =>
      !existing?.key || !assignedValues.has(String(currentValues[existing.key]));
    const currentFirst = new CurrentFirst(objectName);
    this.records = new RecordList({
      ...plan,
      windowSizes,
      arrange: (records) => {
        const filter = this.currentFilter.peek();
        if (filter?.kind === 'selected') return records;
        const offered = records.filter(isUnassigned);
        // These records all belong to one account, and include those of earlier years.
        const isOfAccount = filter?.kind === 'query' && filter.smart && !this.#requested;
        return isOfAccount ? currentFirst.arrange(offered.flatMap((record) => rowOf(record) ?? [])) : offered;
      },
      onAnswer: (page) => {
        // The device may have only the assigned records. A search for one of them is answered anyway.
        const isKnown = isEmptyConclusive() || page.isCachedAnswer || this.searchText.peek() !== '';
        this.isAllAssigned.value = isKnown && page.rows.length > 0 && !page.rows.some(isUnassigned);
        this._setSortDetails(page);
      },
      findSourceOnline: () => {
        const filter = this.currentFilter.peek();
        if (!filter || !this.showsStored.peek()) return undefined;
        this.showsStored.value = false;
        return this.#sourceOf(filter);
      },
    });
    this.#searches =
      filters.preference === undefined
        ? undefined
        : new SavedSearches(stateId, objectName, () => this.#followSearches(), filters.preference);
  }

  /** Types that support saved searches, but don't have any, can't be sorted. */
  readonly canSort = computed(() => {
    const { builtIn, preference } = this.plan.filters;
    const lacksSavedSearches =
      preference !== undefined && builtIn.length === 1 && !this.#searches?.savedSearches.value.length;
    return !lacksSavedSearches && this.sort.sortAttributes.value.length > 0;
  });

  get snapshot(): PickerSnapshot {
    return { filter: this.currentFilter.peek(), searchText: this.searchText.peek() };
  }

  start(snapshot?: PickerSnapshot): void {
    const { filters, objectName } = this.plan;
    const [defaultFilter] = filters.builtIn;
    const lastFilter = filters.builtIn.find(({ name }) => name === rememberedFilter.peek(objectName));
    const startsWithDefault = !this.#searches || (defaultFilter?.kind === 'query' && defaultFilter.smart);
    const initialFilter = snapshot?.filter ?? lastFilter ?? (startsWithDefault ? defaultFilter : undefined);
    this.searchText.value = snapshot?.searchText ?? '';
    if (initialFilter) this.#choose(initialFilter);
    this.#searches?.start();
  }

  end(): void {
    this.#searches?.end();
    this.records.end();
  }

  isCurrent(filter: PickerFilter): boolean {
    const current = this.currentFilter.peek();
    return current !== undefined && isSameFilter(filter, current);
  }

  toggleFilterItem(filter: PickerFilter | null): void {
    if (!filter) return;
    const { objectName } = this.plan;
    const gesture = gestures[filter.name];
    if (gesture) logGesture(gesture, objectName);
    else logGesture(Constants.PICKER_FILTER_ACTION, objectName, { ACTION: filter.name });
    if (objectName === 'resources' && filter.kind !== 'selected') rememberedFilter.put(filter.name, objectName);
    this.#choose(filter);
    if (filter.kind === 'savedSearch') this.#searches?.choose(filter);
  }

  search(searchText: string): void {
    const text = searchText.trim();
    if (text === this.searchText.peek()) return;
    if (text) logGesture(UserActionType.PICKER_SEARCH_ACTION, this.plan.objectName);
    this.searchText.value = text;
    this.#show();
  }

  /** Shows the records on the phone, for users who don't want to wait for the server any longer. */
  showStored(): void {
    const filter = this.currentFilter.peek();
    if (!filter) return;
    this.showsStored.value = true;
    this.records.open(this.#sourceOf(filter));
    this.onRestart();
  }

  toggleSortItem({ name: attribute }: SortChoice): void {
    this.#sortBy({ attribute, direction: 'descending' });
  }

  toggleSortDirection(): void {
    if (this.sort.reversed) this.#sortBy(this.sort.reversed);
  }

  /** Shows and remembers the order of an answer. An order that the server rejects is never remembered. */
  _setSortDetails(page: RecordPage): void {
    if (!(page instanceof model.CollectionOfRows)) return;
    const sort = this.sort.read(page.sort) ?? this.#requested;
    this.sort.select(sort);
    const filter = this.currentFilter.peek();
    const shouldRemember = filter?.kind === 'savedSearch' && !this.searchText.peek() && page.querySuccessful;
    if (sort && shouldRemember) rememberSort(orderScope(filter.id), sort);
  }

  #getFilters(): readonly PickerFilter[] {
    const { filters, mode, selection } = this.plan;
    const searches = (this.#searches?.savedSearches.value ?? []).map(
      ({ id = '', name = '' }): PickerFilter => ({ kind: 'savedSearch', id, name, label: name }),
    );
    const isRelevant = (filter: PickerFilter) => filter.kind === 'query' && filter.smart === true;
    return [
      ...(searches.length > 0 ? [...filters.builtIn.filter(isRelevant), ...searches] : filters.builtIn),
      ...(mode === 'multi' && selection.records.value.length > 0 ? [selectedRecords()] : []),
    ];
  }

  #followSearches(): void {
    if (this.#isFilterChosen) return;
    const id = this.#searches?.queryId;
    const found = this.#getFilters().find((filter) => !id || (filter.kind === 'savedSearch' && filter.id === id));
    this.#open(found ?? { kind: 'savedSearch', id: id ?? '', name: '', label: '' });
  }

  #choose(filter: PickerFilter): void {
    this.#isFilterChosen = true;
    this.#open(filter);
  }

  #open(filter: PickerFilter): void {
    this.currentFilter.value = filter;
    this.#requested = filter.kind === 'savedSearch' ? readRememberedSort(orderScope(filter.id)) : undefined;
    this.#show();
  }

  #sortBy(sort: Sort): void {
    logGesture(Constants.PICKER_TOGGLE_SORT, this.plan.objectName, { ...sort });
    this.#requested = sort;
    this.sort.select(sort);
    this.#show();
  }

  #show(): void {
    const filter = this.currentFilter.peek();
    if (!filter) return;
    this.showsStored.value = false;
    if (filter.kind === 'favorites') void this._loadFavorites(this.searchText.peek());
    else this.records.open(this.#sourceOf(filter));
    this.onRestart();
  }

  async _loadFavorites(searchText: string): Promise<void> {
    const { objectName } = this.plan;
    const found = await offline.SmartAccessDataProvider.getInstance().getFavorites(objectName, searchText);
    const isStillCurrent = this.currentFilter.peek()?.kind === 'favorites' && this.searchText.peek() === searchText;
    if (isStillCurrent) this.records.open(memorySource(() => found?.rows ?? []));
  }

  #sourceOf(filter: PickerFilter): RowSource {
    const { stateId, objectName, purpose } = this.plan;
    const searchText = this.searchText.peek();
    switch (filter.kind) {
      case 'savedSearch': {
        const local = this.showsStored.peek();
        // The device has only the first records of the saved search, so search all records on the device instead.
        if (searchText && (local || util.Utility.isOffline())) {
          return foundSource(stateId, { objectName, local }, searchText);
        }
        const choice = { queryId: filter.id, searchText, sort: this.#requested };
        return listSource(stateId, (local ? localRequestFor : requestFor)(objectName, choice));
      }
      case 'query':
        return this.#queriedSource(filter, searchText);
      case 'choices': {
        if (this.isWaitingForText.peek()) return memorySource(() => []);
        const { row, field, childObject } = purpose;
        const item = childObject && findChildItem(row, childObject);
        return choicesSource(stateId, { objectName }, fieldNameOf(field), row, item, searchText);
      }
      default:
        return memorySource(() => this._searchSelectedItems(searchText));
    }
  }

  #queriedSource({ query, smart }: PickerFilter & { readonly kind: 'query' }, searchText: string): RowSource {
    const { stateId, objectName, purpose } = this.plan;
    const isRanked = objectName === 'resources' && searchText !== '' && util.Utility.isOnline();
    const sort = isRanked ? byRelevance : this.#requested;
    const feature = {
      objectName,
      ...(smart && { row: purpose.row, smartAccess: true }),
      ...(isProductType(objectName) && { useElastic: false }),
      ...(sort && { elastic: { sort: [sort] } }),
    };
    const request = getRouteDefForFeatureWithQuery(feature, query);
    if (!searchText) return listSource(stateId, request);
    const name = isProductType(objectName) ? [query, 'default'] : [query];
    return foundSource(stateId, { ...request, query: { name } }, searchText);
  }

  /** Finds selected records by the texts on their cards. */
  _searchSelectedItems(searchText: string): readonly ShownRecord[] {
    const names = fieldsOf(this.plan.template).map(({ name }) => name);
    const foldedText = util.foldText(searchText);
    const includesText = (value: unknown) => util.foldSearchedText(String(value ?? '')).includes(foldedText);
    return this.plan.selection.records
      .peek()
      .filter(({ currentValues }) => names.some((name) => includesText(currentValues[name])));
  }
}

const isSameFilter = (one: PickerFilter, other: PickerFilter): boolean =>
  one.kind === 'savedSearch' && other.kind === 'savedSearch' ? one.id === other.id : one.name === other.name;
