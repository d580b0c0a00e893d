/*
 * Combines the conditions of a saved search with a shape, a page and a sort order, and returns the
 * query text. The conditions and the sort order go into a node, and a GQLUrlDefinition adds the
 * fields and the page.
 */
import type { ShapedTypeDefinition } from '../../model/shapedTypeDefinition.ts';
import type { SortEntry } from '../query/criteria.ts';
import type { GQLSavedSearch } from './describeJson.ts';
import { GQLNode } from './gqlNode.ts';
import { GQLUrlDefinition } from './gqlUrlDefinition.ts';
import { addCriteria } from './savedSearchQuery.ts';
import { addFirstSort } from './shapeNodes.ts';

/** Builds the query for the results of a saved search, in any shape of its type. */
export class GQLUriBuilder {
  readonly #url: GQLUrlDefinition;

  constructor(
    shapedType: ShapedTypeDefinition,
    offset: number,
    limit: number,
    private readonly savedSearch: Pick<GQLSavedSearch, 'query'>,
    private readonly sort?: readonly SortEntry[],
  ) {
    this.#url = new GQLUrlDefinition(shapedType, '', undefined, undefined, offset, limit);
  }

  async getGQLURI(): Promise<string> {
    const { resourceName } = this.#url.shapedType.typeDefinition;
    // The resource name is the alias, so the response has the records under that name and not
    // under the service's type name.
    const node = new GQLNode(await GQLUrlDefinition.mapResourceNameToGQL(resourceName), resourceName);
    addCriteria(node, this.savedSearch);
    addFirstSort(node, this.sort);
    this.#url.setNode(node);
    // Passing false selects the node set just before.
    return this.#url.getGQLURI(false);
  }
}
