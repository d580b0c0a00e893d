import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getShapeDef } from '../../definition/shapes.ts';
import { orElse } from '../../log/attempts.ts';
import { findObstacle, findPlans, type RecordSearch } from '../../model/assumptions.ts';
import type { RelationshipJson } from '../../model/definitionJson.ts';
import { itemsOf, type KnownStates } from '../../model/knownStates.ts';
import { Query } from '../../model/query.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { Row } from '../../model/row.ts';
import { PersistenceManager } from '../../offline/persistenceManager.ts';
import { isKey, isLocalPrimaryKey, isSameKey } from '../../util/keys.ts';
import type { RecordValues } from '../../util/values.ts';
import { LocalDataProvider } from '../local/localDataProvider.ts';
import { applyPendingChanges } from '../manager/pageDelivery.ts';
import { toReference } from './cachedRecords.ts';

/** A search for records to which the changed record is related. */
export interface RelatedSearch extends RecordSearch {
  /** Tests the lists of a record, since servers can't search by these. */
  readonly isListed?: (record: Row) => boolean;
}

/** Name under which the base of a queued write contains the keys of related records. */
const knownName = 'knownRelatedRecords';
/** Name under which the base contains the time at which the device has read the record from the server. */
const readTimeName = 'knownSince';
/** Maximum number of related records to remember for each search. */
const maxKnown = 500;

/** Returns searches for records that refer to this one. */
export async function findReferrers(row: Row): Promise<readonly RelatedSearch[]> {
  const types = await MetadataProvider.getInstance();
  const relations = [...row.getDefinition().typeDefinition.getRelationships()].filter(([, { type }]) => type === '12m');
  return relations.flatMap(([resource, { sourceKey, targetKey }]): readonly RelatedSearch[] => {
    const value = row.get(sourceKey);
    if (!isKey(value)) return [];
    const conditions = [{ id: targetKey, operator: 'equals', value }] as const;
    const isList = ({ type, name }: RelationshipJson) => type === 'm2m' && name === row._getResourceName();
    const lists = (types.findType(resource)?.typeDef?.relationships ?? []).filter(isList);
    const isListed = (record: Row) => lists.some((list) => isIn(list, record, row));
    return [{ resource, conditions }, ...(lists.length > 0 ? [{ resource, conditions: [], isListed }] : [])];
  });
}

/** Whether a list of the record contains the row, such as a deal's list of contacts. */
function isIn({ sourceKey, targetKey }: RelationshipJson, record: Row, row: Row): boolean {
  const [childName = '', keyName = ''] = sourceKey.split('.');
  return itemsOf(record.get(childName)).some((item) => isSameKey(item[keyName], row.get(targetKey)));
}

/** Returns searches for closed records to which a new one refers. */
export function findClosedReferences(row: Row): readonly RelatedSearch[] {
  const references = row.isNewRow() ? [...row.getDefinition().typeDefinition.getReferences()] : [];
  return references.flatMap(([resource, { sourceKey, targetKey }]) => {
    const value = row.get(sourceKey);
    const obstacle = findObstacle.current(row._getResourceName(), resource);
    if (!obstacle || !isKey(value) || isLocalPrimaryKey(value)) return [];
    return { resource, conditions: [{ id: targetKey, operator: 'equals', value } as const, obstacle] };
  });
}

/**
 * Returns a state with the keys of the related records that the device has when the user saves, deletes or calls a
 * method. If there are others when the write is sent, another user has added them.
 */
export async function readKnownRecords(row: Row, searches: readonly RelatedSearch[]): Promise<KnownStates> {
  const found = searches
    .filter(({ isListed }) => !isListed)
    .map((search) => orElse('Failed to read related records: ', [], () => readKeys(search)));
  if (found.length === 0) return [];
  return [{ [knownName]: (await Promise.all(found)).flat(), [readTimeName]: await findReadTime(row) }];
}

/** Returns 0 for new records, since the device knows whether the records to which they refer are closed. */
async function findReadTime(row: Row): Promise<number | undefined> {
  if (row.isNewRow()) return 0;
  const manager = await PersistenceManager.getInstance();
  return (await manager.getObject(toReference(row))).timestamp || undefined;
}

export const readKnownBefore = (row: Row, values: RecordValues, method?: string): Promise<KnownStates> =>
  readKnownRecords(row, [...findClosedReferences(row), ...findPlans.current(row, values, method)]);

/** Returns the states of the written record, without the keys of related ones. */
export const getRecordStates = (base: KnownStates): KnownStates => base.filter((state) => !(knownName in state));

/** Returns the keys that `readKnownRecords` has added to the base of a write. */
export const getKnownKeys = (base: KnownStates): readonly unknown[] => base.flatMap((state) => state[knownName] ?? []);

/** Returns the time since which other users may have changed related records without the device's knowledge. */
export const getReadTime = (base: KnownStates): number | undefined =>
  base.map((state) => state[readTimeName]).find((time) => typeof time === 'number');

async function readKeys({ resource, conditions }: RelatedSearch): Promise<readonly unknown[]> {
  const shape = await getShapeDef(resource);
  if (!shape) return [];
  const dynamicParams = conditions.map((each) => new QueryParam(each));
  const page = await new LocalDataProvider().getPage({ shape, dynamicParams, limit: maxKnown, excludesChildren: true });
  const query = new Query({ id: '', type: 'qbe', params: conditions });
  await applyPendingChanges(page, { objectType: resource, shape, query, queryValues: {}, hasFinder: false });
  return page.rows.map((each) => each.getPrimaryKeyValue());
}
