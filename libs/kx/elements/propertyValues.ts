import { compareValues } from '../kernel/equality.ts';
import type { PropertyMetadata } from './metadata.ts';

/** What an element writes back may come round as an equal copy, which is no new value. */
export function comparePropertyValues(metadata: PropertyMetadata, first: unknown, second: unknown): boolean {
  return metadata.writeback ? compareValues(listed(first), listed(second)) : first === second;
}

/** Sets and maps are equal where they hold the same in the same order: that is how the user sees what they chose. */
function listed(value: unknown): unknown {
  return value instanceof Set || value instanceof Map ? [value.constructor, [...value]] : value;
}

/** The value at a dotted path; none where a step leads nowhere. */
export function getPropertyValue(object: unknown, path: string): unknown {
  return path.split('.').reduce<unknown>((value, name) => {
    return value === null || value === undefined ? undefined : Reflect.get(Object(value), name);
  }, object);
}

/** The value at a path that begins with a property, given the value of that property. */
export function valueInside(value: unknown, path: string): unknown {
  const dot = path.indexOf('.');
  return dot < 0 ? value : getPropertyValue(value, path.slice(dot + 1));
}
