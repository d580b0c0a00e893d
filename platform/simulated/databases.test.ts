import { expect, test } from 'vitest';
import { databaseCases, runCase } from '../databases.cases.ts';
import { SimulatedPhone } from './phone.ts';

test.each(databaseCases)('a simulated database $title', async (each) => {
  const { databases } = await new SimulatedPhone().start();
  expect(await runCase(each, databases)).toEqual(each.result);
});

test('a phone killed at any statement finds all of a transaction at its next start, or nothing', async () => {
  const phone = new SimulatedPhone();
  const open = async () => (await phone.start()).databases.open({ name: 'kill', key: 'secret' });
  const found = [];
  for (let statement = 1, isAnswered = false; !isAnswered; statement++) {
    const database = await open();
    await database.execute('CREATE TABLE IF NOT EXISTS item (name)');
    await database.execute('DELETE FROM item');
    phone.kill(statement);
    const transaction = database.transaction(async (tx) => {
      for (const name of ['a', 'b', 'c']) await tx.execute('INSERT INTO item VALUES (?)', [name]);
      return true;
    });
    isAnswered = await Promise.race([transaction, phone.killed.then(() => false)]);
    found.push([isAnswered, (await (await open()).execute('SELECT * FROM item')).rows.length]);
  }
  expect(found).toEqual([
    [false, 0],
    [false, 0],
    [false, 0],
    [false, 0], // before the commit took effect
    [false, 3], // after it did, but before the app heard of it
    [true, 3],
  ]);
});
