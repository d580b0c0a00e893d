import { toInstant } from './dates.ts';
import { getEtag } from './recordContext.ts';
import { type ChildCollection, isChildCollection, type RecordValues } from './values.ts';

/** What tells records and their child items apart: a type definition or a shaped one. */
export interface KeyedDefinition {
  readonly primaryKey: string;
  readonly attributes?: ReadonlyMap<string, { getUpdatable(): boolean }>;
  readonly children: ReadonlyMap<string, KeyedDefinition>;
}

/**
 * Whether attributes that users can edit stay as they were in an earlier state of the record. Under the latest ETag, such an
 * edit would overwrite what somebody else has written there since.
 */
function keepsEarlierState(
  incoming: RecordValues,
  existing: RecordValues,
  definition: KeyedDefinition | undefined,
): boolean {
  const [etag, before] = [getEtag(incoming), getEtag(existing)];
  if (!etag || !before || etag === before) return false;
  return Object.keys(existing).some(
    (name) => !(name in incoming) && definition?.attributes?.get(name)?.getUpdatable() === true,
  );
}

/** The incoming values over the existing ones, child collections merged item by item. */
export function mergeData(
  incoming: RecordValues,
  existing: RecordValues | null | undefined,
  definition: KeyedDefinition | undefined,
): RecordValues {
  const merged = { ...existing, ...incoming };
  // Services tell a record's state in either member. What is left of an earlier answer would pass for the latest.
  const state = existing && keepsEarlierState(incoming, existing, definition) ? existing : incoming;
  if (getEtag(state)) {
    for (const name of ['links', '@context']) {
      if (name in state) merged[name] = state[name];
      else delete merged[name];
    }
  }
  for (const [name, value] of Object.entries(incoming)) {
    // Anything else that stands there, such as a fault marker, would spoil the collection.
    const before = existing?.[name];
    if (!isChildCollection(value) || !before || (isChildCollection(before) && before.isExcerpt)) continue;
    // An excerpt does not tell which of the items it is of.
    if (value.isExcerpt) merged[name] = before;
    else if (isChildCollection(before)) merged[name] = mergeCollections(value, before, definition?.children.get(name));
  }
  return merged;
}

/** Whether the server changed the record after it was as these values say. Both times are its own. */
const isOutdated = (values: RecordValues, existing: RecordValues) =>
  toInstant(values.LastUpdateDate) < toInstant(existing.LastUpdateDate);

/**
 * As `mergeData`, for answers that may show a record as it was before: then they only add attributes that are missing.
 * Where a time of the last change is missing, the answer counts as the latest.
 */
export function mergeLatest(
  incoming: RecordValues,
  existing: RecordValues | null | undefined,
  definition: KeyedDefinition | undefined,
): RecordValues {
  if (!existing || !isOutdated(incoming, existing)) return mergeData(incoming, existing, definition);
  // These tell of the earlier state: a save that rests on it would meet the user's own change as somebody else's.
  const { links, '@context': context, ...attributes } = incoming;
  return { ...attributes, ...existing };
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

/** Leaves in `incoming` only what `existing` does not hold already, beside the keys. */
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

/** Payloads on their way have child collections as plain lists. */
function itemsOf(value: unknown): readonly RecordValues[] | undefined {
  return isChildCollection(value) ? value.items : Array.isArray(value) ? value : undefined;
}
