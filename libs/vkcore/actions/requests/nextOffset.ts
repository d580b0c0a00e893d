import type { CollectionOfRows } from '../../model/collectionOfRows.ts';

interface NextPage {
  /** Where to go on at the server. */
  readonly offset: number;
  /** Where the device keeps the page that was seen there before. */
  readonly keptOffset: number;
}

/**
 * Where the next page of a list begins. How many records are held does not tell: waiting writes have brought some into the
 * list and out of it, and the server leaves out those that the user may not see. What the user wrote meanwhile may have left
 * the server's list, and all that followed has moved up: going back as far leaves no gap, and records that come twice are
 * merged.
 */
export function getNextPage(held: CollectionOfRows | undefined, pageSize: number): NextPage {
  const end = held?.end ?? (held?.rows.length ? pageSize : 0);
  return {
    offset: Math.max(0, end - (held?.written.length ?? 0)),
    keptOffset: Math.round(end / pageSize) * pageSize,
  };
}
