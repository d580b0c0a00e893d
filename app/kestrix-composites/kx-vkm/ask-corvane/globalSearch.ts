import { batch, computed, observable } from 'kxs/kxobservable';
import { actions, log, type model, state } from 'vkcore';
import { say } from '../../../i18n/drawer.ts';
import { debounce } from '../../../shell/debounce.ts';
import { followNetwork } from '../../../shell/followNetwork.ts';
import { getFailurePanelType, isEmptyConclusive } from '../../../shell/verdictOf.ts';
import { keepOneOfSeries, listAppointments } from '../../../templates/occurrences.ts';
import { getCollectionOfRows } from '../../../templates/storeSlice.ts';
import { ResultCards, typeOf } from './resultCards.ts';
import { type Hits, type ResultGroup, updateGroups } from './resultGroups.ts';

/** Key of the search results in the store. */
export const currentStateId = 'ask-corvane';

const maxResults = 100;

/** With more hits than this, a search through all types shows only the first hits of each type. */
const ROW_LIMIT_COUNT = 50;
const RECORDS_PER_OBJECT_COUNT = 5;

/** Types that come first in the results. The others follow in the order of their best hits, which often changes. */
const firstTypes: readonly string[] = ['accounts', 'contacts', 'opportunities', 'leads'];

const placeOf = (type: string) => (firstTypes.includes(type) ? firstTypes.indexOf(type) : firstTypes.length);

/** Time after which the user is told that the server is slow, in milliseconds. */
const slowServerDelay = 8000;

/** Time that users need to choose and tap a card after the first cards have appeared, in milliseconds. */
const reactionTime = 500;

/** The user's search, and its results so far. */
export class GlobalSearch {
  /** Empty while recent records are shown. */
  readonly searchText = observable('');
  readonly hasSearched = computed(() => this.searchText.value !== '');
  readonly loading = observable(true);
  readonly groups = observable<readonly ResultGroup[]>([]);
  readonly listItemsObs = computed(() => this.groups.value.flatMap(({ cards }) => cards.value));
  /** Type of the error panel. Empty if the search hasn't failed. */
  readonly failure = observable<'' | 'error' | 'erroroffline'>('');

  /** True when the server hasn't answered for a long time. */
  readonly isSlow = observable(false);

  /** Type of the panel that replaces the cards. Empty if there are cards. */
  readonly panel = computed(() => {
    if (this.listItemsObs.value.length > 0) return '';
    return this.failure.value || (this.hasSearched.value ? 'nosearchresults' : 'nosearchrecentresults');
  });
  /** Note below the cards. */
  readonly note = computed(() => {
    if (this.isSlow.value) return say(this.loading.value ? 'askCorvane.SLOW' : 'askCorvane.SLOW_LOCAL_RESULTS');
    if (this.loading.value) return '';
    if (this.#isOnlyPhoneSearched.value) return say('askCorvane.OFFLINE_RESULTS');
    if (this.panel.value === 'nosearchresults') return say('askCorvane.NOTES_NOT_SEARCHED');
    return !this.panel.value && this.failure.value ? say('askCorvane.LOCAL_RESULTS') : '';
  });
  readonly countText = computed(() => {
    const count = this.#hitCount.value;
    if (count === 0 && this.failure.value) return '';
    const key = count === 1 ? 'askCorvane.ONE_RESULT_LABEL' : 'askCorvane.RESULT_COUNT_LABEL';
    const text = say(key, count > ROW_LIMIT_COUNT ? `${ROW_LIMIT_COUNT}+` : count);
    return this.#isServerPending.value ? say('askCorvane.SO_FAR', text) : text;
  });

  /** True while the server's answer is pending. The server may find more than the phone. */
  readonly #isServerPending = observable(false);
  /** True if only the phone was searched. The server may have more. */
  readonly #isOnlyPhoneSearched = observable(false);
  /** Number of hits, including those without a card. */
  readonly #hitCount = observable(0);
  readonly #cards = new ResultCards();
  readonly #checkDelayLater = debounce(() => {
    this.isSlow.value = !state.isSettled(state.store.getState().search[currentStateId]);
  }, slowServerDelay);
  /** Undefined when no answer is expected. */
  #currentSearch: { readonly searchesAllTypes: boolean; request(): Promise<void> } | undefined;
  #stopFollowingNetwork = () => {};
  /** Time at which the first cards of the current search have appeared. */
  #firstShownAt = 0;
  /** Newest rows of the current search, shown or about to be shown. */
  #rawCollectionOfRows: readonly model.Row[] | undefined;

  constructor(private readonly onCardsShown: () => void) {}

  /**
   * Searches one type, or all types if `resourceName` is undefined. Without a text, fetches the recently opened
   * records. Never rejects.
   */
  async run(searchText: string, resourceName?: string): Promise<void> {
    this._reset(searchText);
    if (searchText) this.#checkDelayLater();
    const resourceNames = resourceName === undefined ? null : [resourceName];
    const request = () =>
      state.store.dispatch(
        searchText
          ? actions.searchObjects(currentStateId, null, { searchText, resourceNames, limit: maxResults })
          : actions.recentSearchObjects(currentStateId, null),
      );
    this.#currentSearch = { searchesAllTypes: searchText !== '' && resourceName === undefined, request };
    await request();
  }

  /**
   * Repeats a search that only the phone has answered, as soon as the server is available. Keeps the results so far.
   */
  #repeatWhenOnline(): void {
    this.#stopFollowingNetwork();
    this.#stopFollowingNetwork = followNetwork(() => {
      if (!isEmptyConclusive()) return;
      this.#stopFollowingNetwork();
      this.#isOnlyPhoneSearched.value = false;
      this.#checkDelayLater();
      void this.#currentSearch?.request();
    });
  }

  /**
   * Clears the results, and ignores answers that are still to come. Sets the new text in the same step: without a text,
   * the filter would leave the page and lose its focus.
   */
  _reset(searchText = ''): void {
    this.#currentSearch = undefined;
    this.#stopFollowingNetwork();
    this.#checkDelayLater.cancel();
    this.#rawCollectionOfRows = undefined;
    batch(() => {
      this.searchText.value = searchText;
      this.loading.value = true;
      this.groups.value = [];
      this.#hitCount.value = 0;
      this.failure.value = '';
      this.isSlow.value = false;
      this.#isServerPending.value = false;
      this.#isOnlyPhoneSearched.value = false;
    });
  }

  /** Call this when the entry in the store changes. Never rejects. */
  async _searchSubscribe(): Promise<void> {
    const entry = state.store.getState().search[currentStateId];
    if (!this.#currentSearch || !state.isAnswered(entry)) return;
    const isServerPending = !state.isSettled(entry);
    this.#isServerPending.value = isServerPending && this.hasSearched.peek();
    if (!isServerPending) this.isSlow.value = false;
    if (entry.stage === 'failed') {
      this.#fail(entry.error);
      return;
    }
    this.#isOnlyPhoneSearched.value = !isServerPending && this.hasSearched.peek() && !isEmptyConclusive();
    if (this.#isOnlyPhoneSearched.peek()) this.#repeatWhenOnline();
    const rows = getCollectionOfRows(entry.data);
    if (rows.length === 0 && isServerPending) this.loading.value = true;
    else if (rows !== this.#rawCollectionOfRows || rows.length === 0) await this.#show(rows, entry.data?.totalResults);
  }

  readonly explainCodes = (): void => this.#cards.explainCodes(this.listItemsObs.peek());

  async #show(rows: readonly model.Row[], totalResults = rows.length): Promise<void> {
    this.#rawCollectionOfRows = rows;
    this.failure.value = '';
    try {
      const listed = listAppointments(rows);
      const found = await this.#cards.keepReadable(listed);
      if (rows !== this.#rawCollectionOfRows) return;
      if (found.length === 0 && listed.length > 0) throw new Error('None of the found records can be shown');
      const searchesAllTypes = this.#currentSearch?.searchesAllTypes === true;
      const missingCount = Math.max(totalResults - rows.length, 0);
      const isShortened = searchesAllTypes && missingCount + found.length > ROW_LIMIT_COUNT;
      // Otherwise, the few cards of a shortened search could all be the same meeting.
      const readable = isShortened ? keepOneOfSeries(found) : found;
      const cardsPerType = isShortened ? RECORDS_PER_OBJECT_COUNT : Number.POSITIVE_INFINITY;
      const searchText = this.searchText.peek();
      batch(() => {
        const hasMore = searchesAllTypes && missingCount > 0;
        const hiddenTypes = new Set(found.filter((row) => !readable.includes(row)).map(typeOf));
        const hits = this.#groupByType(readable, (type) => hasMore || hiddenTypes.has(type));
        if (this.groups.peek().length === 0) this.#firstShownAt = performance.now();
        const foundKeys = new Set(found.map((row) => row.getUniqueKey()));
        this.groups.value = updateGroups(this.groups.peek(), hits, {
          limit: cardsPerType,
          mayMove: performance.now() - this.#firstShownAt < reactionTime,
          isFound: (row) => foundKeys.has(row.getUniqueKey()),
          makeCards: (newRows) => this.#cards.make(newRows, searchText),
        });
        // Includes all appointments of a series, as "Show all" does.
        this.#hitCount.value = missingCount + found.length;
        this.loading.value = false;
      });
      this.onCardsShown();
    } catch (error) {
      if (rows !== this.#rawCollectionOfRows) return;
      this.#rawCollectionOfRows = undefined;
      this.#fail(error);
    }
  }

  /** Groups records by type. Recent records stay in one group, in their order. */
  #groupByType(rows: readonly model.Row[], hasMore: (type: string) => boolean): readonly Hits[] {
    if (!this.hasSearched.peek()) {
      const label = say('askCorvane.RECENT_SEARCH_LABEL');
      return rows.length > 0 ? [{ type: '', label, rows, hasMore: false }] : [];
    }
    const types = [...new Set(rows.map(typeOf))].toSorted((one, other) => placeOf(one) - placeOf(other));
    return types.map((type) => ({
      type,
      label: this.#cards.labelOf(type),
      rows: rows.filter((row) => typeOf(row) === type),
      hasMore: hasMore(type),
    }));
  }

  /** Keeps the cards that the phone has found. */
  #fail(error: unknown): void {
    log.VKCoreLogger.getLogger().error('Failed to run the global search: ', error);
    this.failure.value = getFailurePanelType();
    if (!isEmptyConclusive()) this.#repeatWhenOnline();
    if (!this.#rawCollectionOfRows?.length) this.loading.value = false;
  }
}
