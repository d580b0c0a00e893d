import { Runtime } from '../runtime/runtime.ts';
import type { PersistenceManager } from './persistenceManager.ts';

/** Milliseconds after which a search service has heard of what became of a record. */
export const indexLag = 60_000;

export interface NewRecord {
  readonly objectType: string;
  readonly primaryKey: string;
  readonly savedAt: number;
}

/**
 * Records that the server has got from this device. Neither its search service nor an answer that was kept before knows them
 * yet, and a user who misses what they have saved saves it again.
 */
export class NewRecords {
  #records: Promise<readonly NewRecord[]> | undefined;

  static get current(): NewRecords {
    return Runtime.current.getOfUser(NewRecords);
  }

  /** Those that an answer of that time may lack, the latest first. */
  async getUnknownAt(time: number, manager: PersistenceManager): Promise<readonly NewRecord[]> {
    this.#records ??= manager.getCreatedRecords();
    try {
      return (await this.#records).filter(({ savedAt }) => time - savedAt < indexLag);
    } catch (error) {
      this.renew();
      throw error;
    }
  }

  /** To be called when there is another one. */
  renew(): void {
    this.#records = undefined;
  }
}
