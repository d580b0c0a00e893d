/*
 * Compares the app's cache store with plain IndexedDB for writing 5,000 rows, reading 100 by key
 * and finding 100 by city. openOurs and openPlain wrap the two behind the same interface, so that
 * each measurement runs one function on both sides. Writing gets a new store each time, which is
 * closed and deleted afterwards. The two reading measurements share one filled store per side.
 */
import { openCacheStore } from 'app/dev/persist/samples/accountsCache.ts';
import { measure } from './harness.ts';

interface Row {
  readonly key: string;
  readonly value: { readonly name: string; readonly city: string; readonly revenue: number };
}

const rows: readonly Row[] = Array.from({ length: 5000 }, (_, index) => ({
  key: `account-${index}`,
  value: { name: `Meier & Sons ${index}`, city: index % 50 === 0 ? 'Cork' : 'Galway', revenue: index * 1.5 },
}));
/**
 * Every fiftieth row, which makes 100 keys from account-0 to account-4950. These are also the rows
 * in Cork, so reading and finding return the same rows.
 */
const someKeys = rows.filter((_, index) => index % 50 === 0).map(({ key }) => key);

/** Operations that both sides support. */
interface RowStore {
  write(rows: readonly Row[]): Promise<unknown>;
  readAll(keys: readonly string[]): Promise<readonly unknown[]>;
  findIn(city: string): Promise<readonly unknown[]>;
  close(): Promise<unknown>;
}

const resultOf = <Result>(request: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

/** Uses IndexedDB directly. */
async function openPlain(name: string): Promise<RowStore> {
  const opening = indexedDB.open(name);
  // Runs only when the database is new, so the name must not belong to an existing one without
  // this object store.
  opening.onupgradeneeded = () => opening.result.createObjectStore('rows', { keyPath: 'key' });
  const database = await resultOf(opening);
  const read = () => database.transaction('rows').objectStore('rows');
  return {
    write: (all) =>
      new Promise((resolve, reject) => {
        const transaction = database.transaction('rows', 'readwrite');
        // Waits for the whole transaction instead of each request, because rows are only stored
        // once it completes.
        transaction.oncomplete = resolve;
        transaction.onerror = reject;
        for (const row of all) transaction.objectStore('rows').put(row);
      }),
    readAll: (keys) => {
      const store = read();
      // Starts all requests at once in a single transaction, which would end if it had none left.
      // The results keep the order of the keys.
      return Promise.all(keys.map((key) => resultOf(store.get(key))));
    },
    findIn: async (city) => {
      // The object store has no index for cities, so all rows are read and then filtered.
      const all: readonly Row[] = await resultOf(read().getAll());
      return all.filter(({ value }) => value.city === city);
    },
    close: () => {
      // An open connection would block the deletion, so it is closed first.
      database.close();
      return resultOf(indexedDB.deleteDatabase(name));
    },
  };
}

async function openOurs(name: string): Promise<RowStore> {
  const store = await openCacheStore(name);
  return {
    write: (all) => store.upsertAll(all),
    readAll: (keys) => store.find({ selector: { key: { $in: keys } } }),
    findIn: (city) => store.find({ selector: { 'value.city': city } }),
    close: () => store.delete(),
  };
}

type Side = 'work' | 'baseline';

let count = 0;
/**
 * The counter gives each store a name of its own, so that a run never opens the rows of another.
 */
const open = (side: Side) => (side === 'work' ? openOurs : openPlain)(`bench-${side}-${count++}`);

const write = (store: RowStore) => store.write(rows);
const close = (store: RowStore) => store.close();

measure({
  name: 'persist/store 5,000 rows',
  rounds: 5,
  prepare: open,
  work: write,
  baseline: write,
  cleanUp: close,
  goal: 4.2,
});

const filledStores: Partial<Record<Side, Promise<RowStore>>> = {};

async function fill(side: Side): Promise<RowStore> {
  const store = await open(side);
  await write(store);
  return store;
}

function prepare(side: Side): Promise<RowStore> {
  // Each side is filled at its first use, and the second reading measurement finds the same store.
  filledStores[side] ??= fill(side);
  return filledStores[side];
}

const readSome = (store: RowStore) => store.readAll(someKeys);
measure({
  name: 'persist/read 100 of 5,000 rows by key',
  prepare,
  work: readSome,
  baseline: readSome,
  goal: 7.8,
});

const findSome = (store: RowStore) => store.findIn('Cork');
measure({
  name: 'persist/find 100 of 5,000 rows by a criterion',
  prepare,
  work: findSome,
  baseline: findSome,
  goal: 7.2,
});
