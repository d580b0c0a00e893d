import { isPresent, isRecord } from '../../providers/values.ts';

const memberOf = (value: unknown, name: string): unknown => (isRecord(value) ? value[name] : undefined);

/** Returns an element of an array, such as the second contact for "contacts[1]". */
function elementAt(value: unknown, segment: string): unknown {
  const [name = '', position = ''] = segment.split('[');
  const elements = memberOf(value, name);
  return Array.isArray(elements) ? elements[Number.parseInt(position, 10)] : undefined;
}

/**
 * Returns the value at a path such as "address.city" or "contacts[0].name". Skips steps that an object doesn't have. If
 * no step exists, the whole path is used as a property name.
 */
export function readPath(object: unknown, path: string | null | undefined): unknown {
  if (!isPresent(object) || !path) return null;
  const isPath = path.includes('.') || /\[.*\]/.test(path);
  let value = object;
  let isFound = false;
  for (const segment of isPath ? path.split('.') : []) {
    const isElement = /\[.*\]/.test(segment);
    const next = isElement ? elementAt(value, segment) : memberOf(value, segment);
    if (next === undefined && !isElement) continue;
    value = next;
    isFound = true;
    if (!isPresent(value)) break;
  }
  return isFound ? value : memberOf(object, path);
}
