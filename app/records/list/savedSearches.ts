import { observable } from 'kxs/kxobservable';
import { actions, log, services, state } from 'vkcore';
import { HandOver } from '../../navigation/handOver.ts';
import { followNetwork } from '../../shell/followNetwork.ts';
import { verdictOf } from '../../shell/verdictOf.ts';
import { Constants } from '../../vocabulary/index.ts';

export type SavedSearch = NonNullable<NonNullable<state.State['savedSearch'][string]>['data']>[number];

/** Saved searches by object type, for the next visit to the same list. */
const knownSearches = new HandOver<readonly SavedSearch[]>((objectName) => `${objectName}-${Constants.SAVED_SEARCHES}`);

const preferences = () => services.LocalStoreUserPreferencesProvider.getInstance();
const preferenceOfList = (objectName: string) => `${objectName}-${Constants.LIST_SELECTED_SAVED_SEARCH}`;

/** Returns the ID of the saved search that the user has selected last. */
export function readLastSearch(objectName: string, preference = preferenceOfList(objectName)): string | undefined {
  const id = preferences().getPreference(preference);
  return typeof id === 'string' && id !== '' ? id : undefined;
}

/** Saved searches of an object type, and the one that its list shows. */
export class SavedSearches {
  readonly savedSearches = observable<readonly SavedSearch[]>([]);
  /** Undefined until the name of the search is known. The list may already show its records. */
  readonly selectedSavedSearch = observable<SavedSearch | undefined>(undefined);

  /** Search whose records the list shows. Without an `id`, the list shows all records. */
  #shownSearch: { readonly id: string | undefined } | undefined;
  #unsubscribers: readonly (() => void)[] = [];

  /**
   * `onChange` is called whenever the list has to show other records, and only then. `preference` is the key under
   * which the phone remembers the user's last search.
   */
  constructor(
    private readonly stateId: string,
    private readonly objectName: string,
    private readonly onChange: () => void,
    private readonly preference = preferenceOfList(objectName),
  ) {}

  get queryId(): string | undefined {
    return this.#shownSearch?.id;
  }

  /** Shows the user's last search immediately, and then fetches the list of searches. */
  start(): void {
    this.#unsubscribers = [
      state.follow(
        ({ savedSearch }) => savedSearch[this.stateId],
        () => this.#readEntry(),
      ),
      followNetwork(() => this.savedSearches.peek().length === 0 && this._fetchSavedSearches()),
    ];
    const lastSearchId = this.#lastSearchId;
    if (lastSearchId) {
      this.savedSearches.value = knownSearches.take(this.objectName) ?? [];
      this.#showSearch(lastSearchId);
    }
    this._fetchSavedSearches();
  }

  _fetchSavedSearches(): void {
    void state.store.dispatch(actions.fetchSavedSearches(this.stateId, { objectName: this.objectName }));
  }

  choose({ id }: Pick<SavedSearch, 'id'>): void {
    this.#showSearch(id);
  }

  end(): void {
    for (const unsubscribe of this.#unsubscribers) unsubscribe();
  }

  get #lastSearchId(): string | undefined {
    return readLastSearch(this.objectName, this.preference);
  }

  #readEntry(): void {
    const entry = state.store.getState().savedSearch[this.stateId];
    const isAvailable = ({ id }: SavedSearch) =>
      this.objectName === 'callsToLog' ? id === Constants.MY_CALLS_TO_LOG_SAVED_SEARCH_ID : Boolean(id);
    const availableSearches = [
      ...new Map(entry?.data?.filter(isAvailable).map((search) => [search.id, search])).values(),
    ];
    const verdict = verdictOf({ ...entry, data: { rows: availableSearches } });
    if (verdict === 'waiting') return;
    if (entry?.error)
      log.VKCoreLogger.getLogger().error(`Failed to load the saved searches of ${this.objectName}: `, entry.error);
    if (verdict === 'failed' || verdict === 'unknown') {
      if (this.savedSearches.peek().length === 0) this.#showSearch(undefined);
      return;
    }
    this.savedSearches.value = availableSearches;
    knownSearches.put(availableSearches, this.objectName);
    const lastSearchId = this.#lastSearchId;
    const chosen =
      availableSearches.find(({ id }) => id === lastSearchId) ??
      availableSearches.find((search) => search.default) ??
      availableSearches[0];
    this.#showSearch(chosen?.id);
  }

  #showSearch(id: string | undefined): void {
    this.selectedSavedSearch.value = this.savedSearches.peek().find((search) => search.id === id);
    if (this.#shownSearch && this.#shownSearch.id === id) return;
    this.#shownSearch = { id };
    if (id) preferences().setPreference(this.preference, id);
    this.onChange();
  }
}
