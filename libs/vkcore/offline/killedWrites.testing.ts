import { SimulatedPhone } from 'platform/simulated';
import { readAll, startSample } from './database.testing.ts';
import type { PersistenceManager } from './persistenceManager.ts';

type Work = (manager: PersistenceManager) => Promise<unknown>;

/**
 * Kills a phone at every statement of a write, one after another. Returns the database contents if the next start finds
 * only a part of the write. Undefined if it always finds all or nothing.
 *
 *     expect(await findHalfWrite(storeTwoContacts, (manager) => manager.deleteObject(contact))).toBeUndefined();
 */
export async function findHalfWrite(prepare: Work, write: Work): Promise<unknown> {
  const healthy = await startSample(new SimulatedPhone());
  await prepare(healthy);
  const before = JSON.stringify(await readAll());
  await write(healthy);
  const after = JSON.stringify(await readAll());
  if (before === after) throw new Error('The write changes nothing');

  const phone = new SimulatedPhone();
  let manager = await startSample(phone);
  await prepare(manager);
  for (let statement = 1; ; statement++) {
    phone.kill(statement);
    await Promise.race([write(manager), phone.killed]);
    manager = await startSample(phone);
    const found = JSON.stringify(await readAll());
    if (found === after) return undefined;
    if (found !== before) return JSON.parse(found);
  }
}
