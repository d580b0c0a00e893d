import { records } from '../constants/records.ts';

const prefix = records.OFFLINE_LOCAL_RECORD_PRIMARY_KEY_PREFIX;
const suffix = records.OFFLINE_LOCAL_RECORD_PRIMARY_KEY_SUFFIX;

export const isKey = (value: unknown): value is string | number =>
  (typeof value === 'string' && value !== '') || typeof value === 'number';

/** Whether both are the key of one record. Keys are remembered as texts, and most come as numbers. */
export const isSameKey = (one: unknown, other: unknown): boolean =>
  isKey(one) && isKey(other) && String(one) === String(other);

/** The address of a record, or of an item, in its collection. */
export const addressIn = (collection: string, key: unknown): string =>
  `${collection}/${encodeURIComponent(String(key))}`;

/** The key that a record has until the server gives it one. */
export function getPrimaryKeyFromObjectId(objectId: number | string): string {
  return `${prefix}${objectId}${suffix}`;
}

export function isLocalPrimaryKey(key: unknown): key is string {
  return typeof key === 'string' && key.startsWith(prefix) && key.endsWith(suffix);
}

/** The object id inside a local key. Any other key stays as it is. */
export function getPrimaryKeyFromLocalPrimaryKey(key: string): string {
  return isLocalPrimaryKey(key) ? key.slice(prefix.length, -suffix.length) : key;
}
