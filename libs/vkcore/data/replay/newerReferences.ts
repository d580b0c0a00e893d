import { getDetailShapeDef, getShapeDef } from '../../definition/shapes.ts';
import { orElse } from '../../log/attempts.ts';
import { findPlans } from '../../model/assumptions.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isSameKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { DisputedWriteError } from '../updaters/conflictError.ts';
import { RemoteDataUpdaterFactory } from '../updaters/remoteDataUpdaterFactory.ts';
import { writeReasons } from '../updaters/writeReasons.ts';
import { findKeys } from '../writes/callKeys.ts';
import {
  findClosedReferences,
  findReferrers,
  getKnownKeys,
  getReadTime,
  type RelatedSearch,
} from '../writes/relatedRecords.ts';
import type { Entry } from './waitingWrites.ts';

/** Maximum number of records to name for each search. */
const maxNamed = 3;
/** Maximum number of changed records to look through. */
const maxChanged = 100;

/**
 * Returns the names of records that refer to this one, and that another user has linked to it since the user deleted
 * it. Deleting it would take it away from them.
 */
export const findNewerReferences = async (
  manager: PersistenceManager,
  row: Row,
  entry: Entry,
): Promise<readonly string[]> => findNames(manager, await findReferrers(row), entry);

/**
 * Rejects if another user has changed related records so that the write makes no sense, and the company leaves the
 * decision to the user. `values` are those that the write sets.
 */
export async function expectUndisputed(
  manager: PersistenceManager,
  row: Row,
  entry: Entry,
  values: RecordValues,
  method?: string,
): Promise<void> {
  const updater = await RemoteDataUpdaterFactory.getInstance(row, {}, new RemoteDataProvider());
  // Users who send a write again have been asked.
  if (updater.id !== 'RemoteUpdateConflictResolver' || entry.conflictPayload) return;
  const { closedRecords, linkedRecords } = writeReasons.current;
  const closed = await findNames(manager, findClosedReferences(row), entry);
  if (closed.length > 0) throw new DisputedWriteError(closedRecords(closed.join(', ')));
  const plans = await findNames(manager, findPlans.current(row, values, method), entry);
  if (plans.length > 0) throw new DisputedWriteError(linkedRecords(plans.join(', ')));
}

async function findNames(
  manager: PersistenceManager,
  searches: readonly RelatedSearch[],
  { base, timestamp }: Entry,
): Promise<readonly string[]> {
  if (searches.length === 0) return [];
  const { keys } = (await findKeys(manager, { keys: getKnownKeys(base) })).payload;
  const names = searches.map((search) =>
    orElse(`Failed to look for changed ${search.resource}: `, [], () =>
      findUnknown(manager, search, [keys].flat(), getReadTime(base) ?? timestamp),
    ),
  );
  // Several types can have the same records.
  return [...new Set((await Promise.all(names)).flat())];
}

async function findUnknown(
  manager: PersistenceManager,
  { resource, conditions, isListed }: RelatedSearch,
  knownKeys: readonly unknown[],
  time: number,
): Promise<readonly string[]> {
  const shape = await (isListed ? getDetailShapeDef : getShapeDef)(resource);
  const provider = new RemoteDataProvider();
  const timeName = provider.lastUpdateFieldName;
  if (!shape?.typeDefinition.attributes.has(timeName)) return [];
  const isNewer = { id: timeName, operator: 'gte', value: new Date(time).toISOString() };
  // Tasks and appointments are records of the same resource.
  const ownValues = [...shape.typeDefinition.requiredValues].map(([id, value]) => ({ id, operator: 'equals', value }));
  const dynamicParams = [...conditions, ...ownValues, isNewer].map((each) => new QueryParam(each));
  const page = await provider.getPage({ shape, dynamicParams, limit: maxChanged, excludesChildren: !isListed });
  const rows = isListed
    ? await withoutCached(manager, resource, page.rows.filter(isListed), timeName)
    : page.rows.filter((each) => !knownKeys.some((key) => isSameKey(key, each.getPrimaryKeyValue())));
  const { labelSingular } = shape.typeDefinition;
  return rows
    .slice(0, maxNamed)
    .map((each) => writeReasons.current.nameRecord(labelSingular, each.getPrimaryDisplayAttributeName()));
}

/** Leaves out records that the device has, for searches that it can't do itself. */
async function withoutCached(
  manager: PersistenceManager,
  resource: string,
  rows: readonly Row[],
  timeName: string,
): Promise<readonly Row[]> {
  const keys = rows.map((each) => String(each.getPrimaryKeyValue()));
  const cached = await manager.getObjectsUsingPrimaryKeys(resource, keys, false);
  return rows.filter((each) => !cached.some(({ payload }) => payload?.[timeName] === each.get(timeName)));
}
