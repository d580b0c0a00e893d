import { Constants } from '../../constants/index.ts';
import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { Query } from '../../model/query.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { getAliasForResource } from '../../model/typeLibrary.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { toRows } from './cachedRows.ts';
import { createQueryTest, type QueryTest } from './queryTest.ts';
import type { QueuedWrites } from './queuedWrites.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_UPDATE: update } = Constants;

/** The records that a list is of. Without a query, all of the type. */
export interface ListedRecords {
  readonly objectType: string;
  readonly shape: ShapedTypeDefinition;
  readonly query?: Query | undefined;
  readonly queryValues?: QueryValues | undefined;
}

/** What the queue has of one record. */
interface Touched {
  /** The name under which the device keeps it, which may be another one of the same type. */
  readonly objectType: string;
  isCreated: boolean;
  /** The changed attributes that the query looks at. Only these bring a record into a list, or out of it. */
  readonly queried: Set<string>;
}

/**
 * Puts what the user's waiting writes brought into a list on top of its first page, the latest first, and takes out what
 * they moved out of it. So the device and the server give the same rows in the same places. The page's own rows already
 * show their writes.
 */
export async function moveRecords(
  manager: PersistenceManager,
  writes: QueuedWrites,
  page: CollectionOfRows,
  list: ListedRecords,
): Promise<void> {
  const touched = findTouched(writes, list);
  if (touched.size === 0) return;
  const { shape } = list;
  const belongs = createMembership(list);
  const held = new Map(page.getRows().map((row) => [keyOf(row), row]));
  const missing =
    page.getOffset() > 0
      ? []
      : [...touched].filter(([key, { isCreated, queried }]) => !held.has(key) && (isCreated || queried.size > 0));
  const records = await manager.getSearchedObjects(
    missing.map(([primaryKey, record]) => ({ objectType: record.objectType, primaryKey })),
  );
  const found = new Map((await toRows(manager, records, () => shape)).map((row) => [keyOf(row), row]));

  const top = new Set<Row>();
  for (const [key, { isCreated, queried }] of [...touched].reverse()) {
    const added = found.get(key);
    if (added) writes.show(added);
    // A local query has found what was created, but somewhere among the others.
    const row = added ?? (isCreated ? held.get(key) : undefined);
    if (!row || !belongs(withValues(row, queried, row.getCurrentValues()))) continue;
    const wasThere = !isCreated && belongs(withValues(row, queried, row.getSnapshot(0)));
    if (!wasThere) top.add(row);
  }
  const stays = (row: Row) => {
    const { isCreated = false, queried = new Set<string>() } = touched.get(keyOf(row)) ?? {};
    if (queried.size === 0) return true;
    return belongs(withValues(row, queried, row.getCurrentValues()), !isCreated);
  };
  const others = page.getRows().filter((row) => !top.has(row) && stays(row) && !isAnswered(row, touched));
  page.setRows([...top, ...others]);
}

/** Whether a record belongs to the list. */
export function createMembership({ objectType, shape, query, queryValues }: ListedRecords): QueryTest {
  const meetsQuery = query ? createQueryTest(query, queryValues, shape.typeDefinition) : () => true;
  const isOfType = createTypeTest(objectType);
  return (record, isPart) => isOfType(record) && meetsQuery(record, isPart);
}

/** Whether records that the device keeps under this name may be in the list. */
export function listsType({ objectType, query }: ListedRecords, name: string): boolean {
  // Without a query, nothing tells what of the other names' records belongs here.
  return (
    name === objectType || (query !== undefined && getRealTypeOfResource(name) === getRealTypeOfResource(objectType))
  );
}

/** Whether a record is what an alias such as "tasks" stands for. What it lacks does not speak against it. */
function createTypeTest(objectType: string): (record: RecordValues) => boolean {
  const library = getLoadedDefinition()?.typeLib;
  const criteria = (library && getAliasForResource(objectType, library)?.criteria) ?? [];
  return (record) => criteria.every(({ attribute, value }) => (record[attribute] ?? value) === value);
}

const keyOf = (row: Row) => String(row.getPrimaryKeyValue());

function findTouched({ entries }: QueuedWrites, list: ListedRecords): ReadonlyMap<string, Touched> {
  const names = new Set(list.query?.getParams().map(({ id }) => id));
  const touched = new Map<string, Touched>();
  for (const entry of entries) {
    if (!listsType(list, entry.objectType) || !(entry.type === create || entry.type === update)) continue;
    const record = touched.get(entry.primaryKey) ?? {
      objectType: entry.objectType,
      isCreated: false,
      queried: new Set(),
    };
    touched.set(entry.primaryKey, record);
    record.isCreated ||= entry.type === create;
    for (const name of Object.keys(entry.getChanges() ?? {})) if (names.has(name)) record.queried.add(name);
  }
  return touched;
}

/** The row's values, but with what another state of it has for some attributes, also when that is nothing. */
function withValues(row: Row, names: Iterable<string>, state: RecordValues = {}): RecordValues {
  const values = { ...row.getCurrentValues() };
  for (const name of names) values[name] = state[name];
  return values;
}

/** Suggestions are listed until the user answers them. */
function isAnswered(row: Row, touched: ReadonlyMap<string, Touched>): boolean {
  if (row._getResourceName() !== 'salesSuggestions' || !touched.has(keyOf(row))) return false;
  const code = row.get('RecipientResponseCode');
  return code !== undefined && code !== 'NEW' && code !== 'VIEWED';
}
