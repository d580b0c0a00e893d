import { whenNotPressed } from '../../kernel/dom/press.ts';
import { equals } from '../../kernel/keyUtils.ts';
import type { DataProvider, FetchListIterable, FetchListParameters, Item } from '../../providers/contract.ts';
import { DataProviderRefreshEvent } from '../../providers/events.ts';
import type { FilterCriterion } from '../../providers/filter/definition.ts';
import { itemsOf } from '../../providers/iteration.ts';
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
  /** Iterator of the latest fetch. Only its rows are remembered. */
  #iteration: object | undefined;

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
    const blocks = this.fetchMatching(
      this.#criterion ? { ...parameters, filterCriterion: this.#criterion } : parameters,
    );
    return {
      [Symbol.asyncIterator]: () => {
        const iterator = blocks[Symbol.asyncIterator]();
        // Keeps the remembered rows until new ones arrive. Users can still choose among them while the list is being
        // refreshed.
        let fetched: readonly Item[] = [];
        this.forgetGroups();
        this.#iteration = iterator;
        return {
          next: async () => {
            const block = await iterator.next().catch((reason) => {
              const isOutdated = this.#iteration === iterator && this.#fetched.length === 0;
              if (isOutdated) this.element?.classList.add(outdatedClass);
              throw reason;
            });
            if (this.element) await whenNotPressed(this.element);
            if (this.#iteration === iterator) {
              this.element?.classList.remove(outdatedClass);
              fetched = [...fetched, ...itemsOf(block.value)];
              this.#fetched = fetched;
              this.#isDone = block.done;
            }
            return block;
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

  /** Fetches everything again, because only the wrapped provider knows which of the changed rows match. */
  protected override onMutation(): void {
    this.onRefresh(undefined);
  }
}
