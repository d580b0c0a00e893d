import type { SqlValue } from 'platform';

/** Returns a column's text. Undefined for NULL, and for columns that weren't read. */
export function textOf(value: SqlValue | undefined): string | undefined {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : undefined;
}

export function numberOf(value: SqlValue | undefined): number | undefined {
  return typeof value === 'number' ? value : undefined;
}
