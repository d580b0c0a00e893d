/*
 * Measures what 500 queued writes add to reading a cached list of 200 accounts. fill prepares an
 * offline device once, with one stored page and a queue of creations, updates and writes for
 * another type. Both sides read that page through the local data provider, and the work then
 * passes it to the transaction processor, which handles the queue and the local creations.
 */
import { applicationDefinition } from 'definition';
import { createBrowserPlatform } from 'platform';
import { model, offline, services, startCore, util, webstore } from 'vkcore';
import { measure } from './harness.ts';

const platform = await createBrowserPlatform();

const pageLength = 200;
const pendingWrites = 500;

const accounts = Array.from({ length: pageLength }, (_, index) => ({
  PartyId: index + 1,
  OrganizationName: `Company ${index}`,
  Type: 'CUSTOMER',
  City: 'Berlin',
  Owner: 'Kim Weber',
  NextStep: 'Call',
}));

interface Device {
  readonly shape: model.ShapedTypeDefinition;
  readonly provider: services.LocalDataProvider;
}

/**
 * Simulates a device with a cached page of accounts and pending writes. Four out of five writes are for accounts, and
 * one out of ten creates an account.
 */
async function fill(): Promise<Device> {
  startCore(platform);
  const session = webstore.WebStoreFactory.getSessionStore();
  session.set(util.Constants.FORCE_OFFLINE_KEY, true);
  session.set(util.Constants.USE_DEFAULT_APP_DEF, true);
  session.set('offline_readEnabled', true);
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: async () => applicationDefinition(),
  });
  const manager = await offline.PersistenceManager.getInstance();
  await manager.clearAllTables('');
  const shape = await (await services.MetadataProvider.getInstance()).getShapeTypeByViewType('accounts', 'list');
  if (!shape) throw new Error('The application definition has no list of accounts');
  const provider = new services.LocalDataProvider();
  const page = new model.CollectionOfRows();
  page.setRows(accounts.map((values) => new model.Row(shape, values)));
  // The query, order, offset and length must match those in read, which asks for this very page.
  await provider.storeRemoteResponse(shape, ['customers'], {}, 'default', 0, pageLength, page);

  // Takes the changes at the moment of the call, so values must be put into the row before.
  const entryOf = (objectType: string, row: model.Row) =>
    Object.assign(new offline.PendingTransactionQDescrip(), {
      objectType,
      typeName: shape.id,
      modifiedPayload: row.getChanges(),
    });
  for (let index = 0; index < pendingWrites; index++) {
    // Copies the record, so that the row doesn't hold the shared one. There are more writes than
    // records, so several start from the same one: 3, 203 and 403 all use PartyId 4.
    const row = new model.Row(shape, { ...accounts[index % pageLength] });
    const descriptor = Object.assign(new offline.ObjectDescrip(), { objectType: 'accounts', payload: {} });
    // This case takes 50 of the 500 writes, the next one 100 and the last one 350. Write 10
    // creates an account, write 11 is for a lead, and write 15 updates an account.
    if (index % 10 === 0) {
      const created = new model.Row(shape, {}, true);
      Object.assign(created.getCurrentValues(), { OrganizationName: `New ${index}`, Type: 'CUSTOMER' });
      await manager.createObjectLocally(entryOf('accounts', created), descriptor, shape.primaryKey, created);
    } else if (index % 5 === 1) {
      // Only adds an entry to the queue, without a descriptor of a local object. The entries make
      // the queue longer with writes of a type that the list doesn't show.
      row.put('NextStep', `Write ${index}`);
      const entry = Object.assign(entryOf('leads', row), { type: 'u', primaryKey: String(index) });
      await manager.addToPendingTransactionQAndSetSeqNo(entry);
    } else {
      row.put('Type', index % 3 === 0 ? 'PROSPECT' : 'PARTNER');
      row.put('NextStep', `Write ${index}`);
      descriptor.primaryKey = String(row.getPrimaryKeyValue());
      await manager.updateObjectLocally(entryOf('accounts', row), descriptor, row);
    }
  }
  return { shape, provider };
}

let filledDevice: Promise<Device> | undefined;

const read = ({ shape, provider }: Device) => provider.getObjects(shape, ['customers'], {}, 'default', 0, pageLength);

// Baseline: reading the same list without checking the queue.
measure({
  name: 'sync/a list of 200 records with 500 pending writes',
  prepare: () => {
    // Clearing the tables and queuing the writes must happen only once, so all runs share this
    // promise.
    filledDevice ??= fill();
    return filledDevice;
  },
  work: async (device) => {
    const page = await read(device);
    const processor = offline.PendingTransactionProcessor.getInstance();
    // Both steps receive the same page and their results aren't used, so the page itself carries
    // the outcome. They run one after the other, because the second starts from the rows that the
    // first has handled.
    await processor.addPTQTransactionsToRows(page);
    const query = device.shape.getQueries().get('customers');
    await processor.addLocalCreatesForResource(page, 'accounts', device.shape, query, {});
    return page;
  },
  baseline: read,
  goal: 5.5,
});
