/*
 * Turns the field that groups a chart's records, and the field it measures, into the aggregations
 * of a search request. The type of the grouping field decides between ranges and values. If a
 * field is measured, its metric is added to each grouping and once more beside them.
 */
import type { DefaultBucket } from '../../search/query/elasticMappedAttribute.ts';
import { getMeasuredField, type RoleField } from './chartFields.ts';

/**
 * Both patterns match the whole type in any case, so 'Currency' is numeric. A type that matches
 * neither, or is empty, is grouped by values.
 */
const isDate = /^(date|datetime|timestamp)$/i;
const isNumeric = /^(number|integer|long|double|decimal|currency|percent|percentage)$/i;

/**
 * Leaves out a missing bound, which keeps the range open on that side: from null and to '10'
 * become just to 10. A bound of 0 is kept.
 */
const toNumbers = ({ key, from, to }: DefaultBucket) => ({
  key,
  ...(from !== undefined && from !== null && { from: Number(from) }),
  ...(to !== undefined && to !== null && { to: Number(to) }),
});

/** Groups dates and numbers by ranges, which the service must define. Groups everything else by values. */
function getGroupings(attribute: string, { attributeType = '', defaultBuckets }: RoleField) {
  const byRanges = (toRange: (bucket: DefaultBucket) => object, extraSettings?: object) =>
    defaultBuckets?.length
      ? {
          [attribute]: {
            ignore: false,
            ...extraSettings,
            range: { attribute, localize: true, ranges: defaultBuckets.map(toRange) },
          },
        }
      : undefined;
  // Date bounds are passed on unchanged, since `Number` would turn a text such as '2020-01-31'
  // into NaN.
  if (isDate.test(attributeType)) return byRanges(({ key, from, to }) => ({ key, from, to }), { topHits: 1 });
  if (isNumeric.test(attributeType)) return byRanges(toNumbers);
  const terms = {
    attribute,
    maxNumberOfBuckets: 100,
    other: true,
    missing: true,
    localize: true,
    orderTermsByTextAscending: null,
  };
  // The second grouping collects records without a value. `getBuckets` in `chartPoints.ts` relies
  // on both names.
  return {
    [attribute]: { ignore: false, terms, topHits: 1 },
    [`${attribute}_missing`]: { topHits: 1, missing: { attribute } },
  };
}

/**
 * Returns the groups and values that the search service has to calculate for a chart. Undefined if records can't be
 * grouped by the field.
 */
export function getAggregations(group: RoleField | undefined, value: RoleField | undefined): object | undefined {
  const groupings = group?.field ? getGroupings(group.field, group) : undefined;
  const measuredField = getMeasuredField(value);
  if (!groupings || !measuredField) return groupings;
  const metric = { attribute: measuredField, metric: value?.operator };
  const withMetric = Object.entries(groupings).map(([name, grouping]) => [
    name,
    { ...grouping, topHits: 1, metrics: { [measuredField]: metric } },
  ]);
  return { ...Object.fromEntries(withMetric), metrics: metric };
}
