/*
 * Measures what encryption costs when 20,000 rows are written to a database and read from it. Both
 * sides run the same statements, and only the key passed to `open` differs. Writing starts from an
 * empty table each time, while reading shares one filled database per side.
 */
import { createBrowserPlatform, type Database } from 'platform';
import { measure } from './harness.ts';

const { databases } = await createBrowserPlatform();

/** Cached records in the app's format. */
const rows = Array.from({ length: 20_000 }, (_, index) => [
  `Account-${index}`,
  index * 997,
  JSON.stringify({ AccountName: `Meier & Sons ${index}`, City: 'Berlin', Revenue: index * 1.5, Owner: 'Kim Weber' }),
]);

/** The app's databases are encrypted. The baseline is the same database without encryption. */
type Side = 'work' | 'baseline';

async function open(name: string, side: Side): Promise<Database> {
  // Each side has its own database. For the baseline, spreading `false` adds no property, so no
  // key is passed.
  const database = await databases.open({ name: `${name}-${side}`, ...(side === 'work' && { key: 'bench' }) });
  // Removes rows that an earlier round left in a database of the same name.
  await database.execute('DROP TABLE IF EXISTS record');
  await database.execute('CREATE TABLE record (id INTEGER PRIMARY KEY, pri_key TEXT, timestamp INTEGER, data TEXT)');
  return database;
}

/**
 * One transaction holds all rows, so the time covers one commit instead of 20,000. The database
 * assigns `id`, which the statement leaves out.
 */
const write = (database: Database) =>
  database.transaction((tx) =>
    Promise.all(rows.map((row) => tx.execute('INSERT INTO record (pri_key, timestamp, data) VALUES (?, ?, ?)', row))),
  );

const read = (database: Database) => database.execute('SELECT * FROM record');

measure({
  name: 'database/write 20,000 rows',
  prepare: (side) => open('write', side),
  work: write,
  baseline: write,
  cleanUp: (database) => database.close(),
  goal: 1.35,
});

const filled: Partial<Record<Side, Promise<Database>>> = {};

async function fill(side: Side): Promise<Database> {
  const database = await open('read', side);
  await write(database);
  return database;
}

measure({
  name: 'database/read 20,000 rows',
  prepare: (side) => {
    // Reading doesn't change the table, so it is filled once per side and stays open for all
    // rounds.
    filled[side] ??= fill(side);
    return filled[side];
  },
  work: read,
  baseline: read,
  goal: 1.25,
});
