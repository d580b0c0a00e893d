/*
 * Runs prepareTables on a simulated phone's database, first with the current tables, then with
 * extended ones, and checks that a queued write survives each reopening.
 */
import { SimulatedPhone } from 'platform/simulated';
import { expect, it } from 'vitest';
import { prepareTables, tables } from './schema.ts';

const { pending_transaction_q: queue } = tables;

/** Changes that a later release may make. */
const next = {
  ...tables,
  pending_transaction_q: {
    columns: { ...queue.columns, status: 'INTEGER NOT NULL DEFAULT 0', reason: 'TEXT' },
    indexes: { ...queue.indexes, pending_transaction_q_status: '(status)' },
  },
  added: { columns: { name: 'TEXT PRIMARY KEY' } },
};

it('opens the database of an earlier release, and keeps its pending writes', async () => {
  const phone = new SimulatedPhone();
  const open = async () => (await phone.start()).databases.open({ name: 'Mobile.db', key: 'any' });
  const first = await open();
  expect(await first.transaction((tx) => prepareTables(tx))).toBe(true);
  await first.execute("INSERT INTO pending_transaction_q (pri_key) VALUES ('7')");

  // The first pass adds the columns, index and table. The second must add nothing, because SQLite
  // refuses a column that already exists. The third uses the older schema again, which leaves the
  // extra columns in place.
  for (const schema of [next, next, tables]) {
    const database = await open();
    expect(await database.transaction((tx) => prepareTables(tx, schema))).toBe(false);
    const { rows } = await database.execute('SELECT seq_no, pri_key, status, reason FROM pending_transaction_q');
    expect(rows).toEqual([{ seq_no: 1, pri_key: '7', status: 0, reason: null }]);
    // INDEXED BY makes the statement fail if the index doesn't exist.
    await database.execute(
      'SELECT 1 FROM pending_transaction_q INDEXED BY pending_transaction_q_status WHERE status = 1',
    );
  }
});
