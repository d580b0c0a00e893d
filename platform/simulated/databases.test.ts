/*
 * Checks the simulated databases in three ways: against the shared cases, by killing a run at each
 * step of a transaction, and by opening files with two kinds of key. The kill test relies on the
 * phone keeping its files between runs, so that a new run can count what the killed one stored.
 */
import { expect, test } from 'vitest';
import { SqliteConnection } from '../databases/connection.ts';
import { databaseCases, runCase } from '../databases/databases.cases.ts';
import { functionsOf, loadSqlite } from '../databases/sqlite.ts';
import { SimulatedPhone } from './phone.ts';

test.each(databaseCases)('a simulated database $title', async (each) => {
  const { databases } = await new SimulatedPhone().start();
  expect(await runCase(each, databases)).toEqual(each.result);
});

test('a phone that is killed at any statement has stored the whole transaction or nothing', async () => {
  const phone = new SimulatedPhone();
  const open = async () => (await phone.start()).databases.open({ name: 'kill', key: 'secret' });
  const results = [];
  // Moves the kill one statement further each time, until the transaction finishes before the kill
  // is due.
  for (let statement = 1, isAnswered = false; !isAnswered; statement++) {
    const database = await open();
    await database.execute('CREATE TABLE IF NOT EXISTS item (name)');
    await database.execute('DELETE FROM item');
    // Requested after the set-up, so that the count starts at the first INSERT. The inserts are 1
    // to 3, and the commit counts once before and once after it takes effect, as 4 and 5. At 6,
    // nothing is left to kill.
    phone.kill(statement);
    const transaction = database.transaction(async (tx) => {
      for (const name of ['a', 'b', 'c']) await tx.execute('INSERT INTO item VALUES (?)', [name]);
      return true;
    });
    // The kill supplies the answer `false`, so the loop doesn't depend on a killed transaction
    // ever settling.
    isAnswered = await Promise.race([transaction, phone.killed.then(() => false)]);
    results.push([isAnswered, (await (await open()).execute('SELECT * FROM item')).rows.length]);
  }
  expect(results).toEqual([
    [false, 0],
    [false, 0],
    [false, 0],
    [false, 0], // before the commit took effect
    [false, 3], // after it took effect, but before the app got the answer
    [true, 3],
  ]);
});

test('opens files with a 32-byte key itself, or with the key that earlier releases derived from it', async () => {
  const sqlite = await loadSqlite();
  // 64 hexadecimal digits, which spell 32 bytes.
  const key = '0123456789abcdef'.repeat(4);
  const oldDatabase = new sqlite.oo1.DB({ filename: '/old', flags: 'c' });
  const bytes = sqlite.wasm.allocCString(key, false);
  // Passes the digits as text instead of the bytes they spell, which makes this the file with the
  // derived key.
  functionsOf(sqlite).sqlite3_key(Number(oldDatabase.pointer), bytes, key.length);
  oldDatabase.exec('CREATE TABLE item (name)');
  oldDatabase.close();
  for (const path of ['/old', '/new']) {
    SqliteConnection.open(sqlite, { path, key }).close();
    // Opened a second time to show that the file still accepts the same key after the first
    // opening.
    const reopened = SqliteConnection.open(sqlite, { path, key });
    expect(reopened.execute('SELECT name FROM sqlite_schema')).toMatchObject(
      path === '/old' ? [0, 0, ['name'], ['item']] : [0, 0],
    );
    reopened.close();
    // Changes only the first digit, so the key keeps its valid form but is wrong.
    expect(() => SqliteConnection.open(sqlite, { path, key: key.replace('0', '1') })).toThrow(
      expect.objectContaining({ code: 'wrong-key' }),
    );
  }
});
