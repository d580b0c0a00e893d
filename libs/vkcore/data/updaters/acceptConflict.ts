import { findMarkName } from '../../model/jointValues.ts';
import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { isObject } from '../../runtime/isObject.ts';
import { type ChangeTree, convertItemChanges, isChildChange } from '../../util/changes.ts';
import { isSameKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { withoutMark } from './processChangeObject.ts';

/**
 * Converts the server's values in a conflict to a state that the user knows. When the write is sent again, they no
 * longer cause a conflict: the user has seen them and wants to overwrite them.
 */
export function acceptConflict(serverValues: RecordValues, type: ResourceTypeDefinition): RecordValues {
  const values = Object.entries(serverValues).map(([name, value]) => {
    const keyName = type.children.get(name)?.primaryKey;
    if (!keyName || !Array.isArray(value)) return [name, value];
    return [name, { items: value.filter(isObject).map((item) => ({ ...item, [keyName]: item._id })) }];
  });
  return Object.fromEntries(values);
}

/**
 * Returns the changes that aren't in conflict. If one value of an existing item is in conflict, leaves out all changes
 * to this item, since its values belong together: a new quantity must not be combined with another user's total.
 */
export function removeConflicts(
  changes: ChangeTree,
  serverValues: RecordValues,
  { children }: ResourceTypeDefinition,
): ChangeTree {
  const remaining = Object.entries(changes).filter(
    ([name, change]) => isChildChange(change) || !(name in serverValues),
  );
  return convertItemChanges(Object.fromEntries(remaining), (item, childName) => {
    const conflicts = [serverValues[childName]].flat().filter(isObject);
    if (!conflicts.some(({ _id }) => isSameKey(_id, item.primaryKey))) return item;
    const type = children.get(childName);
    // A new item, such as an address, only contradicts another one by its mark as the main one.
    return item.type === 'created' && type && findMarkName(type) ? withoutMark(item, type) : [];
  });
}
