/*
 * Wraps a provider and answers range requests from the blocks that its latest iteration has
 * delivered. Creating an iterator starts an empty cache, each `next` fills it, and `fetchByOffset`
 * reads it if the query and attributes match. A mutation, a refresh or the removal of the last
 * listener discards it.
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
import { isSameQuery } from '../query.ts';
import { ProviderWrapper } from '../wrapper.ts';
import { DataCache } from './dataCache.ts';

interface CachedIteration<Key, Row> {
  readonly parameters: FetchListParameters;
  readonly cache: DataCache<Key, Row>;
}

/**
 * Caches the rows of the latest iteration until rows change. Without listeners, it isn't notified of changes, and
 * always asks the provider.
 */
export class CachingDataProvider<Key, Row> extends ProviderWrapper<Key, Row> {
  /**
   * Replaced when an iterator is created, not when `fetchFirst` is called. The identity of its
   * cache tells whether an iterator is still the latest.
   */
  #cachedIteration: CachedIteration<Key, Row> | undefined;

  override fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<Key, Row> {
    const blocks = super.fetchFirst(parameters);
    return {
      [Symbol.asyncIterator]: () => {
        const iterator = blocks[Symbol.asyncIterator]();
        const cache = new DataCache<Key, Row>();
        this.#cachedIteration = { parameters, cache };
        return {
          next: async () => {
            const block = await iterator.next();
            // An older iterator, or one that was running when rows changed, must not add its
            // blocks, since they don't belong to the current cache.
            if (this.#cachedIteration?.cache === cache) cache.add(block);
            return block;
          },
        };
      },
    };
  }

  override async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<Key, Row>> {
    const cachedIteration = this.hasListeners ? this.#cachedIteration : undefined;
    const isSame =
      cachedIteration &&
      isSameQuery(cachedIteration.parameters, parameters) &&
      equals(cachedIteration.parameters.attributes, parameters.attributes);
    const found = isSame ? cachedIteration.cache.find(parameters.offset, parameters.size) : undefined;
    return found ? { fetchParameters: parameters, ...found } : super.fetchByOffset(parameters);
  }

  override getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    // Keeps what the wrapped provider says about `fetchFirst`, and replaces only `caching`.
    // Spreading null adds nothing.
    const fetchFirst = { ...super.getCapability('fetchFirst'), caching: 'visitedByCurrentIterator' } as const;
    const ownCapabilities: Partial<Capabilities> = { fetchFirst };
    return ownCapabilities[name] ?? super.getCapability(name);
  }

  protected override follow(): () => void {
    const end = super.follow();
    return () => {
      end();
      // Later changes go unnoticed, so a listener that is added afterwards must not bring the old
      // rows back into use.
      this.#cachedIteration = undefined;
    };
  }

  protected override onMutation(detail: MutationDetail<Key, Row>): void {
    // Cleared before the event is passed on, so that a listener that reads rows in response
    // doesn't get the old ones.
    this.#cachedIteration = undefined;
    super.onMutation(detail);
  }

  protected override onRefresh(detail: RefreshDetail<Key> | undefined): void {
    this.#cachedIteration = undefined;
    super.onRefresh(detail);
  }
}
