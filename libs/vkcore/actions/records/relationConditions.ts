import { getM2MQueryParams } from '../../definition/requestQueries.ts';
import { getShapeDef } from '../../definition/shapes.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { QueryParam } from '../../model/queryParam.ts';
import type { QueryValues, RecordValues } from '../../util/values.ts';
import type { RouteDef } from '../requests/routeDef.ts';
import { toRecordRequest } from '../requests/selectedQueries.ts';

/**
 * Returns the values that related records have, by attribute, for types without a query for these records. They follow
 * from the field mapping of the request, or from the relationship of the two types. Throws if there is neither.
 */
export async function findRelationValues(request: RouteDef): Promise<QueryValues> {
  const { objectName, query } = request;
  const attributes = (await getShapeDef(objectName))?.typeDefinition.attributes;
  const record = toRecordRequest(request);
  const fields = record.row?.getCurrentValues() ?? {};
  const mapped: RecordValues = Object.fromEntries(
    Object.entries(query?.fieldMapping ?? {}).map(([target, source]) => [target, fields[source]]),
  );
  for (const values of [mapped, await getM2MQueryParams(record, undefined)]) {
    const names = Object.keys(values ?? {});
    if (names.length > 0 && names.every((name) => attributes?.has(name))) return values ?? {};
  }
  const parent = request.context?.parentState?.objectName;
  const message = `The definition doesn't tell which ${objectName} belong to a record of ${parent}`;
  throw new VKCoreError(VKCoreErrorCode.BAD_REQUEST, message);
}

/** Returns the conditions that only the related records meet, including those of their alias. */
export async function toRelationConditions(objectName: string, values: QueryValues): Promise<readonly QueryParam[]> {
  const required = (await getShapeDef(objectName))?.typeDefinition.requiredValues ?? [];
  // A relationship can have several keys, separated by commas.
  const operatorFor = (value: unknown) => (String(value).includes(',') ? 'in' : 'equals');
  return [...required, ...Object.entries(values)].map(
    ([id, value]) => new QueryParam({ id, value, operator: operatorFor(value) }),
  );
}
