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

/** Names that would change the prototype of all objects. */
const isForbidden = (name: string) => ['__proto__', 'constructor', 'prototype'].includes(name);

export function setValue(path: string | readonly string[], target: Fields, value: unknown): void {
  const names = typeof path === 'string' ? path.split('.') : [...path];
  const last = names.pop() ?? '';
  if (isForbidden(last) || names.some(isForbidden)) return;
  let place = target;
  for (const name of names) {
    const next = place[name];
    const inner: Fields = isObject(next) ? next : {};
    place[name] = inner;
    place = inner;
  }
  place[last] = value;
}

/** Returns a copy of the object with only these paths. Without paths, returns the object itself. */
export function assembleObject(source: unknown, paths?: readonly string[]): unknown {
  if (!paths) return source;
  const result: Fields = {};
  for (const path of paths) setValue(path, result, getValue(path, source));
  return result;
}
