import { observable } from 'kxs/kxobservable';
import { log, services } from 'vkcore';
import { say } from '../../i18n/nearby.ts';
import type { MapPoint } from '../../kestrix-composites/kx-vkm/spatial-map/index.ts';
import { Constants } from '../../vocabulary/index.ts';
import { type AddressEntry, geocode, isAddressEntry, searchAddresses } from './geocoder.ts';

const maxRecentSearches = 5;

const currentLocationOption: AddressEntry = { fullAddress: 'Current Location' };

export const isCurrentLocation = (entry: AddressEntry): boolean => entry === currentLocationOption;

/** Returns the newest addresses first, without duplicates. */
export const withRecentSearch = (recent: readonly AddressEntry[], entry: AddressEntry): readonly AddressEntry[] =>
  [entry, ...recent.filter(({ fullAddress }) => fullAddress !== entry.fullAddress)].slice(0, maxRecentSearches);

const preferences = () => services.UserPreferencesProvider.getInstance();

/** Suggests addresses for the typed text, or recent ones while it is empty. */
export class AddressSearch {
  readonly addressSearchValue = observable('');
  readonly addressSearchResults = observable<readonly AddressEntry[]>([]);
  /** True when no address matches the text. The recent ones are suggested then. */
  readonly isNothingFound = observable(false);
  readonly isAddressSearchDataLoading = observable(false);
  /** True while the user is looking for an address. Answers that arrive later are ignored. */
  readonly isSearchActive = observable(false);

  /** Name of the place that the user has chosen. The field shows it while no search is active. */
  #chosenText = '';
  #recentSearches: readonly AddressEntry[] = [];
  #request: AbortController | undefined;
  #lastSearch: Promise<void> | undefined;

  constructor(private readonly isPositionKnown: () => boolean) {}

  async _fetchRecentSearchesFromCache(): Promise<void> {
    const stored = await preferences().getPreference(Constants.recentSearches);
    try {
      const recent: unknown = typeof stored === 'string' ? JSON.parse(stored) : [];
      this.#recentSearches = Array.isArray(recent) ? recent.filter(isAddressEntry).slice(0, maxRecentSearches) : [];
    } catch {
      // Recent searches that can't be read are ignored. The next choice overwrites them.
    }
  }

  _updateRecentSearches(entry: AddressEntry): void {
    this.#recentSearches = withRecentSearch(this.#recentSearches, entry);
    void preferences().setPreference(Constants.recentSearches, JSON.stringify(this.#recentSearches));
  }

  readonly textOf = (entry: AddressEntry): string =>
    isCurrentLocation(entry) ? say('nearby.CURRENT_LOCATION') : entry.fullAddress;

  readonly iconOf = (entry: AddressEntry): string => {
    if (isCurrentLocation(entry)) return 'cursor';
    return this.#recentSearches.includes(entry) ? 'clock' : 'location_pin';
  };

  get chosen(): string {
    return this.#chosenText;
  }

  choose(text: string): void {
    this.#chosenText = text;
    this.close();
  }

  open(): void {
    if (this.isSearchActive.peek()) return;
    this.isSearchActive.value = true;
    this.#suggest([]);
  }

  search(typed: string): Promise<void> {
    this.#lastSearch = this.#updateSuggestions(typed);
    return this.#lastSearch;
  }

  /** Returns the first address for the typed text, and waits for its request if necessary. */
  async findFirst(): Promise<AddressEntry | undefined> {
    const text = this.addressSearchValue.peek();
    await this.#lastSearch;
    if (text.trim() === '' || text !== this.addressSearchValue.peek() || this.isNothingFound.peek()) return undefined;
    return this.addressSearchResults.peek().find((entry) => !isCurrentLocation(entry));
  }

  /** Aborts the previous request, so that its answer can't replace a newer one. */
  async #updateSuggestions(typed: string): Promise<void> {
    const text = typed.trim();
    const isUnchanged = text === this.addressSearchValue.peek().trim();
    // Includes trailing spaces: the field shows this text, and keyboards add a space after each word.
    this.addressSearchValue.value = typed;
    if (isUnchanged) return;
    this.#request?.abort();
    const request = new AbortController();
    this.#request = request;
    this.isAddressSearchDataLoading.value = text !== '';
    const addresses = text === '' ? [] : await searchAddresses(text, request.signal).catch(reportFailure);
    if (request.signal.aborted || !this.isSearchActive.peek()) return;
    this.isAddressSearchDataLoading.value = false;
    this.#suggest(addresses, text !== '' && addresses.length === 0);
  }

  /** Returns the position of an address. If there is none, informs the user and returns undefined. */
  async find(entry: AddressEntry): Promise<MapPoint | undefined> {
    this.isAddressSearchDataLoading.value = true;
    try {
      const point = await geocode(entry);
      this.isNothingFound.value = point === undefined;
      return point;
    } finally {
      this.isAddressSearchDataLoading.value = false;
    }
  }

  close(): void {
    this.#request?.abort();
    this.isSearchActive.value = false;
    this.isAddressSearchDataLoading.value = false;
    this.addressSearchValue.value = this.#chosenText;
    this.addressSearchResults.value = [];
    this.isNothingFound.value = false;
  }

  #suggest(matches: readonly AddressEntry[], isNothingFound = false): void {
    const addresses = matches.length > 0 ? matches : this.#recentSearches;
    this.isNothingFound.value = isNothingFound;
    this.addressSearchResults.value = this.isPositionKnown() ? [currentLocationOption, ...addresses] : addresses;
  }
}

function reportFailure(error: unknown): readonly AddressEntry[] {
  log.VKCoreLogger.getLogger().error('aroundMe:onSearch', error);
  return [];
}
