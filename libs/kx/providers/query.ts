import { equals } from '../kernel/keyUtils.ts';
import type { FetchListParameters } from './contract.ts';
import type { FilterCriterion } from './filter/definition.ts';

/** What decides which rows come, and in which order. */
export type Query = Pick<FetchListParameters, 'filterCriterion' | 'sortCriteria'>;

export function queryOf({ filterCriterion, sortCriteria }: Query): Query {
  return { filterCriterion, sortCriteria };
}

/** Many consumers make a new filter each time: two are the same when they say the same. */
function definitionOf(criterion: FilterCriterion): object {
  if (criterion.op === undefined && criterion.text === undefined) return criterion;
  const definition = { ...criterion, filter: undefined };
  return 'criteria' in definition ? { ...definition, criteria: definition.criteria.map(definitionOf) } : definition;
}

function contentOf({ filterCriterion, sortCriteria }: Query): readonly unknown[] {
  return [filterCriterion ? definitionOf(filterCriterion) : undefined, sortCriteria ?? []];
}

export function isSameQuery(one: Query, other: Query): boolean {
  return one === other || equals(contentOf(one), contentOf(other));
}
