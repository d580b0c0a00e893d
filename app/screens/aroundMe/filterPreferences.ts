import { services } from 'vkcore';
import { isValues } from '../../templates/record.ts';
import {
  landingRadius,
  landingRadiusMetric,
  resource_savedSearchList_map,
  resource_selectedSavedSearch_map,
} from '../../vocabulary/constants.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { Radius } from './geo.ts';

/** A saved search, as an option of the filter. */
export interface SavedSearchOption {
  readonly label: string;
  readonly value: string;
  readonly default: boolean;
}

/** The user's last filter. Contains only the types that were ticked. */
export interface StoredFilter {
  readonly radius: Radius;
  /** Ids of the chosen saved searches, by type. Undefined if the user has never set a filter. */
  readonly selected: Readonly<Record<string, string>> | undefined;
  /** Available saved searches, by type. */
  readonly offered: Readonly<Record<string, readonly SavedSearchOption[]>>;
}

/** Maximum radius of the filter. */
export const maxRadius = 100;

const preferences = () => services.UserPreferencesProvider.getInstance();

function parse(text: unknown): unknown {
  try {
    return typeof text === 'string' ? JSON.parse(text) : undefined;
  } catch {
    return undefined;
  }
}

const isOption = (option: unknown): option is SavedSearchOption =>
  isValues(option) && typeof option.label === 'string' && typeof option.value === 'string';

const entriesOf = (values: unknown) => (isValues(values) ? Object.entries(values) : []);

/** Checks the format of all stored values, since they may come from an older release. */
export async function readFilter(): Promise<StoredFilter> {
  const keys = [landingRadius, landingRadiusMetric, resource_selectedSavedSearch_map, resource_savedSearchList_map];
  const stored = (await preferences().getPreferences(keys)) ?? {};
  const [value, metric, selected, offered] = keys.map((key) => parse(stored[key]));
  return {
    radius: {
      value: typeof value === 'number' && value >= 1 && value <= maxRadius ? value : Constants.DEFAULT_LANDING_RADIUS,
      metric: metric === 'km' || metric === 'mi' ? metric : Constants.DEFAULT_LANDING_RADIUS_METRIC,
    },
    selected:
      isValues(selected) && isValues(offered)
        ? Object.fromEntries(entriesOf(selected).flatMap(([type, id]) => (typeof id === 'string' ? [[type, id]] : [])))
        : undefined,
    offered: Object.fromEntries(
      entriesOf(offered).map(([type, list]) => [
        type,
        isValues(list) && Array.isArray(list.data) ? list.data.filter(isOption) : [],
      ]),
    ),
  };
}

export async function storeFilter({ radius, selected = {}, offered }: StoredFilter): Promise<void> {
  const lists = Object.entries(offered).map(([type, data]) => [type, { data }]);
  const values = [
    [Constants.landingRadius, radius.value],
    [Constants.landingRadiusMetric, radius.metric],
    [Constants.aroundMeResources, Object.keys(selected)],
    [Constants.resource_selectedSavedSearch_map, selected],
    [Constants.resource_savedSearchList_map, Object.fromEntries(lists)],
  ] as const;
  for (const [key, value] of values) await preferences().setPreference(key, JSON.stringify(value));
}
