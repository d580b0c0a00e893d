import { isLongNumber } from 'platform';
import { holdsNumbers } from '../../../model/attribute.ts';
import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import { isObject } from '../../../runtime/isObject.ts';
import { isNumeral } from '../../../util/exactNumbers.ts';
import type { RecordValues } from '../../../util/values.ts';

/**
 * Converts a payload to JSON. The server sets attributes in the order of the text, so those that others depend on come
 * first. Lists of items come last.
 */
export function toPayloadText(payload: RecordValues, type: ResourceTypeDefinition | undefined): string {
  const members: { readonly level: number; readonly text: string }[] = [];
  for (const [name, value] of Object.entries(payload)) {
    const attribute = type?.attributes.get(name);
    const text = Array.isArray(value)
      ? toListText(value, type?.children.get(name))
      : toValueText(value, holdsNumbers(attribute?.type));
    if (text === undefined) continue;
    const level = Array.isArray(value) ? Infinity : (attribute?.level ?? 0);
    members.push({ level, text: `${JSON.stringify(name)}:${text}` });
  }
  const ordered = members.sort((one, other) => (one.level === other.level ? 0 : one.level - other.level));
  return `{${ordered.map(({ text }) => text).join(',')}}`;
}

function toListText(items: readonly unknown[], type: ResourceTypeDefinition | undefined): string {
  const texts = items.map((item) => (isObject(item) ? toPayloadText(item, type) : (JSON.stringify(item) ?? 'null')));
  return `[${texts.join(',')}]`;
}

/** Long keys are stored as text to keep all their digits. The server expects them as numbers. */
const toValueText = (value: unknown, isNumber: boolean): string | undefined =>
  isNumber && typeof value === 'string' && isNumeral(value) ? value : JSON.stringify(value);

/**
 * Converts the parameters of a method to JSON. If a parameter has the same name as an attribute of the type, ignoring
 * case, it's converted like the attribute. In other parameters, a long number is the key of a record.
 */
export function toParameterText(value: unknown, type: ResourceTypeDefinition | undefined, name = ''): string {
  if (Array.isArray(value)) return `[${value.map((part) => toParameterText(part, type, name)).join(',')}]`;
  if (isObject(value) && !(value instanceof Date)) {
    const members = Object.entries(value).filter(([, member]) => member !== undefined);
    const texts = members.map(
      ([memberName, member]) => `${JSON.stringify(memberName)}:${toParameterText(member, type, memberName)}`,
    );
    return `{${texts.join(',')}}`;
  }
  const attribute = [...(type?.attributes.values() ?? [])].find(
    (each) => each.name.toLowerCase() === name.toLowerCase(),
  );
  const isNumber = attribute ? holdsNumbers(attribute.type) : isLongNumber(String(value));
  return toValueText(value, isNumber) ?? 'null';
}
