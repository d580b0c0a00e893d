/*
 * Turns a saved search's conditions into the GraphQL query for one page, and tells whether such a
 * query would cover the whole search. Both go through getCriteria, so the check and the query look
 * at the same conditions. createSavedSearchQuery doesn't run the check itself, so a caller that
 * depends on complete conditions has to ask isExpressible first.
 */
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { SortEntry } from '../query/criteria.ts';
import { toGraphQLOperator } from '../query/operators.ts';
import type { GQLCriterion, GQLSavedSearch } from './describeJson.ts';
import { GQLNode } from './gqlNode.ts';
import type { GQLQuery } from './gqlQuery.ts';
import { addFirstSort, toPageQuery } from './shapeNodes.ts';
import { isName } from './syntax.ts';

type Search = Pick<GQLSavedSearch, 'query' | 'sort'>;

function getCriteria({ query }: Search): readonly GQLCriterion[] {
  // A query without a criteria list can itself be a single condition, which becomes a list of one.
  // An empty criteria list stays empty, as ?? only replaces null and undefined.
  return query?.criteria ?? (query?.attribute && query.op ? [query] : []);
}

/**
 * 0 and false are real values here, so a plain truthiness test would lose conditions.
 */
const isMissing = (value: unknown) => value === undefined || value === null || value === '';

export function addCriteria(node: GQLNode, search: Search): void {
  for (const { attribute, op, value, value2, values } of getCriteria(search)) {
    const textOrValue = values ? values.join(',') : value;
    if (attribute && !isMissing(textOrValue)) node.addQueryParam(attribute, op, textOrValue, value2);
  }
}

/** Whether a query can express the whole search. With only some of the conditions, it would find wrong records. */
export function isExpressible(search: Search): boolean {
  const isExpressibleCriterion = ({ attribute = '', op, value2 }: GQLCriterion) => {
    const operator = toGraphQLOperator(op);
    // ':' alone doesn't prove that the condition is an equality, so the saved search's own
    // operator must be one too.
    if (operator === ':')
      return (op === '$eq' || op === 'equals') && (isName(attribute) || /RecordSet$/.test(attribute));
    return isName(attribute) && !(operator === 'BETWEEN' && isMissing(value2));
  };
  // With no conditions at all, every() returns true and the search is expressible.
  return search.query?.op !== '$or' && getCriteria(search).every(isExpressibleCriterion);
}

export function createSavedSearchQuery(
  resource: string,
  typeName: string,
  search: Search,
  shape: ShapedTypeDefinition,
  offset: number,
  limit: number,
  sort?: readonly SortEntry[],
  keywords?: string,
): GQLQuery {
  const node = new GQLNode(typeName, resource);
  const query = toPageQuery(node, shape, offset, limit);
  if (keywords) node.addArgument('keywords', keywords);
  addCriteria(node, search);
  // An empty sort list falls back to the search's own order, just like a missing one.
  addFirstSort(node, sort?.length ? sort : search.sort);
  return query;
}
