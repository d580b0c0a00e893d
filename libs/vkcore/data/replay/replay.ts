import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { Entry } from './waitingWrites.ts';

/**
 * One pass through the queue. Contains the writes that were pending when it began, and what has happened to them since.
 */
export class Replay {
  readonly #handled = new Set<number>();
  readonly #heldRecords = new Set<number>();

  constructor(
    readonly manager: PersistenceManager,
    /** All pending writes, in the order in which to send them. */
    readonly entries: readonly Entry[],
  ) {}

  /** Whether this replay can still send the write. */
  canStillSend({ seqNo, objId }: Entry): boolean {
    return !this.#handled.has(seqNo) && !this.#heldRecords.has(objId);
  }

  /**
   * Returns all pending writes of the entry's record, in order. Calls for records that aren't stored don't affect each
   * other.
   */
  getWritesOfRecord(entry: Entry): readonly Entry[] {
    return entry.objId > 0 ? this.entries.filter(({ objId }) => objId === entry.objId) : [entry];
  }

  /** Excludes writes from the rest of this replay, whatever their outcome. */
  markHandled(entries: readonly Entry[]): void {
    for (const { seqNo } of entries) this.#handled.add(seqNo);
  }

  /** Leaves later writes of the record to another replay, because they depend on this one. */
  hold({ objId }: Entry): void {
    if (objId > 0) this.#heldRecords.add(objId);
  }
}
