import { model } from 'vkcore';

export type Values = Readonly<Record<string, unknown>>;

/** Row, or an item of a child collection, which only has values. */
export type ShownRecord = model.Row | { readonly currentValues: Values };

export const rowOf = (record: ShownRecord): model.Row | undefined => (record instanceof model.Row ? record : undefined);

export const isValues = (value: unknown): value is Values => typeof value === 'object' && value !== null;

export const isEmpty = (value: unknown): value is undefined | null | '' =>
  value === undefined || value === null || value === '';

/** Value of a field when no entry of its list is chosen. */
export const noChoice = '(none)';

/** Whether the record came with only the first items of a child collection. */
export function isCutOff(values: Values, childName: string): boolean {
  const collection = values[childName];
  return isValues(collection) && collection.hasMore === true;
}

/** Returns the items of a child collection. Empty if the record doesn't have the collection. */
export function itemsOf(values: Values | null | undefined, childName: string | undefined): readonly Values[] {
  const collection = childName ? values?.[childName] : undefined;
  const items = isValues(collection) ? collection.items : undefined;
  return Array.isArray(items) ? items : [];
}
