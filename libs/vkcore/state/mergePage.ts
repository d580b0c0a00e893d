import { Constants } from '../constants/index.ts';
import type { CollectionOfRows } from '../model/collectionOfRows.ts';

/**
 * The rows held so far with a further page: a record that is held already is replaced in its place, a new one follows at
 * the end. A page without rows gives the held collection itself, unless the server says by it that there are no more.
 */
export function mergePage(held: CollectionOfRows | undefined, page: CollectionOfRows): CollectionOfRows {
  if (!held) return page;
  const isEnd = page.querySuccessful && page.source !== Constants.DATA_FETCH_SOURCE_LOCAL && !page.hasMore;
  if (page.getRowCount() === 0 && !(held.hasMore && isEnd)) return held;
  const merged = held.clone();
  const places = new Map(merged.rows.map((row, place) => [row.getUniqueKey(), place]));
  for (const row of page.rows) {
    const key = row.getUniqueKey();
    const place = places.get(key) ?? merged.rows.length;
    merged.rows[place] = row;
    places.set(key, place);
  }
  merged.setHasMore(page.getHasMore());
  // The server still lists what was written, so the next page is further on.
  if (merged.rows.length === held.rows.length) merged.written = [];
  const isOfDevice = page.source === Constants.DATA_FETCH_SOURCE_LOCAL;
  if (page.end !== undefined) merged.end = page.end + (isOfDevice ? 0 : merged.written.length);
  return merged;
}
