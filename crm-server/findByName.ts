import type { Json, JsonObject } from './route.ts';

const { compare } = new Intl.Collator('en', { sensitivity: 'base' });

/** Returns the record with a name that the user has typed, if there's exactly one. */
export function findByName(
  records: readonly JsonObject[] = [],
  attribute: string,
  name: Json | undefined,
): JsonObject | undefined {
  const typed = String(name ?? '').trim();
  const found = typed ? records.filter((record) => compare(String(record[attribute]), typed) === 0) : [];
  return found.length === 1 ? found[0] : undefined;
}
