import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { isObject } from '../../runtime/isObject.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';

/**
 * What the user saw before a write, as if somebody else's values had been among it. When it is sent again, these are no
 * conflict any more: the user was told of them, and wants their own to stand. `serverValues` are a conflict's.
 */
export function acceptConflict(
  seen: RecordValues,
  serverValues: RecordValues,
  type: ResourceTypeDefinition,
): RecordValues {
  const accepted = { ...seen };
  for (const [name, value] of Object.entries(serverValues)) {
    const keyName = type.children.get(name)?.primaryKey;
    const known = accepted[name];
    accepted[name] =
      keyName && Array.isArray(value) && isChildCollection(known)
        ? { ...known, items: known.items.map((item) => renewItem(item, keyName, value.filter(isObject))) }
        : value;
  }
  return accepted;
}

function renewItem(item: RecordValues, keyName: string, serverValues: readonly RecordValues[]): RecordValues {
  const ofItem = serverValues.filter(({ _id }) => _id === String(item[keyName]));
  return ofItem.reduce((values, { _id, ...changed }) => ({ ...values, ...changed }), item);
}
