/*
 * Tests the offline cache while its entries are kept in a store of encrypted documents rather than
 * in the SQL database. Requests with the remote source fill the cache, and requests with the local
 * source read it back, often with the network off so that the server can't answer. Some tests also
 * look at the raw documents, whose ids start with obj/, lov/ or bi/ depending on the kind of
 * entry. Two tests switch between both kinds of storage, to compare their answers or to check that
 * both are cleared.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { type model, offline, passTime, services, startCore, util, webstore } from 'vkcore';
import { connect, signIn } from './support.ts';

const { DATA_FETCH_SOURCE_LOCAL: local, DATA_FETCH_SOURCE_REMOTE: remote, MS_IN_A_DAY: day } = util.Constants;
const withDocumentCache = { useDocumentStoreForCache: true };
type Source = typeof local | typeof remote;

/**
 * Spreads the given properties last, so they win over the document cache's option. The returned
 * readers open the store anew at each call, so they show its contents at that moment.
 */
async function begin(otherProperties: model.VKCoreProperties = {}) {
  const signedIn = await connect();
  await signIn({ ...withDocumentCache, ...otherProperties });
  const documents = async () => (await signedIn.runtime.platform.documents.open('recordCache')).range();
  const keys = async (prefix: string) => (await documents()).map(({ id }) => id).filter((id) => id.startsWith(prefix));
  return { ...signedIn, documents, keys, manager: await offline.PersistenceManager.getInstance() };
}

const fetchAccounts = (source: Source, query = 'default', values = {}, view = 'list') =>
  new services.DataManager().fetchObjects('accounts', view, [query], values, 'default', 0, 50, source);

const valuesOf = (page: model.CollectionOfRows) => page.getRows().map((row) => row.getCurrentValues());
const namesOf = (page: model.CollectionOfRows) => page.getRows().map((row) => row.get('OrganizationName'));

/**
 * Waits until getLov knows the list too, so a caller can go on without racing the cache.
 */
async function fetchIndustries() {
  const lists = services.LOVDataProvider.getInstance();
  const items = await lists.getLovFromRemote('accounts', 'IndustryCode');
  await expect.poll(() => lists.getLov('accounts', 'IndustryCode')).toBeDefined();
  return [...(items ?? [])];
}

test('lists, details and lists of values are available offline after a restart, and are stored encrypted', async () => {
  const { phone, documents, keys, manager } = await begin();
  const list = await fetchAccounts(remote);
  const key = { PartyId: list.getRows()[0]?.getPrimaryKeyValue() };
  const detail = await fetchAccounts(remote, 'default', key, 'detail');
  // The partial record in a list must not overwrite the record's details.
  await fetchAccounts(remote);
  const industries = await fetchIndustries();
  // The list of values is available at once, but stored a moment later.
  await expect.poll(() => keys('lov/')).not.toEqual([]);
  expect([manager.isNonSQL(), manager.isDBCreated()]).toEqual([true, false]);

  // Two stored accounts are needed, because the second one's id serves as the wrong id below.
  const [first, second] = (await documents()).filter(({ id }) => id.startsWith('obj/accounts/'));
  // Looks at each value both as stored and decoded from Base64, so readable text can't hide behind
  // an encoding. A value that isn't Base64 makes atob throw.
  const storedText = (await documents()).map(({ value }) => `${value}${atob(String(value))}`).join();
  expect(storedText).not.toMatch(/OrganizationName|LookupCode|crmRestApi/);
  expect(await util.Utility.decryptObject(String(first?.value), first?.id ?? '')).toMatchObject({
    obj_type: 'accounts',
  });
  // A value is bound to the id of its document: moved to another id, it can't be decrypted.
  await expect(util.Utility.decryptObject(String(first?.value), second?.id ?? '')).rejects.toThrow();

  // Going offline before the restart leaves the cache as the only source for what follows.
  phone.network.goOffline();
  const next = startCore(await phone.start());
  onTestFinished(() => next.end());
  await signIn(withDocumentCache);
  const listAfterRestart = await fetchAccounts(local);
  expect([namesOf(listAfterRestart), listAfterRestart.getHasMore()]).toEqual([namesOf(list), true]);
  expect(valuesOf(await fetchAccounts(local, 'default', key, 'detail'))).toEqual(valuesOf(detail));
  expect((await services.LOVDataProvider.getInstance().getLov('accounts', 'IndustryCode'))?.getData()).toEqual(
    industries,
  );
});

test('offline, new queries and searches find the same records as in the SQL database', async () => {
  await connect();
  const answers = [];
  for (const useDocumentStoreForCache of [false, true]) {
    await signIn({ useDocumentStoreForCache });
    const { rows } = await fetchAccounts(remote);
    const keys = rows.map((row) => row.getPrimaryKeyValue());
    // Rows without a contact date add nothing here, so days[25] is the 26th earliest date on the
    // page.
    const days = rows.flatMap((row) => row.get('LastContactDate') ?? []).toSorted();
    const pages = await Promise.all([
      fetchAccounts(local, 'silent', { LastContactDate: days[25] }),
      fetchAccounts(local, 'simpleSearch', { OrganizationName: 'cream', City: 'ENNIS' }),
      fetchAccounts(local, 'relatedSearch', { PartyId: keys.slice(3, 6) }),
      new services.DataManager().searchLocal('ADARE'),
    ]);
    // Two empty answers would be equal as well, so each query has to find something.
    expect(pages.map((page) => page.getRowCount())).not.toContain(0);
    answers.push(pages.map((page) => namesOf(page).toSorted()));
  }
  expect(answers[1]).toEqual(answers[0]);
});

test.for([false, true])('priming fills the document cache (GraphQL: %s)', async (enableGQL) => {
  const { phone, runtime } = await begin({ enableGQL });
  runtime.provide(passTime, async () => {});
  const fetchLeads = async (isLocalRequest: boolean) => {
    const requestOptions = { resourceName: 'leads', savedSearchQueryId: 'open-leads', isLocalRequest };
    const page = await services.DataBroker.getInstance().fetchObjects(
      Object.assign(new services.DataBrokerRequest(), requestOptions),
    );
    return page.getRows().map((row) => row.get('Name'));
  };
  await services.TraversalDataProvider.getInstance().traverseResources(['leads']);
  phone.network.goOffline();
  const cachedNames = await fetchLeads(true);
  phone.network.goOnline();
  // The server is asked only now, when the network is back. The names must match in order too, and
  // the length check keeps two empty lists from passing.
  expect([cachedNames.length > 0, cachedNames]).toEqual([true, await fetchLeads(false)]);
});

test('a change is saved on the server and in the cache, or refused, but never queued', async () => {
  const { phone, server } = await begin();
  const key = { PartyId: (await fetchAccounts(remote)).getRows()[0]?.getPrimaryKeyValue() };
  const save = async (source: Source, nextStep: string) => {
    const [row] = (await fetchAccounts(source, 'default', key, 'detail')).getRows();
    row?.put('NextStep', nextStep);
    return row && new services.DataManager().commitRow(row);
  };
  const readCachedValue = async () => valuesOf(await fetchAccounts(local, 'default', key, 'detail'))[0]?.NextStep;
  await save(remote, 'Call');
  await expect.poll(readCachedValue).toBe('Call');
  phone.network.goOffline();
  // With offline writing switched on, the refusal below can't be put down to this setting.
  webstore.WebStoreFactory.getSessionStore().set('offline_writeEnabled', true);
  await expect(save(local, 'Visit')).rejects.toThrow();
  expect(await readCachedValue()).toBe('Call');
  phone.network.goOnline();
  await util.Utility.syncAndFlushAll();
  // The one request is the save of 'Call'. Had 'Visit' been queued, the sync would have sent a
  // second one.
  expect(server.requests.to('PATCH /crmRestApi/*')).toHaveLength(1);
});

test('only old entries and explicitly cleared types are removed', async () => {
  const { manager, keys, runtime } = await begin();
  await Promise.all([fetchAccounts(remote), fetchIndustries()]);
  // One type is a child of accounts, the other merely begins with the same letters. Clearing
  // accounts must take the first and leave the second.
  for (const type of ['accounts.Note', 'accountsTeam']) {
    await manager.storeChildObjects(await manager.getUrlId(type, type), [{ Id: 1 }], type, 'Id', '7');
  }
  await expect(manager.storeChildObjects(5, [{ Id: 2 }], 'accounts.Note', 'Id', '7')).rejects.toThrow();
  expect(await manager.clearTypes(['accounts'])).toBe(true);
  expect([await keys('obj/'), (await manager.findUrl('accounts.Note')).id]).toEqual([['obj/accountsTeam/1'], 0]);

  const report = (queryId: string, type: string) => ({
    queryId,
    type,
    dataAsString: () => '{"Rows":[1]}',
    queryAsString: () => '',
  });
  const reports = [report('a', 'report'), report('b', util.Constants.BI_TYPE_CATALOG)];
  for (const each of reports) await manager.addBiData(Object.assign(await manager.getBiData(each), each));
  const rows = () => Promise.all(reports.map(async (each) => (await manager.getBiData(each)).getData().Rows));
  await manager.clearOldUrls();
  expect([await rows(), (await keys('lov/')).length]).toEqual([[[1], [1]], 1]);
  // The spy still passes calls to the real clock while its argument is worked out, so the time
  // becomes now plus the retention period plus one day.
  const later = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + (util.Constants.URL_RETENTION_DAYS + 1) * day);
  onTestFinished(() => later.mockRestore());
  await manager.clearOldUrls();
  // Now the ordinary report has lost its rows and the list of values is gone, while the catalog
  // report and the child object stay. The entry bi/a is still there, but without rows.
  expect([await rows(), await keys('')]).toEqual([
    [[], [1]],
    ['bi/a', 'bi/b', 'obj/accountsTeam/1'],
  ]);

  // An entry that can't be decrypted makes clearOldUrls return false instead of throwing, and
  // flushLOVData must still be able to remove it.
  await (await runtime.platform.documents.open('recordCache')).put('lov/1', 'damaged');
  expect([await manager.clearOldUrls(), await manager.flushLOVData(), await keys('lov/')]).toEqual([false, true, []]);
});

test.for([true, false])(
  'signing out clears both caches, whichever is in use (document cache: %s)',
  async (usesDocumentsLast) => {
    await connect();
    // For true this gives SQL first and documents second, for false the reverse, so each storage
    // is once the one in use when the caches are cleared.
    const modes = [!usesDocumentsLast, usesDocumentsLast].map((useDocumentStoreForCache) => ({
      useDocumentStoreForCache,
    }));
    for (const mode of modes) {
      await signIn(mode);
      await fetchAccounts(remote);
    }
    await util.Utility.syncAndFlushAll();
    for (const mode of modes) {
      // Makes this user the cache's owner. Otherwise, signing in would clear the cache, and hide that signing out
      // hadn't.
      services.AppCacheManager.getInstance().updateCacheOwner(
        services.AppCacheManager.getInstance().getCurrentCacheOwner('niamh.doyle'),
      );
      await signIn(mode);
      expect(namesOf(await fetchAccounts(local))).toEqual([]);
    }
  },
);
