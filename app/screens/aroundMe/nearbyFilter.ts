import { computed, type Observable, observable } from 'kxs/kxobservable';
import type { SavedSearch } from '../../records/list/savedSearches.ts';
import type { EntityDetails } from '../../userAccess/entityDetails.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { SearchedType } from './areaSearch.ts';
import { readFilter, type SavedSearchOption, storeFilter } from './filterPreferences.ts';
import type { Radius, RadiusMetric } from './geo.ts';
import type { NearbyType } from './locatedRecords.ts';

/** A type that the user has access to, and their choice for it in the filter. */
export interface ResourceOption {
  readonly id: NearbyType;
  readonly optionLabel: string;
  readonly labelSingular: string;
  readonly icon: string;
  /** Contains the id while the type is ticked, and is empty otherwise. */
  readonly value: Observable<readonly NearbyType[]>;
  /** False if the type can't be ticked, because it has no saved searches. */
  readonly enabled: Observable<boolean>;
  readonly savedSearchList: Observable<readonly SavedSearchOption[]>;
  readonly selectedSavedSearchId: Observable<string | undefined>;
}

function createOption(id: NearbyType, { label, labelSingular, icon = '' }: EntityDetails): ResourceOption {
  return {
    id,
    optionLabel: label,
    labelSingular,
    icon,
    value: observable<readonly NearbyType[]>([id]),
    enabled: observable(true),
    savedSearchList: observable<readonly SavedSearchOption[]>([]),
    selectedSavedSearchId: observable<string | undefined>(undefined),
  };
}

const defaultSearchOf = ({ savedSearchList }: ResourceOption): string | undefined => {
  const searches = savedSearchList.peek();
  return (searches.find((search) => search.default) ?? searches[0])?.value;
};

/** Radius, types and saved searches to search with. Stores the user's last choice. */
export class NearbyFilter {
  readonly filterResourceOptions = observable<readonly ResourceOption[]>([]);
  readonly landingRadius = observable<number>(Constants.DEFAULT_LANDING_RADIUS);
  readonly landingRadiusMetric = observable<RadiusMetric>(Constants.DEFAULT_LANDING_RADIUS_METRIC);

  /** Ticked types. The next search looks for their records. */
  readonly enabledResources = computed(() =>
    this.filterResourceOptions.value.filter(({ value }) => value.value.length > 0).map(({ id }) => id),
  );

  /** True while the saved search of a ticked type is unknown. */
  readonly isIncomplete = computed(() =>
    this.filterResourceOptions.value.some(
      ({ value, selectedSavedSearchId }) => value.value.length > 0 && !selectedSavedSearchId.value,
    ),
  );

  get radius(): Radius {
    return { value: this.landingRadius.peek(), metric: this.landingRadiusMetric.peek() };
  }

  get searchedTypes(): readonly SearchedType[] {
    return this.#ticked.flatMap(({ id: objectName, selectedSavedSearchId }) => {
      const queryId = selectedSavedSearchId.peek();
      return queryId ? [{ objectName, queryId }] : [];
    });
  }

  /** Replaces all types. The new ones are ticked. */
  setAvailableTypes(availableResources: readonly (readonly [NearbyType, EntityDetails])[]): void {
    this.filterResourceOptions.value = availableResources.map(([type, details]) => createOption(type, details));
  }

  find(type: NearbyType): ResourceOption | undefined {
    return this.filterResourceOptions.peek().find(({ id }) => id === type);
  }

  /** Restores the user's last filter. The stored saved searches are used until the current ones are loaded. */
  async _fetchFilterPreferencesFromCache(): Promise<void> {
    const { radius, selected, offered } = await readFilter();
    this.landingRadius.value = radius.value;
    this.landingRadiusMetric.value = radius.metric;
    if (!selected) return;
    for (const option of this.filterResourceOptions.peek()) {
      const isTicked = Object.hasOwn(selected, option.id);
      this.tick(option, isTicked);
      if (!isTicked) continue;
      option.savedSearchList.value = offered[option.id] ?? [];
      option.selectedSavedSearchId.value = selected[option.id];
    }
  }

  _storeFilterPreferencesToCache(): Promise<void> {
    const ticked = this.#ticked;
    return storeFilter({
      radius: this.radius,
      selected: Object.fromEntries(ticked.map((each) => [each.id, each.selectedSavedSearchId.peek() ?? ''])),
      offered: Object.fromEntries(ticked.map((each) => [each.id, each.savedSearchList.peek()])),
    });
  }

  /** Keeps the user's chosen search selected if it still exists. */
  _populateSavedSearches(type: NearbyType, searches: readonly SavedSearch[]): void {
    const option = this.find(type);
    if (!option) return;
    option.savedSearchList.value = searches.map(({ id, name, default: isDefault = false }) => ({
      label: name,
      value: id,
      default: isDefault,
    }));
    const isOffered = searches.some(({ id }) => id === option.selectedSavedSearchId.peek());
    if (!isOffered) option.selectedSavedSearchId.value = defaultSearchOf(option);
    option.enabled.value = searches.length > 0;
    if (searches.length === 0) this.tick(option, false);
  }

  tick({ id, value, enabled }: ResourceOption, isTicked: boolean): void {
    value.value = isTicked && enabled.peek() ? [id] : [];
  }

  reset(): void {
    this.landingRadius.value = Constants.DEFAULT_LANDING_RADIUS;
    this.landingRadiusMetric.value = Constants.DEFAULT_LANDING_RADIUS_METRIC;
    for (const option of this.filterResourceOptions.peek()) {
      option.selectedSavedSearchId.value = defaultSearchOf(option);
      this.tick(option, true);
    }
  }

  get #ticked(): readonly ResourceOption[] {
    return this.filterResourceOptions.peek().filter(({ value }) => value.peek().length > 0);
  }
}
