import { whenNotPressed } from '../../kernel/dom/press.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import { repeatTask } from '../../kernel/repeatTask.ts';
import { changesBetween, hasOtherData, mutationOf } from '../../providers/array/changes.ts';
import type { DataProvider, FetchListIterable, FetchListParameters, Item } from '../../providers/contract.ts';
import { DataProviderMutationEvent, DataProviderRefreshEvent, type MutationDetail } from '../../providers/events.ts';
import type { FilterCriterion } from '../../providers/filter/definition.ts';
import { blocksOf, findNewItems, itemsOf, ReadRows } from '../../providers/iteration.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { ProviderWrapper } from '../../providers/wrapper.ts';

/** Class of the list while it shows the rows of an earlier search, because the latest one has failed. */
const outdatedClass = 'kx-searchselect-outdated';

export interface FetchedCount {
  /** Number of rows that can be chosen. */
  readonly count: number;
  /** Whether there are no more rows. */
  readonly done: boolean;
}

/** Provides the rows that match the search text, and remembers the last fetched rows. */
export class FilteringProvider extends ProviderWrapper<unknown, unknown> {
  #criterion: FilterCriterion | null = null;
  #fetched: readonly Item[] = [];
  #isDone = false;
  /** The latest fetch. Only its rows are remembered. */
  #iteration: { readonly parameters: FetchListParameters; isFetching: boolean } | undefined;
  /** Changes that the remembered rows may lack. */
  #changes: readonly MutationDetail[] = [];
  readonly #clientId = Symbol('changed rows of a select');
  readonly #requestUpdate = repeatTask(() => this.#update());

  constructor(
    provider: DataProvider,
    /** Contains the displayed rows. Fetches wait while the user is pressing one of them. */
    private readonly element?: Element,
  ) {
    super(provider);
  }

  get fetchedCount(): FetchedCount {
    return { count: this.leaves.length, done: this.#isDone };
  }

  get filterCriterion(): FilterCriterion | null {
    return this.#criterion;
  }

  /** Sets the filter, and makes the components that show the rows fetch them again. */
  setFilterCriterion(criterion: FilterCriterion | null): void {
    this.#criterion = criterion;
    this.#iteration = undefined;
    this.#fetched = [];
    this.#isDone = false;
    this.forgetGroups();
    this.dispatchEvent(new DataProviderRefreshEvent());
  }

  override fetchFirst(parameters: FetchListParameters = {}): FetchListIterable<unknown, unknown> {
    const matching = this.#criterion ? { ...parameters, filterCriterion: this.#criterion } : parameters;
    const blocks = this.fetchMatching(matching);
    return {
      [Symbol.asyncIterator]: () => {
        const iterator = blocks[Symbol.asyncIterator]();
        const iteration = { parameters: matching, isFetching: false };
        // Keeps the remembered rows until new ones arrive. Users can still choose among them while the list is being
        // refreshed.
        let hasFetched = false;
        this.forgetGroups();
        this.#iteration = iteration;
        this.#changes = [];
        return {
          next: async () => {
            iteration.isFetching = true;
            try {
              const block = await iterator.next();
              if (this.element) await whenNotPressed(this.element);
              if (this.#iteration === iteration) {
                this.element?.classList.remove(outdatedClass);
                const rows = itemsOf(block.value);
                this.#fetched = hasFetched ? [...this.#fetched, ...findNewItems(rows, this.#fetched)] : rows;
                this.#isDone = block.done;
                hasFetched = true;
              }
              return block;
            } catch (reason) {
              const isOutdated = this.#iteration === iteration && this.#fetched.length === 0;
              if (isOutdated) this.element?.classList.add(outdatedClass);
              throw reason;
            } finally {
              iteration.isFetching = false;
              // The rows may be from before these changes.
              if (this.#changes.length > 0) this.#requestUpdate();
            }
          },
        };
      },
    };
  }

  /** Fetched rows that can be chosen. In a tree, these are the rows without children. */
  get leaves(): readonly Item[] {
    return this.#fetched.flatMap((item) => this.childrenOf(item.metadata.key)?.leaves ?? [item]);
  }

  findFetched(key: unknown): Item | undefined {
    for (const item of this.#fetched) {
      const found = equals(item.metadata.key, key) ? item : this.childrenOf(item.metadata.key)?.findFetched(key);
      if (found) return found;
    }
    return undefined;
  }

  protected fetchMatching(parameters: FetchListParameters): FetchListIterable<unknown, unknown> {
    return super.fetchFirst(parameters);
  }

  protected childrenOf(_key: unknown): FilteringProvider | null {
    return null;
  }

  protected forgetGroups(): void {}

  /** Reads the rows again, because only the wrapped provider knows which of the changed ones match. */
  protected override onMutation(detail: MutationDetail): void {
    this.#changes = [...this.#changes, detail];
    this.#requestUpdate();
  }

  /** Reports how the fetched rows have changed, so that the list can keep its place. */
  async #update(): Promise<void> {
    // Applications often move a row in two steps. Reading between them would remove it.
    await Promise.resolve();
    const [iteration, fetched, changes] = [this.#iteration, this.#fetched, this.#changes];
    // The end of the fetch requests another update.
    if (iteration?.isFetching || changes.length === 0) return;
    let detail: MutationDetail | undefined;
    try {
      const changedKeys = new KeyAwareSet(
        changes.flatMap(({ add, update }) => [...(add?.keys ?? []), ...(update?.keys ?? [])]),
      );
      const rows = iteration ? await this.#readAgain(iteration.parameters, fetched.length + changedKeys.size) : [];
      if (this.element) await whenNotPressed(this.element);
      if (iteration !== this.#iteration || iteration?.isFetching || fetched !== this.#fetched) return;
      const isUpdated = (before: Item, after: Item) =>
        hasOtherData(before, after) || changedKeys.has(after.metadata.key);
      const difference = changesBetween(fetched, rows, isUpdated);
      // If most rows are new or in another order, there is no place to keep.
      const isSameList = difference.added.length <= rows.length / 2;
      detail = iteration && isSameList ? mutationOf(difference) : undefined;
      if (detail) this.#fetched = rows;
    } catch (reason) {
      Logger.info('Failed to read the changed rows of a select:', reason);
    }
    this.#changes = this.#changes.slice(changes.length);
    this.dispatchEvent(detail ? new DataProviderMutationEvent(detail) : new DataProviderRefreshEvent());
  }

  /** Returns the present rows up to the last fetched one, or all if there were no more to fetch. */
  async #readAgain(parameters: FetchListParameters, size: number): Promise<readonly Item[]> {
    const isComplete = this.#isDone;
    const fetchedKeys = new KeyAwareSet(this.#fetched.map(({ metadata }) => metadata.key));
    const read = new ReadRows();
    const source = { fetchFirst: (all: FetchListParameters = {}) => this.fetchMatching(all) };
    // With the list's own id, its fetch in progress would lose its place.
    for await (const block of blocksOf(source, { ...parameters, clientId: this.#clientId, size })) {
      read.add(block);
      if (!isComplete && read.items.length >= size) break;
    }
    const last = read.items.findLastIndex(({ metadata }) => fetchedKeys.has(metadata.key));
    return isComplete ? read.items : read.items.slice(0, last + 1);
  }
}
