import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getDetailShapeDef, getShapeDef } from '../../definition/shapes.ts';
import { orElse } from '../../log/attempts.ts';
import { findObstacle, findPlans, type RecordSearch } from '../../model/assumptions.ts';
import type { RelationshipJson } from '../../model/definitionJson.ts';
import { itemsOf } from '../../model/knownStates.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isKey, isLocalPrimaryKey, isSameKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { DisputedWriteError } from '../updaters/conflictError.ts';
import { RemoteDataUpdaterFactory } from '../updaters/remoteDataUpdaterFactory.ts';
import { writeReasons } from '../updaters/writeReasons.ts';
import type { Entry } from './waitingWrites.ts';

/** Maximum number of records to name for each search. */
const maxNamed = 3;
/** Maximum number of changed records whose lists are searched. */
const maxListOwners = 100;

interface Search extends RecordSearch {
  /** Tests the lists of a record, since servers can't search by these. */
  readonly isListed?: (record: Row) => boolean;
}

/**
 * Returns the names of records that refer to this one, and that another user has created or changed since the user
 * deleted it. Deleting it would take it away from them.
 */
export async function findNewerReferences(
  manager: PersistenceManager,
  row: Row,
  deletionTime: number,
): Promise<readonly string[]> {
  const types = await MetadataProvider.getInstance();
  const relations = [...row.getDefinition().typeDefinition.getRelationships()].filter(([, { type }]) => type === '12m');
  const searches = relations.flatMap(([resource, { sourceKey, targetKey }]): readonly Search[] => {
    const conditions = [{ id: targetKey, operator: 'equals', value: row.get(sourceKey) }];
    const isList = ({ type, name }: RelationshipJson) => type === 'm2m' && name === row._getResourceName();
    const lists = (types.findType(resource)?.typeDef?.relationships ?? []).filter(isList);
    const isListed = (record: Row) => lists.some((list) => isIn(list, record, row));
    return [{ resource, conditions }, ...(lists.length > 0 ? [{ resource, conditions: [], isListed }] : [])];
  });
  return findNames(manager, searches, deletionTime);
}

/** Whether a list of the record contains the row, such as a deal's list of contacts. */
function isIn({ sourceKey, targetKey }: RelationshipJson, record: Row, row: Row): boolean {
  const [childName = '', keyName = ''] = sourceKey.split('.');
  return itemsOf(record.get(childName)).some((item) => isSameKey(item[keyName], row.get(targetKey)));
}

/**
 * Returns the names of records to which this new one refers, and that another user has closed since the user created it.
 */
function findClosedReferences(manager: PersistenceManager, row: Row, creationTime: number): Promise<readonly string[]> {
  const references = [...row.getDefinition().typeDefinition.getReferences()];
  const searches = references.flatMap(([resource, { sourceKey, targetKey }]) => {
    const value = row.get(sourceKey);
    const obstacle = findObstacle.current(row._getResourceName(), resource);
    if (!obstacle || !isKey(value) || isLocalPrimaryKey(value)) return [];
    return { resource, conditions: [{ id: targetKey, operator: 'equals', value }, obstacle] };
  });
  return findNames(manager, searches, creationTime);
}

/**
 * Rejects if another user has changed related records so that the write makes no sense, and the company leaves the
 * decision to the user. `values` are those that the write sets.
 */
export async function expectUndisputed(
  manager: PersistenceManager,
  row: Row,
  { timestamp, conflictPayload }: Entry,
  values: RecordValues,
  method?: string,
): Promise<void> {
  const updater = await RemoteDataUpdaterFactory.getInstance(row, {}, new RemoteDataProvider());
  // Users who send a write again have been asked.
  if (updater.id !== 'RemoteUpdateConflictResolver' || conflictPayload) return;
  const { closedRecords, linkedRecords } = writeReasons.current;
  const closed = row.isNewRow() ? await findClosedReferences(manager, row, timestamp) : [];
  if (closed.length > 0) throw new DisputedWriteError(closedRecords(closed.join(', ')));
  const plans = await findNames(manager, findPlans.current(row, values, method), timestamp);
  if (plans.length > 0) throw new DisputedWriteError(linkedRecords(plans.join(', ')));
}

async function findNames(
  manager: PersistenceManager,
  searches: readonly Search[],
  time: number,
): Promise<readonly string[]> {
  const names = searches.map((search) =>
    orElse(`Failed to look for changed ${search.resource}: `, [], () => findChanged(manager, search, time)),
  );
  // Several types can have the same records.
  return [...new Set((await Promise.all(names)).flat())];
}

async function findChanged(
  manager: PersistenceManager,
  { resource, conditions, isListed }: Search,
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
  const limit = isListed ? maxListOwners : maxNamed;
  const page = await provider.getPage({ shape, dynamicParams, limit, excludesChildren: !isListed });
  const rows = isListed ? page.rows.filter(isListed) : page.rows;
  const keys = rows.map((each) => String(each.getPrimaryKeyValue()));
  const cached = await manager.getObjectsUsingPrimaryKeys(resource, keys, false);
  // The device has the user's own changes.
  const isOwn = (each: Row) => cached.some(({ payload }) => payload?.[timeName] === each.get(timeName));
  const others = rows.filter((each) => !isOwn(each)).slice(0, maxNamed);
  const { labelSingular } = shape.typeDefinition;
  return others.map((each) => writeReasons.current.nameRecord(labelSingular, each.getPrimaryDisplayAttributeName()));
}
