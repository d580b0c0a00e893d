import { isObject } from '../../runtime/isObject.ts';
import { getConditions } from '../../search/query/criteria.ts';
import type { RecordValues } from '../../util/values.ts';
import { type ChartFields, type ChartParameters, getGroupForChartType, getMeasuredField } from './chartFields.ts';

const objectsIn = (list: unknown) => (Array.isArray(list) ? list.filter(isObject) : []);

function getBuckets(aggregations: unknown, field: string) {
  return objectsIn(aggregations).flatMap((aggregation) => {
    const grouping = aggregation[field] ?? aggregation[`${field}_missing`];
    return isObject(grouping) ? objectsIn(grouping.buckets) : [];
  });
}

/** Returns the conditions that all records of a bucket meet. */
function conditionsOf(q: unknown): readonly unknown[] {
  if (!isObject(q)) return [];
  return Array.isArray(q.criteria) && q.op !== '$or' ? q.criteria.flatMap(conditionsOf) : [q];
}

/** Returns a point for each group that has records. Its criteria limit the saved search to the group's records. */
export function getChartPoints(
  aggregations: unknown,
  fields: ChartFields,
  parameters: ChartParameters,
  chartType: string,
): readonly RecordValues[] {
  const role = getGroupForChartType(chartType);
  const { field: attribute = '', displayLabel: attributeLabel } = fields[role] ?? {};
  const measuredField = getMeasuredField(fields.value);
  const column = isObject(parameters.value) ? String(parameters.value.columnId) : '';
  const searchConditions = new Set(getConditions(fields.savedSearch.qParams).map((each) => JSON.stringify(each)));
  return getBuckets(aggregations, attribute)
    .filter(({ count }) => Number(count) > 0)
    .map((bucket) => {
      const qCriteria = conditionsOf(bucket.q).filter((each) => !searchConditions.has(JSON.stringify(each)));
      return {
        [role]: String(bucket.localizedKey ?? bucket.key),
        ...(/CRV_(BAR|COMBO|AREA)/.test(chartType) && { series: '' }),
        // There is no average if none of the records has a value.
        value: measuredField ? Number.parseFloat(String(bucket[column] ?? bucket[measuredField])) || 0 : bucket.count,
        id: bucket.key,
        attribute,
        attributeLabel,
        ...(qCriteria.length > 0 && { qCriteria }),
      };
    });
}
