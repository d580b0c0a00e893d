import type { Row } from '../../model/row.ts';
import { QueueAnnouncer } from '../../offline/overlay/queueAnnouncer.ts';
import { Runtime } from '../../runtime/runtime.ts';
import type { ChangeTree } from '../../util/changes.ts';
import { queueRow } from './queueRow.ts';

/** One record of a save, with what the user changed of it. */
export interface RowWrite {
  readonly row: Row;
  readonly changes: ChangeTree;
}

/** Made of the time, to differ from those of earlier runs. */
class GroupNumbers {
  #last = 0;

  next(): number {
    this.#last = Math.max(Date.now(), this.#last + 1);
    return this.#last;
  }
}

/** 0 for a single record. */
export const nextGroupNumber = (writes: readonly RowWrite[]): number =>
  writes.length > 1 ? Runtime.current.get(GroupNumbers).next() : 0;

/** Lets the changes of several records wait for the server, which will get them together. */
export async function queueRows(writes: readonly RowWrite[], wasSent = false): Promise<void> {
  const groupNumber = nextGroupNumber(writes);
  for (const { row, changes } of writes) await queueRow(row, changes, { groupNumber, wasSent, refresh: false });
  QueueAnnouncer.getInstance().announce();
}
