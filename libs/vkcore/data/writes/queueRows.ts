import type { Row } from '../../model/row.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { queueRow } from './queueRow.ts';

export interface RowWrite {
  readonly row: Row;
  readonly changes: ChangeTree;
}

/** Returns 0 for a single record. Random, so that it differs from the numbers of earlier runs of the app. */
export const createGroupNumber = (writes: readonly RowWrite[]): number =>
  writes.length > 1 ? Math.ceil(Math.random() * Number.MAX_SAFE_INTEGER) : 0;

/** Queues the changes of several records, to send them together. */
export async function queueRows(writes: readonly RowWrite[]): Promise<void> {
  const groupNumber = createGroupNumber(writes);
  for (const { row, changes } of writes) await queueRow(row, changes, { groupNumber, refresh: false });
  QueueAnnouncer.getInstance().announce();
}
