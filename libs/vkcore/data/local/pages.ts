import { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { QuerySet } from '../../model/querySet.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import type { ObjectDescrip } from '../../offline/descriptors/objectDescrip.ts';
import { toRows } from '../../offline/overlay/cachedRows.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { sortRecords } from '../../offline/sortRecords.ts';
import { getPageKey, getSortOrder } from '../remote/pageUrl.ts';
import { createLocalPage, toListRows } from './localPage.ts';
import { buildQuerySet, resolveLocalKeys } from './localQuery.ts';

export interface ReadingOptions {
  /** True if reading the records counts as using them. */
  readonly countsAccess?: boolean | undefined;
  /** True for the page after one that is already shown. */
  readonly isNextPage?: boolean | undefined;
}

/** Returns the stored answer. Undefined if there is none. */
export async function readStoredPage(
  manager: PersistenceManager,
  page: ShapedPage,
  countsAccess = false,
): Promise<CollectionOfRows | undefined> {
  const { shape, offset = 0 } = page;
  const { id, hasMore, timestamp: cachedAt } = await manager.findUrl(getPageKey(page));
  if (id === 0) return undefined;
  const rows = await toRows(manager, await manager.getObjectsFromUrl(id, countsAccess), () => shape);
  return createLocalPage(rows, { hasMore, offset, isCachedAnswer: true, cachedAt });
}

/** Returns a stored answer of the search service, which can be empty. Undefined if there is none. */
export async function readSearchAnswer(
  manager: PersistenceManager,
  requestKey: string,
): Promise<CollectionOfRows | undefined> {
  const { id, hasMore, aggregations, timestamp: cachedAt } = await manager.findUrl(requestKey);
  if (id === 0) return undefined;
  const rows = await toListRows(manager, await manager.getObjectsFromUrl(id));
  return createLocalPage(rows, { hasMore, aggregations, isCachedAnswer: true, cachedAt });
}

/** Returns the stored answer, or all stored records that match the request's queries. */
export async function readPage(
  manager: PersistenceManager,
  request: ShapedPage,
  { countsAccess = false, isNextPage = false }: ReadingOptions,
): Promise<CollectionOfRows> {
  const { shape, queryNames = [], offset = 0 } = request;
  const queryValues = await resolveLocalKeys(manager, request.queryValues);
  const page = { ...request, queryValues };
  const stored = await readStoredPage(manager, page, countsAccess);
  if (stored) return stored;
  // The device can't evaluate finders. And its own queries return all records at once, so there is no next page.
  const isFinder = queryNames.some((name) => shape.queries.get(name)?.isQuery() === false);
  if (isFinder || (isNextPage && offset > 0)) return Object.assign(new CollectionOfRows(), { offset });
  const query = buildQuerySet(shape, queryNames, queryValues, request.dynamicParams);
  const records = await findRecords(manager, shape.typeDefinition, query, countsAccess);
  // Records from lists only have the attributes that the list shows. If a condition uses another attribute, an empty
  // result proves nothing. Without conditions, it only means that the device has never stored records of this type.
  const storedFields = new Set(shape.getFieldList());
  const isConclusive = query.size > 0 && [...query.keys()].every((name) => storedFields.has(name));
  const querySuccessful = records.length > 0 || isConclusive;
  // Otherwise, the records would move when the server's answer arrives.
  const sorted = sortRecords(records, getSortOrder(page), shape.typeDefinition);
  return createLocalPage(await toRows(manager, sorted, () => shape), { querySuccessful });
}

async function findRecords(
  manager: PersistenceManager,
  type: TypeDefinition,
  query: QuerySet,
  countsAccess: boolean,
): Promise<readonly ObjectDescrip[]> {
  const objectType = type.resourceName;
  const key = query.get(type.primaryKey);
  if (query.size !== 1 || !key || (key.operator ?? 'equals').toLowerCase() !== 'equals') {
    return manager.getObjectsWithQuery({ objectType }, query, type, countsAccess);
  }
  const record = await manager.getObject({ objectType, primaryKey: String(key.value) }, countsAccess);
  return record.objectId > 0 ? [record] : [];
}
