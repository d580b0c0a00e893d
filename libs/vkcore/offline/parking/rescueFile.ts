import type { FilePlace, Files, SqlTransaction } from 'platform';
import { unlessMissing } from '../../stores/fileStore.ts';
import type { MobileDatabase } from '../db/mobileDatabase.ts';

const place: FilePlace = { root: 'data', path: 'rescuedWrites.json' };

/** Carries everybody's sealed writes from a database that has to go into the next one, also when the app dies between them. */
export class RescueFile {
  constructor(
    private readonly database: MobileDatabase,
    private readonly files: Files,
  ) {}

  /** With the parcel that the database could not take any more. */
  async write(added: { readonly owner: string; readonly sealed: string } | undefined): Promise<void> {
    const { rows } = await this.database.execute('rescue', 'SELECT owner, sealed FROM parked_rows ORDER BY parcel_id');
    const parcels = added ? [...rows, added] : rows;
    if (parcels.length === 0) return;
    const ids = await this.database.execute('rescue', 'SELECT name, seq FROM sqlite_sequence');
    await this.files.write(place, JSON.stringify({ parcels, ids: ids.rows }));
  }

  /** Takes in the file, if there is one. */
  async putBack(): Promise<void> {
    const isFound = await this.database.transaction('rescue', async (tx) => {
      const rescued = await unlessMissing(this.files.readText(place));
      if (rescued) await takeIn(tx, rescued);
      return rescued !== undefined;
    });
    if (isFound) await this.remove();
  }

  async remove(): Promise<void> {
    await unlessMissing(this.files.remove(place));
  }
}

async function takeIn(tx: SqlTransaction, rescued: string): Promise<void> {
  // A database that has ever counted writes is the old one, or has got these already.
  const { rows } = await tx.execute("SELECT 1 FROM sqlite_sequence WHERE name = 'pending_transaction_q'");
  if (rows.length > 0) return;
  const ids = "SELECT value ->> 'name' AS name, value ->> 'seq' AS seq FROM json_each(?, '$.ids')";
  await Promise.all([
    tx.execute(
      `INSERT INTO parked_rows (owner, sealed)
          SELECT value ->> 'owner', value ->> 'sealed' FROM json_each(?, '$.parcels')`,
      [rescued],
    ),
    // No record may get an id that these writes know.
    tx.execute(`DELETE FROM sqlite_sequence WHERE name IN (SELECT name FROM (${ids}))`, [rescued]),
    tx.execute(`INSERT INTO sqlite_sequence (name, seq) ${ids}`, [rescued]),
  ]);
}
