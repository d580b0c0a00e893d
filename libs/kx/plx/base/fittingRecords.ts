import type { PropertiesMetadata, PropertyMetadata } from '../../elements/metadata.ts';
import { getPropertiesForElementTag } from '../../elements/registry.ts';
import { isPlainRecord, type PlainRecord } from '../../kernel/plainRecord.ts';

function fitValue(value: unknown, { type, enumValues, properties }: PropertyMetadata): unknown {
  if (value === undefined || value === null) return value;
  if (enumValues) return enumValues.some((known) => known === value) ? value : undefined;
  if (type === 'string') return typeof value === 'object' ? undefined : String(value);
  if (type === 'number' && typeof value === 'string') {
    return value.trim() && Number.isFinite(Number(value)) ? Number(value) : undefined;
  }
  if (type === 'Array<string>' && !Array.isArray(value)) return [String(value)];
  if (properties && typeof value !== 'object') return undefined;
  const misfits = properties && isPlainRecord(value) && findMisfits(value, properties);
  return misfits ? { ...value, ...misfits } : value;
}

function findMisfits(record: object, properties: PropertiesMetadata): PlainRecord | undefined {
  let misfits: PlainRecord | undefined;
  // Records can inherit their fields.
  for (const name in record) {
    const metadata = properties[name];
    if (!metadata) continue;
    const value: unknown = Reflect.get(record, name);
    const fitting = fitValue(value, metadata);
    if (fitting === value) continue;
    misfits ??= {};
    misfits[name] = fitting;
  }
  return misfits;
}

/**
 * What a component can't draw of a record as it is, in a form that it can: one number where a text belongs would else leave the whole
 * picture empty. A value that nothing can be made of is undefined, so that the default is taken. The element is the one by which a
 * template describes such a record.
 */
export function getFittingFields(record: unknown, elementName: string): PlainRecord | undefined {
  if (typeof record !== 'object' || record === null) return undefined;
  return findMisfits(record, getPropertiesForElementTag(elementName));
}

/** The same record, unless something in it has to be changed for that. */
export function toFittingRecord<Record>(record: Record, elementName: string): Record {
  const misfits = getFittingFields(record, elementName);
  return misfits ? { ...record, ...misfits } : record;
}

/**
 * The same for all records of a list or, where the path goes on, for those of a list in each of them. Undefined for what is no list.
 */
export function toFittingRecords(
  records: unknown,
  elementName: string,
  [inner, ...path]: readonly string[] = [],
): unknown {
  if (!Array.isArray(records)) return undefined;
  const fitting = records.map((record: unknown) => {
    if (inner === undefined) return toFittingRecord(record, elementName);
    if (!isPlainRecord(record)) return record;
    const list = toFittingRecords(record[inner], elementName, path);
    return list === record[inner] ? record : { ...record, [inner]: list };
  });
  return fitting.every((record, index) => record === records[index]) ? records : fitting;
}
