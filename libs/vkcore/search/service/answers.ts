import type { RequestHandler } from '../../connection/requestHandler.ts';
import { Constants } from '../../constants/index.ts';
import { withRecordsOr } from '../../data/local/deviceRecords.ts';
import { LocalDataProvider } from '../../data/local/localDataProvider.ts';
import { readSearchAnswer } from '../../data/local/pages.ts';
import { keepPage } from '../../data/manager/pageDelivery.ts';
import { readStretch, toListPart } from '../../data/remote/stretch.ts';
import { refuseAnswer } from '../../data/remote/writes/answers.ts';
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
import { isObject } from '../../runtime/isObject.ts';
import { getEcid } from '../../util/ecid.ts';
import type { RecordValues } from '../../util/values.ts';
import { createFieldFailure } from '../query/fieldTranslation.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { FieldMapping } from './fieldMapping.ts';
import { toRecordValues } from './itemValues.ts';
import { callService } from './searchCalls.ts';

/** What the device keeps the answer to a body under. */
export const getRequestKey = (body: object): string => `search?${JSON.stringify(body)}`;

/** Fails where the fields cannot be fetched, or the answer would pass for an empty one. */
async function getMapping(resource: string): Promise<FieldMapping | undefined> {
  await ElasticEntityHandler.getInstance().createFieldsMapForResource(getRealTypeOfResource(resource));
  return FieldMapping.of(resource);
}

/** The fields that a body asks for. Empty where it leaves them to the service. */
function getAskedFields(body: object | undefined, entity: unknown): ReadonlySet<unknown> {
  if (!isObject(body)) return new Set();
  const own = isObject(body.entities) ? body.entities[String(entity)] : body;
  return new Set(isObject(own) && Array.isArray(own.fields) ? own.fields : []);
}

/** Items of one resource, else of the entity that each names: then those of types that cannot be shown are left out. */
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
    return [entity, { type, mapping, askedFields: getAskedFields(body, entity) }] as const;
  });
  const readers = new Map(await Promise.all(entities));
  return items.flatMap((item) => {
    const { type, mapping, askedFields } = readers.get(item._entity) ?? {};
    if (!type || !mapping || !askedFields) return [];
    const values = toRecordValues(item, type, mapping, askedFields);
    const alias = !resource && library ? findAliasOfRecord(type.resourceName, values, library) : undefined;
    const shape = provider.findShape(alias ?? type.resourceName, Constants.LIST_VIEW);
    if (!shape) return [];
    const row = new Row(shape, values);
    row.setElasticValues(item);
    return [row];
  });
}

export interface Destination {
  /** Undefined for a search over several types. */
  readonly resource: string | undefined;
  /** Undefined for an answer that is not to be kept. */
  readonly key: string | undefined;
  /** What was asked. Undefined for a search that runs as the server has it. */
  readonly body?: object;
}

/** A search that found nothing may leave out `items`. Whatever else answers in the service's place has no such facts. */
function readBody({ data }: RestResponse): RecordValues | undefined {
  const { items, hasMore, totalResults } = isObject(data) ? data : {};
  const isEmpty = items === undefined && (hasMore !== undefined || totalResults !== undefined);
  return isObject(data) ? { ...data, ...(isEmpty && { items: [] }) } : undefined;
}

async function toPart(response: RestResponse, from: number, destination: Destination) {
  const body = readBody(response);
  const part = toListPart(body, from);
  if (!part || !body) return refuseAnswer('it should list records');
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

/** The page that a call returns. Where it is kept, its records have all that the device knows of them. */
export const fetchPage = (
  call: (handler: RequestHandler) => Promise<RestResponse>,
  destination: Destination,
): Promise<CollectionOfRows> =>
  takePage(async () => (await toPart(await callService(call), 0, destination)).page, destination);

function takePage(ask: () => Promise<CollectionOfRows>, { resource, key }: Destination): Promise<CollectionOfRows> {
  return readFresh(ask, async (page) => {
    if (key === undefined || !page.querySuccessful) return page;
    const { rows, aggregations, hasMore } = page;
    const keep = () =>
      new LocalDataProvider().storeRemoteElasticResponse(rows, key, !resource, resource, aggregations, hasMore);
    return (await keepPage(page, { keep, readBack: () => readStoredPage(key) })) ?? page;
  });
}

/** All hits in the places that the body asks for, however few the service gives at a time. */
async function search(body: object, destination: Destination): Promise<CollectionOfRows> {
  const { offset: first, limit } = { offset: 0, limit: 0, ...body };
  let found: CollectionOfRows | undefined;
  const ask = async (offset: number, count: number) => {
    const asked = offset === first ? body : { ...body, offset, limit: count };
    const part = await toPart(await callService((handler) => handler.invokeSearch(asked)), offset, destination);
    found ??= part.page;
    return part;
  };
  const { items: rows, hasMore } = await readStretch(ask, first, limit, (row) => row.getUniqueKey());
  return Object.assign(found ?? new CollectionOfRows(), { rows, hasMore });
}

export function searchRemote(body: object, resource: string | undefined, isKept = true): Promise<CollectionOfRows> {
  const destination = { resource, body, key: isKept ? getRequestKey(body) : undefined };
  return logged('Error performing remote elastic search: ', () =>
    takePage(() => search(body, destination), destination),
  );
}

/** Undefined when the device has no records for the request. */
export function readStoredPage(key: string): Promise<CollectionOfRows | undefined> {
  return withRecordsOr(undefined, () => new LocalDataProvider().getLocalElasticResponse(key));
}

/** As `readStoredPage`, but an answer without records is one too. */
export function readStoredAnswer(key: string): Promise<CollectionOfRows | undefined> {
  return withRecordsOr(undefined, (manager) => readSearchAnswer(manager, key));
}
