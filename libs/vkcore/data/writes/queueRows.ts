import type { Row } from '../../model/row.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { queueRow } from './queueRow.ts';

export interface RowWrite {
  readonly row: Row;
  readonly changes: ChangeTree;
}

/** Numbers contain the time, so that they differ from those of earlier runs of the app. */
class GroupNumbers {
  #lastNumber = 0;

  next(): number {
    this.#lastNumber = Math.max(Date.now(), this.#lastNumber + 1);
    return this.#lastNumber;
  }
}

/** Returns 0 for a single record. */
export const nextGroupNumber = (writes: readonly RowWrite[]): number =>
  writes.length > 1 ? Runtime.current.get(GroupNumbers).next() : 0;

/** Queues the changes of several records, to send them together. */
export async function queueRows(writes: readonly RowWrite[]): Promise<void> {
  const groupNumber = nextGroupNumber(writes);
  for (const { row, changes } of writes) await queueRow(row, changes, { groupNumber, refresh: false });
  QueueAnnouncer.getInstance().announce();
}
