import { getLoadedDefinition } from '../../definition/loadedDefinition.ts';
import { getRealTypeOfResource } from '../../definition/resourceNames.ts';
import { VKCoreLogger } from '../../log/vkCoreLogger.ts';
import { compareEntityToResourceCriteria, getAliasForResource } from '../../model/typeLibrary.ts';
import { Runtime } from '../../runtime/runtime.ts';
import { withTimeLimit } from '../../runtime/wait.ts';
import type { SortEntry } from '../query/criteria.ts';
import {
  canReachService,
  createHandler,
  GQL_DEF_KEY,
  isDescribe,
  readDocument,
  storeDocument,
} from './describeDocuments.ts';
import type { GQLSavedSearch } from './describeJson.ts';
import { GQLTypeDefinition } from './gqlTypeDefinition.ts';

const GQL_SAVEDSEARCH_KEY = 'savedSearches';

/** Milliseconds for which a list counts as up to date. Companies can change their saved searches at any time. */
const lifetimeInMs = 5 * 60 * 1000;

export interface SavedSearchEntry {
  readonly id: string;
  readonly name: string;
  readonly default: boolean;
  readonly sort: readonly SortEntry[] | undefined;
}

type Searches = readonly GQLSavedSearch[];

const isSearchList = (value: unknown): value is Searches => Array.isArray(value);

/** Provides the saved searches of each type, as last received from the GraphQL service. */
export class SavedSearchLists {
  /** By real resource name, never by alias. */
  readonly #lists = new Map<string, Searches>();
  /** When each list was last received or requested, and the request that callers have to wait for. */
  readonly #updates = new Map<string, { readonly updateTime: number; readonly request?: Promise<unknown> }>();

  static getInstance(): SavedSearchLists {
    return Runtime.current.getOfUser(SavedSearchLists);
  }

  /** Returns the saved searches of a resource, or of an alias's real type. Undefined after a failure. */
  async read(resource: string, useCache: boolean): Promise<Searches | undefined> {
    const name = getRealTypeOfResource(resource);
    try {
      const cachedList = await this.#getCachedList(name);
      if ((useCache && cachedList) || !(await canReachService())) return cachedList;
      const { ok, data } = await createHandler().getSaveSearchDefinition(name);
      const list = ok && isDescribe(data) && data[GQL_DEF_KEY][name]?.[GQLTypeDefinition.SAVED_SEARCH_KEY];
      if (!list) return cachedList;
      await this.store(name, list);
      return list;
    } catch (error) {
      VKCoreLogger.getLogger().error('Get GQL Save Search Type failed. ', error);
      return undefined;
    }
  }

  /**
   * Requests the list of a type again if it's outdated, and waits at most `timeout` milliseconds for it. Never
   * rejects, because the previous list can still be used.
   */
  async refresh(resource: string, timeout: number): Promise<void> {
    const name = getRealTypeOfResource(resource);
    if (Date.now() - (this.#updates.get(name)?.updateTime ?? 0) >= lifetimeInMs) {
      const request = withTimeLimit(this.read(resource, false), timeout, Runtime.current.ended);
      this.#updates.set(name, { updateTime: Date.now(), request });
    }
    await this.#updates.get(name)?.request;
  }

  /** Lists the saved searches of a resource. For an alias, only its own. One of them is always the default. */
  async list(resource: string, useCache: boolean): Promise<readonly SavedSearchEntry[] | undefined> {
    const library = getLoadedDefinition()?.typeLib;
    const alias = library && getAliasForResource(resource, library);
    const matchingSearches = (await this.read(resource, useCache))?.filter(
      ({ query }) => !alias || query?.criteria?.some((each) => compareEntityToResourceCriteria(each, alias)),
    );
    const hasDefault = matchingSearches?.some(({ isDefault }) => isDefault);
    return matchingSearches?.map(({ queryUuid: id, name, isDefault = false, sort }, index) => {
      return { id, name, default: hasDefault ? isDefault : index === 0, sort };
    });
  }

  store(name: string, list: Searches): Promise<void> {
    this.#lists.set(name, list);
    this.#updates.set(name, { updateTime: Date.now() });
    return storeDocument(`${GQL_SAVEDSEARCH_KEY}_${name}`, list);
  }

  async #getCachedList(name: string): Promise<Searches | undefined> {
    if (!this.#lists.has(name)) {
      const stored = await readDocument(`${GQL_SAVEDSEARCH_KEY}_${name}`);
      // A newer list may have arrived in the meantime.
      if (isSearchList(stored) && !this.#lists.has(name)) this.#lists.set(name, stored);
    }
    return this.#lists.get(name);
  }
}
