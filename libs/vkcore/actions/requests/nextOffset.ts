import type { CollectionOfRows } from '../../model/collectionOfRows.ts';

interface NextPage {
  /** Offset of the next page on the server. */
  readonly offset: number;
  /** Offset under which the device has stored that page. */
  readonly storedOffset: number;
}

/**
 * Returns the offset of a list's next page. The number of rows would be wrong: pending writes add and remove rows, and
 * the server omits records that the user isn't allowed to see.
 * The user's writes may have removed records from the server's list, which moves all later records up. So the next page
 * begins earlier by the number of written records. Duplicates are merged.
 */
export function getNextPage(current: CollectionOfRows | undefined, pageSize: number): NextPage {
  const end = current?.end ?? (current?.rows.length ? pageSize : 0);
  return {
    offset: Math.max(0, end - (current?.savedKeys.length ?? 0)),
    storedOffset: Math.round(end / pageSize) * pageSize,
  };
}
