import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';

interface NextPage {
  /** Where to go on at the server. */
  readonly offset: number;
  /** Where the device keeps the page that was seen there before. */
  readonly keptOffset: number;
}

/**
 * Where the next page of a list begins. Waiting writes have brought records into the list and out of it that the server
 * places elsewhere, so whole pages count. What the user wrote meanwhile may have left the server's list, and all that
 * followed has moved up: going back as far leaves no gap, and records that come twice are merged.
 */
export function getNextPage(held: CollectionOfRows | undefined, pageSize: number): NextPage {
  const sent = held?.getRows().filter((row) => !isLocalPrimaryKey(row.getPrimaryKeyValue())) ?? [];
  const written = held?.written ?? [];
  const seen = new Set([...sent.map((row) => row.getUniqueKey()), ...written]).size;
  if (seen === 0) return { offset: 0, keptOffset: 0 };
  const keptOffset = Math.max(1, Math.round(seen / pageSize)) * pageSize;
  const offset = written.length > 0 ? Math.max(0, Math.min(keptOffset, seen) - written.length) : keptOffset;
  return { offset, keptOffset };
}
