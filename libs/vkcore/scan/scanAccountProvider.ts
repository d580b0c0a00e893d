/*
 * Looks up the account for a company name and city. The name is converted to a search text for the
 * query, but `matchCompany` compares the rows with the name and city as they were passed in.
 * Stored records come first, and the server's rows go through the same match if those yield no
 * account. A missing page counts as one without rows, so it ends in "no match" and not in an
 * error.
 */
import { DataManager } from '../data/manager/dataManager.ts';
import { isOffline } from '../device/deviceInfoProvider.ts';
import { orElse } from '../log/attempts.ts';
import type { CollectionOfRows } from '../model/collectionOfRows.ts';
import { Runtime } from '../runtime/runtime.ts';
import { withTimeLimit } from '../runtime/wait.ts';
import { matchCompany, toCompanyName } from './matchCompany.ts';

export interface ScanAccount {
  readonly accountName: string;
  /**
   * Primary key of the account's row, as text.
   */
  readonly accountPartyId: string;
  readonly accountPartyNumber: string;
}

/** Milliseconds to wait for the server to find the company. */
const searchTimeout = 6_000;
/**
 * Passed to both searches. An account that isn't among the returned rows can't be matched.
 */
const limit = 25;

/** Finds the account of a card's company. */
export class ScanAccountProvider {
  static getInstance(): ScanAccountProvider {
    return Runtime.current.get(ScanAccountProvider);
  }

  /** Searches the device first, then the server. Undefined if there is no such account, or more than one. */
  async fetchAccountRecord(name: string, city: string, _state: string): Promise<ScanAccount | undefined> {
    const text = toCompanyName(name);
    const manager = new DataManager();
    const match = (page: CollectionOfRows | undefined) => {
      const rows = page?.rows ?? [];
      const companies = rows.map((row) => ({
        row,
        name: String(row.get('OrganizationName') ?? ''),
        city: String(row.get('City') ?? ''),
      }));
      return matchCompany({ name, city }, companies);
    };
    const localSearch = orElse('Failed to search the accounts on the device: ', undefined, () =>
      manager.searchStoredRecords({ searchText: text, resources: ['accounts'], limit }),
    );
    // `??` evaluates its right side only if the left one is empty, so a match on the device saves
    // the request to the server.
    const account = match(await localSearch) ?? match(await this.#searchServer(manager, text));
    if (!account) return undefined;
    return {
      accountName: account.name,
      accountPartyId: String(account.row.getPrimaryKeyValue()),
      accountPartyNumber: String(account.row.get('PartyNumber') ?? ''),
    };
  }

  async #searchServer(manager: DataManager, text: string): Promise<CollectionOfRows | undefined> {
    // Without a connection the result is the same as for a server that finds nothing.
    if (isOffline()) return undefined;
    const answer = orElse('Failed to search the accounts on the server: ', undefined, () =>
      manager.searchByText({ searchText: text, resources: ['accounts'], limit }),
    );
    return withTimeLimit(answer, searchTimeout, Runtime.current.ended);
  }
}
