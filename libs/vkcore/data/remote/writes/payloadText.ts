import type { ResourceTypeDefinition } from '../../../model/resourceTypeDefinition.ts';
import { isObject } from '../../../runtime/isObject.ts';
import type { RecordValues } from '../../../util/values.ts';

/**
 * The payload as JSON, in an order that the server accepts: it sets attributes as they come, so those that others depend
 * on stand before them, and lists of items last.
 */
export function toPayloadText(payload: RecordValues, type: ResourceTypeDefinition | undefined): string {
  const members: { readonly level: number; readonly text: string }[] = [];
  const levelOf = (name: string) => type?.attributes.get(name)?.getLevel() ?? 0;
  for (const [name, value] of Object.entries(payload)) {
    const text = Array.isArray(value) ? toListText(value, type?.children.get(name)) : JSON.stringify(value);
    if (text === undefined) continue;
    members.push({ level: Array.isArray(value) ? Infinity : levelOf(name), text: `${JSON.stringify(name)}:${text}` });
  }
  const ordered = members.sort((one, other) => (one.level === other.level ? 0 : one.level - other.level));
  return `{${ordered.map(({ text }) => text).join(',')}}`;
}

function toListText(items: readonly unknown[], type: ResourceTypeDefinition | undefined): string {
  const texts = items.map((item) => (isObject(item) ? toPayloadText(item, type) : (JSON.stringify(item) ?? 'null')));
  return `[${texts.join(',')}]`;
}
