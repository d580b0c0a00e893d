import { createTaskQueue, type Platform, type SqlTransaction } from 'platform';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import type { Salvage } from '../db/salvage.ts';
import { insert } from '../db/statements.ts';
import { textOf } from '../db/values.ts';
import { exportPendingWrites, findReferencedFiles, importPendingWrites } from './parcel.ts';
import { ParkedFiles } from './parkedFiles.ts';

/** A user's pending writes, encrypted with that user's key. */
type SealedParcel = { readonly owner: string; readonly sealed: string };

/**
 * Stores the parcel and removes the user's data, but only if `isCurrent` finds that no pending write has changed since
 * they were encrypted. Returns whether it did.
 */
type Exchange = (
  parcel: SealedParcel | undefined,
  isCurrent: (tx: SqlTransaction) => Promise<boolean>,
) => Promise<boolean>;

/**
 * Writes of users who signed out before the server received them. They are encrypted with their owner's key, and stay
 * here until that user signs in again.
 *
 * One transaction decides whether a write is in the queue or parked. Its files are copied before that transaction, and
 * the originals removed after it, so that the write finds its files whenever the app dies.
 */
export class ParkedWrites {
  /** Parallel runs could create two keys for one owner, or remove each other's files. */
  readonly #enqueue = createTaskQueue();

  constructor(
    private readonly database: MobileDatabase,
    private readonly platform: Platform,
  ) {}

  /**
   * Parks the pending writes in the same transaction in which `removeData` removes them. Without an owner, they are lost.
   */
  park(owner: string, removeData: (tx: SqlTransaction) => Promise<unknown>): Promise<void> {
    return this.#setAside(owner, (parcel, isCurrent) =>
      this.database.transaction('clearAllTables', async (tx) => {
        if (!(await isCurrent(tx))) return false;
        if (parcel) await tx.execute(...insert('parked_rows', parcel));
        await removeData(tx);
        return true;
      }),
    );
  }

  /**
   * Like `park`, for a database that can't be emptied: replaces it with a new one, which gets the parked writes of all
   * users.
   */
  rescue(owner: string): Promise<void> {
    return this.#setAside(owner, async (parcel, isCurrent) => {
      const rows = await this.database.transaction('rescue', async (tx) =>
        (await isCurrent(tx)) ? readParkedRows(tx, parcel) : undefined,
      );
      if (rows) await this.database.recreate({ rows, isPartial: false });
      return rows !== undefined;
    });
  }

  /** Restores all writes in one transaction, so that later readers of the queue find them. */
  bringBackWrites = (owner: string): Promise<void> => {
    const parkedFiles = new ParkedFiles(this.platform, owner);
    return this.#enqueue(async () => {
      const areAllRestored = await this.database.transaction('bringBackWrites', async (tx) => {
        const sql = 'SELECT parcel_id, sealed FROM parked_rows WHERE owner = ? ORDER BY parcel_id';
        const { rows } = await tx.execute(sql, [owner]);
        let restoredCount = 0;
        for (const { parcel_id: id = null, sealed } of rows) {
          const parcel = await parkedFiles.open(textOf(sealed) ?? '');
          if (!parcel) continue;
          await parkedFiles.restoreFiles(findReferencedFiles(parcel));
          await importPendingWrites(tx, parcel);
          await tx.execute('DELETE FROM parked_rows WHERE parcel_id = ?', [id]);
          restoredCount++;
        }
        return restoredCount === rows.length;
      });
      if (owner && areAllRestored) await parkedFiles.removeCopies();
    });
  };

  /** Removes the parked writes of all users, with their files and keys. */
  discard(): Promise<void> {
    return this.#enqueue(async () => {
      if (this.database.isOpen) await this.database.execute('discardParkedWrites', 'DELETE FROM parked_rows');
      await ParkedFiles.removeAll(this.platform);
    });
  }

  /** Encrypts the pending writes, then calls `exchange`. Starts again if new writes were stored in the meantime. */
  #setAside(owner: string, exchange: Exchange): Promise<void> {
    const parkedFiles = owner ? new ParkedFiles(this.platform, owner) : undefined;
    const exportWrites = async (tx: SqlTransaction) => parkedFiles && exportPendingWrites(tx);
    const readPendingWrites = () => this.database.transaction('parkWrites', exportWrites);
    return this.#enqueue(async () => {
      let pendingWrites = await readPendingWrites();
      let isExchanged: boolean;
      do {
        const sealed = pendingWrites && (await parkedFiles?.seal(pendingWrites, findReferencedFiles(pendingWrites)));
        const parcel = sealed ? { owner, sealed } : undefined;
        isExchanged = await exchange(parcel, async (tx) => (await exportWrites(tx)) === pendingWrites);
        if (isExchanged) await parkedFiles?.removeOriginals();
        pendingWrites = await readPendingWrites();
      } while (!isExchanged || pendingWrites);
    });
  }
}

/** Returns the parked writes of all users, including `newParcel`, which the database can't store. */
async function readParkedRows(tx: SqlTransaction, newParcel: SealedParcel | undefined): Promise<Salvage['rows']> {
  const parcels = await tx.execute('SELECT owner, sealed FROM parked_rows ORDER BY parcel_id');
  // New records must not get ids that these writes refer to.
  const ids = await tx.execute('SELECT * FROM sqlite_sequence');
  const parked_rows = newParcel ? [...parcels.rows, newParcel] : parcels.rows;
  return { parked_rows, sqlite_sequence: ids.rows, pending_transaction_q: [] };
}
