import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { toKeyOf } from '../../model/toKeyOf.ts';
import { isObject } from '../../runtime/isObject.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';

/**
 * Adds the other user's values to those that the user saw before a write. When the write is sent again, they no longer
 * cause a conflict: the user has seen them and wants to overwrite them. `serverValues` come from a conflict.
 */
export function acceptConflict(
  seen: RecordValues,
  serverValues: RecordValues,
  type: ResourceTypeDefinition,
): RecordValues {
  const accepted = { ...seen };
  for (const [name, value] of Object.entries(serverValues)) {
    const itemType = type.children.get(name);
    const isOfItems = itemType?.primaryKey && Array.isArray(value);
    accepted[name] = isOfItems ? renewItems(accepted[name], itemType, value.filter(isObject)) : value;
  }
  return accepted;
}

function renewItems(known: unknown, type: ResourceTypeDefinition, serverValues: readonly RecordValues[]) {
  const { primaryKey: keyName } = type;
  const collection = isChildCollection(known) ? known : { items: [] };
  const keys = new Set(collection.items.map((item) => String(item[keyName])));
  // An item is missing here if the answer to its creation was lost, and another user has changed it since.
  const unseen = new Set(serverValues.map(({ _id }) => String(_id)).filter((key) => !keys.has(key)));
  const items = [...collection.items, ...[...unseen].map((key) => ({ [keyName]: toKeyOf(type, keyName, key) }))];
  return { ...collection, items: items.map((item) => renewItem(item, keyName, serverValues)) };
}

function renewItem(item: RecordValues, keyName: string, serverValues: readonly RecordValues[]): RecordValues {
  const ofItem = serverValues.filter(({ _id }) => _id === String(item[keyName]));
  return ofItem.reduce((values, { _id, ...changed }) => ({ ...values, ...changed }), item);
}
