import { isLongNumber, type SqlValue } from 'platform';
import { toInstant } from '../../util/dates.ts';

/** How an attribute is compared by local queries: the type of its column in an index table. */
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

/** The type that a column was declared with. */
export function toColumnType(declared: string | undefined): ColumnType {
  return declared === 'INTEGER' || declared === 'REAL' || declared === 'DATE' || declared === 'DATETIME'
    ? declared
    : 'TEXT';
}

/** The number that a text such as "Y" stands for in integer columns. Any other value stays as it is. */
export function toFlag(value: string | number): string | number {
  if (typeof value === 'number') return value;
  if (/^(y|true)$/i.test(value)) return 1;
  return /^(n|false|\(none\))$/i.test(value) ? 0 : value;
}

/** From here on, whole numbers lose digits in a column of the type. */
const limits: Partial<Record<ColumnType, bigint>> = { INTEGER: 2n ** 63n, REAL: 2n ** 53n };

/**
 * A key with more digits than its column holds, as a text that SQLite takes for no number: rounded, neighbouring keys would
 * be the same. Such texts follow all numbers, in their own order. Any other value stays as it is.
 */
export function keepDigits(value: string | number, type: ColumnType): string | number {
  const limit = limits[type];
  if (limit === undefined || typeof value !== 'string' || !isLongNumber(value) || BigInt(value) < limit) return value;
  return `#${value.padStart(40, '0')}`;
}

/** An attribute's value as its column holds it; null when there is nothing to find it by. */
export function toIndexValue(value: unknown, type: ColumnType): SqlValue {
  if (value === undefined || value === null || value === '') return null;
  if (type === 'TEXT') return typeof value !== 'object' || Array.isArray(value) ? String(value) || null : null;
  if (typeof value === 'boolean') return Number(value);
  if (typeof value !== 'string' && typeof value !== 'number') return null;
  if (type === 'DATETIME') return toMoment(value);
  return keepDigits(type === 'INTEGER' ? toFlag(value) : value, type);
}

/** A time in the one form that SQLite reads, whatever its zone. Any other value stays as it is. */
export function toMoment(value: string | number): string | number {
  const instant = toInstant(value);
  return Number.isNaN(instant) ? value : new Date(instant).toISOString();
}
