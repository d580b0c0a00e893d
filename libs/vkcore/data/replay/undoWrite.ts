import { type KnownStates, toWrittenState } from '../../model/knownStates.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import {
  type Change,
  type ChangeTree,
  getConflictId,
  type ItemChange,
  isChildChange,
  mergeChanges,
  removeMatchingAttributesFromChanges,
} from '../../util/changes.ts';
import { isSameKey } from '../../util/keys.ts';
import { isChildCollection } from '../../util/values.ts';
import { canBeSent, type Entry } from './waitingWrites.ts';

/**
 * Turns a canceled write into one that restores the previous values, because the server may have received it. Canceling
 * it again changes nothing. `otherWrites` are the record's other writes, in order. They keep what the user has changed
 * in them. Returns those that had to change.
 */
export function undoWrite(entry: Entry, type: ResourceTypeDefinition, otherWrites: readonly Entry[]): readonly Entry[] {
  const changes = entry.getChanges() ?? {};
  const writtenState = toWrittenState(changes, type);
  const earlierWrites = otherWrites.filter(({ seqNo }) => seqNo < entry.seqNo);
  const laterWrites = otherWrites.filter(({ seqNo }) => seqNo > entry.seqNo);
  const resentWrites = earlierWrites.filter((write) => canBeSent(write) && leaveTo(write, changes));
  for (const write of resentWrites) {
    const base = [...write.base, writtenState];
    Object.assign(write, { base, delivery: 'possibly received', transactionStatus: 'pending' });
  }
  const hasCreations = laterWrites.map((write) => moveCreations(changes, write));
  const inverted = invert(changes, entry.base, type);
  const replacingWrites = laterWrites.filter((write, index) => leaveTo(write, inverted) || hasCreations[index]);
  entry.modifiedPayload = inverted;
  entry.base = [...entry.base, writtenState];
  entry.delivery = 'possibly received';
  // The user may cancel these writes, too. That must restore the previous values, because the server may have the
  // canceled ones.
  for (const write of replacingWrites) write.delivery = 'possibly received';
  return [...resentWrites, ...replacingWrites];
}

/** Removes the values and items that the other write sets anyway. Returns whether there are any. */
function leaveTo(otherWrite: Entry, changes: ChangeTree): boolean {
  const before = JSON.stringify(changes);
  removeMatchingAttributesFromChanges(changes, otherWrite.getChanges() ?? {});
  return JSON.stringify(changes) !== before;
}

/**
 * Lets a later write create the new items that it edits. Otherwise, canceling the creation would delete what the user
 * has typed since. Returns whether there are any.
 */
function moveCreations(changes: ChangeTree, write: Entry): boolean {
  const creations = Object.entries(write.getChanges() ?? {}).flatMap(([name, change]): [string, Change][] => {
    const created = changes[name];
    if (!isChildChange(change) || !isChildChange(created)) return [];
    const isEdited = ({ type, primaryKey }: ItemChange) =>
      type === 'created' && change.children.some((item) => item.type === 'updated' && item.primaryKey === primaryKey);
    const children = created.children.filter(isEdited);
    changes[name] = { ...created, children: created.children.filter((item) => !isEdited(item)) };
    return children.length > 0 ? [[name, { ...created, children }]] : [];
  });
  write.modifiedPayload = mergeChanges(Object.fromEntries(creations), write.getChanges() ?? {});
  return creations.length > 0;
}

/**
 * Returns changes that restore the previous values. An attribute's previous value is in the first state that contains
 * the attribute.
 */
function invert(changes: ChangeTree, states: KnownStates, type: ResourceTypeDefinition | undefined): ChangeTree {
  const inverted = Object.entries(changes).flatMap(([name, change]): [string, Change][] => {
    const value = states.find((state) => name in state)?.[name];
    if (!isChildChange(change)) {
      const isEmpty = value === null || value === undefined;
      return [[name, { ...(isEmpty ? { change: 'deleted' } : { change: 'updated', value }), isUndo: true }]];
    }
    const itemType = type?.children.get(name);
    const items = states.map((state) => state[name]).flatMap((each) => (isChildCollection(each) ? each.items : []));
    const children = change.children.flatMap((item): ItemChange | [] => {
      const { primaryKey } = item;
      if (item.type === 'deleted' && item.isUndo) return item;
      if (item.type === 'created')
        return { type: 'deleted', primaryKey, conflictId: getConflictId(item.changes), isUndo: true };
      const itemStates = items.filter((each) => isSameKey(each[itemType?.primaryKey ?? ''], primaryKey));
      // A deleted item can't be restored under its key.
      return item.type === 'updated' && itemStates.length > 0
        ? { ...item, changes: invert(item.changes, itemStates, itemType) }
        : [];
    });
    return children.length > 0 ? [[name, { type: 'child', children }]] : [];
  });
  return Object.fromEntries(inverted);
}
