/*
 * Wraps a provider and narrows its mutation events to the rows that consumers know. Reads and key
 * requests collect known keys, and `onMutation` first decides which added keys join them, then
 * filters all parts of the event by the same set. The state of the latest iteration decides what
 * happens to new rows that no known row follows.
 */
import type {
  Capabilities,
  ContainsKeysResults,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
} from '../contract.ts';
import type { MutationDetail } from '../events.ts';
import { KeyAwareSet } from '../keys/keyAwareSet.ts';
import { filterPart } from '../mutationParts.ts';
import { ProviderWrapper } from '../wrapper.ts';

/**
 * Only reports rows that were read or requested, and new rows among them. Other new rows appear in a later block of the
 * latest iteration. If that iteration has ended, all new rows are reported.
 */
export class EventFilteringProvider<Key, Row> extends ProviderWrapper<Key, Row> {
  /**
   * Compares keys by content. Keys are never taken out here, so a row that is removed and added
   * again still counts as known.
   */
  readonly #knownKeys = new KeyAwareSet<unknown>();
  /**
   * Each iterator gets its own object, so an older one that ends doesn't affect the latest. Before
   * the first iteration, nothing counts as over.
   */
  #latestIteration = { isOver: false };

  override fetchFirst(parameters?: FetchListParameters): FetchListIterable<Key, Row> {
    const blocks = super.fetchFirst(parameters);
    return {
      [Symbol.asyncIterator]: () => {
        const iterator = blocks[Symbol.asyncIterator]();
        const iteration = { isOver: false };
        this.#latestIteration = iteration;
        return {
          next: async () => {
            const block = await iterator.next();
            iteration.isOver = block.done;
            this.#addKnownKeys(block.value.metadata.map(({ key }) => key));
            return block;
          },
        };
      },
    };
  }

  override async fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults<Key, Row>> {
    const found = await super.fetchByOffset(parameters);
    this.#addKnownKeys(found.results.map(({ metadata }) => metadata.key));
    return found;
  }

  override fetchByKeys(parameters: FetchByKeysParameters<Key>): Promise<FetchByKeysResults<Key, Row>> {
    // Done before the request, so that changes are reported while it is running. Keys that turn
    // out not to exist are included.
    this.#addKnownKeys(parameters.keys);
    return super.fetchByKeys(parameters);
  }

  override containsKeys(parameters: FetchByKeysParameters<Key>): Promise<ContainsKeysResults<Key>> {
    this.#addKnownKeys(parameters.keys);
    return super.containsKeys(parameters);
  }

  override getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    const ownCapabilities: Partial<Capabilities> = { eventFiltering: { type: 'iterator' } };
    return ownCapabilities[name] ?? super.getCapability(name);
  }

  protected override onMutation({ remove, add, update }: MutationDetail<Key, Row>): void {
    const isKnown = (key: unknown) => this.#knownKeys.has(key);
    const added = [...(add?.keys ?? [])];
    // Starts with the last row, since a new row can be followed by another new one.
    for (let index = added.length - 1; index >= 0; index--) {
      // Suppose 10 and 11 are inserted before known row 2, with `addBeforeKeys` [11, 2]. Index 1
      // makes 11 known because of 2, then index 0 makes 10 known because of 11. Without
      // `addBeforeKeys`, the position can't be judged, and all new rows become known.
      if (this.#latestIteration.isOver || !add?.addBeforeKeys || isKnown(add.addBeforeKeys[index]))
        this.#knownKeys.add(added[index]);
    }
    // Must come after the loop, which has just made some of the added keys known.
    const parts = {
      remove: filterPart(remove, isKnown),
      add: filterPart(add, isKnown),
      update: filterPart(update, isKnown),
    };
    // An event of which no part is left isn't passed on.
    if (parts.remove ?? parts.add ?? parts.update) super.onMutation(parts);
  }

  #addKnownKeys(keys: Iterable<unknown>): void {
    for (const key of keys) this.#knownKeys.add(key);
  }
}
