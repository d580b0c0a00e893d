import { equals } from '../kernel/keyUtils.ts';
import type { FetchListParameters } from './contract.ts';
import type { FilterCriterion } from './filter/definition.ts';

/** Parameters that determine which rows are returned, and in which order. */
export type Query = Pick<FetchListParameters, 'filterCriterion' | 'sortCriteria'>;

export function queryOf({ filterCriterion, sortCriteria }: Query): Query {
  return { filterCriterion, sortCriteria };
}

/** Many consumers create a new filter each time, so filters are compared by their definitions. */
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
