import type { CollectionOfRows } from '../../model/collectionOfRows.ts';

interface NextPage {
  /** Offset of the next page on the server. */
  readonly offset: number;
  /** Offset under which the device has stored that page. */
  readonly storedOffset: number;
}

/**
 * Returns the offset of a list's next page. It can't be the number of rows: pending writes add and remove some, and the
 * server omits records that the user isn't allowed to see. Records that the user has written since may have left the
 * server's list, so that all later ones have moved up. Going back by their number leaves no gap, and duplicates are
 * merged.
 */
export function getNextPage(current: CollectionOfRows | undefined, pageSize: number): NextPage {
  const end = current?.end ?? (current?.rows.length ? pageSize : 0);
  return {
    offset: Math.max(0, end - (current?.savedKeys.length ?? 0)),
    storedOffset: Math.round(end / pageSize) * pageSize,
  };
}
