import type { Row } from '../../model/row.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { isInChat, updateInChat } from '../context/savedRecords.ts';
import { fetchDetailRow } from './queries.ts';

/**
 * Updates a record that the chat has shown before, because other users can have changed it since. Returns false if it
 * no longer exists.
 */
export async function refreshShown(row: Row): Promise<boolean> {
  if (!isInChat(row) || isLocalPrimaryKey(row.getPrimaryKeyValue())) return true;
  const [current] = (await fetchDetailRow(row.currentValues, row._getResourceName())).rows;
  if (current) updateInChat(current);
  return current !== undefined;
}
