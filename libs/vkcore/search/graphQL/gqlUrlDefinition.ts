import { Constants } from '../../constants/index.ts';
import { buildQuerySet } from '../../data/local/localQuery.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import { splitValues } from '../../model/restQuery.ts';
import { UrlDefinition } from '../../model/urlDefinition.ts';
import { DescribedTypes } from './describedTypes.ts';
import { GQLNode } from './gqlNode.ts';
import { addFirstSort, toPageQuery } from './shapeNodes.ts';

/** A request for a page of a shape's records, written as a GraphQL query. */
export class GQLUrlDefinition extends UrlDefinition {
  #node: GQLNode | undefined;

  static mapResourceNameToGQL(resource: string): Promise<string> {
    return DescribedTypes.getInstance().getTypeName(resource);
  }

  /** Sets a node that already contains its conditions and sort order. */
  setNode(node: GQLNode): void {
    this.#node = node;
  }

  /** Returns the query as text. If `usesQueries` is false, it requests the records of the node passed to `setNode`. */
  async getGQLURI(usesQueries = true): Promise<string> {
    const node = (usesQueries ? undefined : this.#node) ?? (await this.#createNode());
    return String(toPageQuery(node, this.shapedType, this.offset, this.limit));
  }

  async #createNode(): Promise<GQLNode> {
    const { shapedType, queryNames, queryValues, dynamicParams } = this;
    const { resourceName } = shapedType.typeDefinition;
    const node = new GQLNode(await GQLUrlDefinition.mapResourceNameToGQL(resourceName), resourceName);
    for (const [name, condition] of buildQuerySet(shapedType, queryNames, queryValues, dynamicParams)) {
      const operator = condition.operator?.toLowerCase();
      const text = String(condition.value);
      if (operator === 'between') {
        const [from, to = from] = text.split('::');
        node.addQueryParam(name, operator, from, to);
      } else {
        node.addQueryParam(
          name,
          operator,
          operator === 'in' ? splitValues(condition.value).join(',') : condition.value,
        );
      }
    }
    addFirstSort(node, this.getSortCriteria());
    return node;
  }
}

/** Returns the query for a page. Defaults to the first page of the usual size. */
export function getPageText({
  shape,
  offset = 0,
  limit = Constants.FETCH_LIMIT,
  ...page
}: ShapedPage): Promise<string> {
  const { queryNames, orderBy, queryValues, dynamicParams, sort } = page;
  const request = [queryNames, offset, limit, orderBy, queryValues, undefined, undefined, dynamicParams, sort] as const;
  return new GQLUrlDefinition(shape, '', undefined, ...request).getGQLURI();
}
