/*
 * Compares the core's offline storage with plain tables that hold the same 20,000 accounts, for
 * storing, reading, querying and searching. `fillCore` and `fillPlainTables` run once, and all
 * measurements share the result through `databases`. Each preparation also creates a new revision
 * of the last page, which the storing measurement writes over the previous one. The revision only
 * changes `NextStep`, which neither the query nor the search uses, so their results stay the same
 * whatever was stored before.
 */
import { applicationDefinition, createDemoData } from 'definition';
import { createBrowserPlatform, type Database } from 'platform';
import { actions, type model, offline, services, startCore, state, util, webstore } from 'vkcore';
import { measure } from './harness.ts';

const platform = await createBrowserPlatform();

const cachedRecords = 20_000;
const pendingWrites = 500;
const pageLength = 200;
const pages = cachedRecords / pageLength;
const url = (page: number) => `https://crm.example/accounts?page=${page}`;

const samples = createDemoData({ accounts: 100 }).accounts ?? [];

/** Returns a page of accounts as the server sends it. Each revision changes all accounts. */
function accountsOf(page: number, revision = 0) {
  return Array.from({ length: pageLength }, (_, position) => {
    // Numbers the accounts across all pages, so page 99 has 19,800 to 19,999. The samples repeat,
    // but ids and names don't.
    const PartyId = page * pageLength + position;
    const sample = samples[PartyId % samples.length];
    const City = String(sample?.City);
    // The sample comes first, so that the fields after it replace its own.
    return { ...sample, PartyId, City, OrganizationName: `Company ${PartyId}`, NextStep: `Call ${revision}` };
  });
}

interface Core {
  readonly manager: offline.PersistenceManager;
  readonly type: model.TypeDefinition;
  /** The last cached page, which the measurements overwrite and read. */
  readonly urlId: number;
}

async function fillCore(): Promise<Core> {
  startCore(platform);
  const session = webstore.WebStoreFactory.getSessionStore();
  session.set(util.Constants.FORCE_OFFLINE_KEY, true);
  session.set(util.Constants.USE_DEFAULT_APP_DEF, true);
  session.set('offline_readEnabled', true);
  // The default definition has to be in place before the type is requested below, because that is
  // where the accounts come from.
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: async () => applicationDefinition(),
  });
  const type = await (await services.MetadataProvider.getInstance()).getType('accounts');
  const manager = await offline.PersistenceManager.getInstance();
  if (!type || !manager.isDBCreated()) throw new Error('The core has no database');
  let urlId = 0;
  for (let page = 0; page < pages; page++) {
    const descriptor = Object.assign(new offline.UrlDescrip(), { url: url(page), objectType: 'accounts' });
    // Each page overwrites the variable, so the id of the last page remains after the loop. The
    // measurements need that one.
    urlId = (await manager.addUrl(descriptor)) ?? 0;
    await manager.storeObjects(urlId, accountsOf(page), type, true);
  }
  const writes = Array.from({ length: pendingWrites }, (_, index) =>
    Object.assign(new offline.PendingTransactionQDescrip(), {
      objId: (index + 1) * 7,
      objectType: 'accounts',
      type: 'u',
      modifiedPayload: { City: { change: 'updated', value: 'Cork' } },
    }),
  );
  // The ids of these writes are multiples of 7, from 7 to 3,500, so they all refer to accounts
  // that were cached above.
  await Promise.all(writes.map((write) => manager.addToPendingTransactionQAndSetSeqNo(write)));
  return { manager, type, urlId };
}

const writePlainTables = (database: Database, accounts: ReturnType<typeof accountsOf>) =>
  database.transaction((tx) =>
    Promise.all(
      accounts.flatMap((account) => [
        tx.execute('INSERT OR REPLACE INTO account VALUES (?, ?)', [account.PartyId, JSON.stringify(account)]),
        tx.execute('INSERT OR REPLACE INTO town VALUES (?, ?, ?)', [
          account.PartyId,
          account.OrganizationName,
          account.City,
        ]),
      ]),
    ),
  );

/** Stores the same accounts in the simplest tables that can answer the same queries. They are encrypted too. */
async function fillPlainTables(): Promise<Database> {
  // A database from an earlier run would still have its tables, and creating them again would
  // fail.
  await platform.databases.remove({ name: 'bare' });
  const database = await platform.databases.open({ name: 'bare', key: 'bench' });
  await database.execute('CREATE TABLE account (key INTEGER PRIMARY KEY, data TEXT)');
  await database.execute('CREATE TABLE town (key INTEGER PRIMARY KEY, name TEXT, town TEXT)');
  for (let page = 0; page < pages; page++) await writePlainTables(database, accountsOf(page));
  // All attributes that the core searches in an account.
  const searched = ['OrganizationName', 'City', 'County', 'PartyNumber', 'PhoneNumber'].map(
    (name) => `data ->> '${name}' AS ${name}`,
  );
  // This is a copy, so it has to be made after all pages are written. Later writes to `account`
  // don't reach it, but they don't change any searched attribute either.
  await database.execute(`CREATE TABLE searched AS SELECT key, ${searched} FROM account`);
  return database;
}

let databases: Promise<{ readonly core: Core; readonly plainDatabase: Database }> | undefined;
let revision = 0;

async function prepare() {
  // Stores the promise and not its result, so a second call during the filling waits for the same
  // databases instead of filling them again.
  databases ??= Promise.all([fillCore(), fillPlainTables()]).then(([core, plainDatabase]) => ({
    core,
    plainDatabase,
  }));
  // Increases the revision each time, so that storing always finds different data and not a copy
  // of what is there.
  return { ...(await databases), accounts: accountsOf(pages - 1, ++revision) };
}

measure({
  name: 'database/store a page of 200 records among 20,000',
  prepare,
  work: ({ core: { manager, urlId, type }, accounts }) => manager.storeObjects(urlId, accounts, type, true),
  baseline: ({ plainDatabase, accounts }) => writePlainTables(plainDatabase, accounts),
  goal: 4.5,
  limit: 100,
});

measure({
  name: 'database/read a page of 200 records among 20,000',
  prepare,
  work: ({ core: { manager, urlId } }) => manager.getObjectsFromUrl(urlId),
  // Starts at 20,000 - 200 = 19,800, which is the first key of the page that the core reads by its
  // `urlId`.
  baseline: ({ plainDatabase }) =>
    plainDatabase.execute('SELECT data FROM account WHERE key >= ? ORDER BY key', [cachedRecords - pageLength]),
  goal: 3.8,
  limit: 100,
});

const town = String(samples[7]?.City);
const query = new Map([
  ['City', { operator: 'equals', value: town, conjunction: undefined }],
  ['OrganizationName', { operator: 'contains', value: '77', conjunction: undefined }],
]);

measure({
  name: 'database/query 20,000 records',
  prepare,
  work: ({ core: { manager } }) => manager.getObjectsWithQuery({ objectType: 'accounts' }, query),
  // In SQLite, `CROSS JOIN` fixes the order: it first filters the small rows of `town`, then
  // fetches the data of the matches by their key.
  baseline: ({ plainDatabase }) =>
    plainDatabase.execute(
      `SELECT data FROM town CROSS JOIN account USING (key) WHERE lower(town) = lower(?) AND name LIKE '%77%'`,
      [town],
    ),
  goal: 1.8,
  limit: 50,
});

/** Search words. Only 12 records contain both, such as "Company 11999". */
const words = ['ny', '1999'];
/**
 * By name, these are 1999, 11999 and the ten from 19990 to 19999. Every name contains the other
 * word, as part of "Company".
 */
const matches = 12;

measure({
  name: 'search/a global search over 20,000 cached records offline',
  prepare,
  async work() {
    await state.store.dispatch(actions.searchObjects('bench', undefined, { searchText: words.join(' ') }));
    const { data, error } = state.store.getState().search.bench ?? {};
    // A search that fails or finds too little would look fast, so a wrong count ends the
    // measurement with an error. Without any data, the count is undefined, which is also an error.
    if (data?.getRowCount() !== matches) throw new Error(error ?? `The search found ${data?.getRowCount()} records`);
  },
  // `instr` is case-sensitive, so both text and words are in upper case. The line feed between the
  // attributes prevents matches that span two of them. `LIMIT -1` doesn't limit anything, but it
  // keeps SQLite from merging the inner query into the join, so the text isn't built separately
  // for each word.
  baseline: ({ plainDatabase }) =>
    plainDatabase.execute(
      `SELECT data FROM (SELECT key, upper(concat_ws(char(10), OrganizationName, City, County, PartyNumber, PhoneNumber)) AS text FROM searched LIMIT -1)
        CROSS JOIN account USING (key) WHERE instr(text, ?) AND instr(text, ?)`,
      words.map((word) => word.toUpperCase()),
    ),
  goal: 3.3,
  limit: 100,
});
