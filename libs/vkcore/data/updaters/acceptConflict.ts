import type { ResourceTypeDefinition } from '../../model/resourceTypeDefinition.ts';
import { isObject } from '../../runtime/isObject.ts';
import type { RecordValues } from '../../util/values.ts';

/**
 * Converts the server's values in a conflict to a state that the user knows. When the write is sent again, they no
 * longer cause a conflict: the user has seen them and wants to overwrite them.
 */
export function acceptConflict(serverValues: RecordValues, type: ResourceTypeDefinition): RecordValues {
  const values = Object.entries(serverValues).map(([name, value]) => {
    const keyName = type.children.get(name)?.primaryKey;
    if (!keyName || !Array.isArray(value)) return [name, value];
    return [name, { items: value.filter(isObject).map(({ _id, ...item }) => ({ ...item, [keyName]: _id })) }];
  });
  return Object.fromEntries(values);
}
