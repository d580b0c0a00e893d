import { Constants } from '../../constants/index.ts';
import type { RecordValues } from '../../util/values.ts';
import { type Criterion, getConditions, isGroup } from '../query/criteria.ts';
import type { ElasticSavedSearch } from '../query/elasticSavedSearch.ts';
import { FieldMapping } from './fieldMapping.ts';
import { createDateTest } from './userDates.ts';

/** Evaluates a saved search on the device. */
export interface SearchTest {
  /** Attributes on which the result depends. */
  readonly attributes: ReadonlySet<string>;
  /** False if the device can't evaluate all conditions. */
  readonly isComplete: boolean;
  /** True if a record can match without having changed, because a condition is relative to now. */
  readonly dependsOnTime: boolean;
  /** True if records must be favorites. Their values don't contain that, so `test` ignores it. */
  readonly isOfFavorites: boolean;
  /** Returns undefined if the result is unknown. This includes records without a value, which lists may leave out. */
  test(record: RecordValues, now?: Date): boolean | undefined;
}

type Test = SearchTest['test'];

const isTrue = (criterion: Criterion, field: string) =>
  !isGroup(criterion) && criterion.attribute === field && criterion.op === '$eq' && String(criterion.value) === 'true';

const requiresStar = (criterion: Criterion) => isTrue(criterion, Constants.USER_FAVORITE_FIELD);

/** Returns a test for the user's own records and those shared with them. Undefined for other conditions. */
const createOwnTest = (criterion: Criterion): Test | undefined =>
  isTrue(criterion, '_userRelevantItems')
    ? ({ RecordSet }) => RecordSet === 'RECORDS_RESOURCE' || undefined
    : undefined;

/** Returns a test for choices, such as a status. Undefined for other conditions. */
function createChoiceTest(criterion: Criterion, fields: FieldMapping): Test | undefined {
  if (isGroup(criterion)) return undefined;
  const { op, value, values = [value] } = criterion;
  const attribute = fields.attributeOf(criterion.attribute);
  const isChoice = values.every((each) => typeof each === 'string' && /^[A-Z\d_]+$/.test(each));
  if (!attribute || !isChoice || !(op === '$eq' || op === '$ne' || op === '$in')) return undefined;
  return ({ [attribute]: own }) => (own ? values.includes(own) === (op !== '$ne') : undefined);
}

/** Without a saved search, nothing is known about the list. */
export async function createSearchTest(resource: string, saved: ElasticSavedSearch | null): Promise<SearchTest> {
  const fields = saved ? await FieldMapping.of(resource, 'getStored') : undefined;
  const allConditions = getConditions(saved?.qParams);
  const conditions = allConditions.filter((each) => !requiresStar(each));
  const tests = conditions.map(
    (each) => fields && (createOwnTest(each) ?? createChoiceTest(each, fields) ?? createDateTest(each, fields)),
  );
  const findAttributes = (criterion: Criterion): readonly string[] =>
    isGroup(criterion)
      ? criterion.criteria.flatMap(findAttributes)
      : [fields?.attributeOf(criterion.attribute) ?? criterion.attribute];
  const isComplete = saved !== null && !saved.keywords && !tests.includes(undefined);
  return {
    attributes: new Set(conditions.flatMap(findAttributes)),
    isComplete,
    dependsOnTime: JSON.stringify(conditions).includes('"now'),
    isOfFavorites: conditions.length < allConditions.length,
    test(record, now = new Date()) {
      const results = tests.map((test) => test?.(record, now));
      if (results.includes(false)) return false;
      return isComplete && !results.includes(undefined) ? true : undefined;
    },
  };
}
