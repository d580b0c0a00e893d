import { records } from '../constants/records.ts';

const prefix = records.OFFLINE_LOCAL_RECORD_PRIMARY_KEY_PREFIX;
const suffix = records.OFFLINE_LOCAL_RECORD_PRIMARY_KEY_SUFFIX;

export const isKey = (value: unknown): value is string | number =>
  (typeof value === 'string' && value !== '') || typeof value === 'number';

/** Whether both keys refer to the same record. Stored keys are text, but most keys arrive as numbers. */
export const isSameKey = (one: unknown, other: unknown): boolean =>
  isKey(one) && isKey(other) && String(one) === String(other);

/** Returns the path of a record or child item in its collection. */
export const pathInCollection = (collection: string, key: unknown): string =>
  `${collection}/${encodeURIComponent(String(key))}`;

/** Returns the local key that identifies a record until the server assigns one. */
export function getPrimaryKeyFromObjectId(objectId: number | string): string {
  return `${prefix}${objectId}${suffix}`;
}

export function isLocalPrimaryKey(key: unknown): key is string {
  return typeof key === 'string' && key.startsWith(prefix) && key.endsWith(suffix);
}

/** Returns the object ID in a local key. Other keys are returned unchanged. */
export function getPrimaryKeyFromLocalPrimaryKey(key: string): string {
  return isLocalPrimaryKey(key) ? key.slice(prefix.length, -suffix.length) : key;
}

/**
 * Returns the name under which the device stores the server's key of a new item. It includes the record's key: local
 * keys of items contain the time, so items of several records may have the same local key.
 */
export const nameItemKey = (recordKey: unknown, localKey: string): string => `${recordKey}/${localKey}`;
