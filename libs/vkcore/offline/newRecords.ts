import { Runtime } from '../runtime/runtime.ts';
import type { PersistenceManager } from './persistenceManager.ts';

/** Milliseconds after which a search service knows about a change to a record. */
export const indexLag = 60_000;

export interface NewRecord {
  readonly objectType: string;
  readonly primaryKey: string;
  readonly savedAt: number;
}

/**
 * Records that were created on this device and have reached the server. The search service and older cached answers
 * don't contain them yet, and users who miss a saved record save it again.
 */
export class NewRecords {
  #records: Promise<readonly NewRecord[]> | undefined;

  static get current(): NewRecords {
    return Runtime.current.getOfUser(NewRecords);
  }

  /** Returns the records that an answer from that time may lack, newest first. */
  async getMissingAt(time: number, manager: PersistenceManager): Promise<readonly NewRecord[]> {
    this.#records ??= manager.getCreatedRecords();
    try {
      return (await this.#records).filter(({ savedAt }) => time - savedAt < indexLag);
    } catch (error) {
      this.invalidate();
      throw error;
    }
  }

  /** Call this when another record has reached the server. */
  invalidate(): void {
    this.#records = undefined;
  }
}
