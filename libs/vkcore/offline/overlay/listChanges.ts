import { Constants } from '../../constants/index.ts';
import { records } from '../../constants/records.ts';
import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import type { ChildSortCriterion } from '../../model/childSort.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import { toWrittenState } from '../../model/knownStates.ts';
import type { Query } from '../../model/query.ts';
import type { Row } from '../../model/row.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { getAliasForResource } from '../../model/typeLibrary.ts';
import { isLocalPrimaryKey } from '../../util/keys.ts';
import { isChildCollection, isSameServerValue, type QueryValues, type RecordValues } from '../../util/values.ts';
import type { PersistenceManager } from '../persistenceManager.ts';
import { toRows } from './cachedRows.ts';
import { placeRows } from './placeRows.ts';
import { createQueryTest, type QueryTest } from './queryTest.ts';
import type { QueuedWrites } from './queuedWrites.ts';

const { OFFLINE_TRANSACTION_TYPE_CREATE: create, OFFLINE_TRANSACTION_TYPE_UPDATE: update } = Constants;

/** Describes which records a list contains. Without a query, these are all records of the type. */
export interface ListedRecords {
  readonly objectType: string;
  readonly shape: ShapedTypeDefinition;
  readonly query?: Query | undefined;
  readonly queryValues?: QueryValues | undefined;
  /** Used if the page doesn't have its own `sort`. */
  readonly sort?: readonly ChildSortCriterion[] | undefined;
  /** Conditions that `query` can't express. Returns undefined if only the server can evaluate them. */
  readonly canContain?: ((record: RecordValues) => boolean | undefined) | undefined;
  /** Attributes on which the result of `canContain` depends. */
  readonly testedAttributes?: ReadonlySet<string> | undefined;
}

/** Summary of a record's pending writes. */
interface ChangedRecord {
  /** Type under which the device stores the record. May be another alias of the list's type. */
  readonly objectType: string;
  isCreated: boolean;
  /** The changed attributes that the query uses. Only these changes can move a record into the list or out of it. */
  readonly queryAttributes: Set<string>;
}

/**
 * Moves records that pending writes have added to a list to the top of its first page, latest first, and other changed
 * records to their new places. Removes records that no longer belong to the list. This way, the device and the server
 * return the same rows in the same order. The page's rows must already include their pending changes.
 */
export async function moveRecords(
  manager: PersistenceManager,
  writes: QueuedWrites,
  page: CollectionOfRows,
  list: ListedRecords,
): Promise<void> {
  const changedRecords = findChangedRecords(writes, list);
  if (changedRecords.size === 0) return;
  const { shape } = list;
  const belongsToList = createMembership(list);
  const listedRows = new Map(page.rows.map((row) => [keyOf(row), row]));
  const missingRecords =
    page.offset > 0
      ? []
      : [...changedRecords].filter(
          ([key, { isCreated, queryAttributes }]) => !listedRows.has(key) && (isCreated || queryAttributes.size > 0),
        );
  const missing = await manager.getSearchedObjects(
    missingRecords.map(([primaryKey, record]) => ({ objectType: record.objectType, primaryKey })),
  );
  const loadedRows = new Map((await toRows(manager, missing, () => shape)).map((row) => [keyOf(row), row]));

  const top = new Set<Row>();
  for (const [key, { isCreated, queryAttributes }] of [...changedRecords].reverse()) {
    const added = loadedRows.get(key);
    if (added) writes.show(added);
    // A local query has already found new records, but listed them among the others.
    const row = added ?? (isCreated ? listedRows.get(key) : undefined);
    if (!row || !belongsToList(withValues(row, queryAttributes, row.currentValues))) continue;
    // If the device can't tell, the server decides whether a change has moved the record into the list.
    if (!isCreated && list.canContain && !list.canContain(row.currentValues)) continue;
    const wasListed = !isCreated && belongsToList(withValues(row, queryAttributes, row.getSnapshot(0)));
    if (!wasListed) top.add(row);
  }
  const stillBelongs = (row: Row) => {
    const { isCreated = false, queryAttributes = new Set<string>() } = changedRecords.get(keyOf(row)) ?? {};
    if (queryAttributes.size === 0) return true;
    return belongsToList(withValues(row, queryAttributes, row.currentValues), !isCreated);
  };
  // If the answer to a creation is missing, the server may list the record under a key that the device doesn't know
  // yet.
  const topIds = new Set<unknown>([...top].map((row) => row.get(records.CONFLICT_ID) ?? row));
  const copies = findServerCopies(page.rows, writes);
  const isOnTop = (row: Row) => top.has(row) || topIds.has(row.get(records.CONFLICT_ID)) || copies.has(row);
  page.setRows(page.rows.filter((row) => !isOnTop(row) && stillBelongs(row) && !isAnswered(row, changedRecords)));
  const order = page.sort ?? list.sort ?? [];
  const hasMoved = (row: Row) => order.some(({ attribute }) => row.get(attribute) !== row.getSnapshot(0)?.[attribute]);
  placeRows(page, page.rows.filter(hasMoved), list);
  page.setRows([...top, ...page.rows]);
}

/** Whether a record belongs to the list. */
export function createMembership({ objectType, shape, query, queryValues, canContain }: ListedRecords): QueryTest {
  const meetsQuery = query ? createQueryTest(query, queryValues, shape.typeDefinition) : () => true;
  const isOfType = createTypeTest(objectType);
  return (record, isPart) => isOfType(record) && meetsQuery(record, isPart) && canContain?.(record) !== false;
}

/** Whether records that the device stores under the type `name` may be in the list. */
export function listsType({ objectType, query }: ListedRecords, name: string): boolean {
  // Without a query, it's unknown which records of an alias belong to the list.
  return (
    name === objectType || (query !== undefined && getRealTypeOfResource(name) === getRealTypeOfResource(objectType))
  );
}

/** Returns a test for records that match the criteria of an alias such as "tasks". A missing value matches. */
function createTypeTest(objectType: string): (record: RecordValues) => boolean {
  const library = getLoadedDefinition()?.typeLib;
  const criteria = (library && getAliasForResource(objectType, library)?.criteria) ?? [];
  return (record) => criteria.every(({ attribute, value }) => (record[attribute] ?? value) === value);
}

const keyOf = (row: Row) => String(row.getPrimaryKeyValue());

function findChangedRecords({ entries }: QueuedWrites, list: ListedRecords): ReadonlyMap<string, ChangedRecord> {
  const names = new Set([...(list.query?.getParams() ?? []).map(({ id }) => id), ...(list.testedAttributes ?? [])]);
  const changedRecords = new Map<string, ChangedRecord>();
  for (const entry of entries) {
    if (!listsType(list, entry.objectType) || !(entry.type === create || entry.type === update)) continue;
    const record = changedRecords.get(entry.primaryKey) ?? {
      objectType: entry.objectType,
      isCreated: false,
      queryAttributes: new Set(),
    };
    changedRecords.set(entry.primaryKey, record);
    record.isCreated ||= entry.type === create;
    for (const name of Object.keys(entry.getChanges() ?? {})) if (names.has(name)) record.queryAttributes.add(name);
  }
  return changedRecords;
}

/**
 * Finds the server's copies of new records whose answers are missing. The search service has no conflict IDs, so the
 * values must be the same.
 */
export function findServerCopies(rows: readonly Row[], { entries }: QueuedWrites): ReadonlySet<Row> {
  const sentEntries = entries.filter(({ type, mayBeReceived }) => type === create && mayBeReceived);
  const copies = sentEntries.flatMap((entry) => {
    const type = getRealTypeOfResource(entry.objectType);
    const rowsOfType = rows.filter((row) => getRealTypeOfResource(row._getResourceName()) === type);
    return findCopy(rowsOfType, toWrittenState(entry.getChanges() ?? {}, undefined)) ?? [];
  });
  return new Set(copies);
}

function findCopy(rows: readonly Row[], sentValues: RecordValues): Row | undefined {
  const values = Object.entries(sentValues).filter(
    ([, value]) => !isChildCollection(value) && !isLocalPrimaryKey(value),
  );
  return rows.find((row) => {
    const { attributes } = row.getDefinition().typeDefinition;
    const shared = values.filter(([name]) => row.get(name) !== undefined);
    const hasText = shared.some(([name]) => attributes.get(name)?.type === 'string' && !attributes.get(name)?.isLov);
    const isSame = shared.every(([name, value]) => isSameServerValue(row.get(name), value));
    return hasText && isSame && !isLocalPrimaryKey(row.getPrimaryKeyValue());
  });
}

/**
 * Returns the row's current values, but takes the named attributes from another state, even if they are missing there.
 */
function withValues(row: Row, names: Iterable<string>, state: RecordValues = {}): RecordValues {
  const values = { ...row.currentValues };
  for (const name of names) values[name] = state[name];
  return values;
}

/** Suggestions are listed until the user answers them. */
function isAnswered(row: Row, changedRecords: ReadonlyMap<string, ChangedRecord>): boolean {
  if (row._getResourceName() !== 'salesSuggestions' || !changedRecords.has(keyOf(row))) return false;
  const code = row.get('RecipientResponseCode');
  return code !== undefined && code !== 'NEW' && code !== 'VIEWED';
}
