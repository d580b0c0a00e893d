import { decodeJSON } from '../../util/json.ts';
import type { RecordValues } from '../../util/values.ts';

/** Returns an empty text for null and undefined. */
export function encodeJSON(value: unknown): string {
  return value === undefined || value === null ? '' : JSON.stringify(value);
}

/** Returns a record's values. Null for an empty text. */
export function decodeValues(text: string | null | undefined): RecordValues | null {
  const value = decodeJSON(text);
  return isValues(value) ? value : null;
}

function isValues(value: unknown): value is RecordValues {
  return typeof value === 'object' && value !== null;
}

/** Formats each field as "name=value, ". */
export function listFields(fields: Readonly<Record<string, unknown>>): string {
  return Object.entries(fields)
    .map(([name, value]) => `${name}=${value}, `)
    .join('');
}
