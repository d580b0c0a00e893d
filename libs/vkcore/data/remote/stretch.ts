import { isObject } from '../../runtime/isObject.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';

/** What a service answers to a request for some places of a list. */
export interface ListPart<Item> {
  readonly items: readonly Item[];
  /** How many it gave, with those that cannot be used. */
  readonly count: number;
  /** Undefined where it does not say. */
  readonly hasMore: boolean | undefined;
  /** How many places it went through, as it says itself. */
  readonly limit: number | undefined;
}

export interface Stretch<Item> {
  readonly items: Item[];
  readonly hasMore: boolean;
}

/** Without what stands in a list in the place of a record, also in the child collections of each. */
export function leaveOutGaps(items: readonly unknown[]): RecordValues[] {
  const records = items.filter(isObject);
  for (const record of records) {
    for (const value of Object.values(record)) {
      if (isChildCollection(value)) value.items = leaveOutGaps(value.items);
    }
  }
  return records;
}

/** Reads the body of an answer. `offset` is where the list was asked from. Undefined for a body that lists nothing. */
export function toListPart(body: unknown, offset: number): ListPart<RecordValues> | undefined {
  if (!isChildCollection(body)) return undefined;
  const { hasMore, limit, totalResults }: Record<string, unknown> = { ...body };
  const count = body.items.length;
  const isBeforeEnd = typeof totalResults === 'number' ? offset + count < totalResults : undefined;
  return {
    items: leaveOutGaps(body.items),
    count,
    // It may come as a text.
    hasMore: hasMore === undefined ? isBeforeEnd : String(hasMore) === 'true',
    limit: Number(limit) > 0 ? Number(limit) : undefined,
  };
}

/**
 * Reads all that a list has between two places. Servers may give fewer records at a time than they are asked for, and may
 * leave out some once they have counted them off. Both look alike, and taking one for the other would skip records: so the
 * rest is asked for until the places are surely passed. `keyOf` tells records that come twice by that.
 */
export async function readStretch<Item>(
  ask: (offset: number, limit: number) => Promise<ListPart<Item>>,
  offset: number,
  limit: number,
  keyOf: (item: Item) => unknown,
): Promise<Stretch<Item>> {
  const items = new Map<unknown, Item>();
  const end = offset + limit;
  let longest = 0;
  let saysOwnLimit = false;
  for (let at = offset; ; ) {
    const wanted = end - at;
    const part = await ask(at, wanted);
    const known = items.size;
    for (const item of part.items) {
      const key = keyOf(item) ?? item;
      if (!items.has(key)) items.set(key, item);
    }
    const isNew = items.size > known;
    const hasMore = part.hasMore ?? isNew;
    const told = Math.min(part.limit ?? wanted, wanted);
    if (told < wanted) saysOwnLimit = true;
    longest = Math.max(longest, part.count);
    at += saysOwnLimit || !isNew ? Math.max(told, part.count) : longest;
    if (!hasMore || at >= end) return { items: [...items.values()], hasMore };
  }
}
