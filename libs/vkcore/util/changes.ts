import { changes as names } from '../constants/changes.ts';
import { records } from '../constants/records.ts';
import { isLocalPrimaryKey } from './keys.ts';

/** Changes to a record since a snapshot, by attribute or child collection. Queued writes are stored in this format. */
export type ChangeTree = Record<string, Change>;

export type Change = FieldChange | ChildChange;

/** Marks changes that restore the values from before a discarded write. They never overwrite another user's changes. */
interface UndoMark {
  readonly isUndo?: boolean;
}

export type FieldChange = UndoMark &
  ({ readonly change: 'created' | 'updated'; readonly value: unknown } | { readonly change: 'deleted' });

export interface ChildChange {
  readonly type: 'child';
  /** Deletions come first. */
  readonly children: readonly ItemChange[];
}

export type ItemChange =
  | ({
      readonly type: 'deleted';
      readonly primaryKey: unknown;
      /** Identifies an item whose creation was never answered, since the device only knows its local key. */
      readonly conflictId?: string | undefined;
    } & UndoMark)
  | { readonly type: 'created' | 'updated'; readonly primaryKey: unknown; readonly changes: ChangeTree };

/** Labels of attributes and child collections, by name. For attributes of items, by "collection.attribute". */
export type FieldLabels = Readonly<Record<string, string>>;

export function isChildChange(change: Change | undefined): change is ChildChange {
  return change !== undefined && 'type' in change && change.type === names.CHANGES_CHILD;
}

/** Returns the value that a change writes. Undefined if it deletes the value, or changes child items. */
export const getNewValue = (change: Change | undefined): unknown =>
  change && 'value' in change ? change.value : undefined;

/** Returns the changes to all child items. */
export const getItemChanges = (changes: ChangeTree): readonly ItemChange[] =>
  Object.values(changes).flatMap((change) => (isChildChange(change) ? change.children : []));

/** Returns the name of a changed attribute or list, and those of its items' attributes, such as "Note.NoteTxt". */
export const findChangedPaths = (name: string, change: Change): readonly string[] => {
  const items = isChildChange(change) ? change.children : [];
  const names = items.flatMap((item) => (item.type === 'deleted' ? [] : Object.keys(item.changes)));
  return [name, ...new Set(names.map((each) => `${name}.${each}`))];
};

/** Returns the ID by which the server recognizes a repeated creation. */
export function getConflictId(changes: ChangeTree): string | undefined {
  const id = getNewValue(changes[records.CONFLICT_ID]);
  return id === undefined ? undefined : String(id);
}

/** Returns the local keys in the changes, including those of child items. */
export const findLocalKeys = (changes: ChangeTree): readonly string[] =>
  Object.values(changes)
    .flatMap((change) =>
      isChildChange(change)
        ? change.children.flatMap((item) => [
            item.primaryKey,
            ...(item.type === 'deleted' ? [] : findLocalKeys(item.changes)),
          ])
        : [getNewValue(change)],
    )
    .filter(isLocalPrimaryKey);

/** Whether the change edits an item by its local key, because the server hadn't confirmed its creation. */
export const isEditOfNewItem = ({ type, primaryKey }: ItemChange): boolean =>
  type === 'updated' && isLocalPrimaryKey(primaryKey);

export function addCreatedFieldToChanges(changes: ChangeTree, name: string, value: unknown): void {
  changes[name] = { change: names.CHANGES_CREATED, value };
}

export function addUpdatedFieldToChanges(changes: ChangeTree, name: string, value: unknown): void {
  changes[name] = { change: names.CHANGES_UPDATED, value };
}

export function addDeletedFieldToChanges(changes: ChangeTree, name: string): void {
  changes[name] = { change: names.CHANGES_DELETED };
}

/** Whether the changes write this local key, and so refer to a record that the server doesn't know yet. */
export function changesContainLocalKey(changes: ChangeTree, localKey: string): boolean {
  return Object.values(changes).some((change) =>
    isChildChange(change)
      ? change.children.some((item) => item.type !== 'deleted' && changesContainLocalKey(item.changes, localKey))
      : change.change !== 'deleted' && change.value === localKey,
  );
}

/** Converts the changes of all items. Leaves out those for which `convert` returns an empty list. */
export function convertItemChanges(
  changes: ChangeTree,
  convert: (item: ItemChange, childName: string) => ItemChange | readonly [],
): ChangeTree {
  const converted = Object.entries(changes).flatMap(([name, change]): readonly (readonly [string, Change])[] => {
    if (!isChildChange(change)) return [[name, change]];
    const children = change.children.flatMap((item) => convert(item, name));
    return children.length > 0 ? [[name, { ...change, children }]] : [];
  });
  return Object.fromEntries(converted);
}

/** Combines two successive sets of changes. */
export function mergeChanges(earlier: ChangeTree, later: ChangeTree): ChangeTree {
  const merged = { ...earlier };
  for (const [name, change] of Object.entries(later)) merged[name] = mergeChange(earlier[name], change);
  return merged;
}

function mergeChange(earlier: Change | undefined, later: Change): Change {
  if (isChildChange(later)) {
    return isChildChange(earlier) ? { ...later, children: mergeItemChanges(earlier.children, later.children) } : later;
  }
  if (!earlier || isChildChange(earlier)) return later;
  const staysCreated = later.change !== 'deleted' && earlier.change === names.CHANGES_CREATED;
  return staysCreated ? { change: names.CHANGES_CREATED, value: later.value } : later;
}

/** Identifies an item. New items of types without a key have only a conflict ID. */
const idOf = (item: ItemChange): unknown =>
  item.primaryKey ?? (item.type === 'deleted' ? undefined : getConflictId(item.changes)) ?? item;

export function mergeItemChanges(earlier: readonly ItemChange[], later: readonly ItemChange[]): readonly ItemChange[] {
  const merged = new Map(earlier.map((item) => [idOf(item), item]));
  for (const item of later) merged.set(idOf(item), mergeItemChange(merged.get(idOf(item)), item));
  return [...merged.values()];
}

function mergeItemChange(earlier: ItemChange | undefined, later: ItemChange): ItemChange {
  if (!earlier || earlier.type === 'deleted' || later.type === 'deleted') return later;
  return { ...earlier, changes: mergeChanges(earlier.changes, later.changes) };
}

/**
 * Removes attributes from older queued changes that newer ones also contain, so that sending the older ones later
 * doesn't undo the newer ones. Items that are still to be created keep all attributes, with the newer values.
 */
export function removeMatchingAttributesFromChanges(changes: ChangeTree, newer: ChangeTree): void {
  for (const [name, newerChange] of Object.entries(newer)) {
    const change = changes[name];
    if (!isChildChange(change) || !isChildChange(newerChange)) {
      delete changes[name];
      continue;
    }
    const newerItems = new Map(newerChange.children.map((item) => [idOf(item), item]));
    const children = change.children.flatMap((item) => withoutMatching(item, newerItems.get(idOf(item))));
    if (children.length > 0) changes[name] = { ...change, children };
    else delete changes[name];
  }
}

function withoutMatching(item: ItemChange, newer: ItemChange | undefined): ItemChange | [] {
  if (!newer || item.type === 'deleted') return item;
  if (newer.type === 'deleted') return [];
  if (item.type === 'created') return { ...item, changes: mergeChanges(item.changes, newer.changes) };
  const changes = { ...item.changes };
  removeMatchingAttributesFromChanges(changes, newer.changes);
  return Object.keys(changes).length > 0 ? { ...item, changes } : [];
}
