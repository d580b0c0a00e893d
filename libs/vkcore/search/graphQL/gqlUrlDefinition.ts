import { Constants } from '../../constants/index.ts';
import { buildQuerySet } from '../../data/local/localQuery.ts';
import type { ShapedPage } from '../../model/recordPage.ts';
import { splitValues } from '../../model/restQuery.ts';
import { UrlDefinition } from '../../model/urlDefinition.ts';
import { DescribedTypes } from './describedTypes.ts';
import { GQLNode } from './gqlNode.ts';
import { addFirstSort, toPageQuery } from './shapeNodes.ts';

/** One request for a page of a shape's records, as a GraphQL query. */
export class GQLUrlDefinition extends UrlDefinition {
  #node: GQLNode | undefined;

  static mapResourceNameToGQL(resource: string): Promise<string> {
    return DescribedTypes.getInstance().getTypeName(resource);
  }

  /** A node that has its conditions and its order already. */
  setNode(node: GQLNode): void {
    this.#node = node;
  }

  /** The query's text. Without `usesQueries` it asks for the records of the node that was set. */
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

/** Without an offset or a limit it asks for the first page of the usual size. */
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
