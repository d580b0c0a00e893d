import { batch, computed, observable } from 'kxs/kxobservable';
import { Translations } from 'kxs/kxtranslation';
import { actions, log, type model, services, state } from 'vkcore';
import { getCollectionOfRows } from '../../../templates/storeSlice.ts';
import { capRows, type ResultCard, ResultCards, ROW_LIMIT_COUNT } from './resultCards.ts';

/** Under this key the store has the answers. */
export const currentStateId = 'ask-corvane';

const limit = 100;

const isOffline = () => services.DeviceInfoProvider.getInstance().isOffline();

/** What the user asked for, and what the store has answered so far. */
export class GlobalSearch {
  /** Empty while the recent records are shown. */
  readonly searchText = observable('');
  readonly hasSearched = computed(() => this.searchText.value !== '');
  readonly loading = observable(true);
  readonly listItemsObs = observable<readonly ResultCard[]>([]);
  /** The type of the panel that tells of a failure, or nothing. */
  readonly failure = observable<'' | 'error' | 'erroroffline'>('');

  /** The type of the panel that stands in place of cards. */
  readonly panel = computed(() => {
    if (this.listItemsObs.value.length > 0) return '';
    return this.failure.value || (this.hasSearched.value ? 'nosearchresults' : 'nosearchrecentresults');
  });
  readonly countText = computed(() => {
    const { length } = this.listItemsObs.value;
    if (length === 0 && this.failure.value) return '';
    const key = length === 1 ? 'askCorvane.ONE_RESULT_LABEL' : 'askCorvane.RESULT_COUNT_LABEL';
    return Translations.getTranslatedString(key, length > ROW_LIMIT_COUNT ? `${ROW_LIMIT_COUNT}+` : length);
  });

  readonly #cards = new ResultCards();
  /** Nothing while no answer is wanted. */
  #question: { readonly isCapped: boolean } | undefined;
  /** The newest of the question, shown or on their way there. */
  #rawCollectionOfRows: readonly model.Row[] | undefined;

  constructor(private readonly onCardsShown: () => void) {}

  /** Through one type, or through all. Without a text it asks for the records that the user opened last. Never rejects. */
  async run(searchText: string, resourceName?: string): Promise<void> {
    this._reset(searchText);
    this.#question = { isCapped: searchText !== '' && resourceName === undefined };
    const resourceNames = resourceName === undefined ? null : [resourceName];
    await state.store.dispatch(
      searchText
        ? actions.searchObjects(currentStateId, null, { searchText, resourceNames, limit })
        : actions.recentSearchObjects(currentStateId, null),
    );
  }

  /** Also of answers that are still to come. The next text is there at once, so that the filter stays, with its focus. */
  _reset(searchText = ''): void {
    this.#question = undefined;
    this.#rawCollectionOfRows = undefined;
    batch(() => {
      this.searchText.value = searchText;
      this.loading.value = true;
      this.listItemsObs.value = [];
      this.failure.value = '';
    });
  }

  /** To be called when the entry in the store has changed. Never rejects. */
  async _searchSubscribe(): Promise<void> {
    const entry = state.store.getState().search[currentStateId];
    // While it loads, the entry still holds the rows or the error of the search before.
    if (!this.#question || !entry || entry.isLoading) return;
    if (entry.error) {
      this.#fail(entry.error);
      return;
    }
    const rows = getCollectionOfRows(entry.data);
    if (rows.length === 0 && entry.isRemoteLoading) this.loading.value = true;
    else if (rows !== this.#rawCollectionOfRows || rows.length === 0) await this.#show(rows, this.#question.isCapped);
  }

  async #show(rows: readonly model.Row[], isCapped: boolean): Promise<void> {
    this.#rawCollectionOfRows = rows;
    this.failure.value = '';
    if (rows.length === 0) {
      this.#settle([]);
      return;
    }
    try {
      const cards = await this.#cards.make(isCapped ? capRows(rows) : rows);
      if (rows !== this.#rawCollectionOfRows) return;
      if (cards.length === 0) throw new Error('None of the records can be shown');
      this.#settle(cards);
      this.onCardsShown();
    } catch (error) {
      if (rows !== this.#rawCollectionOfRows) return;
      this.#rawCollectionOfRows = undefined;
      this.#fail(error);
    }
  }

  #settle(cards: readonly ResultCard[]): void {
    batch(() => {
      this.listItemsObs.value = cards;
      this.loading.value = false;
    });
  }

  /** Cards that the phone has found stay. */
  #fail(error: unknown): void {
    log.VKCoreLogger.getLogger().error('The global search failed: ', error);
    this.failure.value = isOffline() ? 'erroroffline' : 'error';
    if (!this.#rawCollectionOfRows?.length) this.loading.value = false;
  }
}
