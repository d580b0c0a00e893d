import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { addressIn } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';

/** The link to a record from which the server left its own out. The address is where readers of that kind look for it. */
export function createSelfLink(
  type: TypeDefinition,
  values: RecordValues,
  member: 'href' | 'link',
): Readonly<Record<string, string>> {
  const collection = type.getAction('get', false)?.endpoint ?? '';
  const key = values[type.alternateKey ?? type.primaryKey];
  return { rel: 'self', kind: 'item', name: type.resourceName, [member]: addressIn(collection, key) };
}

/** Gives a record of a dynamic choice list its address. */
export function addChoiceLink(type: TypeDefinition, values: RecordValues): void {
  const context = values['@context'];
  const known = typeof context === 'object' ? context : {};
  values['@context'] = { ...known, links: [createSelfLink(type, values, 'link')] };
}
