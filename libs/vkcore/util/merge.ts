import { toInstant } from './dates.ts';
import { getEtag } from './recordContext.ts';
import { type ChildCollection, isChildCollection, type RecordValues } from './values.ts';

/** Describes how to identify records and their child items. Both type definitions and shaped ones match it. */
export interface KeyedDefinition {
  readonly primaryKey: string;
  readonly attributes?: ReadonlyMap<string, { getUpdatable(): boolean }>;
  readonly children: ReadonlyMap<string, KeyedDefinition>;
}

/**
 * Whether merging would keep editable attributes from an earlier revision of the record. With the latest ETag, editing
 * them would overwrite another user's changes without a conflict.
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

/** Merges incoming values over existing ones, and child collections item by item. */
export function mergeData(
  incoming: RecordValues,
  existing: RecordValues | null | undefined,
  definition: KeyedDefinition | undefined,
): RecordValues {
  const merged = { ...existing, ...incoming };
  // Services put the ETag into one member or the other. One left over from an earlier response would pass for the
  // latest.
  const state = existing && keepsEarlierState(incoming, existing, definition) ? existing : incoming;
  if (getEtag(state)) {
    for (const name of ['links', '@context']) {
      if (name in state) merged[name] = state[name];
      else delete merged[name];
    }
  }
  for (const [name, value] of Object.entries(incoming)) {
    // Only collections can be merged. Anything else in their place, such as a fault marker, would corrupt the result.
    const before = existing?.[name];
    if (!isChildCollection(value) || !before || (isChildCollection(before) && before.isExcerpt)) continue;
    // An excerpt doesn't say which item its values belong to.
    if (value.isExcerpt) merged[name] = before;
    else if (isChildCollection(before)) merged[name] = mergeCollections(value, before, definition?.children.get(name));
  }
  return merged;
}

/** Whether the server has changed the record since it returned these values. Both times come from the server. */
const isOutdated = (values: RecordValues, existing: RecordValues) =>
  toInstant(values.LastUpdateDate) < toInstant(existing.LastUpdateDate);

/**
 * Like `mergeData`, but for responses that may be outdated. Outdated ones only add missing attributes. Without both
 * times of the last change, the response counts as the latest.
 */
export function mergeLatest(
  incoming: RecordValues,
  existing: RecordValues | null | undefined,
  definition: KeyedDefinition | undefined,
): RecordValues {
  if (!existing || !isOutdated(incoming, existing)) return mergeData(incoming, existing, definition);
  // These contain the ETag of the earlier revision. A save based on it would report the user's own change as a conflict
  // with another user.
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
