import { getShapeDef } from '../../definition/shapes.ts';
import { orElse } from '../../log/attempts.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { RelationshipDefinition } from '../../model/relationshipDefinition.ts';
import type { Row } from '../../model/row.ts';
import type { PersistenceManager } from '../../offline/persistenceManager.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';

/** Maximum number of records to name for each type. */
const maxNamed = 3;

/**
 * Returns the names of records that refer to this one, and that another user has created or changed since the user
 * deleted it. Deleting it would take it away from them.
 */
export async function findNewerReferences(
  manager: PersistenceManager,
  row: Row,
  deletionTime: number,
): Promise<readonly string[]> {
  const relations = [...row.getDefinition().typeDefinition.getRelationships()];
  const names = relations
    .filter(([, { type }]) => type === '12m')
    .map(([resource, relation]) =>
      orElse(`Failed to look for ${resource} of a deleted record: `, [], () =>
        findNames(manager, resource, relation, row, deletionTime),
      ),
    );
  // Several types can have the same records.
  return [...new Set((await Promise.all(names)).flat())];
}

async function findNames(
  manager: PersistenceManager,
  resource: string,
  { sourceKey, targetKey }: RelationshipDefinition,
  row: Row,
  deletionTime: number,
): Promise<readonly string[]> {
  const [shape, provider] = [await getShapeDef(resource), new RemoteDataProvider()];
  const timeName = provider.lastUpdateFieldName;
  if (!shape?.typeDefinition.attributes.has(timeName)) return [];
  const dynamicParams = [
    new QueryParam({ id: targetKey, operator: 'equals', value: row.get(sourceKey) }),
    new QueryParam({ id: timeName, operator: 'gte', value: new Date(deletionTime).toISOString() }),
  ];
  const { rows } = await provider.getPage({ shape, dynamicParams, limit: maxNamed, excludesChildren: true });
  const keys = rows.map((each) => String(each.getPrimaryKeyValue()));
  const cached = await manager.getObjectsUsingPrimaryKeys(resource, keys, false);
  // The device has the user's own changes.
  const isOwn = (each: Row) => cached.some(({ payload }) => payload?.[timeName] === each.get(timeName));
  return rows.filter((each) => !isOwn(each)).map((each) => each.getPrimaryDisplayAttributeName());
}
