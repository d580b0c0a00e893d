/*
 * Measures in a browser how fast the core shows a page of cached records and merges more rows into
 * lists that are already in the store. Both measurements use the same store and the same device,
 * which is filled once with 20,000 accounts and then reused. Rows are built from demo data with
 * consecutive numbers, so the number of a row tells its place in the cache.
 */
import { applicationDefinition, createDemoData } from 'definition';
import { createBrowserPlatform } from 'platform';
import { actions, model, offline, services, startCore, state, util, webstore } from 'vkcore';
import { measure } from './harness.ts';

const platform = await createBrowserPlatform();
const { store } = state;

const cachedRecords = 20_000;
const pageLength = 200;
const key = 'bench';

const samples = createDemoData({ accounts: 100 }).accounts ?? [];

const accountsOf = (shape: model.ShapedTypeDefinition, first: number, count: number) =>
  Array.from({ length: count }, (_, index) => {
    const PartyId = first + index;
    // The demo accounts repeat, so the number and name come after the spread and override the
    // copied ones. Otherwise rows made from the same sample would share a `PartyId`.
    const values = { ...samples[PartyId % samples.length], PartyId, OrganizationName: `Company ${PartyId}` };
    return new model.Row(shape, values);
  });

function pageOf(rows: model.Row[]): model.CollectionOfRows {
  const page = new model.CollectionOfRows();
  page.setRows(rows);
  return page;
}

/** Simulates an offline device that has cached a hundred pages of a list. */
async function fill(): Promise<model.ShapedTypeDefinition> {
  startCore(platform);
  const session = webstore.WebStoreFactory.getSessionStore();
  session.set(util.Constants.FORCE_OFFLINE_KEY, true);
  session.set(util.Constants.USE_DEFAULT_APP_DEF, true);
  session.set('offline_readEnabled', true);
  services.MetadataProviderFactory.setDefaultAppDefinitionProvider({
    getDefaultAppDefinition: async () => applicationDefinition(),
  });
  await (await offline.PersistenceManager.getInstance()).clearAllTables('');
  const shape = await (await services.MetadataProvider.getInstance()).getShapeTypeByViewType('accounts', 'list');
  if (!shape) throw new Error('The application definition has no list of accounts');
  const provider = new services.LocalDataProvider();
  // Stores 100 pages of 200 rows. Numbers start at 1, so the page at offset 0 holds accounts 1 to
  // 200, and the last one, at offset 19,800, holds 19,801 to 20,000.
  for (let offset = 0; offset < cachedRecords; offset += pageLength) {
    const page = pageOf(accountsOf(shape, offset + 1, pageLength));
    await provider.storeRemoteResponse(shape, ['default'], {}, 'default', offset, pageLength, page);
  }
  return shape;
}

let filledDevice: Promise<model.ShapedTypeDefinition> | undefined;
const prepare = () => {
  // Keeps the promise instead of the result, so a second caller waits for the same filling even if
  // it is still running. A failure is kept too, and fails later callers as well.
  filledDevice ??= fill();
  return filledDevice;
};

/**
 * Asks for a page in the middle of the cache: offset 10,000, which was filled with accounts 10,001
 * to 10,200.
 */
const request = { objectName: 'accounts', limit: pageLength, offset: cachedRecords / 2 };

/** Fetches a list like a screen does: from the dispatch to the rows in the state. */
async function fetchList(): Promise<void> {
  // Subscribes before the dispatch below, so that no state change is missed. The first
  // notification without `isLoading` ends the subscription and settles the promise.
  const arrived = new Promise<void>((resolve, reject) => {
    const end = store.subscribe(() => {
      const { isLoading, data, error } = store.getState().list[key] ?? {};
      if (isLoading) return;
      end();
      // A partial page is an error, because it would otherwise count as a fast result.
      if (data?.getRowCount() === pageLength) resolve();
      else reject(new Error(error ?? 'The list is not whole'));
    });
  });
  await store.dispatch(actions.fetchObjects(key, request));
  await arrived;
}

// Baseline: only reading the page.
measure({
  name: 'core/show a list of 200 records among 20,000 from the device',
  prepare,
  work: fetchList,
  baseline: (shape) =>
    new services.LocalDataProvider().getObjects(shape, ['default'], {}, 'default', request.offset, pageLength),
  goal: 2.5,
  limit: 100,
});

const listCount = 40;
const existingRowCount = 2000;
const relatedKey = `${key}-accounts`;

interface MergeSubject {
  readonly rows: readonly model.Row[];
  readonly page: model.CollectionOfRows;
}

// Baseline: copying the rows, and checking each key once.
measure({
  name: `core/merge 25 rows into 2,000 existing ones, ${listCount} times`,
  prepare: async (): Promise<MergeSubject> => {
    const shape = await prepare();
    const rows = accountsOf(shape, 1, existingRowCount);
    for (let list = 0; list < listCount; list++) {
      store.dispatch(actions.fetchRelatedObjectsSuccess(`${key}${list}`, relatedKey, pageOf(rows)));
    }
    // Starts at 1996 and ends at 2020, so five rows are already in the lists (1996 to 2000) and
    // twenty are new. The merge has to handle both kinds.
    return { rows, page: pageOf(accountsOf(shape, existingRowCount - 4, 25)) };
  },
  work: ({ page }) => {
    for (let list = 0; list < listCount; list++) {
      store.dispatch(actions.fetchNextRelatedSuccess(`${key}${list}`, relatedKey, page));
    }
  },
  baseline: ({ rows }) => {
    let keys = 0;
    // Copies the rows and builds a new set for each list, so the baseline grows with `listCount`
    // just as the work does.
    for (let list = 0; list < listCount; list++) keys += new Set([...rows].map((row) => row.getUniqueKey())).size;
    return keys;
  },
  goal: 1.8,
  limit: 5 * listCount,
});
