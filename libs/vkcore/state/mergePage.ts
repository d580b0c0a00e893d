import { Constants } from '../constants/index.ts';
import type { CollectionOfRows } from '../model/collectionOfRows.ts';

/**
 * Adds a further page to the current rows. Records that are already there are replaced in place, new ones are appended.
 * Returns the current collection itself if the page is empty, unless the server reports that there are no more records.
 */
export function mergePage(current: CollectionOfRows | undefined, page: CollectionOfRows): CollectionOfRows {
  if (!current) return page;
  const isEnd = page.querySuccessful && page.source !== Constants.DATA_FETCH_SOURCE_LOCAL && !page.hasMore;
  if (page.rows.length === 0 && !(current.hasMore && isEnd)) return current;
  const merged = current.clone();
  const positions = new Map(merged.rows.map((row, index) => [row.getUniqueKey(), index]));
  for (const row of page.rows) {
    const key = row.getUniqueKey();
    const position = positions.get(key) ?? merged.rows.length;
    merged.rows[position] = row;
    positions.set(key, position);
  }
  merged.setHasMore(page.hasMore);
  // The request began before the end of the current rows, because the server may no longer list the saved records. If
  // the page contains only known records, the server still lists them, so the next request needs no overlap.
  if (merged.rows.length === current.rows.length) merged.savedKeys = [];
  const isLocalOnly = page.source === Constants.DATA_FETCH_SOURCE_LOCAL;
  if (page.end !== undefined) merged.end = page.end + (isLocalOnly ? 0 : merged.savedKeys.length);
  return merged;
}
