import { createTurns, type Platform, type SqlTransaction } from 'platform';
import type { MobileDatabase } from '../db/mobileDatabase.ts';
import { insert } from '../db/statements.ts';
import { textOf } from '../db/values.ts';
import { Locker } from './locker.ts';
import { filesOfParcel, packParcel, unpackParcel } from './parcel.ts';
import { RescueFile } from './rescueFile.ts';

type SealedParcel = { readonly owner: string; readonly sealed: string };

/** Keeps the parcel and removes the user's data. It does neither, and says so, unless `isCurrent`. */
type Exchange = (
  parcel: SealedParcel | undefined,
  isCurrent: (tx: SqlTransaction) => Promise<boolean>,
) => Promise<boolean>;

/**
 * The writes of users who signed out before the server had them. They wait here, sealed with a key of their owner's, until
 * that user comes back.
 *
 * One transaction decides whether a write is in the queue or parked. Its files are copied before that one, and removed from
 * where they were after it: whenever the app dies, they lie where the write will look for them.
 */
export class ParkedWrites {
  readonly #rescueFile: RescueFile;
  /** Two at a time would make two keys for one owner, or remove each other's files. */
  readonly #inTurn = createTurns();

  constructor(
    private readonly database: MobileDatabase,
    private readonly platform: Platform,
  ) {
    this.#rescueFile = new RescueFile(database, platform.files);
  }

  /** Puts aside what waits, in the transaction in which `empty` removes it. Without an owner, nothing is kept. */
  park(owner: string, empty: (tx: SqlTransaction) => Promise<unknown>): Promise<void> {
    return this.#setAside(owner, (parcel, isCurrent) =>
      this.#transaction('clearAllTables', async (tx) => {
        if (!(await isCurrent(tx))) return false;
        if (parcel) await tx.execute(...insert('parked_rows', parcel));
        await empty(tx);
        return true;
      }),
    );
  }

  /** The same for a database that cannot be emptied: a new one takes its place, with everybody's parked writes. */
  rescue(owner: string): Promise<void> {
    return this.#setAside(owner, async (parcel, isCurrent) => {
      await this.#rescueFile.write(parcel);
      if (!(await this.database.transaction('rescue', isCurrent))) return false;
      await this.database.recreate();
      await this.#rescueFile.putBack();
      return true;
    });
  }

  /** All of it happens in one transaction, so all later readers of the queue find them. */
  bringBackWrites(owner: string): Promise<void> {
    const locker = new Locker(this.platform, owner);
    return this.#inTurn(async () => {
      const isAllBack = await this.#transaction('bringBackWrites', async (tx) => {
        const sql = 'SELECT parcel_id, sealed FROM parked_rows WHERE owner = ? ORDER BY parcel_id';
        const { rows } = await tx.execute(sql, [owner]);
        let opened = 0;
        for (const { parcel_id: id = null, sealed } of rows) {
          const parcel = await locker.open(textOf(sealed) ?? '');
          if (!parcel) continue;
          await locker.restoreFiles(filesOfParcel(parcel));
          await unpackParcel(tx, parcel);
          await tx.execute('DELETE FROM parked_rows WHERE parcel_id = ?', [id]);
          opened++;
        }
        return opened === rows.length;
      });
      if (owner && isAllBack) await locker.removeCopies();
    });
  }

  /** Everybody's, with their files and keys. */
  discard(): Promise<void> {
    return this.#inTurn(async () => {
      await this.#rescueFile.remove();
      if (this.database.isOpen) await this.database.execute('discardParkedWrites', 'DELETE FROM parked_rows');
      await Locker.removeAll(this.platform);
    });
  }

  /** Sealing takes time, in which the database stays open to writes. Each of them makes it begin again. */
  #setAside(owner: string, exchange: Exchange): Promise<void> {
    const locker = owner ? new Locker(this.platform, owner) : undefined;
    const pack = async (tx: SqlTransaction) => locker && packParcel(tx);
    const findWaiting = () => this.database.transaction('parkWrites', pack);
    return this.#inTurn(async () => {
      let waiting = await findWaiting();
      let isExchanged: boolean;
      do {
        const sealed = waiting && (await locker?.seal(waiting, filesOfParcel(waiting)));
        const parcel = sealed ? { owner, sealed } : undefined;
        isExchanged = await exchange(parcel, async (tx) => (await pack(tx)) === waiting);
        if (isExchanged) await locker?.removeOriginals();
        waiting = await findWaiting();
      } while (!isExchanged || waiting);
    });
  }

  /** One that finds what a rescue has left. That gets a transaction of its own, and stays when `work` fails. */
  async #transaction<T>(operation: string, work: (tx: SqlTransaction) => Promise<T>): Promise<T> {
    const puttingBack = this.#rescueFile.putBack();
    const working = this.database.transaction(operation, (tx) => puttingBack.then(() => work(tx)));
    return (await Promise.all([working, puttingBack]))[0];
  }
}
