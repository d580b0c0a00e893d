import type { FilePlace, Files, SqlTransaction } from 'platform';
import { undefinedIfMissing } from '../../stores/fileStore.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';

const rescueFile: FilePlace = { root: 'data', path: 'rescuedWrites.json' };

/**
 * Moves the encrypted writes of all users from a database that must be replaced to the next one. They survive if the
 * app dies in between.
 */
export class RescueFile {
  constructor(
    private readonly database: MobileDatabase,
    private readonly files: Files,
  ) {}

  /** Writes the parcels of the old database to the file, and `newParcel`, which that database couldn't store. */
  async write(newParcel: { readonly owner: string; readonly sealed: string } | undefined): Promise<void> {
    const { rows } = await this.database.execute('rescue', 'SELECT owner, sealed FROM parked_rows ORDER BY parcel_id');
    const parcels = newParcel ? [...rows, newParcel] : rows;
    if (parcels.length === 0) return;
    const ids = await this.database.execute('rescue', 'SELECT name, seq FROM sqlite_sequence');
    await this.files.write(rescueFile, JSON.stringify({ parcels, ids: ids.rows }));
  }

  /** Restores the writes from the file, if there is one. */
  async restore(): Promise<void> {
    const isFound = await this.database.transaction('rescue', async (tx) => {
      const rescued = await undefinedIfMissing(this.files.readText(rescueFile));
      if (rescued) await restoreRescuedWrites(tx, rescued);
      return rescued !== undefined;
    });
    if (isFound) await this.remove();
  }

  async remove(): Promise<void> {
    await undefinedIfMissing(this.files.remove(rescueFile));
  }
}

async function restoreRescuedWrites(tx: SqlTransaction, rescued: string): Promise<void> {
  // A database that has assigned numbers to writes is still the old one, or already has these writes.
  const { rows } = await tx.execute("SELECT 1 FROM sqlite_sequence WHERE name = 'pending_transaction_q'");
  if (rows.length > 0) return;
  const ids = "SELECT value ->> 'name' AS name, value ->> 'seq' AS seq FROM json_each(?, '$.ids')";
  await Promise.all([
    tx.execute(
      `INSERT INTO parked_rows (owner, sealed)
          SELECT value ->> 'owner', value ->> 'sealed' FROM json_each(?, '$.parcels')`,
      [rescued],
    ),
    // New records must not get ids that these writes refer to.
    tx.execute(`DELETE FROM sqlite_sequence WHERE name IN (SELECT name FROM (${ids}))`, [rescued]),
    tx.execute(`INSERT INTO sqlite_sequence (name, seq) ${ids}`, [rescued]),
  ]);
}
