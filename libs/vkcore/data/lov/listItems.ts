import { type Lov, LovSelection } from '../../model/lov.ts';
import type { LovItem } from '../../state/slices/lov.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';

/** The values of a list as the server sends them. */
export interface ListItems extends Array<RecordValues> {
  /** By which the server's logs find the answer. */
  ecid?: string | undefined;
  /** The server gave only its first pages. */
  isPartial?: boolean;
}

/** Whether the rest of a list is still to be fetched. */
export const isPartial = (items: ListItems | readonly unknown[] | undefined): boolean =>
  items !== undefined && 'isPartial' in items && items.isPartial === true;

/** Takes the values out of a server's answer, or out of a kept list: those of demonstrations are whole answers. */
export function toItems(data: unknown): ListItems | undefined {
  if (Array.isArray(data)) return data;
  return isChildCollection(data) ? data.items : undefined;
}

/** The attribute of the values that fills the field. */
export const getSourceName = (lov: Lov | undefined): string | undefined => lov?.attributeMap[0]?.source;

/** Gives every value in the list a code and a meaning. The values may be shared with other lists, so they are copied. */
export function nameItems(items: RecordValues[], lov: Lov | undefined): asserts items is LovItem[] {
  const [source = '', display = ''] = [getSourceName(lov), lov?.displayAttributes[0]];
  for (const [index, item] of items.entries()) {
    if ('LookupCode' in item && 'Meaning' in item) continue;
    items[index] = { LookupCode: item[source], Meaning: item[display], ...item };
  }
}

export const isBlank = (value: unknown): boolean =>
  value === undefined || value === null || (typeof value === 'string' && value.trim() === '');

/** Servers and records don't agree on whether a code is a number or a text. */
export const isSameCode = (one: unknown, other: unknown): boolean =>
  !isBlank(one) && !isBlank(other) && String(one) === String(other);

export function selectItem(items: readonly RecordValues[], value: unknown): LovSelection {
  const item = items.findLast(({ LookupCode }) => isSameCode(LookupCode, value));
  return item ? new LovSelection(value, item.Meaning) : new LovSelection();
}
