import { Constants } from '../../constants/index.ts';
import { createSelfLink } from '../../data/manager/selfLinks.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { holdsNumbers } from '../../model/attribute.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { isObject } from '../../runtime/isObject.ts';
import { toExactNumber } from '../../util/exactNumbers.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';
import type { FieldMapping } from './fieldMapping.ts';

/**
 * Members that are copied unchanged. The links contain the record's revision, so that a save detects other users'
 * changes.
 */
const copiedKeys = [Constants.USER_FAVORITE_FIELD, 'links'];

/** Reads a field of an item. Fields with dots in their names are stored under that name, or along that path. */
function getElasticPayloadFieldValue(item: RecordValues, field: string): unknown {
  if (Object.hasOwn(item, field)) return item[field];
  return field.split('.').reduce<unknown>((value, name) => {
    const parent: unknown = Array.isArray(value) ? value[0] : value;
    return isObject(parent) ? parent[name] : undefined;
  }, item);
}

/**
 * Converts an item of the search service to the format of the business objects. Zero, false and null are normal values.
 * Requested fields that are missing become null: otherwise, the record on the device would keep their old values.
 */
export function toRecordValues(
  item: RecordValues,
  type: TypeDefinition,
  mapping: FieldMapping,
  requestedFields: ReadonlySet<unknown>,
): RecordValues {
  const values = buildRestPayload(item, type, mapping, requestedFields);
  addFieldToPayload(values, item, type);
  return { ...values, ...getContext(values, type) };
}

function buildRestPayload(
  item: RecordValues,
  type: TypeDefinition,
  mapping: FieldMapping,
  requestedFields: ReadonlySet<unknown>,
): RecordValues {
  const values = Object.fromEntries(copiedKeys.filter((key) => key in item).map((key) => [key, item[key]]));
  for (const [name, attribute] of type.attributes) {
    const field = mapping.toField(name);
    const value =
      field && (getElasticPayloadFieldValue(item, field) ?? (requestedFields.has(field) ? null : undefined));
    if (value === undefined) continue;
    const isNumber = typeof value === 'string' && holdsNumbers(attribute.type);
    values[name] = isNumber ? (value === '' ? null : toExactNumber(value)) : value;
  }
  return values;
}

/** Adds the type's search attributes. Those with dots in their names belong to an item of a child collection. */
function addFieldToPayload(values: RecordValues, item: RecordValues, type: TypeDefinition): void {
  for (const { id, pqeRestAttributeName = '' } of type.typeDef?.elasticAttributes ?? []) {
    const [name = '', ...path] = pqeRestAttributeName.split('.');
    const value = getElasticPayloadFieldValue(item, id);
    if (!name || !value) continue;
    if (path.length === 0) values[name] ??= value;
    else values[name] = { items: [withValue(firstItemOf(values[name]), path, value)], isExcerpt: true };
  }
}

const firstItemOf = (collection: unknown) => (isChildCollection(collection) ? collection.items[0] : undefined);

/** Sets a value at a path, but keeps an existing one. */
function withValue(existing: unknown, [name = '', ...remainingPath]: readonly string[], value: unknown): RecordValues {
  const existingValues = isObject(existing) ? existing : {};
  return {
    ...existingValues,
    [name]:
      remainingPath.length > 0
        ? withValue(existingValues[name], remainingPath, value)
        : (existingValues[name] ?? value),
  };
}

/** Returns the record's key and links, for callers that write the record or fetch its files. */
function getContext(values: RecordValues, type: TypeDefinition): RecordValues | undefined {
  const key = values[type.alternateKey ?? type.primaryKey];
  if (key === undefined || key === null) return undefined;
  const self = { ...createSelfLink(type, values, 'href'), name: getRealTypeOfResource(type.resourceName) };
  return { '@context': { key, links: [self, { ...self, rel: 'canonical' }] } };
}
