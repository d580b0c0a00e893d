import { getShapeDef } from '../../definition/shapes.ts';
import { orElse } from '../../log/attempts.ts';
import { findObstacle } from '../../model/assumptions.ts';
import { QueryParam, type QueryParamValues } from '../../model/queryParam.ts';
import type { RelationshipDefinition } from '../../model/relationshipDefinition.ts';
import type { Row } from '../../model/row.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isKey, isLocalPrimaryKey } from '../../util/keys.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';

/** Maximum number of records to name for each type. */
const maxNamed = 3;

/**
 * Returns the names of records that refer to this one, and that another user has created or changed since the user
 * deleted it. Deleting it would take it away from them.
 */
export const findNewerReferences = (
  manager: PersistenceManager,
  row: Row,
  deletionTime: number,
): Promise<readonly string[]> =>
  findRelated(manager, row, deletionTime, ({ type }) => (type === '12m' ? [] : undefined));

/**
 * Returns the names of records to which this new one refers, and that another user has closed since the user created it.
 */
export const findClosedReferences = (
  manager: PersistenceManager,
  row: Row,
  creationTime: number,
): Promise<readonly string[]> =>
  findRelated(manager, row, creationTime, ({ type, sourceKey }, resource) => {
    const key = row.get(sourceKey);
    const obstacle = type === 'm21' && isKey(key) && findObstacle.current(row._getResourceName(), resource);
    return obstacle && !isLocalPrimaryKey(key) ? [obstacle] : undefined;
  });

/** Returns the names of related records. `findConditions` returns undefined for relations that don't matter. */
async function findRelated(
  manager: PersistenceManager,
  row: Row,
  time: number,
  findConditions: (relation: RelationshipDefinition, resource: string) => readonly QueryParamValues[] | undefined,
): Promise<readonly string[]> {
  const names = [...row.getDefinition().typeDefinition.getRelationships()].map(([resource, relation]) => {
    const conditions = findConditions(relation, resource);
    const find = () => findNames(manager, resource, relation, row, time, conditions ?? []);
    return conditions ? orElse(`Failed to look for changed ${resource} of a record: `, [], find) : [];
  });
  // Several types can have the same records.
  return [...new Set((await Promise.all(names)).flat())];
}

async function findNames(
  manager: PersistenceManager,
  resource: string,
  { sourceKey, targetKey }: RelationshipDefinition,
  row: Row,
  time: number,
  conditions: readonly QueryParamValues[],
): Promise<readonly string[]> {
  const [shape, provider] = [await getShapeDef(resource), new RemoteDataProvider()];
  const timeName = provider.lastUpdateFieldName;
  if (!shape?.typeDefinition.attributes.has(timeName)) return [];
  const dynamicParams = [
    new QueryParam({ id: targetKey, operator: 'equals', value: row.get(sourceKey) }),
    new QueryParam({ id: timeName, operator: 'gte', value: new Date(time).toISOString() }),
    ...conditions.map((each) => new QueryParam(each)),
  ];
  const { rows } = await provider.getPage({ shape, dynamicParams, limit: maxNamed, excludesChildren: true });
  const keys = rows.map((each) => String(each.getPrimaryKeyValue()));
  const cached = await manager.getObjectsUsingPrimaryKeys(resource, keys, false);
  // The device has the user's own changes.
  const isOwn = (each: Row) => cached.some(({ payload }) => payload?.[timeName] === each.get(timeName));
  return rows.filter((each) => !isOwn(each)).map((each) => each.getPrimaryDisplayAttributeName());
}
