import type { PropertiesMetadata, PropertyMetadata } from '../../elements/metadata.ts';
import { getPropertiesForElementTag } from '../../elements/registry.ts';
import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';

function convertValue(value: unknown, { type, enumValues, properties }: PropertyMetadata): unknown {
  if (value === undefined || value === null) return value;
  if (enumValues) return enumValues.some((allowed) => allowed === value) ? value : undefined;
  if (type === 'string') return typeof value === 'object' ? undefined : String(value);
  if (type === 'number' && typeof value === 'string') {
    return value.trim() && Number.isFinite(Number(value)) ? Number(value) : undefined;
  }
  if (type === 'Array<string>' && !Array.isArray(value)) return [String(value)];
  if (properties && typeof value !== 'object') return undefined;
  const convertedFields = properties && isPlainRecord(value) && convertFields(value, properties);
  return convertedFields ? { ...value, ...convertedFields } : value;
}

function convertFields(record: object, properties: PropertiesMetadata): PlainRecord | undefined {
  let convertedFields: PlainRecord | undefined;
  // Includes inherited fields.
  for (const name in record) {
    const metadata = properties[name];
    if (!metadata) continue;
    const value: unknown = Reflect.get(record, name);
    const convertedValue = convertValue(value, metadata);
    if (convertedValue === value) continue;
    convertedFields ??= {};
    convertedFields[name] = convertedValue;
  }
  return convertedFields;
}

/**
 * Converts fields that a component can't draw as they are. Otherwise, a single number instead of a text would leave the
 * whole drawing empty. Returns only the converted fields. Those that can't be converted are undefined, so that their
 * defaults apply. `elementName` is the element that describes such a record in a template.
 */
export function getConvertedFields(record: unknown, elementName: string): PlainRecord | undefined {
  if (typeof record !== 'object' || record === null) return undefined;
  return convertFields(record, getPropertiesForElementTag(elementName));
}

/** Returns the same record if no field has to be converted. */
export function convertRecord<Record>(record: Record, elementName: string): Record {
  const convertedFields = getConvertedFields(record, elementName);
  return convertedFields ? { ...record, ...convertedFields } : record;
}

/**
 * Converts all records of a list. With a path, each record contains another list at that path, and the records of that
 * inner list are converted instead. Returns undefined if the value isn't a list.
 */
export function convertRecords(
  records: unknown,
  elementName: string,
  [inner, ...path]: readonly string[] = [],
): unknown {
  if (!Array.isArray(records)) return undefined;
  const convertedList = records.map((record: unknown) => {
    if (inner === undefined) return convertRecord(record, elementName);
    if (!isPlainRecord(record)) return record;
    const list = convertRecords(record[inner], elementName, path);
    return list === record[inner] ? record : { ...record, [inner]: list };
  });
  return convertedList.every((record, index) => record === records[index]) ? records : convertedList;
}
