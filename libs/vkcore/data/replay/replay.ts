import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { Entry } from './waitingWrites.ts';

/** One pass through the queue: the writes at its start, and what has happened to them since. */
export class Replay {
  /** Indexes of the writes that the server has received. */
  readonly sentIndexes = new Set<number>();
  readonly #handled = new Set<number>();
  readonly #indexes: ReadonlyMap<number, number>;
  readonly #byRecord = new Map<number, Entry[]>();
  readonly #heldRecords = new Set<number>();

  constructor(
    readonly manager: PersistenceManager,
    /** All pending writes, in order. */
    readonly entries: readonly Entry[],
  ) {
    this.#indexes = new Map(entries.map(({ seqNo }, index) => [seqNo, index]));
    for (const entry of entries) {
      const recordWrites = this.#byRecord.get(entry.objId);
      if (recordWrites) recordWrites.push(entry);
      else this.#byRecord.set(entry.objId, [entry]);
    }
  }

  /** Whether this replay can still send the write. */
  canStillSend(entry: Entry): boolean {
    return !this.#handled.has(this.indexOf(entry)) && !this.#heldRecords.has(entry.objId);
  }

  indexOf({ seqNo }: Entry): number {
    return this.#indexes.get(seqNo) ?? -1;
  }

  /**
   * Returns all pending writes of the entry's record, in order. Calls for records that aren't stored don't affect each
   * other.
   */
  getWritesOfRecord(entry: Entry): readonly Entry[] {
    return entry.objId > 0 ? (this.#byRecord.get(entry.objId) ?? []) : [entry];
  }

  /** Excludes writes from the rest of this replay, whatever their outcome. */
  markHandled(entries: readonly Entry[]): void {
    for (const entry of entries) this.#handled.add(this.indexOf(entry));
  }

  /** Leaves later writes of the record to another replay, because they depend on this one. */
  hold({ objId }: Entry): void {
    if (objId > 0) this.#heldRecords.add(objId);
  }
}
