import { isPlainRecord } from '../kernel/plainRecord.ts';

/**
 * A copy of the record with another value at this path; the record itself stays as it is. Only objects that can't be
 * copied, those of a class, are written in place.
 */
export function withValueAt(container: unknown, path: readonly string[], value: unknown): unknown {
  const [name = '', ...rest] = path;
  const object = typeof container === 'object' && container !== null ? container : {};
  // What an object inherits is no value of its own.
  const own: unknown = Object.hasOwn(object, name) ? Reflect.get(object, name) : undefined;
  const inner = rest.length > 0 ? withValueAt(own, rest, value) : value;
  if (isPlainRecord(object)) return { ...object, [name]: inner };
  Reflect.set(object, name, inner);
  return object;
}
