import { type model, offline, services } from 'vkcore';
import { say as commonTexts } from '../../i18n/common.ts';
import { say as pickerTexts } from '../../i18n/picker.ts';
import { either } from '../../i18n/translate.ts';
import { HandOver } from '../../navigation/handOver.ts';
import type { ChildObject } from '../../navigation/navigationParameters.ts';
import type { PickedFor } from '../../records/saving/returnedRecords.ts';
import { Constants } from '../../vocabulary/index.ts';

const say = either(commonTexts, pickerTexts);

/** What the records are picked for. */
export interface Purpose {
  /** The record that gets them. */
  readonly row: model.Row | undefined;
  readonly field: PickedFor;
  /** The child item of that record, where it gets them instead. */
  readonly childObject: ChildObject | undefined;
}

interface Shown {
  /** By which gestures and memories know it. */
  readonly name: string;
  readonly label: string;
}

interface QueryFilter extends Shown {
  readonly kind: 'query';
  readonly query: string;
  /** Only those that belong to the same account as the record that gets the pick. */
  readonly smart?: true;
}

/** What a picker can show, one at a time. "choices" are the records that a field can be set to. */
export type PickerFilter =
  | QueryFilter
  | (Shown & { readonly kind: 'choices' | 'favorites' | 'selected' })
  | (Shown & { readonly kind: 'savedSearch'; readonly id: string });

export interface FilterPlan {
  /** The usual one first. */
  readonly builtIn: readonly PickerFilter[];
  /** Where the phone remembers the saved search that the user had last. Undefined for types without any. */
  readonly preference?: string;
}

/** The filter that a picker of this type shows first. */
export const rememberedFilter = new HandOver<string>(Constants.PICKER_SELECTED_FILTER);

const query = (name: string, label: string, of = 'picker_all'): QueryFilter => ({
  kind: 'query',
  name,
  label,
  query: of,
});
const all = (of?: string) => query('All', say('labels.ALL'), of);
const my = (label: string) => query('My', label, 'picker_my');

export const selectedRecords = (): PickerFilter => ({
  kind: 'selected',
  name: 'Selected',
  label: say('picker.SELECTED'),
});

const withoutSearches: readonly string[] = ['competitors', 'partners', 'languagesLOV', 'queues', 'channels'];

/** The search service does not know products. */
export const isOfCatalogue = (objectName: string): boolean =>
  objectName === 'products' || objectName === 'productGroups';

/** The filters of types that have no saved searches. Undefined for all others. */
export function ownFiltersOf(objectName: string, callerType: string | undefined): readonly PickerFilter[] | undefined {
  if (withoutSearches.includes(objectName)) return [all()];
  if (objectName === 'resources') {
    const favorites = { kind: 'favorites', name: 'Favorites', label: say('picker.FAVORITES') } as const;
    return [my(say('labels.ORG')), all(), favorites];
  }
  if (!isOfCatalogue(objectName)) return undefined;
  return callerType === 'assets' ? [my(say('labels.MY_TERRITORY')), all()] : [all('default')];
}

/** A field that shows another record has the key of that one first, and then what people read. */
export const fieldNameOf = ({ fieldMapping = [] }: PickedFor): string | undefined => fieldMapping[1]?.sourceKey;

/** Each field may remember a search of its own, where the company wants that. */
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
  const own = ownFiltersOf(objectName, row?._getResourceName());
  if (own) return { builtIn: own };
  const [isRelated, preference] = await Promise.all([
    !childObject && offline.SmartAccessDataProvider.getInstance().rowHasContextualItem(row, objectName),
    findPreference(objectName, purpose),
  ]);
  const relevant = { ...query('contextual', say('labels.RELEVANT_ITEMS')), smart: true } as const;
  return { builtIn: isRelated ? [relevant, all()] : [all()], preference };
}
