import type { RequestHandler } from '../../connection/requestHandler.ts';
import { Constants } from '../../constants/index.ts';
import { withRecordsOr } from '../../data/local/deviceRecords.ts';
import { LocalDataProvider } from '../../data/local/localDataProvider.ts';
import { readSearchAnswer } from '../../data/local/pages.ts';
import { storeAndReadBack } from '../../data/manager/pageDelivery.ts';
import { readListRange, toListPart } from '../../data/remote/listRange.ts';
import { hasUnansweredWrites } from '../../data/remote/unansweredWrites.ts';
import { throwInvalidAnswer } from '../../data/remote/writes/answers.ts';
import { readFresh } from '../../data/writes/staleReads.ts';
import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import type { RestResponse } from '../../errors/restResponse.ts';
import { logged } from '../../log/attempts.ts';
import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { Row } from '../../model/row.ts';
import { findAliasOfRecord } from '../../model/typeLibrary.ts';
import { DeletedRecords } from '../../offline/deletedRecords.ts';
import { subtractReceivedWrites } from '../../offline/hooks.ts';
import { isObject } from '../../runtime/isObject.ts';
import { getEcid } from '../../util/ecid.ts';
import type { RecordValues } from '../../util/values.ts';
import { createFieldFailure } from '../query/fieldTranslation.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { FieldMapping } from './fieldMapping.ts';
import { toRecordValues } from './itemValues.ts';
import { callService } from './searchCalls.ts';
import { adaptActivityTimes, resolveRelativeDates } from './userDates.ts';

/** Returns the key under which the device stores the response to a request. */
export const getRequestKey = (body: object): string => `search?${JSON.stringify(body)}`;

/** Rejects if the fields can't be fetched. Otherwise, the response would seem to be empty. */
async function getMapping(resource: string): Promise<FieldMapping | undefined> {
  await ElasticEntityHandler.getInstance().createFieldsMapForResource(getRealTypeOfResource(resource));
  return FieldMapping.of(resource);
}

/** Returns the fields that a request asks for. Empty if it leaves the choice to the service. */
function getRequestedFields(body: object | undefined, entity: unknown): ReadonlySet<unknown> {
  if (!isObject(body)) return new Set();
  const searchBody = isObject(body.entities) ? body.entities[String(entity)] : body;
  return new Set(isObject(searchBody) && Array.isArray(searchBody.fields) ? searchBody.fields : []);
}

/**
 * Converts items to rows of the given resource, or of each item's own type. In the second case, items of types that
 * can't be shown are omitted.
 */
async function convertEntityToRestObject(
  items: readonly RecordValues[],
  { resource, body }: Destination,
): Promise<Row[]> {
  const provider = await MetadataProvider.getInstance();
  const library = getLoadedDefinition()?.typeLib;
  const entities = [...new Set(items.map(({ _entity }) => _entity))].map(async (entity) => {
    const name = resource ?? (await ElasticEntityHandler.getInstance().getResourceFromEntityName(String(entity)));
    const type = name ? provider.findType(name) : undefined;
    const mapping = type && (await getMapping(type.resourceName));
    if (resource && !mapping) throw createFieldFailure();
    return [entity, { type, mapping, requestedFields: getRequestedFields(body, entity) }] as const;
  });
  const readers = new Map(await Promise.all(entities));
  return items.flatMap((item) => {
    const { type, mapping, requestedFields } = readers.get(item._entity) ?? {};
    if (!type || !mapping || !requestedFields) return [];
    const values = toRecordValues(item, type, mapping, requestedFields);
    const alias = !resource && library ? findAliasOfRecord(type.resourceName, values, library) : undefined;
    const shape = provider.findShape(alias ?? type.resourceName, Constants.LIST_VIEW);
    if (!shape) return [];
    const row = new Row(shape, values);
    row.setElasticValues(item);
    return [row];
  });
}

/** The request that a response belongs to, which determines how it's converted and stored. */
export interface Destination {
  /** Undefined for a search over several types. */
  readonly resource: string | undefined;
  /** Undefined for a response that shouldn't be stored. */
  readonly key: string | undefined;
  /** Body of the request. Undefined for a saved search that runs unchanged on the server. */
  readonly body?: object;
}

/**
 * Adds the empty `items` that the search service can omit if there are no results. Responses of other services contain
 * neither `hasMore` nor `totalResults`.
 */
function readBody({ data }: RestResponse): RecordValues | undefined {
  const { items, hasMore, totalResults } = isObject(data) ? data : {};
  const isEmpty = items === undefined && (hasMore !== undefined || totalResults !== undefined);
  return isObject(data) ? { ...data, ...(isEmpty && { items: [] }) } : undefined;
}

async function convertPart(response: RestResponse, from: number, destination: Destination) {
  const body = readBody(response);
  const part = toListPart(body, from);
  if (!part || !body) return throwInvalidAnswer('it should list records');
  const { offset, totalResults, aggregations } = body;
  const rows = await convertEntityToRestObject(part.items, destination);
  const page = Object.assign(new CollectionOfRows(), {
    rows: rows.filter((row) => !DeletedRecords.current.has(row._getResourceName(), row.getPrimaryKeyValue())),
    hasMore: part.hasMore === true,
    offset: Number(offset ?? 0),
    querySuccessful: true,
    source: Constants.DATA_FETCH_SOURCE_ELASTIC,
    ecid: getEcid(response.headers),
    totalResults,
    aggregations,
  });
  return { ...part, items: page.rows, page };
}

/**
 * Returns the page that a call fetches. If the page gets stored, its records contain everything that the device knows
 * about them.
 */
export const fetchPage = (
  call: (handler: RequestHandler) => Promise<RestResponse>,
  destination: Destination,
): Promise<CollectionOfRows> =>
  loadAndStorePage(async () => (await convertPart(await callService(call), 0, destination)).page, destination);

function loadAndStorePage(
  request: () => Promise<CollectionOfRows>,
  { resource, key }: Destination,
): Promise<CollectionOfRows> {
  const read = async () => {
    const page = await request();
    if (await hasUnansweredWrites()) await subtractReceivedWrites.current(page.rows);
    return page;
  };
  return readFresh(read, async (page) => {
    if (key === undefined || !page.querySuccessful) return page;
    const { rows, aggregations, hasMore } = page;
    const keep = () =>
      new LocalDataProvider().storeRemoteElasticResponse(rows, key, !resource, resource, aggregations, hasMore);
    return (await storeAndReadBack(page, { keep, readBack: () => readStoredPage(key) })) ?? page;
  });
}

/** Returns all results in the requested range, even if the service returns fewer at a time. */
async function search(body: object, destination: Destination): Promise<CollectionOfRows> {
  const { body: adaptedBody, isOutside } = await adaptActivityTimes(body, destination.resource);
  const request = await resolveRelativeDates(adaptedBody, destination.resource);
  const { offset: first, limit } = { offset: 0, limit: 0, ...request };
  let firstPage: CollectionOfRows | undefined;
  const load = async (offset: number, count: number) => {
    const requested = offset === first ? request : { ...request, offset, limit: count };
    const part = await convertPart(
      await callService((handler) => handler.invokeSearch(requested)),
      offset,
      destination,
    );
    firstPage ??= part.page;
    return part;
  };
  const { items, hasMore } = await readListRange(load, first, limit, (row) => row.getUniqueKey());
  const rows = items.filter((row) => !isOutside(row));
  const page = firstPage ?? new CollectionOfRows();
  const totalResults = page.totalResults && page.totalResults - (items.length - rows.length);
  return Object.assign(page, { rows, hasMore, totalResults });
}

export function searchRemote(body: object, resource: string | undefined, isStored = true): Promise<CollectionOfRows> {
  const destination = { resource, body, key: isStored ? getRequestKey(body) : undefined };
  return logged('Error performing remote elastic search: ', () =>
    loadAndStorePage(() => search(body, destination), destination),
  );
}

/** Returns undefined if the device has no records for the request. */
export function readStoredPage(key: string): Promise<CollectionOfRows | undefined> {
  return withRecordsOr(undefined, () => new LocalDataProvider().getLocalElasticResponse(key));
}

/** Like `readStoredPage`, but also returns stored responses without records. */
export function readStoredAnswer(key: string): Promise<CollectionOfRows | undefined> {
  return withRecordsOr(undefined, (manager) => readSearchAnswer(manager, key));
}
