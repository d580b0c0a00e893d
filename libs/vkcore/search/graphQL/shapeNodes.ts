import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { TypeDefinition } from '../../model/typeDefinition.ts';
import { isRelevance, type SortEntry } from '../query/criteria.ts';
import { GQLNode } from './gqlNode.ts';
import { GQLQuery } from './gqlQuery.ts';

/** GraphQL's name for the relevance of a record. */
export const relevanceScore = 'RelevanceScore';

const lastUpdate = 'LastUpdateDate';

/** Includes the time of the last change, which is needed to detect conflicts with other users' changes. */
function getFieldsWithLastUpdate(shape: ShapedTypeDefinition): readonly string[] {
  return [...shape.getFieldList(), ...(shape.typeDefinition.attributes.has(lastUpdate) ? [lastUpdate] : [])];
}

/** Requests the shape's attributes, and those that every record needs: its revision and whether it's a favorite. */
export function selectFields(node: GQLNode, shape: ShapedTypeDefinition): void {
  node.addFields([...shape.getFieldList(), 'changeIndicator', 'UserFavorite', ...getFieldsWithLastUpdate(shape)]);
}

/** Returns the service's name for a child collection of a type. */
export function getChildTypeName(type: TypeDefinition, child: string): string {
  if (child === type.getAttachmentTypeName()) return 'Attachment';
  return child === 'notes' && type.resourceName.toLowerCase().includes('partner') ? 'Note' : child;
}

/** Creates the query for a page of the node's records, with all attributes and child collections of the shape. */
export function toPageQuery(node: GQLNode, shape: ShapedTypeDefinition, offset: number, limit: number): GQLQuery {
  if (offset > 0) node.addArgument('offset', offset);
  if (limit > 0) node.addArgument('limit', limit);
  selectFields(node, shape);
  for (const [name, child] of shape.children) {
    const typeName = getChildTypeName(shape.typeDefinition, name);
    const childNode = new GQLNode(typeName, typeName === name ? undefined : name);
    childNode.addFields(getFieldsWithLastUpdate(child));
    node.addNode(childNode);
  }
  const query = new GQLQuery(node.getTypeName());
  query.addNode(node);
  return query;
}

/** The service can only sort by one attribute, so this uses the first. */
export function addFirstSort(
  node: GQLNode,
  sort: readonly Partial<Record<keyof SortEntry, string | undefined>>[] = [],
) {
  const { attribute, direction } = sort[0] ?? {};
  if (!attribute || (direction !== 'ascending' && direction !== 'descending')) return;
  node.addSort(isRelevance(attribute) ? relevanceScore : attribute, direction === 'descending' ? 'desc' : 'asc');
}
