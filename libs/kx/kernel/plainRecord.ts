export type PlainRecord = Record<string, unknown>;

/** Nodes of the virtual DOM have no class either. Their makers mark them, write into them and compare them by identity. */
function isVirtualNode(record: object): boolean {
  return Object.hasOwn(record, '$$typeof') || typeof record.constructor === 'symbol';
}

/** Whether a value is data by name: an object that is no more than its members. */
export function isPlainRecord(value: unknown): value is PlainRecord {
  if (typeof value !== 'object' || value === null) return false;
  const prototype = Object.getPrototypeOf(value);
  return (prototype === Object.prototype || prototype === null) && !isVirtualNode(value);
}
