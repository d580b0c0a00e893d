import { compareValues } from '../kernel/equality.ts';
import type { PropertyMetadata } from './metadata.ts';

/**
 * Whether two values of a property are the same. Values that an element writes to the view model may come back as equal
 * copies.
 */
export function comparePropertyValues(metadata: PropertyMetadata, first: unknown, second: unknown): boolean {
  return metadata.writeback ? compareValues(toComparable(first), toComparable(second)) : first === second;
}

/** Makes sets and maps comparable by content and order, because users see their selection in this order. */
function toComparable(value: unknown): unknown {
  return value instanceof Set || value instanceof Map ? [value.constructor, [...value]] : value;
}

/** Returns the value at a dotted path. Undefined if a step of the path doesn't exist. */
export function getPropertyValue(object: unknown, path: string): unknown {
  return path.split('.').reduce<unknown>((value, name) => {
    return value === null || value === undefined ? undefined : Reflect.get(Object(value), name);
  }, object);
}

/** Returns the value at a path, given the value of the path's first property. */
export function getNestedValue(value: unknown, path: string): unknown {
  const dot = path.indexOf('.');
  return dot < 0 ? value : getPropertyValue(value, path.slice(dot + 1));
}
