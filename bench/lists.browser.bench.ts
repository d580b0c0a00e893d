/*
 * Measures how long the data manager takes to read a page of 200 accounts from a device that holds
 * 20,000, against reading one cached page directly by its URL id. Both sides work on the same
 * device, which fill prepares by switching the session to offline and storing the records page by
 * page. The device is filled once, and its promise is shared by later calls of prepare.
 */
import { applicationDefinition, createDemoData } from 'definition';
import { createBrowserPlatform } from 'platform';
import { model, offline, services, startCore, util, webstore } from 'vkcore';
import { measure } from './harness.ts';

const { LIST_VIEW, DATA_FETCH_SOURCE_LOCAL } = util.Constants;
const platform = await createBrowserPlatform();

const storedRecords = 20_000;
const pageLength = 200;

const samples = createDemoData({ accounts: 100 }).accounts ?? [];

function accountsOf(offset: number) {
  return Array.from({ length: pageLength }, (_, index) => {
    const PartyId = offset + index;
    // The sample comes first, so that the id and name override its values and records from the
    // same sample stay distinct. With 100 samples, offset 200 and index 50 give sample 50 the id
    // 250 and the name Company 250.
    return { ...samples[PartyId % samples.length], PartyId, OrganizationName: `Company ${PartyId}` };
  });
}

interface Device {
  readonly manager: services.DataManager;
  readonly records: offline.PersistenceManager;
  /** Cached page that the baseline reads directly from the database. */
  readonly urlId: number;
}

/** Simulates an offline phone that has cached 100 pages of accounts. */
async function fill(): Promise<Device> {
  startCore(platform);
  const session = webstore.WebStoreFactory.getSessionStore();
  session.set(util.Constants.FORCE_OFFLINE_KEY, true);
  session.set(util.Constants.USE_DEFAULT_APP_DEF, true);
  session.set('offline_readEnabled', true);
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: async () => applicationDefinition(),
  });
  const records = await offline.PersistenceManager.getInstance();
  await records.clearAllTables('');
  const manager = new services.DataManager();
  const shape = await manager.getShapeDefinition('accounts', LIST_VIEW);
  // Offsets run from 0 to 19,800 in steps of 200, so the ids of the 100 pages don't overlap.
  for (let offset = 0; offset < storedRecords; offset += pageLength) {
    const page = new model.CollectionOfRows();
    page.setRows(accountsOf(offset).map((values) => new model.Row(shape, values)));
    await manager.storeRowsForUrlCheating('accounts', shape, ['default'], {}, 'default', offset, pageLength, page);
  }
  const descriptor = Object.assign(new offline.UrlDescrip(), { url: 'bench', objectType: 'accounts' });
  const urlId = (await records.addUrl(descriptor)) ?? 0;
  await records.storeObjects(urlId, accountsOf(0), shape.getTypeDefinition(), true);
  return { manager, records, urlId };
}

let filledDevice: Promise<Device> | undefined;

function prepare(): Promise<Device> {
  // Keeps the promise instead of the device, so that a call during the filling waits for it and
  // doesn't clear the tables again.
  filledDevice ??= fill();
  return filledDevice;
}

const read = (query: string, order: string) => ({
  prepare,
  work: ({ manager }: Device) =>
    manager.fetchObjects('accounts', LIST_VIEW, [query], {}, order, 0, pageLength, DATA_FETCH_SOURCE_LOCAL),
  baseline: ({ records, urlId }: Device) => records.getObjectsFromUrl(urlId),
});

// Baseline: reading the records of a cached page directly from the database.
measure({
  name: 'core/a list of 200 records from the device, among 20,000',
  ...read('default', 'default'),
  limit: 100,
});
