import { model } from 'vkcore';

export type Values = Readonly<Record<string, unknown>>;

/** A row, or in its place an item of a child collection, which has values alone. */
export type ShownRecord = model.Row | { readonly currentValues: Values };

export const rowOf = (record: ShownRecord): model.Row | undefined => (record instanceof model.Row ? record : undefined);

export const isValues = (value: unknown): value is Values => typeof value === 'object' && value !== null;

export const isEmpty = (value: unknown): value is undefined | null | '' =>
  value === undefined || value === null || value === '';

/** Stands in a field for none of the values of its list. */
export const noChoice = '(none)';

/** Whether the record came with the first items of a longer child collection. */
export function isCutOff(values: Values, childName: string): boolean {
  const collection = values[childName];
  return isValues(collection) && collection.hasMore === true;
}

/** The items of a child collection. None where there is no such collection. */
export function itemsOf(values: Values | null | undefined, childName: string | undefined): readonly Values[] {
  const collection = childName ? values?.[childName] : undefined;
  const items = isValues(collection) ? collection.items : undefined;
  return Array.isArray(items) ? items : [];
}
