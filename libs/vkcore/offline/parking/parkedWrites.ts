import { createTaskQueue, type Platform, type SqlTransaction } from 'platform';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { insert } from '../db/statements.ts';
import { textOf } from '../db/values.ts';
import { exportPendingWrites, findReferencedFiles, importPendingWrites } from './parcel.ts';
import { ParkedFiles } from './parkedFiles.ts';
import { RescueFile } from './rescueFile.ts';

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
  readonly #rescueFile: RescueFile;
  /** Parallel runs could create two keys for one owner, or remove each other's files. */
  readonly #enqueue = createTaskQueue();

  constructor(
    private readonly database: MobileDatabase,
    private readonly platform: Platform,
  ) {
    this.#rescueFile = new RescueFile(database, platform.files);
  }

  /**
   * Parks the pending writes in the same transaction in which `removeData` removes them. Without an owner, they are lost.
   */
  park(owner: string, removeData: (tx: SqlTransaction) => Promise<unknown>): Promise<void> {
    return this.#setAside(owner, (parcel, isCurrent) =>
      this.#transaction('clearAllTables', async (tx) => {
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
      await this.#rescueFile.write(parcel);
      if (!(await this.database.transaction('rescue', isCurrent))) return false;
      await this.database.recreate();
      await this.#rescueFile.restore();
      return true;
    });
  }

  /** Restores all writes in one transaction, so that later readers of the queue find them. */
  bringBackWrites = (owner: string): Promise<void> => {
    const parkedFiles = new ParkedFiles(this.platform, owner);
    return this.#enqueue(async () => {
      const areAllRestored = await this.#transaction('bringBackWrites', async (tx) => {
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
      await this.#rescueFile.remove();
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

  /**
   * Runs a transaction after restoring writes from the rescue file, if there is one. They are restored in a separate
   * transaction, which isn't undone if `work` fails.
   */
  async #transaction<T>(operation: string, work: (tx: SqlTransaction) => Promise<T>): Promise<T> {
    const restoring = this.#rescueFile.restore();
    const transaction = this.database.transaction(operation, (tx) => restoring.then(() => work(tx)));
    return (await Promise.all([transaction, restoring]))[0];
  }
}
