import { MetadataProvider } from '../../definition/metadataProvider.ts';
import { getM2MQueryParams } from '../../definition/requestQueries.ts';
import { getShapeDef } from '../../definition/shapes.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { toRecordRequest } from '../requests/selectedQueries.ts';

/** Values that all related records of a record have. */
export interface RelationValues {
  readonly values: QueryValues;
  /** "in" if each value lists the keys of several records, separated by commas. */
  readonly operator: 'equals' | 'in';
}

/**
 * Returns the values that related records have, by attribute, for types without a query for these records. They follow
 * from the field mapping of the request, or from the relationship of the two types. Throws if there is neither.
 */
export async function findRelationValues(request: RouteDef): Promise<RelationValues> {
  const { objectName, query } = request;
  const attributes = (await getShapeDef(objectName))?.typeDefinition.attributes;
  const record = toRecordRequest(request);
  const fields = record.row?.currentValues ?? {};
  const mapped: RecordValues = Object.fromEntries(
    Object.entries(query?.fieldMapping ?? {}).map(([target, source]) => [target, fields[source]]),
  );
  const isUsable = (values: QueryValues) => {
    const names = Object.keys(values);
    return names.length > 0 && names.every((name) => attributes?.has(name));
  };
  if (isUsable(mapped)) return { values: mapped, operator: 'equals' };
  const parent = request.context?.parentState?.objectName ?? '';
  const relationship = (await MetadataProvider.getInstance()).findType(parent)?.getRelationships().get(objectName);
  const values = await getM2MQueryParams(record, undefined);
  // The record's child collection contains the keys. Without items, there are no related records.
  if (relationship?.sourceKey.includes('.')) {
    const listedKeys = { [relationship.targetKey]: undefined, ...values };
    if (isUsable(listedKeys)) return { values: listedKeys, operator: 'in' };
  } else if (values && isUsable(values)) {
    return { values, operator: 'equals' };
  }
  const message = `The definition doesn't tell which ${objectName} belong to a record of ${parent}`;
  throw new VKCoreError(VKCoreErrorCode.BAD_REQUEST, message);
}

/** Returns the conditions that only the related records meet, including those of their alias. */
export async function toRelationConditions(
  objectName: string,
  { values, operator }: RelationValues,
): Promise<readonly QueryParam[]> {
  const required = (await getShapeDef(objectName))?.typeDefinition.requiredValues ?? [];
  return [
    ...[...required].map(([id, value]) => new QueryParam({ id, value, operator: 'equals' })),
    ...Object.entries(values).map(([id, value]) => new QueryParam({ id, value, operator })),
  ];
}
