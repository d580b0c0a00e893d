import { batch, computed, observable } from 'kxs/kxobservable';
import { actions, log, type model, state } from 'vkcore';
import { say } from '../../../i18n/drawer.ts';
import { debounce } from '../../../shell/debounce.ts';
import { followNetwork } from '../../../shell/followNetwork.ts';
import { isEmptyConclusive, panelOfFailure } from '../../../shell/verdictOf.ts';
import { getCollectionOfRows } from '../../../templates/storeSlice.ts';
import { ResultCards, typeOf } from './resultCards.ts';
import { addHits, type Hits, type ResultGroup } from './resultGroups.ts';

/** Under this key the store has the answers. */
export const currentStateId = 'ask-corvane';

const limit = 100;

/** Of more records than this, a search through all types shows only the first of each type. */
const ROW_LIMIT_COUNT = 50;
const RECORDS_PER_OBJECT_COUNT = 5;

/** Milliseconds after which a user wonders whether more comes. */
const patience = 8000;

/** What the user asked for, and what the store has answered so far. */
export class GlobalSearch {
  /** Empty while the recent records are shown. */
  readonly searchText = observable('');
  readonly hasSearched = computed(() => this.searchText.value !== '');
  readonly loading = observable(true);
  readonly groups = observable<readonly ResultGroup[]>([]);
  readonly listItemsObs = computed(() => this.groups.value.flatMap(({ cards }) => cards.value));
  /** The type of the panel that tells of a failure, or nothing. */
  readonly failure = observable<'' | 'error' | 'erroroffline'>('');

  /** The phone has told what it has, the server is still silent. */
  readonly isSlow = observable(false);

  /** The type of the panel that stands in place of cards. */
  readonly panel = computed(() => {
    if (this.listItemsObs.value.length > 0) return '';
    return this.failure.value || (this.hasSearched.value ? 'nosearchresults' : 'nosearchrecentresults');
  });
  /** Stands below the cards, so that it moves none of them. */
  readonly note = computed(() => {
    if (this.isSlow.value) return say(this.loading.value ? 'askCorvane.SLOW' : 'askCorvane.SLOW_LOCAL_RESULTS');
    if (this.loading.value) return '';
    if (this.#isPhoneAlone.value) return say('askCorvane.OFFLINE_RESULTS');
    return !this.panel.value && this.failure.value ? say('askCorvane.LOCAL_RESULTS') : '';
  });
  readonly countText = computed(() => {
    const count = this.#hitCount.value;
    if (count === 0 && this.failure.value) return '';
    const key = count === 1 ? 'askCorvane.ONE_RESULT_LABEL' : 'askCorvane.RESULT_COUNT_LABEL';
    const text = say(key, count > ROW_LIMIT_COUNT ? `${ROW_LIMIT_COUNT}+` : count);
    return this.#isServerToCome.value ? say('askCorvane.SO_FAR', text) : text;
  });

  /** The phone may not have what the user looks for. */
  readonly #isServerToCome = observable(false);
  /** Nobody asked the server, which may know of more. */
  readonly #isPhoneAlone = observable(false);
  /** Also of hits that have no card. */
  readonly #hitCount = observable(0);
  readonly #cards = new ResultCards();
  readonly #judgeSoon = debounce(() => {
    this.isSlow.value = !state.isSettled(state.store.getState().search[currentStateId]);
  }, patience);
  /** Undefined while no answer is wanted. */
  #question: { readonly isThroughAll: boolean; ask(): Promise<void> } | undefined;
  #stopFollowingLine = () => {};
  /** The newest of the question, shown or on their way there. */
  #rawCollectionOfRows: readonly model.Row[] | undefined;

  constructor(private readonly onCardsShown: () => void) {}

  /** Through one type, or through all. Without a text it asks for the records that the user opened last. Never rejects. */
  async run(searchText: string, resourceName?: string): Promise<void> {
    this._reset(searchText);
    if (searchText) this.#judgeSoon();
    const resourceNames = resourceName === undefined ? null : [resourceName];
    const ask = () =>
      state.store.dispatch(
        searchText
          ? actions.searchObjects(currentStateId, null, { searchText, resourceNames, limit })
          : actions.recentSearchObjects(currentStateId, null),
      );
    this.#question = { isThroughAll: searchText !== '' && resourceName === undefined, ask };
    await ask();
  }

  /** The phone has answered alone. The server is asked as soon as it can be, and what was found stays. */
  #awaitLine(): void {
    this.#stopFollowingLine();
    this.#stopFollowingLine = followNetwork(() => {
      if (!isEmptyConclusive()) return;
      this.#stopFollowingLine();
      this.#isPhoneAlone.value = false;
      this.#judgeSoon();
      void this.#question?.ask();
    });
  }

  /** Also of answers that are still to come. The next text is there at once, so that the filter stays, with its focus. */
  _reset(searchText = ''): void {
    this.#question = undefined;
    this.#stopFollowingLine();
    this.#judgeSoon.cancel();
    this.#rawCollectionOfRows = undefined;
    batch(() => {
      this.searchText.value = searchText;
      this.loading.value = true;
      this.groups.value = [];
      this.#hitCount.value = 0;
      this.failure.value = '';
      this.isSlow.value = false;
      this.#isServerToCome.value = false;
      this.#isPhoneAlone.value = false;
    });
  }

  /** To be called when the entry in the store has changed. Never rejects. */
  async _searchSubscribe(): Promise<void> {
    const entry = state.store.getState().search[currentStateId];
    if (!this.#question || !state.isAnswered(entry)) return;
    const isServerToCome = !state.isSettled(entry);
    this.#isServerToCome.value = isServerToCome && this.hasSearched.peek();
    if (!isServerToCome) this.isSlow.value = false;
    if (entry.stage === 'failed') {
      this.#fail(entry.error);
      return;
    }
    this.#isPhoneAlone.value = !isServerToCome && this.hasSearched.peek() && !isEmptyConclusive();
    if (this.#isPhoneAlone.peek()) this.#awaitLine();
    const rows = getCollectionOfRows(entry.data);
    if (rows.length === 0 && isServerToCome) this.loading.value = true;
    else if (rows !== this.#rawCollectionOfRows || rows.length === 0) await this.#show(rows, entry.data?.totalResults);
  }

  async #show(rows: readonly model.Row[], totalResults = rows.length): Promise<void> {
    this.#rawCollectionOfRows = rows;
    this.failure.value = '';
    try {
      const readable = await this.#cards.keepReadable(rows);
      if (rows !== this.#rawCollectionOfRows) return;
      if (readable.length === 0 && rows.length > 0) throw new Error('None of the records can be shown');
      const count = Math.max(totalResults - rows.length, 0) + readable.length;
      const isCut = this.#question?.isThroughAll && count > ROW_LIMIT_COUNT;
      const room = isCut ? RECORDS_PER_OBJECT_COUNT : Number.POSITIVE_INFINITY;
      const searchText = this.searchText.peek();
      batch(() => {
        const found = this.#sort(readable, count > readable.length);
        this.groups.value = addHits(this.groups.peek(), found, room, (some) => this.#cards.make(some, searchText));
        // The phone may have found some that the server does not know.
        this.#hitCount.value = Math.max(count, this.listItemsObs.peek().length);
        this.loading.value = false;
      });
      this.onCardsShown();
    } catch (error) {
      if (rows !== this.#rawCollectionOfRows) return;
      this.#rawCollectionOfRows = undefined;
      this.#fail(error);
    }
  }

  /** By their types, which come in the order of their best hits. Records that were opened lately stay as they are. */
  #sort(rows: readonly model.Row[], hasMore: boolean): readonly Hits[] {
    if (!this.hasSearched.peek()) {
      const label = say('askCorvane.RECENT_SEARCH_LABEL');
      return rows.length > 0 ? [{ type: '', label, rows, hasMore: false }] : [];
    }
    return [...new Set(rows.map(typeOf))].map((type) => ({
      type,
      label: this.#cards.labelOf(type),
      rows: rows.filter((row) => typeOf(row) === type),
      hasMore: hasMore && this.#question?.isThroughAll === true,
    }));
  }

  /** Cards that the phone has found stay. */
  #fail(error: unknown): void {
    log.VKCoreLogger.getLogger().error('The global search failed: ', error);
    this.failure.value = panelOfFailure();
    if (!isEmptyConclusive()) this.#awaitLine();
    if (!this.#rawCollectionOfRows?.length) this.loading.value = false;
  }
}
