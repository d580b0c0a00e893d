import { decodeJSON } from '../../util/json.ts';
import type { RecordValues } from '../../util/values.ts';

/** The empty text for nothing. */
export function encodeJSON(value: unknown): string {
  return value === undefined || value === null ? '' : JSON.stringify(value);
}

/** A record's values; null for an empty text. */
export function decodeValues(text: string | null | undefined): RecordValues | null {
  const value = decodeJSON(text);
  return isValues(value) ? value : null;
}

function isValues(value: unknown): value is RecordValues {
  return typeof value === 'object' && value !== null;
}

/** "name=value, " for each. */
export function listFields(fields: Readonly<Record<string, unknown>>): string {
  return Object.entries(fields)
    .map(([name, value]) => `${name}=${value}, `)
    .join('');
}
