import { getDetailShapeDef } from '../../definition/shapes.ts';
import { orElse } from '../../log/attempts.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { RelationshipDefinition } from '../../model/relationshipDefinition.ts';
import { Row } from '../../model/row.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { RemoteDataProvider } from '../remote/remoteDataProvider.ts';
import { cacheCreated, refreshRow } from './cachedRecords.ts';

/**
 * Reads a record again after a method of the server has changed it. Also stores the records that the method has created
 * for it, such as a converted lead's opportunity, so that lists contain them offline. Never rejects.
 */
export async function refreshAfterMethod(row: Row): Promise<void> {
  const fresh = await refreshRow(await withDetails(row));
  if (!fresh) return;
  for (const [resource, relation] of fresh.getDefinition().typeDefinition.getReferences()) {
    const key = fresh.get(relation.sourceKey);
    if (!key || key === row.get(relation.sourceKey)) continue;
    await orElse(`Failed to store the ${resource} that a method has created: `, undefined, () =>
      storeCreated(resource, relation, key),
    );
  }
}

/** Reads the record as the server has it now, with all attributes of its page. */
export const readDetails = async (row: Row): Promise<Row> =>
  new RemoteDataProvider().refetchObject(await withDetails(row));

/** Lists don't read all attributes and references to other records. */
async function withDetails(row: Row): Promise<Row> {
  const shape = await getDetailShapeDef(row._getResourceName());
  const record = shape ? new Row(shape, row.currentValues) : row;
  record.setIsFavorite(row.isFavorite());
  return record;
}

async function storeCreated(resource: string, { targetKey }: RelationshipDefinition, value: unknown): Promise<void> {
  const manager = await PersistenceManager.getInstance();
  const shape = await getDetailShapeDef(resource);
  if (!shape || (await manager.getObjectIdForPrimaryKey(resource, String(value)))) return;
  const dynamicParams = [new QueryParam({ id: targetKey, operator: 'equals', value })];
  const [created] = (await new RemoteDataProvider().getPage({ shape, dynamicParams, limit: 1 })).rows;
  if (created) await cacheCreated(created);
}
