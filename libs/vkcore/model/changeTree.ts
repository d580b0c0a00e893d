import { records } from '../constants/records.ts';
import { VKCoreError } from '../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../log/vkCoreLogger.ts';
import {
  addCreatedFieldToChanges,
  addDeletedFieldToChanges,
  addUpdatedFieldToChanges,
  type ChangeTree,
  getConflictId,
  type ItemChange,
  isChildChange,
} from '../util/changes.ts';
import { addPendingChanges, getPendingChanges, isFaultMarker } from '../util/faultMarker.ts';
import { isLocalPrimaryKey, isSameKey } from '../util/keys.ts';
import { metadataNames } from '../util/recordContext.ts';
import { type ChildCollection, isChildCollection, type RecordValues } from '../util/values.ts';
import type { TypeDefinition } from './typeDefinition.ts';

/**
 * Returns the changes that turn the base into the current values. The base must be a snapshot, since unchanged objects
 * are recognized by their identity.
 */
export function calculateChanges(
  current: RecordValues,
  base: RecordValues,
  type: TypeDefinition | undefined,
): ChangeTree {
  const changes: ChangeTree = {};
  for (const name in current) {
    const value = current[name];
    const before = base[name];
    if (isFaultMarker(value)) {
      const children = value === before ? [] : getPendingChanges(value);
      if (children.length > 0) changes[name] = { type: 'child', children };
    } else if (isChildCollection(value)) {
      if (type?.getItemLovLinks().has(name)) continue;
      const children = calculateItemChanges(value.items, before, type?.children.get(name));
      if (children.length > 0) changes[name] = { type: 'child', children };
    } else if (value !== before && value !== undefined && !metadataNames.includes(name)) {
      if (before === undefined) addCreatedFieldToChanges(changes, name, value);
      else addUpdatedFieldToChanges(changes, name, value);
    }
  }
  for (const name in base) {
    const isDeleted = current[name] === undefined && base[name] !== undefined && !isFaultMarker(base[name]);
    if (isDeleted && !metadataNames.includes(name)) addDeletedFieldToChanges(changes, name);
  }
  return changes;
}

function calculateItemChanges(
  items: readonly RecordValues[],
  base: unknown,
  type: TypeDefinition | undefined,
): readonly ItemChange[] {
  if (!type) return [];
  const { primaryKey: keyName } = type;
  const changes: ItemChange[] = [];
  const currentKeys = new Set(items.map((item) => String(item[keyName])));
  const baseByKey = new Map<string, RecordValues>();
  const isFromServer = createOriginTest(base);
  for (const item of isChildCollection(base) ? base.items : []) {
    const key = item[keyName];
    if (!key) continue;
    baseByKey.set(String(key), item);
    if (!currentKeys.has(String(key))) changes.push({ type: 'deleted', primaryKey: key });
  }
  for (const item of items) {
    const key = item[keyName];
    const before = baseByKey.get(String(key));
    if (!before && !type.collectionActions) continue;
    if (!before && !isLocalPrimaryKey(key) && isFromServer(item)) continue;
    if (!before && !type.getAction('create', false)) throw createPermissionError(type);
    const itemChanges = calculateChanges(item, before ?? {}, type);
    if (isEmpty(itemChanges)) continue;
    changes.push({ type: before ? 'updated' : 'created', primaryKey: key, changes: itemChanges });
  }
  return changes;
}

/**
 * Returns a function that recognizes items from the server, even if the base has no item with their key. They may have
 * been loaded after the base was recorded, or have no key: some types have none, and the search service omits them.
 */
function createOriginTest(base: unknown): (item: RecordValues) => boolean {
  if (isFaultMarker(base)) return () => true;
  if (!isChildCollection(base)) return () => false;
  // Created when first needed, because most records have no items without links.
  let baseItems: ReadonlySet<string> | undefined;
  return (item) => {
    if ('links' in item) return true;
    baseItems ??= new Set(base.items.map((each) => JSON.stringify(each)));
    return baseItems.has(JSON.stringify(item));
  };
}

function createPermissionError(type: TypeDefinition): VKCoreError {
  const message = `You don’t have permission to create this ${type.label}`;
  VKCoreLogger.getLogger().error(message);
  return new VKCoreError(VKCoreErrorCode.FORBIDDEN, message);
}

/**
 * Applies the changes to the values. New items are inserted first in their lists. `createCollection` is called for
 * lists that the values lack.
 */
export function applyChanges(
  values: RecordValues,
  changes: ChangeTree,
  type: TypeDefinition | undefined,
  createCollection = createChildCollection,
): void {
  for (const [name, change] of Object.entries(changes)) {
    if (!isChildChange(change)) {
      if (change.change === 'deleted') delete values[name];
      else values[name] = change.value;
      continue;
    }
    const target = values[name];
    if (isFaultMarker(target)) {
      values[name] = addPendingChanges(target, change.children);
      continue;
    }
    const collection = isChildCollection(target) ? target : createCollection();
    for (const item of change.children) applyItemChange(collection, item, type?.children.get(name));
    if (collection === target || collection.items.length > 0) values[name] = collection;
  }
}

function applyItemChange(collection: ChildCollection, change: ItemChange, type: TypeDefinition | undefined): void {
  const { items } = collection;
  // If a creation was never answered, the item may have come from the server later, with the server's key.
  const conflictId = change.type === 'deleted' ? change.conflictId : getConflictId(change.changes);
  const isChanged = (item: RecordValues) =>
    isSameKey(item[type?.primaryKey ?? ''], change.primaryKey) ||
    (conflictId !== undefined && item[records.CONFLICT_ID] === conflictId);
  const index = type ? items.findIndex(isChanged) : -1;
  const found = items[index];
  if (change.type === 'deleted') {
    if (!found) return;
    items.splice(index, 1);
    if (collection.count) collection.count--;
  } else if (found) {
    // Also applies to "created" items: the server may have returned the item before its queued write was removed.
    applyChanges(found, change.changes, type);
  } else if (change.type === 'created') {
    const item: RecordValues = {};
    applyChanges(item, change.changes, type);
    items.unshift(item);
    collection.count = (collection.count ?? 0) + 1;
  }
}

export function createChildCollection(): ChildCollection {
  return { items: [], hasMore: false, count: 0, limit: 1, offset: 0 };
}

/**
 * Returns the original values of the changed attributes from a snapshot. For child collections, only returns the
 * changed items.
 */
export function originalValues(changes: ChangeTree, snapshot: RecordValues, type: TypeDefinition): RecordValues {
  const originals: RecordValues = {};
  for (const [name, change] of Object.entries(changes)) {
    const before = snapshot[name];
    if (before === undefined) continue;
    if (isChildChange(change) && isChildCollection(before)) {
      const keyName = type.children.get(name)?.primaryKey ?? '';
      const keys = new Set(change.children.map(({ primaryKey }) => String(primaryKey)));
      originals[name] = { items: before.items.filter((item) => keys.has(String(item[keyName]))) };
    } else if (!isFaultMarker(before)) {
      originals[name] = before;
    }
  }
  return originals;
}

function isEmpty(changes: ChangeTree): boolean {
  return Object.keys(changes).length === 0;
}
