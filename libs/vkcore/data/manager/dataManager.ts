import { Constants } from '../../constants/index.ts';
import { logged, orElse } from '../../log/attempts.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { PendingTransactionProcessor } from '../../offline/overlay/pendingTransactionProcessor.ts';
import type { RecordKey } from '../../offline/sql/records.ts';
import { RecentItemsProvider } from '../../usage/recentItemsProvider.ts';
import type { ChangeTree } from '../../util/changes.ts';
import type { QueryValues } from '../../util/values.ts';
import { WebStoreFactory } from '../../webstore/webStoreFactory.ts';
import { withRecordsOr } from '../local/deviceRecords.ts';
import { mergeRowsWithFavoriteFlag } from '../local/favoriteFlags.ts';
import type { GQLResponseCollection } from '../local/graphQL/gqlResponseCollection.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { type KeywordQuery, type SavedSearch, searchRecords } from '../recordServices.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { addRowToCache, deleteRowFromCache } from '../writes/cachedRecords.ts';
import { commitRow, commitRows } from '../writes/commit.ts';
import { refreshAfterMethod } from '../writes/createdByMethod.ts';
import { invokeCustomMethod, queueCustomMethod } from '../writes/customMethods.ts';
import { deleteRow } from '../writes/deleteRow.ts';
import { queueRow } from '../writes/queueRow.ts';
import { queueRows } from '../writes/queueRows.ts';
import { usesQueue } from '../writes/queueUse.ts';
import type { StoredListener } from '../writes/sendRows.ts';
import { readFresh, readWithQueue } from '../writes/staleReads.ts';
import { type SuggestionText, sendSuggestionText } from '../writes/suggestions.ts';
import { sortChildren } from './childPages.ts';
import type { DataSource } from './dataProviderChooser.ts';
import { searchDevice } from './deviceSearch.ts';
import {
  type FetchArguments,
  fetchChoicePage,
  fetchPage,
  type PageFetch,
  type PageProperties,
  toPageFetch,
} from './fetchPage.ts';
import { reshapeAnswer } from './graphQLAnswer.ts';
import { storeAndReadBack } from './pageDelivery.ts';
import { applyPendingWrites, searchByQueries } from './recordSearch.ts';
import { getShapedDefinition } from './shapeLookup.ts';

/** A record or an action that the user picked in search results. The list begins with the latest. */
type PickedItem =
  | { readonly isData: true; readonly objectType: string; readonly primaryKey: string | number }
  | { readonly isData: false; readonly action: string };

function readPickedItems(): readonly PickedItem[] {
  const texts = WebStoreFactory.getLocalStore().get(Constants.RECENT_SEARCHED_ITEMS);
  return Array.isArray(texts) ? texts.map((text) => JSON.parse(String(text)) as PickedItem) : [];
}

function getPickedRecords(resource?: string): readonly RecordKey[] {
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
 * Reads and writes records for the whole core. Reads records from the device or the server, and applies pending changes
 * to them. Sends changes to the server, or queues them when the server is unreachable or other writes are pending.
 */
export class DataManager {
  /** Returns the shape for a view. For editing, the detail shape is used if the type has no shape of its own. */
  getShapeDefinition(resource: string, viewType: string, _source?: DataSource): Promise<ShapedTypeDefinition> {
    return getShapedDefinition(resource, viewType);
  }

  /**
   * Reads a page of records. The device stores the server's answer, unless `isNotStored` is true. `isNextPage` is true
   * for a further page: the device then returns nothing if it never stored that page.
   */
  fetchObjects(...args: FetchArguments): Promise<CollectionOfRows> {
    return fetchPage(toPageFetch(...args));
  }

  /** Like `fetchObjects`, with named parameters. */
  fetchPage(request: PageFetch): Promise<CollectionOfRows> {
    return fetchPage(request);
  }

  /** Reads a page from the server without applying pending changes, and stores it on the device. */
  fetchObjectsAndStoreReponse(...args: PageProperties): Promise<CollectionOfRows> {
    return logged('Error fetchObjectsAndStoreReponse: ', async () => {
      const { resource, viewType, source, ...recordPage } = toPageFetch(...args, remote);
      const page = { ...recordPage, shape: await getShapedDefinition(resource, viewType) };
      const request = () => new RemoteDataProvider().getPage(page);
      return readFresh(request, async (rows) => {
        await storeAndReadBack(rows, { keep: (answer) => new LocalDataProvider().storePage(page, answer) });
        return rows;
      });
    });
  }

  /** Like `fetchObjects`, using GraphQL, with the related records of each record. Undefined in demo mode. */
  fetchObjectsGQL(...args: FetchArguments): Promise<GQLResponseCollection | undefined> {
    return logged('Error fetchObjectsGQL: ', async () =>
      (await import('./graphQLPage.ts')).readGraphQLPage(toPageFetch(...args)),
    );
  }

  /** Converts a GraphQL answer to the format of the business objects, in place. */
  readonly mutateGQLResponse = reshapeAnswer;

  /** Reads a page of a dynamic choice list from the URL that the record provides. */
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
    return fetchChoicePage({ resource, viewType, queryNames, queryValues, offset, limit, source, url });
  }

  /**
   * Sorts a child collection, after fetching another page if it's incomplete. Returns false if there is no such page.
   */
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

  /** Finds stored records by text. Always starts with the first one. */
  searchStoredRecords(query: KeywordQuery): Promise<CollectionOfRows> {
    return logged('DataManager searchLocal ERROR: ', async () => {
      const page = await searchDevice(query);
      await applyPendingWrites(page, query.searchText, query.resources);
      return page;
    });
  }

  /** Like `searchStoredRecords`. */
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
    return this.searchStoredRecords({ searchText, resources, queryNames, queryValues, orderBy, limit, sort });
  }

  /** Finds records with the search service. If there is none, a single type can be searched with its own text query. */
  searchByText(query: KeywordQuery, usesSearchService = true): Promise<CollectionOfRows> {
    const { searchText, resources } = query;
    // Only the search service can search several types at once.
    const service = usesSearchService || resources.length !== 1 ? searchRecords.current : undefined;
    return logged('DataManager search ERROR: ', async () => {
      const page = await (service ? service.search(query) : searchByQueries(query));
      await mergeRowsWithFavoriteFlag(page, new LocalDataProvider(), true);
      await applyPendingWrites(page, searchText, resources);
      return page;
    });
  }

  /** Like `searchByText`. */
  search(
    searchText: string,
    resources: readonly string[] = [],
    queryNames?: readonly string[],
    queryValues?: QueryValues,
    orderBy?: string,
    offset?: number,
    limit?: number,
    sort?: readonly DynamicSort[],
    usesSearchService?: boolean,
    keywordFields?: readonly string[],
  ): Promise<CollectionOfRows> {
    const query = { searchText, resources, queryNames, queryValues, orderBy, offset, limit, sort, keywordFields };
    return this.searchByText(query, usesSearchService);
  }

  /**
   * Returns the recently opened records. If there are none, returns the records picked in search results. Undefined if
   * it fails.
   */
  getRecentSearches(resource?: string): Promise<CollectionOfRows | undefined> {
    const read = async () => {
      let page = await RecentItemsProvider.getInstance().fetchRecentItems(resource);
      const picked = page?.rows.length ? [] : getPickedRecords(resource);
      if (picked.length > 0) page = await new LocalDataProvider().getRecentSearches(picked);
      if (page) await PendingTransactionProcessor.getInstance().addPTQTransactionsToRows(page);
      return page;
    };
    return orElse('DataManager getRecentSearches ERROR: ', undefined, () => readWithQueue(read));
  }

  /** Returns the IDs of the actions that the user picked in search results. */
  readonly getRecentAction = getPickedActions;

  /** Always empty, because picked saved searches aren't stored. */
  getRecentSavedSearch(): readonly SavedSearch[] {
    return [];
  }

  /** Returns the object type that screens use for this activity. */
  async findActivityAliasForPrimaryKey(primaryKey: string | number | undefined): Promise<string> {
    const code = primaryKey && (await new RemoteDataProvider().getActivityFunctionCodeForPrimaryKey(primaryKey));
    return activityAliases[code ?? ''] ?? 'activities';
  }

  /** Creates a new record with default values. */
  async createRow(resource: string, viewType: string): Promise<Row> {
    return new Row(await getShapedDefinition(resource, viewType), {}, true);
  }

  /** Returns the record's current key. Undefined or a local key if the server doesn't know the record yet. */
  async findPrimaryKeyFromObjectId(objectId: string | number): Promise<string | undefined> {
    return withRecordsOr(undefined, async (manager) => (await manager.getPrimaryKeyForObjectId(objectId)) ?? undefined);
  }

  /** Returns the stored records that were opened within the last `span` milliseconds. */
  async getRecentAccessed(span: number): Promise<readonly ObjectDescrip[]> {
    return withRecordsOr<readonly ObjectDescrip[]>([], (manager) => manager.getRecents(span));
  }

  /** Stores rows as the answer to a request that was never sent. */
  async storeRowsForUrlCheating(
    _resource: string,
    ...page: Parameters<LocalDataProvider['storeRemoteResponse']>
  ): Promise<void> {
    await new LocalDataProvider().storeRemoteResponse(...page);
  }

  /** Whether writes must be queued. */
  readonly usePTQForCommit = usesQueue;

  /**
   * Saves a new or changed record, and returns the row to continue with. Calls `onStored` as soon as the device has
   * stored the change, because the server can take longer.
   */
  commitRow(row: Row, directRefresh = false, suggestion?: SuggestionText, onStored?: StoredListener): Promise<Row> {
    return commitRow(row, directRefresh, suggestion, onStored);
  }

  readonly commitRows = commitRows;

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

  /** Calls a method of the server for a record. */
  invokeCustomMethod(row: Row, method: string, parameters: unknown): Promise<true> {
    return invokeCustomMethod(row, method, parameters);
  }

  readonly invokeCustomMethodToPTQ = queueCustomMethod;

  /** Never rejects. */
  readonly sendSuggestionText = sendSuggestionText;

  /** Stores the server's version of a record. Returns the object ID, or "-1" if the device stores no records. */
  readonly addRowToCache = addRowToCache;

  /** Returns whether the record was removed. */
  readonly deleteRowFromCache = deleteRowFromCache;

  /** Starts reading the record again, to update the cache and the screens. Also stores records that it now refers to. */
  async backgroundRefreshRow(row: Row): Promise<void> {
    void refreshAfterMethod(row);
  }

  /** Adds a record to the recently opened ones. Never rejects. */
  async _updateRecentAccess(row: Row, objectId = 0): Promise<void> {
    const reference = { objectType: row._getResourceName(), primaryKey: String(row.getPrimaryKeyValue()), objectId };
    await orElse('_updateRecentAccess: Exception: ', undefined, async () => {
      await withRecordsOr(undefined, (manager) => manager.updateObjectAccess(reference));
      await RecentItemsProvider.getInstance().logRecentItem(reference.objectType, reference.primaryKey);
    });
  }
}
