import { Constants } from '../../constants/index.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import { isAccountingCalendarSetUp } from '../../definition/requestQueries.ts';
import { orElse } from '../../log/attempts.ts';
import { QueryParam, type QueryParamValues } from '../../model/queryParam.ts';
import { CoreDateFormatter } from '../../util/coreDateFormatter.ts';
import { calculateDateReplacement } from '../../util/dates.ts';
import {
  type CriteriaGroup,
  type Criterion,
  type FieldCriterion,
  isGroup,
  isRelevance,
  type SortEntry,
} from '../query/criteria.ts';
import { ElasticURLDefinition } from '../query/elasticURLDefinition.ts';
import { toSearchOperator } from '../query/operators.ts';
import { FieldMapping } from './fieldMapping.ts';

/** A condition as written by screens: like a query parameter, or like a criterion of the service. */
export interface GivenCriterion extends Partial<FieldCriterion>, Pick<QueryParamValues, 'id' | 'operator'> {}

/** Sorts by the distance from a point if it has coordinates. */
export type GivenSort = SortEntry & Pick<QueryParamValues, 'distanceUnit' | 'latitude' | 'longitude'>;

/** Returns null if the resource's fields can't be loaded, never a partial result. */
function translate<T>(
  operation: string,
  resource: string,
  work: (mapping: FieldMapping) => T | null | Promise<T | null>,
) {
  return orElse(`${operation} ERROR: `, null, async () => {
    const mapping = await FieldMapping.of(resource);
    return mapping ? work(mapping) : null;
  });
}

/** Replaces date tokens in a value, such as "[$sysdate-7]". */
export function replaceDateTokens(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  const formatter = new CoreDateFormatter({ isElastic: true });
  return value.replace(/\[\$[^\]]*\]/g, (token) => calculateDateReplacement(token, formatter) ?? token);
}

const hasContent = (value: unknown) => value !== undefined && value !== null && value !== '';

const operatorOf = ({ operator, op }: GivenCriterion) => toSearchOperator(operator ?? op) ?? '$eq';

/** Whether the criterion has no value, such as that of an empty filter field. */
const hasNoValue = (given: GivenCriterion) =>
  !['$npr', '$geod'].includes(operatorOf(given)) &&
  !('criteria' in given) &&
  ![given.value, given.values, given.value1, given.value2].some(hasContent);

/** Returns null if any criterion with a value can't be translated. */
export async function toSearchCriteria(
  resource: string,
  criteria: readonly GivenCriterion[] | undefined,
): Promise<CriteriaGroup | null> {
  if (!criteria?.length) return null;
  return translate<CriteriaGroup>('prepareQCriteriaForElastic', resource, async (mapping) => {
    const definition = new ElasticURLDefinition(await getShapedDefinition(resource, Constants.LIST_VIEW));
    const criteriaWithValue = criteria.filter((given) => !hasNoValue(given));
    const searchCriteria = await Promise.all(
      criteriaWithValue.map((given) => toSearchCriterion(given, mapping, definition)),
    );
    return searchCriteria.every((each) => each !== undefined) ? { op: '$and', criteria: searchCriteria } : null;
  });
}

async function toSearchCriterion(
  given: GivenCriterion,
  mapping: FieldMapping,
  definition: ElasticURLDefinition,
): Promise<Criterion | undefined> {
  const { value, attribute = given.id ?? '' } = given;
  const isDeal = definition.shapeType.typeDefinition.resourceName === 'opportunities';
  const isPeriod = isDeal && (attribute === 'ClosePeriod' || (attribute === 'EffectiveDate' && isPeriodCode(value)));
  const name = isPeriod ? 'EffectiveDate' : attribute;
  const id = mapping.toField(name);
  if (!id) return undefined;
  const operator = operatorOf(given);
  const hasValue = hasContent(value);
  if (hasValue && isPeriod) {
    return (await isAccountingCalendarSetUp())
      ? definition.constructCriteriaForClosePeriod(String(value))
      : definition.constructCriteriaBasedOnGregorianCalendar();
  }
  if (hasValue || operator === '$npr') {
    // Uses the application's attribute name, which determines the value's type.
    const param = new QueryParam({ id: name, operator });
    return { ...definition.getCriteriaOptions(param, replaceDateTokens(value)), attribute: id };
  }
  if (operator !== '$geod') return undefined;
  return definition.constructCriteriaForGeoLocation({ ...given, operator, attribute: id });
}

/** Whether the value is a period such as "CURR_NEXT_QTR_FSCL", and not a date. */
const isPeriodCode = (value: unknown) => typeof value === 'string' && /^[A-Z_]+$/.test(value);

/** Omits entries for which the service has no field. */
export async function toSearchSort(
  resource: string,
  sort: readonly GivenSort[] | undefined,
): Promise<readonly GivenSort[] | null> {
  if (!sort) return null;
  return translate('prepareSortCriteriaForElastic', resource, (mapping) =>
    sort.flatMap(({ attribute, direction = 'ascending', distanceUnit, latitude, longitude }): GivenSort[] => {
      const field = mapping.toField(attribute);
      if (!field) return [];
      if (latitude === undefined || longitude === undefined) return [{ attribute: field, direction }];
      return [{ attribute: field, direction, ...(distanceUnit && { distanceUnit }), latitude, longitude }];
    }),
  );
}

export async function toSearchFields(
  resource: string,
  names: readonly string[] | undefined,
): Promise<readonly string[] | null> {
  if (!names) return null;
  return translate('prepareKeywordsFieldsForElastic', resource, (mapping) =>
    names.flatMap((name) => mapping.toField(name) ?? []),
  );
}

export type Aggregations = Readonly<Record<string, unknown>>;

/** Requests statistics for each of the named search fields. */
export async function toSearchAggregations(
  resource: string,
  aggregations: readonly { readonly name: string }[] | undefined,
): Promise<Aggregations | null> {
  if (!aggregations) return null;
  return translate('prepareAggregationsForElastic', resource, ({ fields }) =>
    Object.fromEntries(
      aggregations
        .filter(({ name }) => fields.has(name))
        .map(({ name }) => [name, { attribute: name, metric: 'stats' }]),
    ),
  );
}

/**
 * Translates a saved search's criteria to the application's attribute names. Null unless all are plain conditions on an
 * attribute.
 */
export function toAppCriteria(
  resource: string,
  criteria: readonly Criterion[],
): Promise<readonly FieldCriterion[] | null> {
  return translate('constructQCriteriaList', resource, (mapping) => {
    const appCriteria = criteria.map((criterion): FieldCriterion | undefined => {
      if (isGroup(criterion)) return undefined;
      const { op, value, values } = criterion;
      const attribute = mapping.attributeOf(criterion.attribute);
      if (!attribute || !op) return undefined;
      if (hasContent(value)) return { attribute, op, value };
      return values?.length ? { attribute, op, values } : undefined;
    });
    return appCriteria.every((each) => each !== undefined) ? appCriteria : null;
  });
}

/** Translates a saved search's sort order to the application's attribute names. */
export function toAppSort(resource: string, sort: readonly SortEntry[]): Promise<readonly SortEntry[] | null> {
  return translate('constructSortCriteriaList', resource, (mapping) =>
    sort.flatMap(({ attribute: field, direction = 'ascending' }) => {
      const attribute = isRelevance(field) ? field : mapping.attributeOf(field);
      return attribute ? [{ attribute, direction }] : [];
    }),
  );
}
