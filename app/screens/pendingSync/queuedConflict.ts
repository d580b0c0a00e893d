import { util } from 'vkcore';
import { getCalledMethod } from '../../templates/pendingCalls.ts';
import { isValues, type Values } from '../../templates/record.ts';
import { findItemChanges, isUnchanged, type QueuedWrite } from './changeDetails.ts';
import { type ConflictingField, findConflictingFields } from './conflictingFields.ts';

/** Whether the conflict is only about items that another user has deleted. */
export const areItemsDeleted = ({ conflictPayload }: QueuedWrite) =>
  isValues(conflictPayload) && conflictPayload.isDeletion === true;

/** Returns the keys of items that the user has changed, and another user has deleted. */
export function findDeletedItems({ conflictPayload }: QueuedWrite): readonly unknown[] {
  const keys = isValues(conflictPayload) ? conflictPayload.deletedItems : undefined;
  return Array.isArray(keys) ? keys : [];
}

/** Returns the other user's values, by the names of the attributes and lists in conflict. */
export const getConflictingValues = ({ conflictPayload }: QueuedWrite) =>
  Object(isValues(conflictPayload) && conflictPayload.values);

/** Returns the names of the user's changes that rely on values that another user has changed. */
function findDependentNames({ conflictPayload }: QueuedWrite): readonly string[] {
  const names = isValues(conflictPayload) ? conflictPayload.dependentNames : undefined;
  return Array.isArray(names) ? names.map(String) : [];
}

/** Returns the paths of the fields in conflict whose values are codes. Their texts may not be loaded yet. */
export function findCodesInConflict(write: QueuedWrite): readonly string[] {
  const type = write.row?.getDefinition().typeDefinition;
  const names = [...Object.keys(getConflictingValues(write)), ...findDependentNames(write)];
  return names.flatMap((name) => {
    const itemAttributes = type?.children.get(name)?.attributes.values() ?? [];
    const itemCodes = [...itemAttributes].filter(({ lov }) => lov).map((each) => `${name}.${each.name}`);
    return type?.attributes.get(name)?.lov ? [name] : itemCodes;
  });
}

/** Whether a changed item is among the other user's values of its list. */
const isInConflict = (otherValues: unknown, { primaryKey }: Values) =>
  [otherValues]
    .flat()
    .filter(isValues)
    .some(({ _id }) => util.isSameKey(_id, primaryKey));

/** Whether the write contradicts no other user's change, but relies on values that another user has changed. */
export function isOutdated(write: QueuedWrite): boolean {
  const conflictingValues = getConflictingValues(write);
  const isRelying = getCalledMethod(write) !== undefined || findDependentNames(write).length > 0;
  const isContradicted = ([name, change]: [string, unknown]) => {
    const items = findItemChanges(change);
    // The other user may only have added items to the same list.
    return items ? items.some((item) => isInConflict(conflictingValues[name], item)) : name in conflictingValues;
  };
  return isRelying && !Object.entries(Object(write.modifiedPayload)).some(isContradicted);
}

/** Whether the write also contains values without a conflict. */
export function hasOtherValues(write: QueuedWrite): boolean {
  if (getCalledMethod(write)) return false;
  const conflictingValues = getConflictingValues(write);
  const dependentNames = findDependentNames(write);
  const type = write.row?.getDefinition().typeDefinition;
  return Object.entries(Object(write.modifiedPayload)).some(([name, change]) => {
    // Scripts may have added values that only forms use.
    const isEdited = type?.attributes.get(name)?.updatable || type?.children.has(name);
    if (!isEdited || isUnchanged(write, name) || dependentNames.includes(name)) return false;
    if (!(name in conflictingValues)) return true;
    return findItemChanges(change)?.some((item) => !isInConflict(conflictingValues[name], item)) ?? false;
  });
}

/** Returns the fields in conflict, with the values of both users. */
export function findConflicts(write: QueuedWrite): readonly ConflictingField[] {
  const { row, modifiedPayload, conflictPayload, base } = write;
  if (!row || !isValues(conflictPayload) || !isValues(conflictPayload.values)) return [];
  const deletedItems = findDeletedItems(write);
  return findConflictingFields(row, isValues(modifiedPayload) ? modifiedPayload : {}, conflictPayload.values, {
    isDeleted: (key) => areItemsDeleted(write) || deletedItems.some((each) => util.isSameKey(each, key)),
    base,
    dependentNames: findDependentNames(write).filter((name) => !isUnchanged(write, name)),
  });
}

/** Whether another user's changes speak against this deletion or new record. */
export const isDisputed = ({ refusedStatus }: QueuedWrite) => refusedStatus === 412;
