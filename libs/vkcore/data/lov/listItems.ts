import { type Lov, LovSelection } from '../../model/lov.ts';
import type { LovItem } from '../../state/slices/lov.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';

/** Values of a list, as the server sends them. */
export interface ListItems extends Array<RecordValues> {
  /** ID of the answer in the server's logs. */
  ecid?: string | undefined;
  /** True if the server only returned the first pages. */
  isPartial?: boolean;
}

/** Whether a part of the list is missing and has to be fetched again. */
export const isPartial = (items: ListItems | readonly unknown[] | undefined): boolean =>
  items !== undefined && 'isPartial' in items && items.isPartial === true;

/**
 * Extracts the values from a server's answer or from a stored list. In demo mode, stored lists are complete answers.
 */
export function toItems(data: unknown): ListItems | undefined {
  if (Array.isArray(data)) return data;
  return isChildCollection(data) ? data.items : undefined;
}

/** Returns the attribute of the values that is stored in the field. */
export const getSourceName = (lov: Lov | undefined): string | undefined => lov?.attributeMap[0]?.source;

/** Adds a code and a meaning to every value in the list. Copies the values, because other lists may share them. */
export function addCodesAndMeanings(items: RecordValues[], lov: Lov | undefined): asserts items is LovItem[] {
  const [source = '', display = ''] = [getSourceName(lov), lov?.displayAttributes[0]];
  for (const [index, item] of items.entries()) {
    if ('LookupCode' in item && 'Meaning' in item) continue;
    items[index] = { LookupCode: item[source], Meaning: item[display], ...item };
  }
}

export const isBlank = (value: unknown): boolean =>
  value === undefined || value === null || (typeof value === 'string' && value.trim() === '');

/** Compares codes as text, because servers and records can use a number and a text for the same code. */
export const isSameCode = (one: unknown, other: unknown): boolean =>
  !isBlank(one) && !isBlank(other) && String(one) === String(other);

export function selectItem(items: readonly RecordValues[], value: unknown): LovSelection {
  const item = items.findLast(({ LookupCode }) => isSameCode(LookupCode, value));
  return item ? new LovSelection(value, item.Meaning) : new LovSelection();
}
