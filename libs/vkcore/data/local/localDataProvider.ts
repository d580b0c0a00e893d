import { Constants } from '../../constants/index.ts';
import { getGraphQLPrefixURL } from '../../definition/graphQL.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getAliasResourceName } from '../../definition/resourceNames.ts';
import { logged } from '../../log/attempts.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { QuerySet } from '../../model/querySet.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import { CalendarSyncRecord } from '../../offline/descriptors/calendarSyncRecord.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { getChildUrl, readChildItems } from '../../offline/overlay/childItems.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { ChildCollection, QueryValues, RecordValues } from '../../util/values.ts';
import { getShapedDefinition } from '../manager/shapeLookup.ts';
import { withRecords, withRecordsOr } from './deviceRecords.ts';
import { GQLResponseCollection } from './graphQL/gqlResponseCollection.ts';
import { GQLRow } from './graphQL/gqlRow.ts';
import type { GraphQLData } from './graphQL/offlineGraphQLProcessor.ts';
import { getGraphQLPageKey } from './graphQL/requestText.ts';
import { orReadFailure, readGraphQLAnswer, storeGraphQLAnswer } from './graphQL/storedGraphQL.ts';
import { createLocalPage, toListRows } from './localPage.ts';
import { buildQuerySet, fillInSearchText, resolveLocalKey, resolveLocalKeys } from './localQuery.ts';
import { type ReadingOptions, readPage, readSearchAnswer, readStoredPage } from './pages.ts';
import { recommendChildren } from './recommendations.ts';
import { fileAnswer, storeChildList, storePage } from './storedAnswers.ts';

/** An appointment of the device's own calendar, with the values that it has as a record. */
interface DeviceEvent {
  readonly id?: string;
  readonly data?: RecordValues;
  /** Milliseconds since 1970, or a date-time as the device writes it. */
  readonly lastModifiedDate?: number | string;
}

async function storeEvents(manager: PersistenceManager, events: readonly DeviceEvent[]): Promise<void> {
  const type = (await MetadataProvider.getInstance()).findType('appointments');
  const records = events.filter((event) => Object.keys(event).length > 0).map(toRecord);
  if (type && records.length > 0) await manager.insertNativeAppointments(records, type);
}

function toRecord({ id = '', data, lastModifiedDate = '' }: DeviceEvent): CalendarSyncRecord {
  const record = new CalendarSyncRecord();
  record.setData(data);
  record.setDeviceId(id);
  record.setDeviceLastModifiedTimestamp(new Date(lastModifiedDate).getTime() || null);
  return record;
}

type Names = readonly string[] | undefined;
type Values = QueryValues | undefined;
type SyncColumn = typeof Constants.CALENDAR_STATE_TYPE_UPSYNC | typeof Constants.CALENDAR_STATE_TYPE_DOWNSYNC;
type Sort = readonly DynamicSort[] | undefined;

/**
 * Answers requests from the records on the device, and keeps the server's answers there. Callers that show its records
 * lay the waiting writes over them: those of records that the server does not know yet have nothing but a key before. Cheap
 * to make, one for each use.
 */
export class LocalDataProvider {
  /** The stored answer, else all records that the queries find. */
  getPage(page: ShapedPage, { countsAccess = false, isNextPage }: ReadingOptions = {}): Promise<CollectionOfRows> {
    const isCounted = countsAccess && !page.shape.typeDefinition.ignoreSmartAccess;
    return withRecords('getObjects', (manager) => readPage(manager, page, { countsAccess: isCounted, isNextPage }));
  }

  /** Keeps an answer as that of the request for the page. */
  storePage(page: ShapedPage, answer: CollectionOfRows): Promise<void> {
    return withRecords('storeRemoteResponse', (manager) => storePage(manager, answer, page));
  }

  /** As `getPage`, for requests that the GraphQL service answers. */
  getPageGQL(page: ShapedPage, countsAccess = false): Promise<GQLResponseCollection> {
    return orReadFailure(() =>
      withRecordsOr(new GQLResponseCollection(), async (manager) => {
        const text = await getGraphQLPageKey(page);
        const isCounted = countsAccess && !page.shape.typeDefinition.ignoreSmartAccess;
        const stored = await readGraphQLAnswer(manager, getGraphQLPrefixURL(), text, isCounted);
        if (stored) return stored;
        const found = new GQLResponseCollection();
        for (const row of (await this.getPage(page, { countsAccess, isNextPage: true })).getRows()) {
          found.addRow(new GQLRow(page.shape.typeDefinition.resourceName, row));
        }
        return found;
      }),
    );
  }

  /** The stored answer, else all records that the queries find. `isNextPage` asks for what follows a shown page. */
  getObjects(
    shape: ShapedTypeDefinition,
    queryNames: Names,
    queryValues: Values,
    orderBy: string | undefined,
    offset: number | undefined,
    limit: number | undefined,
    countsAccess = false,
    dynamicParams?: readonly QueryParam[],
    sort?: Sort,
    isNextPage = false,
  ): Promise<CollectionOfRows> {
    const page = { shape, queryNames, queryValues, orderBy, offset, limit, dynamicParams, sort };
    return this.getPage(page, { countsAccess, isNextPage });
  }

  /** A page of a dynamic choice list. Empty when it was never fetched. */
  getDCLObjects(
    shape: ShapedTypeDefinition,
    queryNames: Names,
    queryValues: Values,
    offset: number | undefined,
    limit: number | undefined,
    endpoint: string,
  ): Promise<CollectionOfRows> {
    const page = { shape, queryNames, queryValues, offset, limit, endpoint, excludesChildren: true };
    return withRecords(
      'getDCLObjects',
      async (manager) => (await readStoredPage(manager, page)) ?? new CollectionOfRows(),
    );
  }

  /** The kept items of a record's child collection: of the answer of `childUrl`, else all. */
  getChildObjects(
    row: Row,
    childName: string,
    resource: string,
    manager: PersistenceManager,
    childUrl = getChildUrl(row, childName),
    isParentReadOff = false,
    usesUrl = true,
  ): Promise<RecordValues[]> {
    return readChildItems(manager, row, childName, {
      resource,
      url: usesUrl ? childUrl : undefined,
      onlyOfUrl: isParentReadOff,
    });
  }

  /** Without a server it gives all kept items, since no other page can be had. */
  async getLargeChildObjectList(
    row: Row,
    childName: string,
    resource: string,
    childUrl: string | undefined,
    isOnline: boolean,
  ): Promise<RecordValues[]> {
    const manager = await PersistenceManager.getInstance();
    return this.getChildObjects(row, childName, resource, manager, childUrl, false, isOnline);
  }

  /** As `getObjects`, with a text for all parameters of the queries that have no value. */
  async search(
    searchText: string,
    resource: string,
    queryNames: readonly string[] = [],
    queryValues: QueryValues = {},
    orderBy?: string,
    offset?: number,
    limit?: number,
  ): Promise<CollectionOfRows> {
    const shape = await getShapedDefinition(resource, Constants.LIST_VIEW);
    const names = queryNames.length === 0 && shape.queries.has('simpleSearch') ? ['simpleSearch'] : queryNames;
    const values = fillInSearchText(shape, names, queryValues, searchText);
    return this.getObjects(shape, names, values, orderBy, offset, limit);
  }

  /** Records of one resource, or of any, with a text in their search attributes. */
  getResultsWithSearchTextAndQueryParams(
    resource: string | undefined,
    limit: number | undefined,
    sort: readonly QueryParam[] | undefined,
    query: QuerySet | undefined,
    searchText: string,
  ): Promise<CollectionOfRows> {
    return withRecords('getResultsWithSearchTextAndQueryParams', async (manager) => {
      const resources = resource ? [resource] : [];
      const records = await manager.getObjectsUsingSearchTextAndQParams(searchText, limit, resources, query, sort);
      return Object.assign(new CollectionOfRows(), { rows: await toListRows(manager, records) });
    });
  }

  /** A stored answer of the search service. Undefined when there is none, or an empty one. */
  async getLocalElasticResponse(requestKey: string): Promise<CollectionOfRows | undefined> {
    const page = await readSearchAnswer(await PersistenceManager.getInstance(), requestKey);
    return page?.getRowCount() ? page : undefined;
  }

  /** The records with these keys, in their order. */
  getRecentSearches(
    keys: readonly { readonly objectType: string; readonly primaryKey: string }[],
  ): Promise<CollectionOfRows> {
    return withRecordsOr(new CollectionOfRows(), async (manager) => {
      const known = keys.map(async ({ objectType, primaryKey }) => {
        return { objectType, primaryKey: await resolveLocalKey(manager, primaryKey) };
      });
      // A record that was opened before and after the server gave it its key comes once.
      const wanted = new Map((await Promise.all(known)).map((key) => [`${key.objectType} ${key.primaryKey}`, key]));
      const places = [...wanted.keys()];
      const rows = await toListRows(manager, await manager.getSearchedObjects([...wanted.values()]));
      if (rows.length === 0) return new CollectionOfRows();
      const placeOf = (row: Row) => places.indexOf(`${row._getResourceName()} ${row.getPrimaryKeyValue()}`);
      return createLocalPage(rows.sort((one, other) => placeOf(one) - placeOf(other)));
    });
  }

  /** The user's favourites as cached, without types those of all that are found by texts. */
  async getUserMarkedFavorites(objectTypes?: readonly string[]): Promise<readonly ObjectDescrip[]> {
    return (await PersistenceManager.getInstance()).getUserMarkedFavorites(objectTypes);
  }

  /** Records that similar ones have as children, best first. Never fails. */
  async getRecommendationsForChildren(row: Row, childAttribute: string, childType: string): Promise<RecordValues[]> {
    try {
      return await recommendChildren(await PersistenceManager.getInstance(), row, childAttribute, childType);
    } catch (error) {
      VKCoreLogger.getLogger().error('LocalDataProvider getRecommendationsForChildren ERROR: ', error);
      return [];
    }
  }

  /** Appointments of the device's own calendar. */
  async getAppointments(
    states?: readonly string[],
    column: SyncColumn = Constants.CALENDAR_STATE_TYPE_UPSYNC,
  ): Promise<readonly ReturnType<CalendarSyncRecord['toJson']>[]> {
    return logged('Error in getAppointments: ', () =>
      withRecordsOr([], async (manager) =>
        (await manager.getAppointmentsBySyncState(column, states)).map((record) => record.toJson()),
      ),
    );
  }

  /** Keeps appointments of the device's own calendar, to be sent to the server. */
  insertAppointments(events: readonly DeviceEvent[]): Promise<void> {
    return logged('Error in insertAppointments: ', () =>
      withRecordsOr(undefined, (manager) => storeEvents(manager, events)),
    );
  }

  /** Keeps an answer as that of the request which these arguments make. */
  storeRemoteResponse(
    shape: ShapedTypeDefinition,
    queryNames: Names,
    queryValues: Values,
    orderBy: string | undefined,
    offset: number | undefined,
    limit: number | undefined,
    answer: CollectionOfRows,
    dynamicParams?: readonly QueryParam[],
    sort?: Sort,
    endpoint?: string,
    excludesChildren = false,
  ): Promise<void> {
    const conditions = { shape, queryNames, queryValues, dynamicParams, endpoint, excludesChildren };
    return this.storePage({ ...conditions, orderBy, offset, limit, sort }, answer);
  }

  /** Keeps a page of a record's child collection, which came from `childUrl`. */
  async storeLargeChildList(row: Row, childName: string, page: ChildCollection, childUrl: string): Promise<void> {
    await storeChildList(await PersistenceManager.getInstance(), row, childName, page, childUrl);
  }

  /** Keeps an answer of the search service. False when there is no room for it. */
  storeRemoteElasticResponse(
    rows: readonly Row[],
    requestKey: string,
    isGlobal: boolean,
    resource?: string,
    aggregations?: unknown,
    hasMore = false,
  ): Promise<boolean> {
    return withRecords('storeRemoteElasticResponse', async (manager) => {
      const [first] = rows;
      const type = first ? getAliasResourceName(first) : (resource ?? '');
      const objectType = isGlobal ? Constants.OBJECT_TYPE_GLOBAL : type;
      const urlId = await fileAnswer(manager, { url: requestKey, objectType, aggregations, hasMore });
      if (urlId === undefined) return false;
      await manager.storeElasticObjects(rows, urlId, true);
      return true;
    });
  }

  /** Keeps an answer of the GraphQL service. False when there is no room for it. */
  async storeRemoteGraphQLResponse(
    prefixUrl: string,
    requestText: string,
    answer: GraphQLData,
    hasMore = false,
  ): Promise<boolean> {
    return storeGraphQLAnswer(await PersistenceManager.getInstance(), prefixUrl, requestText, answer, hasMore);
  }

  /** A stored answer of the GraphQL service. Empty when there is none. */
  getGraphQLResponse(prefixUrl: string, requestText: string): Promise<GQLResponseCollection> {
    const none = new GQLResponseCollection();
    return orReadFailure(() =>
      withRecordsOr(none, async (manager) => (await readGraphQLAnswer(manager, prefixUrl, requestText)) ?? none),
    );
  }

  /** As `getObjects`, for requests that the GraphQL service answers. */
  getObjectsGQL(
    shape: ShapedTypeDefinition,
    queryNames: Names,
    queryValues: Values,
    orderBy: string | undefined,
    offset: number | undefined,
    limit: number | undefined,
    countsAccess = false,
    dynamicParams?: readonly QueryParam[],
    sort?: Sort,
  ): Promise<GQLResponseCollection> {
    const page = { shape, queryNames, queryValues, orderBy, offset, limit, dynamicParams, sort };
    return this.getPageGQL(page, countsAccess);
  }

  async _getQuerySet(
    shape: ShapedTypeDefinition,
    queryNames: Names,
    queryValues: Values,
    dynamicParams: readonly QueryParam[] | undefined,
    manager: PersistenceManager,
  ): Promise<QuerySet> {
    return buildQuerySet(shape, queryNames, await resolveLocalKeys(manager, queryValues), dynamicParams);
  }
}
