/*
 * Simulates phones whose database file is damaged, unreadable or rolled back, and checks which
 * pending writes survive and what loss is reported. A phone keeps its storage between runs, so the
 * tests with a manager write in one run, spoil the file through direct SQL, and start the next run
 * to see the recovery. The last two tests call the salvage step directly on a database whose
 * `execute` is made to fail, because they need exact control over which rows can be read.
 */
import { SimulatedPhone } from 'platform/simulated';
import { expect, it, vi } from 'vitest';
import { Runtime } from '../../runtime/runtime.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { readAll, runSql } from '../database.testing.ts';
import { PendingTransactionQDescrip } from '../descriptors/pendingTransactionQDescrip.ts';
import { type DatabaseLoss, reportDatabaseLoss } from '../hooks.ts';
import { PersistenceManager } from '../persistenceManager.ts';
import { rememberLastPendingWrite } from './lastWaitingWrite.ts';
import { readSalvage } from './salvage.ts';

/**
 * Each call is another run of the app on the same phone. The hook must be provided before the
 * manager is requested, since opening the database can already report a loss.
 */
async function start(phone: SimulatedPhone) {
  const runtime = new Runtime(await phone.start()).start();
  // Screens still ask for records while the loss is reported.
  const onLoss = vi.fn((_loss: DatabaseLoss) => void PersistenceManager.getInstance());
  runtime.provide(reportDatabaseLoss, onLoss);
  return { runtime, onLoss, manager: await PersistenceManager.getInstance() };
}

const write = (manager: PersistenceManager, primaryKey: string) =>
  manager.addToPendingTransactionQExclusiveLy(
    Object.assign(new PendingTransactionQDescrip(), {
      type: 'm',
      objectType: 'deals',
      primaryKey,
      modifiedPayload: {},
    }),
  );

/** Damages a table by pointing it to the root page of an index. */
async function damage(table: string): Promise<void> {
  const page = "(SELECT rootpage FROM sqlite_schema WHERE name = 'object_favourite')";
  await runSql('PRAGMA writable_schema = ON');
  await runSql(`UPDATE sqlite_schema SET rootpage = ${page} WHERE name = '${table}'`);
}

// Each case names the damaged table, the keys of the writes that remain, and whether the report
// must say that writes may be lost. Only damage to the queue itself costs writes; the draft
// survives both.
it.each([
  ['notifications', ['1', '2'], false],
  ['pending_transaction_q', [], true],
] as const)(
  'replaces the file and keeps the readable writes when "%s" is damaged',
  async (table, keys, mayHaveLostWrites) => {
    const phone = new SimulatedPhone();
    const first = await start(phone);
    for (const key of ['1', '2']) await write(first.manager, key);
    await first.manager.addDraft('note', 'half a sentence');
    await damage(table);

    const { runtime, manager, onLoss } = await start(phone);
    // The read that discovers the damage still rejects, although the file is replaced before the
    // error is passed on. The same manager then works on the new file.
    await expect(
      table === 'notifications' ? manager.getAllNotifications() : manager.getPendingTransactionQ(),
    ).rejects.toThrow('malformed');
    expect((await manager.getPendingTransactionQ()).map(({ primaryKey }) => primaryKey)).toEqual(keys);
    expect(await manager.getDrafts()).toEqual([{ key: 'note', data: 'half a sentence' }]);
    expect(onLoss.mock.calls).toEqual([[{ keptWrites: keys.length, mayHaveLostWrites }]]);
    expect(WebStoreFactory.getSessionStore().get('offline_readEnabled')).toBe('');
    // Numbering continues after the replacement: the new write gets 3 even if the queue came back
    // empty, so 1 and 2 aren't assigned twice.
    await write(manager, '3');
    expect((await manager.getPendingTransactionQ()).at(-1)?.seqNo).toBe(3);
    runtime.end();
  },
);

it('keeps the pending writes when the app is killed at any moment of the replacement', async () => {
  const phone = new SimulatedPhone();
  // Kills the app at statement 1, then 4, then 7, and so on, until a replacement finishes before
  // the kill.
  for (let statement = 1, isDone = false; !isDone; statement += 3) {
    const { manager } = await start(phone);
    // Only the first round writes. Later rounds must find the same write again, so it passes
    // through every interrupted replacement.
    if ((await manager.getPendingTransactionQ()).length === 0) await write(manager, '1');
    await damage('notifications');
    const next = await start(phone);
    phone.kill(statement);
    // Success and failure of the read both count as finished, because it rejects even after a
    // complete replacement.
    isDone = await Promise.race([
      next.manager.getAllNotifications().then(
        () => true,
        () => true,
      ),
      phone.killed.then(() => false),
    ]);
    const last = await start(phone);
    // If the kill came before the damaged file was removed, this read meets the damage again and
    // starts another replacement, so its error is expected.
    await last.manager.getAllNotifications().catch(() => {});
    expect((await last.manager.getPendingTransactionQ()).map(({ primaryKey }) => primaryKey)).toEqual(['1']);
  }
});

// The number stored outside is 2. With `seq` set back to 1, 1 < 2 reveals a loss with one write
// kept. Otherwise `seq` is still 2 after row 2 is deleted, as for a write that was sent, and
// nothing is reported.
it.each([
  {
    state: 'returned to an earlier state',
    sql: 'UPDATE sqlite_sequence SET seq = 1',
    losses: [[{ keptWrites: 1, mayHaveLostWrites: true }]],
  },
  { state: 'is ahead of the number stored outside', sql: 'SELECT 1', losses: [] },
])('reports lost writes, and only those, when the database $state', async ({ sql, losses }) => {
  const phone = new SimulatedPhone();
  const { manager } = await start(phone);
  await write(manager, '1');
  await write(manager, '2');
  rememberLastPendingWrite(await manager.getPendingTransactionQ());
  await runSql('DELETE FROM pending_transaction_q WHERE seq_no = 2');
  await runSql(sql);
  expect((await start(phone)).onLoss.mock.calls).toEqual(losses);
  // Reporting a loss forgets the stored number, so the following run stays silent.
  expect((await start(phone)).onLoss.mock.calls).toEqual([]);
});

it("starts with an empty database when the file can't be read at all", async () => {
  const phone = new SimulatedPhone();
  const platform = await phone.start();
  await (await platform.databases.open({ name: 'Mobile.db', key: 'of somebody else' })).execute(
    'CREATE TABLE item (name)',
  );
  // With a key in the keychain, the file counts as one that had been in use. Without it, a new key
  // would be created and no loss reported.
  await platform.keychain.set('Mobile.db', 'database', 'ab'.repeat(32));
  const { runtime, onLoss } = await start(phone);
  expect(onLoss.mock.calls).toEqual([[{ keptWrites: 0, mayHaveLostWrites: true }]]);
  expect((await readAll()).pending_transaction_q).toEqual([]);
  runtime.end();
});

it('gives up early on a database file without readable rows', async () => {
  const { databases } = await new SimulatedPhone().start();
  const database = await databases.open({ name: 'Mobile.db', key: 'any' });
  const execute = vi.spyOn(database, 'execute').mockRejectedValue(new Error('database disk image is malformed'));
  expect(await readSalvage(database)).toMatchObject({ rows: { pending_transaction_q: [] }, isPartial: true });
  // Salvage has to stop searching for rows after a bounded number of failed statements.
  expect(execute.mock.calls.length).toBeLessThan(3000);
});

// The numbers are the first and last unreadable `seq_no`. The queue holds 49,951 to 50,000, so
// damage up to 49,960 leaves 49,961 to 50,000.
it.each([
  ['the first page', 1, 49_960],
  ['the last page', 49_990, 60_000],
  ['a page in the middle', 49_970, 49_979],
])('finds the few writes left in a queue that has had many, except those on %s', async (_, first, last) => {
  const { databases } = await new SimulatedPhone().start();
  const database = await databases.open({ name: 'Queue.db', key: 'any' });
  await database.execute('CREATE TABLE pending_transaction_q (seq_no INTEGER PRIMARY KEY AUTOINCREMENT, pri_key)');
  const numbers = Array.from({ length: 50 }, (_, index) => 49_951 + index);
  for (const number of numbers) await database.execute('INSERT INTO pending_transaction_q VALUES (?, 1)', [number]);
  // Bound before the spy replaces it; otherwise the mock would call itself.
  const execute = database.execute.bind(database);
  vi.spyOn(database, 'execute').mockImplementation(async (sql, params) => {
    const answer = await execute(sql, params);
    // One unreadable row fails the whole statement, so readable neighbours are found only by
    // asking for smaller ranges.
    const isDamaged = answer.rows.some(({ seq_no }) => Number(seq_no) >= first && Number(seq_no) <= last);
    // Reading an empty range below the first page reads that page, too.
    const isBefore = first === 1 && /BETWEEN/.test(sql) && Number(params?.[0]) <= last;
    if (isDamaged || isBefore) throw new Error('database disk image is malformed');
    return answer;
  });
  const { rows } = await readSalvage(database);
  const readableNumbers = numbers.filter((number) => number < first || number > last);
  expect(rows.pending_transaction_q.map(({ seq_no }) => seq_no)).toEqual(readableNumbers);
});
