import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { type Criterion, getConditions } from '../query/criteria.ts';
import type { ElasticSavedSearch } from '../query/elasticSavedSearch.ts';
import { createFieldFailure } from '../query/fieldTranslation.ts';
import { getSavedSearchBody } from './bodies.ts';
import { ElasticEntityHandler } from './elasticEntityHandler.ts';
import { getFieldList } from './fieldLists.ts';
import {
  type GivenCriterion,
  type GivenSort,
  toSearchAggregations,
  toSearchCriteria,
  toSearchFields,
  toSearchSort,
} from './translation.ts';

/** A page of a saved search's results, with the caller's changes to the search. */
export interface SavedSearchQuery {
  readonly resource: string;
  readonly id: string;
  readonly limit: number;
  readonly offset: number;
  readonly sort?: readonly GivenSort[] | undefined;
  /** Conditions in addition to those of the saved search. */
  readonly criteria?: readonly (GivenCriterion | Criterion)[] | undefined;
  /**
   * False for criteria that the service itself has written, such as those of a bar in a chart. They're sent unchanged.
   */
  readonly translatesCriteria?: boolean | undefined;
  readonly keywords?: string | undefined;
  readonly keywordFields?: readonly string[] | undefined;
  readonly aggregations?: readonly { readonly name: string }[] | undefined;
  readonly isNotStored?: boolean | undefined;
}

const isCriterion = (given: GivenCriterion | Criterion): given is Criterion =>
  given.op !== undefined && ('criteria' in given || given.attribute !== undefined);

/** Rejects if a criterion can't be sent. Without it, the results would include records that don't match. */
async function updateQParamsToQueryCriteria(
  savedCriterion: Criterion | undefined,
  { resource, criteria, translatesCriteria = true }: SavedSearchQuery,
): Promise<Criterion | undefined> {
  if (!criteria?.length) return savedCriterion;
  const addedCriteria = translatesCriteria
    ? (await toSearchCriteria(resource, criteria))?.criteria
    : criteria.filter(isCriterion);
  if (!addedCriteria) throw createFieldFailure();
  return addedCriteria.length > 0
    ? { op: '$and', criteria: [...getConditions(savedCriterion), ...addedCriteria] }
    : savedCriterion;
}

export async function writeSavedSearchBody(saved: ElasticSavedSearch, query: SavedSearchQuery): Promise<object> {
  const { resource, limit, offset } = query;
  const keywords = [saved.keywords, query.keywords].filter(Boolean).join(' ');
  const [entity, fields, q, sort, keywordFields, aggregations] = await Promise.all([
    ElasticEntityHandler.getInstance().getEntityNameFromResource(getRealTypeOfResource(resource)),
    getFieldList(resource),
    updateQParamsToQueryCriteria(saved.qParams, query),
    query.sort?.length ? toSearchSort(resource, query.sort) : saved.sort,
    keywords ? toSearchFields(resource, query.keywordFields) : null,
    query.aggregations?.length ? toSearchAggregations(resource, query.aggregations) : null,
  ]);
  return getSavedSearchBody(entity, fields, q, sort, limit, keywords, offset, keywordFields, aggregations);
}
