import { isObject } from '../../runtime/isObject.ts';
import { isChildCollection, type RecordValues } from '../../util/values.ts';

/** A service's answer to a request for a part of a list. */
export interface ListPart<Item> {
  readonly items: readonly Item[];
  /** Number of returned entries, including those that can't be used. */
  readonly count: number;
  /** Undefined if the service doesn't say. */
  readonly hasMore: boolean | undefined;
  /** Page size that the service reports. */
  readonly limit: number | undefined;
}

interface ListRange<Item> {
  readonly items: Item[];
  readonly hasMore: boolean;
}

/** Removes entries that aren't records, also from the child collections of each record. */
function removeEmptyEntries(items: readonly unknown[]): RecordValues[] {
  const records = items.filter(isObject);
  for (const record of records) {
    for (const value of Object.values(record)) {
      if (isChildCollection(value)) value.items = removeEmptyEntries(value.items);
    }
  }
  return records;
}

/**
 * Extracts a part of a list from the body of an answer. `offset` is the offset of the request. Undefined if the body
 * isn't a list.
 */
export function toListPart(body: unknown, offset: number): ListPart<RecordValues> | undefined {
  if (!isChildCollection(body)) return undefined;
  const { hasMore, limit, totalResults }: Record<string, unknown> = { ...body };
  const count = body.items.length;
  const isBeforeEnd = typeof totalResults === 'number' ? offset + count < totalResults : undefined;
  return {
    items: removeEmptyEntries(body.items),
    count,
    // Can be a string.
    hasMore: hasMore === undefined ? isBeforeEnd : String(hasMore) === 'true',
    limit: Number(limit) > 0 ? Number(limit) : undefined,
  };
}

/**
 * Reads all records between two positions of a list. Servers may use smaller pages than requested, and may omit some
 * records after selecting a page. Both look the same, and confusing them would skip records. So reading continues until
 * the end has definitely been passed. `keyOf` returns the key by which duplicates are removed.
 */
export async function readListRange<Item>(
  request: (offset: number, limit: number) => Promise<ListPart<Item>>,
  offset: number,
  limit: number,
  keyOf: (item: Item) => unknown,
): Promise<ListRange<Item>> {
  const items = new Map<unknown, Item>();
  const end = offset + limit;
  let largestCount = 0;
  let reportsPageSize = false;
  for (let position = offset; ; ) {
    const remaining = end - position;
    const part = await request(position, remaining);
    const previousSize = items.size;
    for (const item of part.items) {
      const key = keyOf(item) ?? item;
      if (!items.has(key)) items.set(key, item);
    }
    const hasNewItems = items.size > previousSize;
    const hasMore = part.hasMore ?? hasNewItems;
    const reportedLimit = Math.min(part.limit ?? remaining, remaining);
    if (reportedLimit < remaining) reportsPageSize = true;
    largestCount = Math.max(largestCount, part.count);
    position += reportsPageSize || !hasNewItems ? Math.max(reportedLimit, part.count) : largestCount;
    if (!hasMore || position >= end) return { items: [...items.values()], hasMore };
  }
}
