/*
 * Wraps a provider and keeps the blocks of its latest iteration in a `DataCache`, from which
 * `fetchByOffset` serves ranges of the same query. Creating an iterator replaces the cache, and a
 * reported mutation or refresh discards it.
 */
import { equals } from '../../kernel/keyUtils.ts';
import type {
  Capabilities,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
} from '../contract.ts';
import type { MutationDetail, RefreshDetail } from '../events.ts';
import { ProviderWrapper } from '../wrapper.ts';
import { DataCache } from './dataCache.ts';

/** What decides which rows come, and in which order. */
function queryOf({ attributes, filterCriterion, sortCriteria }: FetchListParameters) {
  // Size and offset are left out on purpose: an iteration in blocks of 3 can answer a request for
  // 2 rows.
  return { attributes, filterCriterion, sortCriteria };
}

/** Answers from memory what the latest iteration has delivered, until rows change. */
export class VisitCachingProvider<Key, Row> extends ProviderWrapper<Key, Row> {
  /**
   * Query and cache are replaced together, so rows are never matched against the query of another
   * iteration.
   */
  #visit: { readonly query: unknown; readonly cache: DataCache<Key, Row> } | undefined;

  override fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<Key, Row> {
    const blocks = super.fetchFirst(parameters);
    return {
      [Symbol.asyncIterator]: () => {
        const iterator = blocks[Symbol.asyncIterator]();
        const cache = new DataCache<Key, Row>();
        this.#visit = { query: queryOf(parameters), cache };
        return {
          next: async () => {
            const block = await iterator.next();
            // After a change or a newer iteration, the blocks of this iterator are still returned,
            // but no longer stored.
            if (this.#visit?.cache === cache) cache.add(block);
            return block;
          },
        };
      },
    };
  }

  override async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<Key, Row>> {
    const visit = this.#visit;
    const isSame = visit && equals(visit.query, queryOf(parameters));
    // With 3 rows of an unfinished iteration, offset 1 and size 2 end at 3 and are answered.
    // Offset 2 and size 2 would need a fourth row, so the provider is asked. Without a size, the
    // iteration must have finished.
    const found = isSame ? visit.cache.find(parameters.offset, parameters.size) : undefined;
    return found ? { fetchParameters: parameters, ...found } : super.fetchByOffset(parameters);
  }

  override getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    const fetchFirst = { ...super.getCapability('fetchFirst'), caching: 'visitedByCurrentIterator' } as const;
    const own: Partial<Capabilities> = { fetchFirst };
    return own[name] ?? super.getCapability(name);
  }

  protected override onMutation(detail: MutationDetail<Key, Row>): void {
    // Comes before the call to the base class, so that code that runs in response to the event
    // can't find the old rows.
    this.#visit = undefined;
    super.onMutation(detail);
  }

  protected override onRefresh(detail: RefreshDetail<Key> | undefined): void {
    this.#visit = undefined;
    super.onRefresh(detail);
  }
}
