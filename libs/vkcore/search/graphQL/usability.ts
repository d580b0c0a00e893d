/*
 * Decides whether GraphQL can answer a request without losing fields, sort order or conditions.
 * isValidForGQLTypedef compares the request with the type's description, from the fields to the
 * sort order to the conditions, and gives up at the first mismatch.
 */
import type { DataBrokerRequest } from '../../data/broker/dataBrokerRequest.ts';
import { createPageUrl } from '../../data/remote/pageUrl.ts';
import type { QueryParam } from '../../model/queryParam.ts';
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import { isRelevance } from '../query/criteria.ts';
import { toGraphQLOperator } from '../query/operators.ts';
import type { GQLProperties } from './describeJson.ts';
import type { GQLTypeDefinition } from './gqlTypeDefinition.ts';
import { getChildTypeName, relevanceScore } from './shapeNodes.ts';

/** Whether GraphQL would return the same records as the other services, with all their fields. */
export function isValidForGQLTypedef(
  shape: ShapedTypeDefinition,
  type: GQLTypeDefinition,
  request: DataBrokerRequest,
): boolean {
  const { queryNames = [], dynamicParams = [], orderBy, elasticSort, elasticQueryCriteria = [] } = request;
  if (!type.gqlTypeName || !hasFields(shape, type.getProperties()) || elasticQueryCriteria.length > 0) return false;

  // The page URL brings `orderBy` and `elasticSort` into one form, so a single check covers both.
  const sort = createPageUrl({ shape, orderBy, sort: elasticSort }).getSortCriteria();
  const canSortBy = ({ attribute = '' }: QueryParam) =>
    isRelevance(attribute) || attribute === relevanceScore || type.getProperty(attribute)?.['x-sortable'];
  // addFirstSort sends just one attribute, so a second one would be lost. A request without a sort
  // order passes.
  if (sort.length > 1 || !sort.every(canSortBy)) return false;
  // The conditions of a saved search are checked by isExpressible instead.
  if (request.savedSearchQueryId) return true;

  const queries = queryNames.flatMap((name) => shape.queries.get(name) ?? []);
  const params = [...queries.flatMap((query) => query.params), ...dynamicParams];
  // The service has no finders, and only finds records that meet all conditions.
  return queries.every((query) => query.isQuery()) && params.every((param) => canExpress(param, type));
}

function hasFields(shape: ShapedTypeDefinition, properties: GQLProperties = {}): boolean {
  // Child fields are looked up under the service's name: for the resource "partners", the child
  // "notes" is found as "Note". An undescribed child gets empty properties and fails as soon as
  // its shape has a field.
  const hasChild = ([name, child]: readonly [string, ShapedTypeDefinition]) =>
    hasFields(child, properties[getChildTypeName(shape.typeDefinition, name)]?.items?.properties);
  return shape.getFieldList().every((name) => name in properties) && [...shape.children].every(hasChild);
}

function canExpress({ id, operator = 'equals', conjunction }: QueryParam, type: GQLTypeDefinition): boolean {
  const name = operator.toLowerCase();
  // ':' is only accepted for "equals", which is also the default. For other operators it means
  // that GraphQL has no counterpart.
  const isSupported = name === 'equals' || toGraphQLOperator(name) !== ':';
  return isSupported && conjunction?.toLowerCase() !== 'or' && type.getProperty(id) !== undefined;
}
