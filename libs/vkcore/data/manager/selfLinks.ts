import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { pathInCollection } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';

/**
 * Creates the link to a record if the server's answer has none. `member` is the property in which callers look for the
 * URL.
 */
export function createSelfLink(
  type: TypeDefinition,
  values: RecordValues,
  member: 'href' | 'link',
): Readonly<Record<string, string>> {
  const collection = type.getAction('get', false)?.endpoint ?? '';
  const key = values[type.alternateKey ?? type.primaryKey];
  return { rel: 'self', kind: 'item', name: type.resourceName, [member]: pathInCollection(collection, key) };
}

/** Adds a link to a record of a dynamic choice list. */
export function addChoiceLink(type: TypeDefinition, values: RecordValues): void {
  const context = values['@context'];
  const existingContext = typeof context === 'object' ? context : {};
  values['@context'] = { ...existingContext, links: [createSelfLink(type, values, 'link')] };
}
