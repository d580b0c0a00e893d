import type { Database, SqlRow } from 'platform';
import type { SimulatedPhone } from 'platform/simulated';
import { setLoadedDefinition } from '../definition/loadedDefinition.ts';
import type { TypeLibraryJson } from '../model/definitionJson.ts';
import { sampleLibrary } from '../model/library.testing.ts';
import { Runtime } from '../runtime/runtime.ts';
import { getDatabaseKey } from './db/databaseKey.ts';
import { PersistenceManager } from './persistenceManager.ts';

/** Starts the phone's next run, with a definition that has these types. */
export async function startSample(
  phone: SimulatedPhone,
  typeLib: TypeLibraryJson = sampleLibrary,
): Promise<PersistenceManager> {
  new Runtime(await phone.start()).start();
  setLoadedDefinition({ applicationId: 'sample', applicationVersion: '1', typeLib });
  return PersistenceManager.getInstance();
}

async function openFile(): Promise<Database> {
  const { key } = await getDatabaseKey();
  return Runtime.current.platform.databases.open({ name: 'Mobile.db', key });
}

/** Runs a statement directly on the database file, without any manager, and returns its rows. */
export async function runSql(sql: string): Promise<readonly SqlRow[]> {
  const database = await openFile();
  const { rows } = await database.execute(sql);
  await database.close();
  return rows;
}

const changingColumns = new Set(['timestamp', 'last_accessed']);

/** Returns the contents of all tables, except times and the last assigned ids. */
export async function readAll(): Promise<Readonly<Record<string, readonly object[]>>> {
  const database = await openFile();
  const { rows: tables } = await database.execute(
    "SELECT name FROM sqlite_schema WHERE type = 'table' AND name <> 'sqlite_sequence' ORDER BY name",
  );
  const contents = tables.map(async ({ name }) => {
    const { rows } = await database.execute(`SELECT * FROM "${name}"`);
    return [name, rows.map((row) => Object.entries(row).filter(([column]) => !changingColumns.has(column)))];
  });
  const all = Object.fromEntries(await Promise.all(contents));
  await database.close();
  return all;
}
