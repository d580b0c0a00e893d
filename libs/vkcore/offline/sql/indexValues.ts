import { isLongNumber, type SqlValue } from 'platform';
import { toInstant } from '../../util/dates.ts';

/** Type of a column in an index table. It determines how local queries compare the attribute. */
export type ColumnType = 'INTEGER' | 'REAL' | 'DATE' | 'DATETIME' | 'TEXT';

export type IndexColumns = ReadonlyMap<string, ColumnType>;

const columnTypes: Readonly<Record<string, ColumnType>> = {
  integer: 'INTEGER',
  number: 'REAL',
  // Servers also write flags as "Y" and "N", which integer columns understand.
  boolean: 'INTEGER',
  date: 'DATE',
  datetime: 'DATETIME',
};

export function columnTypeOf(attributeType: string): ColumnType {
  return columnTypes[attributeType] ?? 'TEXT';
}

/** Returns the type with which a column was declared. */
export function toColumnType(declared: string | undefined): ColumnType {
  return Object.values(columnTypes).find((type) => type === declared) ?? 'TEXT';
}

/** Converts texts such as "Y" to the number that integer columns store for them. Returns any other value unchanged. */
export function toFlag(value: string | number): string | number {
  if (typeof value === 'number') return value;
  if (/^(y|true)$/i.test(value)) return 1;
  return /^(n|false|\(none\))$/i.test(value) ? 0 : value;
}

/** From these numbers on, columns of the type can't store every digit. */
const limits: Partial<Record<ColumnType, bigint>> = { INTEGER: 2n ** 63n, REAL: 2n ** 53n };

/**
 * Converts a key with more digits than its column can store to a text that SQLite doesn't treat as a number. Otherwise,
 * neighboring keys would be rounded to the same number. Such texts come after all numbers, in the order of the keys.
 * Returns any other value unchanged.
 */
export function keepDigits(value: string | number, type: ColumnType): string | number {
  const limit = limits[type];
  if (limit === undefined || typeof value !== 'string' || !isLongNumber(value) || BigInt(value) < limit) return value;
  return `#${value.padStart(40, '0')}`;
}

/** Returns the value to store in an index column. Null if the record can't be found by it. */
export function toIndexValue(value: unknown, type: ColumnType): SqlValue {
  if (value === undefined || value === null || value === '') return null;
  if (type === 'TEXT') return typeof value !== 'object' || Array.isArray(value) ? String(value) || null : null;
  if (typeof value === 'boolean') return Number(value);
  if (typeof value !== 'string' && typeof value !== 'number') return null;
  if (type === 'DATETIME') return toMoment(value);
  return keepDigits(type === 'INTEGER' ? toFlag(value) : value, type);
}

/** Converts a time in any time zone to UTC, in the format that SQLite reads. Returns any other value unchanged. */
export function toMoment(value: string | number): string | number {
  const instant = toInstant(value);
  return Number.isNaN(instant) ? value : new Date(instant).toISOString();
}
