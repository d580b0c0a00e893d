import { Constants } from '../../constants/index.ts';
import { mergeRowsWithFavoriteFlag } from '../../definition/favoriteFlags.ts';
import { isOfflineReadEnabled } from '../../definition/offlineSwitches.ts';
import { logged } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { RecentItemsProvider } from '../../usage/recentItemsProvider.ts';
import type { ChangeTree } from '../../util/changes.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import type { GQLResponseCollection } from '../local/graphQL/gqlResponseCollection.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { type SavedSearch, searchRecords } from '../recordServices.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { addRowToCache, deleteRowFromCache, refreshRow } from '../writes/cachedRecords.ts';
import { commitRow, commitRows } from '../writes/commit.ts';
import { invokeCustomMethod, queueCustomMethod } from '../writes/customMethods.ts';
import { deleteRow } from '../writes/deleteRow.ts';
import { queueRow } from '../writes/queueRow.ts';
import { queueRows } from '../writes/queueRows.ts';
import { usesQueue } from '../writes/queueUse.ts';
import type { KeptListener } from '../writes/sendRows.ts';
import { readFresh } from '../writes/staleReads.ts';
import { type SuggestionText, sendSuggestionText } from '../writes/suggestions.ts';
import { sortChildren } from './childPages.ts';
import type { DataSource } from './dataProviderChooser.ts';
import { searchDevice } from './deviceSearch.ts';
import { chooseProvider, fetchPage } from './fetchPage.ts';
import { reshapeAnswer } from './graphQLAnswer.ts';
import { deliverPage, keepPage } from './pageDelivery.ts';
import { applyPendingWrites, searchByQueries } from './recordSearch.ts';
import { addChoiceLink } from './selfLinks.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/** What the user picked in search results: a record or an action. The latest comes first. */
type PickedItem =
  | { readonly isData: true; readonly objectType: string; readonly primaryKey: string | number }
  | { readonly isData: false; readonly action: string };

function readPickedItems(): readonly PickedItem[] {
  const texts = WebStoreFactory.getLocalStore().get(Constants.RECENT_SEARCHED_ITEMS);
  return Array.isArray(texts) ? texts.map((text) => JSON.parse(String(text)) as PickedItem) : [];
}

function getPickedRecords(resource?: string): readonly { objectType: string; primaryKey: string }[] {
  return readPickedItems().flatMap((item) => {
    if (!item.isData || (resource && item.objectType !== resource)) return [];
    return { objectType: item.objectType, primaryKey: String(item.primaryKey) };
  });
}

function getPickedActions(): readonly string[] {
  return readPickedItems().flatMap((item) => (item.isData ? [] : item.action));
}

const { DATA_FETCH_SOURCE_REMOTE: remote } = Constants;

const activityAliases: Readonly<Record<string, string>> = {
  TASK: 'tasks',
  APPOINTMENT: 'appointments',
  CALLREPORT: 'callReports',
};

/**
 * Reads and writes records for all of the core. They come from the device or from the server, with the user's waiting
 * changes over them. Changes go to the server, or into the queue while it cannot be reached or others wait.
 */
export class DataManager {
  /** Without a shape of its own for editing, a type is edited in its detail shape. */
  getShapeDefinition(resource: string, viewType: string, _source?: DataSource): Promise<ShapedTypeDefinition> {
    return getShapedDefinition(resource, viewType);
  }

  /**
   * A page of records. What the server sends is kept on the device unless `isNotKept`. `isNextPage`: the device has
   * nothing past the first page when it never saw the wanted one.
   */
  async fetchObjects(
    resource: string,
    viewType: string,
    queryNames: readonly string[] | undefined,
    queryValues: QueryValues | undefined,
    orderBy: string | undefined,
    offset: number | undefined,
    limit: number | undefined,
    source: DataSource,
    dynamicParams?: readonly QueryParam[],
    sort?: readonly DynamicSort[],
    isNotKept = false,
    isNextPage = false,
  ): Promise<CollectionOfRows> {
    const page = { queryNames, queryValues, orderBy, offset, limit, dynamicParams, sort };
    return fetchPage({ ...page, resource, viewType, source, isNotKept, isNextPage });
  }

  /** The server's page as it is, kept on the device. */
  fetchObjectsAndStoreReponse(
    resource: string,
    viewType: string,
    queryNames: readonly string[] | undefined,
    queryValues: QueryValues | undefined,
    orderBy: string | undefined,
    offset: number | undefined,
    limit: number | undefined,
  ): Promise<CollectionOfRows> {
    return logged('Error fetchObjectsAndStoreReponse: ', async () => {
      const shape = await getShapedDefinition(resource, viewType);
      const page = { shape, queryNames, queryValues, orderBy, offset, limit };
      const ask = () => new RemoteDataProvider().getPage(page);
      return readFresh(ask, async (rows) => {
        await keepPage(rows, { keep: (answer) => new LocalDataProvider().storePage(page, answer) });
        return rows;
      });
    });
  }

  /** As `fetchObjects`, by GraphQL: each record with those that came with it. Undefined in a demonstration. */
  fetchObjectsGQL(
    resource: string,
    viewType: string,
    queryNames: readonly string[] | undefined,
    queryValues: QueryValues | undefined,
    orderBy: string | undefined,
    offset: number | undefined,
    limit: number | undefined,
    source: DataSource,
    dynamicParams?: readonly QueryParam[],
    sort?: readonly DynamicSort[],
  ): Promise<GQLResponseCollection | undefined> {
    const page = { queryNames, queryValues, orderBy, offset, limit, dynamicParams, sort };
    return logged('Error fetchObjectsGQL: ', async () =>
      (await import('./graphQLPage.ts')).readGraphQLPage({ ...page, resource, viewType, source }),
    );
  }

  /** Gives a GraphQL answer the form that business objects have, in place. */
  async mutateGQLResponse(answer: RecordValues, limit: number, offset: number, resource?: string): Promise<void> {
    await reshapeAnswer(answer, limit, offset, resource);
  }

  /** A page of a dynamic choice list, at the address that the record gives it. */
  fetchDCLObjects(
    resource: string,
    viewType: string,
    queryNames: readonly string[] | undefined,
    queryValues: QueryValues | undefined,
    offset: number | undefined,
    limit: number | undefined,
    source: DataSource,
    url: string,
  ): Promise<CollectionOfRows> {
    return logged('Error fetchObjects: ', async () => {
      const shape = await getShapedDefinition(resource, viewType);
      const page = { shape, queryNames, queryValues, offset, limit, endpoint: url, excludesChildren: true };
      const keep = (answer: CollectionOfRows) => {
        for (const row of answer.getRows()) addChoiceLink(shape.typeDefinition, row.getCurrentValues());
        return new LocalDataProvider().storePage(page, answer);
      };
      return deliverPage({
        read: () => chooseProvider(source).getDCLObjects(shape, queryNames, queryValues, offset, limit, url),
        storage: source === remote ? { keep } : undefined,
      });
    });
  }

  /** Sorts a child collection, after fetching a page more of it unless it is whole. False when there is no such page. */
  fetchSortedChildObects(
    childName: string,
    row: Row,
    sort: readonly DynamicSort[] | undefined,
    source: DataSource,
    offset: number,
    limit: number,
  ): Promise<boolean> {
    return sortChildren({ row, childName, sort, offset, limit }, source);
  }

  /** The device's records with a text in them. Always from the first one on. */
  searchLocal(
    searchText: string,
    resources: readonly string[] = [],
    queryNames?: readonly string[],
    queryValues?: QueryValues,
    orderBy?: string,
    _offset?: number,
    limit?: number,
    _source?: DataSource,
    sort?: readonly DynamicSort[],
  ): Promise<CollectionOfRows> {
    return logged('DataManager searchLocal ERROR: ', async () => {
      const page = await searchDevice({ searchText, resources, queryNames, queryValues, orderBy, limit, sort });
      await applyPendingWrites(page, searchText, resources);
      return page;
    });
  }

  /** What the search service finds. Without one, records of a single type are found by its query for texts. */
  search(
    searchText: string,
    resources: readonly string[] = [],
    queryNames?: readonly string[],
    queryValues?: QueryValues,
    orderBy?: string,
    offset?: number,
    limit?: number,
    sort?: readonly DynamicSort[],
    usesSearchService = true,
    keywordFields?: readonly string[],
  ): Promise<CollectionOfRows> {
    const query = { searchText, resources, queryNames, queryValues, orderBy, offset, limit, sort, keywordFields };
    // Only the service searches several types at once.
    const service = usesSearchService || resources.length !== 1 ? searchRecords.current : undefined;
    return logged('DataManager search ERROR: ', async () => {
      const page = await (service ? service.search(query) : searchByQueries(query));
      await mergeRowsWithFavoriteFlag(page, new LocalDataProvider(), true);
      await applyPendingWrites(page, searchText, resources);
      return page;
    });
  }

  /** The records opened last, else those picked in search results. Undefined after a failure. */
  async getRecentSearches(resource?: string): Promise<CollectionOfRows | undefined> {
    try {
      let page = await RecentItemsProvider.getInstance().fetchRecentItems(resource);
      const picked = page?.getRowCount() ? [] : getPickedRecords(resource);
      if (picked.length > 0) page = await new LocalDataProvider().getRecentSearches(picked);
      if (page) await PendingTransactionProcessor.getInstance().addPTQTransactionsToRows(page);
      return page;
    } catch (error) {
      VKCoreLogger.getLogger().error('DataManager getRecentSearches ERROR: ', error);
      return undefined;
    }
  }

  /** The actions that the user picked in search results, by their ids. */
  getRecentAction(): readonly string[] {
    return getPickedActions();
  }

  /** Always none: picking a saved search is not remembered. */
  getRecentSavedSearch(): readonly SavedSearch[] {
    return [];
  }

  /** What screens call an activity of this kind. */
  async findActivityAliasForPrimaryKey(primaryKey: string | number | undefined): Promise<string> {
    const code = primaryKey && (await new RemoteDataProvider().getActivityFunctionCodeForPrimaryKey(primaryKey));
    return activityAliases[code ?? ''] ?? 'activities';
  }

  /** A new record with its defaults. */
  async createRow(resource: string, viewType: string): Promise<Row> {
    return new Row(await getShapedDefinition(resource, viewType), {}, true);
  }

  /** The key that the record has now. Nothing, or a local key, while the server does not know it. */
  async findPrimaryKeyFromObjectId(objectId: string | number): Promise<string | undefined> {
    if (!(await isOfflineReadEnabled())) return undefined;
    return (await (await PersistenceManager.getInstance()).getPrimaryKeyForObjectId(objectId)) ?? undefined;
  }

  /** The kept records that were opened within the last milliseconds. */
  async getRecentAccessed(span: number): Promise<readonly ObjectDescrip[]> {
    return (await isOfflineReadEnabled()) ? (await PersistenceManager.getInstance()).getRecents(span) : [];
  }

  /** Keeps rows as if they were the answer to a request that was never sent. */
  async storeRowsForUrlCheating(
    _resource: string,
    ...page: Parameters<LocalDataProvider['storeRemoteResponse']>
  ): Promise<void> {
    await new LocalDataProvider().storeRemoteResponse(...page);
  }

  /** Whether writes go through the queue. */
  usePTQForCommit(): Promise<boolean> {
    return usesQueue();
  }

  /**
   * Saves a new or changed record, and returns the row to go on with. `onKept` is called when the device has the change,
   * should the server take longer.
   */
  commitRow(row: Row, directRefresh = false, suggestion?: SuggestionText, onKept?: KeptListener): Promise<Row> {
    return commitRow(row, directRefresh, suggestion, onKept);
  }

  /** Saves several records together. */
  commitRows(rows: readonly Row[]): Promise<readonly Row[]> {
    return commitRows(rows);
  }

  commitRowToPTQ(
    row: Row,
    changes: ChangeTree,
    groupNumber = 0,
    refresh = true,
    suggestion?: SuggestionText,
  ): Promise<Row> {
    return queueRow(row, changes, { groupNumber, refresh, suggestion });
  }

  commitRowsToPTQ(rows: readonly Row[]): Promise<void> {
    return queueRows(rows.map((row) => ({ row, changes: row.getChanges() })));
  }

  deleteRow(row: Row): Promise<true> {
    return deleteRow(row);
  }

  /** Lets the server do something of its own with a record. */
  invokeCustomMethod(row: Row, method: string, parameters: unknown): Promise<true> {
    return invokeCustomMethod(row, method, parameters);
  }

  invokeCustomMethodToPTQ(row: Row, method: string, parameters: unknown): Promise<true> {
    return queueCustomMethod(row, method, parameters);
  }

  /** Never fails. */
  sendSuggestionText(payload: RecordValues): Promise<void> {
    return sendSuggestionText(payload);
  }

  /** Keeps what the server has. Returns the object id, or "-1" where no records are kept. */
  addRowToCache(row: Row): Promise<number | '-1'> {
    return addRowToCache(row);
  }

  /** Whether the record was removed. */
  deleteRowFromCache(row: Row): Promise<boolean> {
    return deleteRowFromCache(row);
  }

  /** Begins to read the record again. The screens get it as one whose writes are done. */
  async backgroundRefreshRow(row: Row): Promise<void> {
    void refreshRow(row);
  }

  /** Counts opening a record as a use of it. Never fails. */
  async _updateRecentAccess(row: Row, objectId = 0): Promise<void> {
    const reference = { objectType: row._getResourceName(), primaryKey: String(row.getPrimaryKeyValue()), objectId };
    try {
      if (await isOfflineReadEnabled()) await (await PersistenceManager.getInstance()).updateObjectAccess(reference);
      await RecentItemsProvider.getInstance().logRecentItem(reference.objectType, reference.primaryKey);
    } catch (error) {
      VKCoreLogger.getLogger().error('_updateRecentAccess: Exception: ', error);
    }
  }
}
