import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { isObject } from '../../runtime/isObject.ts';

/** Parses an action or an answer from the chat history. */
export function parseStored(text: string, failure: string): Record<string, unknown> | undefined {
  try {
    const stored: unknown = JSON.parse(text);
    return isObject(stored) ? stored : undefined;
  } catch {
    VKCoreLogger.getLogger().error(`${failure}${text}`);
    return undefined;
  }
}

/** Returns the fields that are set. For those in `falsyFields`, false and 0 also count as set. */
export function pick(
  stored: Readonly<Record<string, unknown>>,
  fields: readonly string[],
  falsyFields: readonly string[] = [],
): Record<string, unknown> {
  const isSet = (field: string) => (falsyFields.includes(field) ? field in stored : Boolean(stored[field]));
  return Object.fromEntries(fields.filter(isSet).map((field) => [field, stored[field]]));
}
