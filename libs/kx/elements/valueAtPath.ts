type Members = Record<string, unknown>;

function isPlainRecord(value: object): boolean {
  const prototype = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === null;
}

const isObject = (value: unknown): value is Members => typeof value === 'object' && value !== null;

/**
 * A copy of the record with another value at this path; the record itself stays as it is. Only objects that can't be
 * copied, those of a class, are written in place.
 */
export function withValueAt(container: unknown, path: readonly string[], value: unknown): unknown {
  const [name = '', ...rest] = path;
  const members = isObject(container) ? container : {};
  // What an object inherits is no value of its own.
  const own = Object.hasOwn(members, name) ? members[name] : undefined;
  const inner = rest.length > 0 ? withValueAt(own, rest, value) : value;
  if (isPlainRecord(members)) return { ...members, [name]: inner };
  members[name] = inner;
  return members;
}
