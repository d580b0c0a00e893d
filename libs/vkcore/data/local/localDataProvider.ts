import { Constants } from '../../constants/index.ts';
import { getGraphQLPrefixURL } from '../../definition/graphQL.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getAliasResourceName } from '../../definition/resourceNames.ts';
import { logged, orElse } from '../../log/attempts.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { QuerySet } from '../../model/querySet.ts';
import { type PageArguments, type ShapedPage, toPageRequest } from '../../model/recordPage.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { DynamicSort } from '../../model/urlDefinition.ts';
import { CalendarSyncRecord } from '../../offline/descriptors/calendarSyncRecord.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { getChildUrl, readChildItems } from '../../offline/overlay/childItems.ts';
import { resolveLocalKey } from '../../offline/overlay/localReferences.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import type { RecordKey } from '../../offline/sql/records.ts';
import type { ChildCollection, QueryValues, RecordValues } from '../../util/values.ts';
import { getShapedDefinition } from '../manager/shapeLookup.ts';
import { withRecords, withRecordsOr } from './deviceRecords.ts';
import { GQLResponseCollection, GQLRow } from './graphQL/gqlResponseCollection.ts';
import type { GraphQLData } from './graphQL/offlineGraphQLProcessor.ts';
import { getGraphQLPageKey } from './graphQL/requestText.ts';
import { readGraphQLAnswer, storeGraphQLAnswer, withReadErrorCode } from './graphQL/storedGraphQL.ts';
import { createLocalPage, toListRows } from './localPage.ts';
import { buildQuerySet, fillInSearchText, resolveLocalKeys } from './localQuery.ts';
import { type ReadingOptions, readPage, readSearchAnswer, readStoredPage } from './pages.ts';
import { recommendChildren } from './recommendations.ts';
import { registerAnswer, storeChildList, storePage } from './storedAnswers.ts';

/** An appointment of the device's calendar. `data` has its values as a record. */
interface DeviceEvent {
  readonly id?: string;
  readonly data?: RecordValues;
  /** Milliseconds since 1970, or a date and time in the device's format. */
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
 * Answers requests with the records on the device, and stores the server's answers. Callers must apply pending writes
 * to the records before showing them: until then, records that the server doesn't know yet only have a key. Creating an
 * instance is cheap.
 */
export class LocalDataProvider {
  /** Returns the stored answer, or all records that match the queries. */
  getPage(page: ShapedPage, { countsAccess = false, isNextPage }: ReadingOptions = {}): Promise<CollectionOfRows> {
    const isCounted = countsAccess && !page.shape.typeDefinition.ignoreSmartAccess;
    return withRecords('getObjects', (manager) => readPage(manager, page, { countsAccess: isCounted, isNextPage }));
  }

  /** Stores an answer under the request for the page. */
  storePage(page: ShapedPage, answer: CollectionOfRows): Promise<void> {
    return withRecords('storeRemoteResponse', (manager) => storePage(manager, answer, page));
  }

  /** Like `getPage`, for requests that the GraphQL service answers. */
  getPageGQL(page: ShapedPage, countsAccess = false): Promise<GQLResponseCollection> {
    return withReadErrorCode(() =>
      withRecordsOr(new GQLResponseCollection(), async (manager) => {
        const text = await getGraphQLPageKey(page);
        const isCounted = countsAccess && !page.shape.typeDefinition.ignoreSmartAccess;
        const stored = await readGraphQLAnswer(manager, getGraphQLPrefixURL(), text, isCounted);
        if (stored) return stored;
        const found = new GQLResponseCollection();
        for (const row of (await this.getPage(page, { countsAccess, isNextPage: true })).rows) {
          found.addRow(new GQLRow(page.shape.typeDefinition.resourceName, row));
        }
        return found;
      }),
    );
  }

  /**
   * Returns the stored answer, or all records that match the queries. `isNextPage` is true for the page after one that
   * is already shown.
   */
  getObjects(...args: PageArguments): Promise<CollectionOfRows> {
    const { page, options } = toPageRequest(...args);
    return this.getPage(page, options);
  }

  /** Returns a page of a dynamic choice list. Empty if it was never fetched. */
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

  /** Returns the stored items of a record's child collection: those in the answer from `childUrl`, or all. */
  getChildObjects(
    row: Row,
    childName: string,
    resource: string,
    manager: PersistenceManager,
    childUrl = getChildUrl(row, childName),
    onlyOfUrl = false,
    usesUrl = true,
  ): Promise<RecordValues[]> {
    return readChildItems(manager, row, childName, { resource, url: usesUrl ? childUrl : undefined, onlyOfUrl });
  }

  /** Returns all stored items when offline, because no other page can be fetched then. */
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

  /** Like `getObjects`. Uses the text for all query parameters without a value. */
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
    return this.getPage({ shape, queryNames: names, queryValues: values, orderBy, offset, limit });
  }

  /** Finds records of one resource, or of all, that have the text in their search attributes. */
  getResultsWithSearchTextAndQueryParams(
    resource: string | undefined,
    limit: number | undefined,
    sort: readonly QueryParam[] | undefined,
    query: QuerySet | undefined,
    searchText: string,
  ): Promise<CollectionOfRows> {
    return withRecords('getResultsWithSearchTextAndQueryParams', async (manager) => {
      const resources = resource ? [resource] : [];
      const { records } = await manager.findByText({ text: searchText, limit, resources, query, sort });
      return Object.assign(new CollectionOfRows(), { rows: await toListRows(manager, records) });
    });
  }

  /** Returns a stored answer of the search service. Undefined if there is none, or if it's empty. */
  async getLocalElasticResponse(requestKey: string): Promise<CollectionOfRows | undefined> {
    const page = await readSearchAnswer(await PersistenceManager.getInstance(), requestKey);
    return page?.rows.length ? page : undefined;
  }

  /** Returns the records with these keys, in the same order. */
  getRecentSearches(keys: readonly RecordKey[]): Promise<CollectionOfRows> {
    return withRecordsOr(new CollectionOfRows(), async (manager) => {
      const currentKeys = keys.map(async ({ objectType, primaryKey }) => {
        return { objectType, primaryKey: await resolveLocalKey(manager, primaryKey) };
      });
      // Removes duplicates: the same record can be listed with its local key and with the server's.
      const keysById = new Map(
        (await Promise.all(currentKeys)).map((key) => [`${key.objectType} ${key.primaryKey}`, key]),
      );
      const order = [...keysById.keys()];
      const rows = await toListRows(manager, await manager.getSearchedObjects([...keysById.values()]));
      if (rows.length === 0) return new CollectionOfRows();
      const positionOf = (row: Row) => order.indexOf(`${row._getResourceName()} ${row.getPrimaryKeyValue()}`);
      return createLocalPage(rows.sort((one, other) => positionOf(one) - positionOf(other)));
    });
  }

  /**
   * Returns the user's favorites as they are stored. Without types, it returns those of all types that can be searched
   * by text.
   */
  async getUserMarkedFavorites(objectTypes?: readonly string[]): Promise<readonly ObjectDescrip[]> {
    return (await PersistenceManager.getInstance()).getUserMarkedFavorites(objectTypes);
  }

  /** Recommends child records that similar records have, best first. Never rejects. */
  getRecommendationsForChildren(row: Row, childAttribute: string, childType: string): Promise<RecordValues[]> {
    return orElse('LocalDataProvider getRecommendationsForChildren ERROR: ', [], async () =>
      recommendChildren(await PersistenceManager.getInstance(), row, childAttribute, childType),
    );
  }

  /** Returns appointments of the device's own calendar. */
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

  /** Stores appointments of the device's own calendar, to be sent to the server. */
  insertAppointments(events: readonly DeviceEvent[]): Promise<void> {
    return logged('Error in insertAppointments: ', () =>
      withRecordsOr(undefined, (manager) => storeEvents(manager, events)),
    );
  }

  /** Stores an answer under the request that these arguments describe. */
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

  /** Stores a page of a record's child collection that was fetched from `childUrl`. */
  async storeLargeChildList(row: Row, childName: string, page: ChildCollection, childUrl: string): Promise<void> {
    await storeChildList(await PersistenceManager.getInstance(), row, childName, page, childUrl);
  }

  /** Stores an answer of the search service. Returns false if there is no space for it. */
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
      const urlId = await registerAnswer(manager, { url: requestKey, objectType, aggregations, hasMore });
      if (urlId === undefined) return false;
      await manager.storeElasticObjects(rows, urlId, true);
      return true;
    });
  }

  /** Stores an answer of the GraphQL service. Returns false if there is no space for it. */
  async storeRemoteGraphQLResponse(
    prefixUrl: string,
    requestText: string,
    answer: GraphQLData,
    hasMore = false,
  ): Promise<boolean> {
    return storeGraphQLAnswer(await PersistenceManager.getInstance(), prefixUrl, requestText, answer, hasMore);
  }

  /** Returns a stored answer of the GraphQL service. Empty if there is none. */
  getGraphQLResponse(prefixUrl: string, requestText: string): Promise<GQLResponseCollection> {
    const emptyResponse = new GQLResponseCollection();
    return withReadErrorCode(() =>
      withRecordsOr(
        emptyResponse,
        async (manager) => (await readGraphQLAnswer(manager, prefixUrl, requestText)) ?? emptyResponse,
      ),
    );
  }

  /** Like `getObjects`, for requests that the GraphQL service answers. */
  getObjectsGQL(...args: PageArguments): Promise<GQLResponseCollection> {
    const { page, options } = toPageRequest(...args);
    return this.getPageGQL(page, options.countsAccess);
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
