import { isPlainRecord } from '../kernel/plainRecord.ts';

/**
 * Returns a copy of the record with a new value at this path. Instances of classes can't be copied, so they are
 * modified in place.
 */
export function withValueAt(container: unknown, path: readonly string[], value: unknown): unknown {
  const [name = '', ...rest] = path;
  const object = typeof container === 'object' && container !== null ? container : {};
  // Ignores inherited values.
  const currentValue: unknown = Object.hasOwn(object, name) ? Reflect.get(object, name) : undefined;
  const newValue = rest.length > 0 ? withValueAt(currentValue, rest, value) : value;
  if (isPlainRecord(object)) return { ...object, [name]: newValue };
  Reflect.set(object, name, newValue);
  return object;
}
