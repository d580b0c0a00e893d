import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { Entry } from './waitingWrites.ts';

/** One journey through the queue: what it was at the start, and what became of it since. */
export class Replay {
  /** The places of the writes that the server has got. */
  readonly done = new Set<number>();
  readonly #handled = new Set<number>();
  readonly #places: ReadonlyMap<number, number>;
  readonly #byRecord = new Map<number, Entry[]>();
  readonly #heldRecords = new Set<number>();

  constructor(
    readonly manager: PersistenceManager,
    /** All that waits, in its order. */
    readonly entries: readonly Entry[],
  ) {
    this.#places = new Map(entries.map(({ seqNo }, place) => [seqNo, place]));
    for (const entry of entries) {
      const known = this.#byRecord.get(entry.objId);
      if (known) known.push(entry);
      else this.#byRecord.set(entry.objId, [entry]);
    }
  }

  /** Whether it is still to be sent by this replay. */
  isOpen(entry: Entry): boolean {
    return !this.#handled.has(this.placeOf(entry)) && !this.#heldRecords.has(entry.objId);
  }

  placeOf({ seqNo }: Entry): number {
    return this.#places.get(seqNo) ?? -1;
  }

  /** All that waits for the entry's record, in its order. Calls for records that are not kept have nothing in common. */
  getWritesOfRecord(entry: Entry): readonly Entry[] {
    return entry.objId > 0 ? (this.#byRecord.get(entry.objId) ?? []) : [entry];
  }

  /** They are not sent by this replay again, whatever becomes of them. */
  markHandled(entries: readonly Entry[]): void {
    for (const entry of entries) this.#handled.add(this.placeOf(entry));
  }

  /** Lets the later writes of the record wait for another replay: they rest on this one. */
  hold({ objId }: Entry): void {
    if (objId > 0) this.#heldRecords.add(objId);
  }
}
