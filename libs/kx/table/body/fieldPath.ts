import { isPresent, isRecord } from '../../providers/values.ts';

const memberOf = (value: unknown, name: string): unknown => (isRecord(value) ? value[name] : undefined);

/** "contacts[1]" in an object is the second one of its contacts. */
function elementAt(value: unknown, segment: string): unknown {
  const [name = '', position = ''] = segment.split('[');
  const elements = memberOf(value, name);
  return Array.isArray(elements) ? elements[Number.parseInt(position, 10)] : undefined;
}

/**
 * The value that a path leads to, such as "address.city" or "contacts[0].name". Steps that an object doesn't have are left out,
 * and a path that leads nowhere is taken for the name of a member.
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
