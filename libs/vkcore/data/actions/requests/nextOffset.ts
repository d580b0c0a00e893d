import type { CollectionOfRows } from '../../../model/collectionOfRows.ts';
import { isLocalPrimaryKey } from '../../../util/keys.ts';

/**
 * Where the next page of a list begins. Whole pages count: waiting writes have brought records into the list and out of it
 * that the server places elsewhere.
 */
export function getNextOffset(held: CollectionOfRows | undefined, pageSize: number): number {
  const sent = held?.getRows().filter((row) => !isLocalPrimaryKey(row.getPrimaryKeyValue())).length ?? 0;
  return sent === 0 ? 0 : Math.max(1, Math.round(sent / pageSize)) * pageSize;
}
