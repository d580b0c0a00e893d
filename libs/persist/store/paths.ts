export type Fields = Record<string, unknown>;

export const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null;

/** Undefined if a part of the path doesn't exist. */
export function getValue(path: string, source: unknown): unknown {
  let value = source;
  for (const name of path.split('.')) {
    if (!isObject(value)) return undefined;
    value = value[name];
  }
  return value;
}

/** Whether setting a member with this name could change the prototype of all objects. */
const isForbidden = (name: string) => ['__proto__', 'constructor', 'prototype'].includes(name);

export function setValue(path: string | readonly string[], target: Fields, value: unknown): void {
  const names = typeof path === 'string' ? path.split('.') : [...path];
  const lastName = names.pop() ?? '';
  if (isForbidden(lastName) || names.some(isForbidden)) return;
  let container = target;
  for (const name of names) {
    const next = container[name];
    const inner: Fields = isObject(next) ? next : {};
    container[name] = inner;
    container = inner;
  }
  container[lastName] = value;
}

/** Returns a copy of the object with only these paths. Without paths, returns the object itself. */
export function assembleObject(source: unknown, paths?: readonly string[]): unknown {
  if (!paths) return source;
  const result: Fields = {};
  for (const path of paths) setValue(path, result, getValue(path, source));
  return result;
}
