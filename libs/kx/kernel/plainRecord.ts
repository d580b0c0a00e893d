export type PlainRecord = Record<string, unknown>;

/**
 * Virtual-DOM nodes are plain objects, too. But their renderers mark them, modify them and compare them by identity, so
 * they don't count as records.
 */
function isVirtualNode(record: object): boolean {
  return Object.hasOwn(record, '$$typeof') || typeof record.constructor === 'symbol';
}

/** Whether a value is an object without a class, used as a record of named values. */
export function isPlainRecord(value: unknown): value is PlainRecord {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return (prototype === Object.prototype || prototype === null) && !isVirtualNode(value);
}
