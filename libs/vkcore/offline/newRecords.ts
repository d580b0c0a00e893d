import { Runtime } from '../runtime/runtime.ts';

/** Milliseconds after which a search service has heard of a record. */
const patience = 60_000;

interface NewRecord {
  readonly objectType: string;
  readonly primaryKey: string;
  readonly savedAt: number;
}

/**
 * Records that the server has got from this device. Neither its search service nor an answer that was kept before knows them
 * yet, and a user who misses what they have saved saves it again.
 */
export class NewRecords {
  /** The latest first. */
  #records: readonly NewRecord[] = [];

  static get current(): NewRecords {
    return Runtime.current.getOfUser(NewRecords);
  }

  /** Those that an answer of that time may lack, the latest first. */
  getUnknownAt(time: number): readonly NewRecord[] {
    return this.#records.filter(({ savedAt }) => time - savedAt < patience);
  }

  add(objectType: string, primaryKey: string): void {
    this.#records = [{ objectType, primaryKey, savedAt: Date.now() }, ...this.#records];
  }
}
