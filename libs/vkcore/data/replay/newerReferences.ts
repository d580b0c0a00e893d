import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getDetailShapeDef, getShapeDef } from '../../definition/shapes.ts';
import { orElse } from '../../log/attempts.ts';
import { findObstacle } from '../../model/assumptions.ts';
import type { RelationshipJson } from '../../model/definitionJson.ts';
import { itemsOf } from '../../model/knownStates.ts';
import { QueryParam, type QueryParamValues } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isKey, isLocalPrimaryKey, isSameKey } from '../../util/keys.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { writeReasons } from '../updaters/writeReasons.ts';

/** Maximum number of records to name for each search. */
const maxNamed = 3;
/** Maximum number of changed records whose lists are searched. */
const maxListOwners = 100;

/** A search for records that another user has changed. */
interface Search {
  readonly resource: string;
  readonly conditions: readonly QueryParamValues[];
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
export function findClosedReferences(
  manager: PersistenceManager,
  row: Row,
  creationTime: number,
): Promise<readonly string[]> {
  const references = [...row.getDefinition().typeDefinition.getReferences()];
  const searches = references.flatMap(([resource, { sourceKey, targetKey }]) => {
    const value = row.get(sourceKey);
    const obstacle = findObstacle.current(row._getResourceName(), resource);
    if (!obstacle || !isKey(value) || isLocalPrimaryKey(value)) return [];
    return { resource, conditions: [{ id: targetKey, operator: 'equals', value }, obstacle] };
  });
  return findNames(manager, searches, creationTime);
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
  const dynamicParams = [...conditions, isNewer].map((each) => new QueryParam(each));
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
