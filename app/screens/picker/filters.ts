import { type model, offline, services } from 'vkcore';
import { say } from '../../i18n/picker.ts';
import { HandOver } from '../../navigation/handOver.ts';
import type { PickedFor } from '../../records/saving/returnedRecords.ts';
import type { ChildObject } from '../../shell/navigationParameters.ts';
import { Constants } from '../../vocabulary/index.ts';

/** Describes what records are picked for. */
export interface Purpose {
  /** The record that gets the picked ones. */
  readonly row: model.Row | undefined;
  readonly field: PickedFor;
  /** Set if a child item of that record gets them instead. */
  readonly childObject: ChildObject | undefined;
}

interface FilterName {
  /** Name in the usage log and in stored preferences. */
  readonly name: string;
  readonly label: string;
}

interface QueryFilter extends FilterName {
  readonly kind: 'query';
  readonly query: string;
  /** Set if only records of the same account are shown. */
  readonly smart?: true;
}

/** Filters of a picker. Only one is active at a time. "choices" are the records that a field can be set to. */
export type PickerFilter =
  | QueryFilter
  | (FilterName & { readonly kind: 'choices' | 'favorites' | 'selected' })
  | (FilterName & { readonly kind: 'savedSearch'; readonly id: string });

export interface FilterPlan {
  /** The default filter comes first. */
  readonly builtIn: readonly PickerFilter[];
  /** Key under which the phone stores the last saved search. Undefined for types without saved searches. */
  readonly preference?: string;
}

/** The filter that the user chose last, by record type. The next picker of that type starts with it. */
export const rememberedFilter = new HandOver<string>(Constants.PICKER_SELECTED_FILTER);

const query = (name: string, label: string, queryName = 'picker_all'): QueryFilter => ({
  kind: 'query',
  name,
  label,
  query: queryName,
});
const all = (queryName?: string) => query('All', say('labels.ALL'), queryName);
const my = (label: string) => query('My', label, 'picker_my');

export const selectedRecords = (): PickerFilter => ({
  kind: 'selected',
  name: 'Selected',
  label: say('picker.SELECTED'),
});

const typesWithOneFilter: readonly string[] = ['competitors', 'partners', 'languagesLOV', 'queues', 'channels'];

/** The search service doesn't know products and their groups. */
export const isProductType = (objectName: string): boolean =>
  objectName === 'products' || objectName === 'productGroups';

/** Returns the filters of types without saved searches. Undefined for all other types. */
export function findFixedFilters(
  objectName: string,
  callerType: string | undefined,
): readonly PickerFilter[] | undefined {
  if (typesWithOneFilter.includes(objectName)) return [all()];
  if (objectName === 'resources') {
    const favorites = { kind: 'favorites', name: 'Favorites', label: say('picker.FAVORITES') } as const;
    return [my(say('labels.ORG')), all(), favorites];
  }
  if (!isProductType(objectName)) return undefined;
  return callerType === 'assets' ? [my(say('labels.MY_TERRITORY')), all()] : [all('default')];
}

/**
 * Returns the attribute whose value the field displays. It comes second in the field's mapping, after the record's key.
 */
export const fieldNameOf = ({ fieldMapping = [] }: PickedFor): string | undefined => fieldMapping[1]?.sourceKey;

/** Returns the key under which the last saved search is stored. A company setting can give each field its own key. */
async function findPreference(objectName: string, { row, field }: Purpose): Promise<string> {
  const fieldName = fieldNameOf(field);
  const settings = await services.AppSettingsProvider.getInstance().getDclSettings();
  if (!settings?.showLastSavedSearchOnField || !fieldName || !row) {
    return `${objectName}-${Constants.PICKER_SELECTED_SAVED_SEARCH}`;
  }
  return [row._getResourceName(), field.childName, fieldName].filter(Boolean).join('.');
}

export async function planFilters(objectName: string, purpose: Purpose): Promise<FilterPlan> {
  const { row, field, childObject } = purpose;
  if (field.filterExpression) return { builtIn: [{ ...all(), kind: 'choices' }] };
  const fixedFilters = findFixedFilters(objectName, row?._getResourceName());
  if (fixedFilters) return { builtIn: fixedFilters };
  const [isRelated, preference] = await Promise.all([
    !childObject && offline.SmartAccessDataProvider.getInstance().rowHasContextualItem(row, objectName),
    findPreference(objectName, purpose),
  ]);
  const relevant = { ...query('contextual', say('labels.RELEVANT_ITEMS')), smart: true } as const;
  return { builtIn: isRelated ? [relevant, all()] : [all()], preference };
}
