import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { isObject } from '../../runtime/isObject.ts';
import type { ElasticMappedAttributeJson } from '../../search/query/elasticMappedAttribute.ts';
import type { ElasticSavedSearch } from '../../search/query/elasticSavedSearch.ts';
import type { FieldMap } from '../../search/service/searchSchema.ts';
import type { RecordValues } from '../../util/values.ts';

/**
 * Settings of a chart: its `entity`, and an object for each role in the chart, such as `group` or `value`. This object
 * has the `columnId` of an attribute, and optionally a `metricOperator`.
 */
export type ChartParameters = Readonly<RecordValues>;

type FieldProperty = 'field' | 'attributeUuid' | 'displayLabel' | 'attributeType' | 'defaultBuckets';

/** The search field for a role. Empty if the service doesn't know the attribute. */
export type RoleField = { readonly [Name in FieldProperty]?: ElasticMappedAttributeJson[Name] | undefined } & {
  readonly operator?: string;
};

/** The fields by role, and the search whose records are shown. */
export interface ChartFields {
  readonly savedSearch: ElasticSavedSearch;
  readonly group?: RoleField;
  readonly series?: RoleField;
  readonly value?: RoleField;
  /** Present if a role counts records. */
  readonly count?: RoleField;
}

export const createChartError = (message: string) => new VKCoreError(VKCoreErrorCode.INVALID_REQUEST, message);

/** Returns the role whose field groups the records. In charts without axes, such as pies, each slice is a series. */
export const getGroupForChartType = (chartType: string): 'group' | 'series' =>
  /CRV_(PIE|DONUT|FUNNEL)/.test(chartType) ? 'series' : 'group';

export function getChartFields(
  savedSearch: ElasticSavedSearch,
  searchFields: FieldMap | null,
  parameters: ChartParameters,
  chartType: string,
): ChartFields {
  const roles = Object.entries(parameters).flatMap(([role, settings]): [string, RoleField][] => {
    const { columnId, metricOperator } = isObject(settings) ? settings : {};
    if (typeof columnId !== 'string') return [];
    if (columnId === 'count') return [['count', {}]];
    const attribute = searchFields?.get(columnId);
    if (!attribute) {
      if (role !== getGroupForChartType(chartType)) return [[role, {}]];
      throw createChartError(`BiProvider:getEntityMetaData - Group by field \${param} passed is incorrect`);
    }
    const { field, attributeUuid, displayLabel, attributeType, defaultBuckets } = attribute;
    const operator = typeof metricOperator === 'string' && { operator: metricOperator };
    return [[role, { field, attributeUuid, displayLabel, attributeType, defaultBuckets, ...operator }]];
  });
  return { ...Object.fromEntries(roles), savedSearch };
}

/** Returns the field whose values are added up or averaged. Undefined if records are counted. */
export const getMeasuredField = (value: RoleField | undefined): string | undefined =>
  value?.field === 'none' ? undefined : value?.field;
