import { toInstant } from './dates.ts';
import { getEtag, metadataNames } from './recordContext.ts';
import { type ChildCollection, isChildCollection, type RecordValues } from './values.ts';

/** Describes how to identify records and their child items. The type definitions of records match it. */
export interface KeyedDefinition {
  readonly primaryKey: string;
  readonly attributes?: ReadonlyMap<string, { getUpdatable(): boolean }>;
  readonly children: ReadonlyMap<string, KeyedDefinition>;
}

/** Merges incoming values over existing ones, and child collections item by item. */
export function mergeData(
  incoming: RecordValues,
  existing: RecordValues | null | undefined,
  definition: KeyedDefinition | undefined,
): RecordValues {
  const merged = { ...existing, ...incoming };
  // If the incoming record lacks editable attributes, they keep their earlier values, and so the record keeps the
  // earlier ETag. With the latest one, editing such a value would overwrite another user's changes without a conflict.
  const isIncomplete = Object.keys(existing ?? {}).some(
    (name) => !(name in incoming) && definition?.attributes?.get(name)?.getUpdatable() === true,
  );
  const etagSource = existing && isIncomplete && getEtag(existing) ? existing : incoming;
  // Services put the ETag into `links` or into `@context`. If one of them were left over from an earlier response, its
  // ETag would pass for the latest.
  if (getEtag(etagSource)) {
    for (const name of metadataNames) {
      if (name in etagSource) merged[name] = etagSource[name];
      else delete merged[name];
    }
  }
  for (const [name, value] of Object.entries(incoming)) {
    // Only collections can be merged. Anything else in their place, such as a fault marker, would corrupt the result.
    const existingValue = existing?.[name];
    if (!isChildCollection(value) || !existingValue || (isChildCollection(existingValue) && existingValue.isExcerpt))
      continue;
    // An excerpt doesn't say which item its values belong to.
    if (value.isExcerpt) merged[name] = existingValue;
    else if (isChildCollection(existingValue))
      merged[name] = mergeCollections(value, existingValue, definition?.children.get(name));
  }
  return merged;
}

/** Stands for the ETag in differences. */
const etagName = 'ETag';

/** An attribute of a record with its value in a list, and its value on the device. */
export type Difference = readonly [name: string, listed: unknown, stored: unknown];

const isSameValue = (one: unknown, other: unknown) =>
  String(one ?? '') === String(other ?? '') || toInstant(one) === toInstant(other);

/** Compares the attributes that a list has in common with the device, and the ETags. */
export function findDifferences(
  listed: RecordValues,
  stored: RecordValues,
  definition: KeyedDefinition | undefined,
): readonly Difference[] {
  const names = [...(definition?.attributes?.keys() ?? [])].filter((name) => name in listed && name in stored);
  const values = names.map((name): Difference => [name, listed[name], stored[name]]);
  const [etag, storedEtag] = [getEtag(listed), getEtag(stored)];
  const all: readonly Difference[] = etag && storedEtag ? [...values, [etagName, etag, storedEtag]] : values;
  return all.filter(([, listedValue, storedValue]) => !isSameValue(listedValue, storedValue));
}

/** Whether the record now has the values that the list had. */
export const areResolved = (differences: readonly Difference[], record: RecordValues): boolean =>
  differences.every(([name, listed]) => isSameValue(listed, name === etagName ? getEtag(record) : record[name]));

/**
 * Completes the stored values with attributes that only the list contains. Keeps the stored links, because their ETag
 * belongs to the stored values.
 */
export function addMissingValues(listed: RecordValues, stored: RecordValues): RecordValues {
  const { links, '@context': context, ...attributes } = listed;
  return { ...attributes, ...stored };
}

function mergeCollections(
  incoming: ChildCollection,
  existing: ChildCollection,
  definition: KeyedDefinition | undefined,
): ChildCollection {
  const keyName = definition?.primaryKey ?? '';
  const byKey = new Map(existing.items.map((item) => [String(item[keyName]), item]));
  const items = incoming.items.map((item) =>
    mergeData(item, item[keyName] ? byKey.get(String(item[keyName])) : null, definition),
  );
  return { ...existing, ...incoming, items: items.length > 0 ? items : incoming.items };
}

/** Removes the attributes from `incoming` that `existing` also has, except for keys. */
export function removeMatchingAttributeFromExistingData(
  existing: RecordValues | null | undefined,
  incoming: RecordValues | null | undefined,
  definition: KeyedDefinition,
): void {
  if (!existing || !incoming) return;
  for (const name of Object.keys(existing)) {
    if (name === definition.primaryKey || !(name in incoming)) continue;
    const items = itemsOf(incoming[name]);
    if (!items) {
      delete incoming[name];
      continue;
    }
    const child = definition.children.get(name);
    if (!child) continue;
    const keyOf = (item: RecordValues) => String(item[child.primaryKey]);
    const existingItems = new Map((itemsOf(existing[name]) ?? []).map((item) => [keyOf(item), item]));
    for (const item of items) {
      if (item[child.primaryKey]) removeMatchingAttributeFromExistingData(existingItems.get(keyOf(item)), item, child);
    }
  }
}

/** Payloads contain child collections as plain arrays. */
function itemsOf(value: unknown): readonly RecordValues[] | undefined {
  return isChildCollection(value) ? value.items : Array.isArray(value) ? value : undefined;
}
