import { MetadataProvider } from '../../definition/metadataProvider.ts';
import type { RequestedField } from '../contract/botQueryRequest.ts';
import { BotEntity } from '../contract/vocabulary.ts';
import { type BotEntityMap, findEntityMapping } from '../language/entityMap.ts';

const { VK_STANDARD_FIELDS, VK_CUSTOM_FIELDS } = BotEntity;

/** Returns the attribute that a word of the user refers to. Undefined if the type has none. */
export async function resolveAttribute(
  word: string,
  resource: string,
  map: BotEntityMap,
  child?: string,
): Promise<string | undefined> {
  const mappings = [VK_STANDARD_FIELDS, VK_CUSTOM_FIELDS].map((entity) =>
    findEntityMapping(entity, resource, map, child),
  );
  const keys = mappings.map((mapping) => mapping?.values?.[word]?.key);
  // The server's types can have further attributes that mean nothing to users, such as the due date of an appointment.
  const name = keys.find((key) => key !== undefined) ?? (mappings.some(Boolean) ? undefined : word);
  if (name === undefined) return undefined;
  const type = (await MetadataProvider.getInstance()).findType(resource);
  return type?.getAttribute(child ? `${child}.${name}` : name) ? name : undefined;
}

/**
 * Adds the attribute to a field that the user asks about. If the type has no such attribute, returns the field
 * unchanged.
 */
export async function processRequestedField(
  field: RequestedField,
  resource: string,
  map: BotEntityMap,
  child?: string,
): Promise<RequestedField> {
  const targetKey = await resolveAttribute(field.id, resource, map, child);
  return targetKey === undefined ? field : { ...field, type: field.type ?? 'field', targetKey };
}
