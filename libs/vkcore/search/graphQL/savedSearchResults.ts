/*
 * Delivers one page of a saved search's results from the device or from the server. The text of
 * the list query ties both ways together: fetch stores the response under it, and readStored looks
 * it up by the same text. The rows then pass through #toPage, which adds facts about the request
 * and applies pending changes. The sort order is settled once in the constructor, so the queries
 * and the finished page agree on it.
 */
import { Constants } from '../../constants/index.ts';
import { withRecordsOr } from '../../data/local/deviceRecords.ts';
import { GQLResponseCollection } from '../../data/local/graphQL/gqlResponseCollection.ts';
import { readGraphQLAnswer, withReadErrorCode } from '../../data/local/graphQL/storedGraphQL.ts';
import { storeGraphQLPage } from '../../data/manager/graphQLPage.ts';
import { applyPendingChanges } from '../../data/manager/pageDelivery.ts';
import { describeList } from '../../data/manager/requestedList.ts';
import { getShapedDefinition } from '../../data/manager/shapeLookup.ts';
import { askGraphQLPage } from '../../data/remote/askGraphQL.ts';
import { readFresh, readWithQueue } from '../../data/writes/staleReads.ts';
import { getGraphQLPrefixURL } from '../../definition/graphQL.ts';
import { VKCoreError } from '../../errors/vkCoreError.ts';
import { VKCoreErrorCode } from '../../errors/vkCoreErrorCode.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import type { CollectionOfRows } from '../../model/collectionOfRows.ts';
import type { SortEntry } from '../query/criteria.ts';
import { DescribedTypes } from './describedTypes.ts';
import type { GQLSavedSearch } from './describeJson.ts';
import { GQLUriBuilder } from './gqlUriBuilder.ts';
import { createSavedSearchQuery, isExpressible } from './savedSearchQuery.ts';

export interface RequestedPage {
  readonly resource: string;
  readonly offset: number;
  readonly limit: number;
  /** Defaults to the sort order of the saved search. */
  readonly sort?: readonly SortEntry[] | undefined;
  /**
   * Becomes the keywords argument of the list query and thus part of the key for stored pages. An
   * empty text adds no argument.
   */
  readonly searchText?: string | undefined;
}

/** One page of a saved search's results. */
export class SavedSearchResults {
  readonly #sort: readonly SortEntry[] | undefined;

  constructor(
    private readonly search: GQLSavedSearch,
    private readonly requested: RequestedPage,
  ) {
    this.#sort = requested.sort?.length ? requested.sort : search.sort;
  }

  /** Reads the server's last response from the device. `querySuccessful` is false if there is none. */
  async readStored(): Promise<CollectionOfRows> {
    // The text contains the offset, limit, sort order and keywords, so a stored page is only found
    // by a request with the same ones. A page stored for limit 25 isn't found with limit 50.
    const text = await this.#createListQuery(this.requested.offset, this.requested.limit);
    return readWithQueue(async () => {
      const stored = await withReadErrorCode(() =>
        withRecordsOr(undefined, (manager) => readGraphQLAnswer(manager, getGraphQLPrefixURL(), text)),
      );
      // An empty collection stands in for a missing response, so the caller needs
      // `querySuccessful` to tell "nothing stored" from "no records found".
      const response = stored ?? new GQLResponseCollection();
      return this.#toPage(response, Constants.DATA_FETCH_SOURCE_LOCAL, stored !== undefined);
    });
  }

  /**
   * Fetches the page from the server. With `inDetail`, fetches whole records, but still stores them as the list's
   * response.
   */
  async fetch(inDetail: boolean): Promise<CollectionOfRows> {
    const { resource, offset, limit } = this.requested;
    const description = `saved search for "${await this.#getTypeName()}<${this.search.name}>"`;
    // Throws before the page is requested, so the answer to an incomplete query is never stored.
    if (!isExpressible(this.search)) {
      throw new VKCoreError(VKCoreErrorCode.BAD_REQUEST, `GraphQL can't express the ${description}`);
    }
    // Even with `inDetail`, the key is the list query. Otherwise readStored, which only builds
    // list queries, wouldn't find the response.
    const key = await this.#createListQuery(this.requested.offset, this.requested.limit);
    const createQuery = inDetail ? this.#createDetailQuery : this.#createListQuery;
    const { primaryKey: keyName } = (await this.#getShape()).typeDefinition;
    const request = () =>
      askGraphQLPage({ createQuery, offset, limit, keyName }, description, VKCoreErrorCode.BAD_REQUEST);
    return readFresh(request, async ({ data, hasMore }) => {
      // The page is built from the response that storing returns, not from the received data
      // directly.
      const response = await storeGraphQLPage(data, { resource, offset, limit, hasMore, key });
      return this.#toPage(response, Constants.DATA_FETCH_SOURCE_REMOTE, true);
    });
  }

  #getTypeName(): Promise<string> {
    return DescribedTypes.getInstance().getTypeName(this.requested.resource);
  }

  /**
   * The list view is the default because the key, the primary key's name and the pending changes
   * all use it. Only the detail query asks for another view.
   */
  #getShape(view: string = Constants.LIST_VIEW) {
    return getShapedDefinition(this.requested.resource, view);
  }

  /**
   * An arrow function in a field, because fetch passes it on without its object. An ordinary
   * method would lose `this` there.
   */
  readonly #createListQuery = async (offset: number, limit: number): Promise<string> => {
    const { resource, searchText } = this.requested;
    const page = [await this.#getShape(), offset, limit, this.#sort, searchText] as const;
    return String(createSavedSearchQuery(resource, await this.#getTypeName(), this.search, ...page));
  };

  readonly #createDetailQuery = async (offset: number, limit: number): Promise<string> => {
    const shape = await this.#getShape(Constants.DETAIL_VIEW);
    return new GQLUriBuilder(shape, offset, limit, this.search, this.#sort).getGQLURI();
  };

  async #toPage(response: GQLResponseCollection, source: string, querySuccessful: boolean): Promise<CollectionOfRows> {
    const facts = { source, querySuccessful, offset: this.requested.offset, sort: this.#sort };
    // Object.assign adds the facts to the collection itself and returns that same object, so the
    // page keeps the methods of CollectionOfRows.
    const page = Object.assign(response.getTopLevelRowsFromResponse(), facts);
    try {
      await applyPendingChanges(page, describeList({ shape: await this.#getShape() }));
    } catch (error) {
      // The error is logged but not thrown again. The caller still gets the rows, though possibly
      // without the pending changes.
      VKCoreLogger.getLogger().error('_mergeInPTQ ERROR: ', error);
    }
    return page;
  }
}
