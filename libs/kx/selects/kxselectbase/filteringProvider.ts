import { whenNotPressed } from '../../kernel/dom/press.ts';
import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import { repeatTask } from '../../kernel/repeatTask.ts';
import { changesBetween, hasOtherData, mutationOf } from '../../providers/array/changes.ts';
import type {
  DataProvider,
  FetchListIterable,
  FetchListIterator,
  FetchListParameters,
  Item,
} from '../../providers/contract.ts';
import { DataProviderMutationEvent, DataProviderRefreshEvent, type MutationDetail } from '../../providers/events.ts';
import type { FilterCriterion } from '../../providers/filter/definition.ts';
import { findNewItems, itemsOf } from '../../providers/iteration.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { ProviderWrapper } from '../../providers/wrapper.ts';
import { readAgain } from './readAgain.ts';

/** Class of the list while it shows the rows of an earlier search, because the latest one has failed. */
const outdatedClass = 'kx-searchselect-outdated';

export interface FetchedCount {
  /** Number of rows that can be chosen. */
  readonly count: number;
  /** Whether there are no more rows. */
  readonly done: boolean;
}

/** Returns whether a row has to be drawn again. */
export type IsUpdated = (before: Item, after: Item) => boolean;

interface Iteration {
  readonly parameters: FetchListParameters;
  /** Returns the next rows. Replaced when the rows are read again. */
  iterator: FetchListIterator;
  isFetching: boolean;
}

/** Provides the rows that match the search text, and remembers the last fetched rows. */
export class FilteringProvider extends ProviderWrapper<unknown, unknown> {
  #criterion: FilterCriterion | null = null;
  #fetched: readonly Item[] = [];
  #isDone = false;
  /** The latest fetch. Only its rows are remembered. */
  #iteration: Iteration | undefined;
  /** Changes that the remembered rows may lack. Each function returns whether a row has changed. */
  #changes: readonly ((key: unknown) => boolean)[] = [];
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

  /** The remembered rows of this level. */
  get fetched(): readonly Item[] {
    return this.#fetched;
  }

  /** Whether rows have been requested, and have arrived. */
  get isSettled(): boolean {
    return this.#iteration?.isFetching === false;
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
        const iteration = { parameters: matching, iterator: blocks[Symbol.asyncIterator](), isFetching: false };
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
              const block = await iteration.iterator.next();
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

  protected override onMutation({ add, update }: MutationDetail): void {
    const keys = new KeyAwareSet([...(add?.keys ?? []), ...(update?.keys ?? [])]);
    this.#handleChange((key) => keys.has(key));
  }

  protected override onRefresh(): void {
    this.#handleChange(() => true);
  }

  #handleChange(hasChanged: (key: unknown) => boolean): void {
    this.#changes = [...this.#changes, hasChanged];
    this.#requestUpdate();
  }

  /** Reports how the fetched rows have changed, so that the list can keep its place. */
  async #update(): Promise<void> {
    // Applications often move a row in two steps. Reading between them would remove it.
    await Promise.resolve();
    const changes = this.#changes;
    // The end of the fetch requests another update.
    if (this.#iteration?.isFetching || changes.length === 0) return;
    const isUpdated = (before: Item, after: Item) =>
      hasOtherData(before, after) || changes.some((hasChanged) => hasChanged(after.metadata.key));
    let detail: MutationDetail | null | undefined;
    try {
      detail = await this.readChanges(isUpdated);
    } catch (reason) {
      Logger.info('Failed to read the changed rows of a select:', reason);
    }
    if (detail === null) return;
    this.#changes = this.#changes.filter((change) => !changes.includes(change));
    this.dispatchEvent(detail ? new DataProviderMutationEvent(detail) : new DataProviderRefreshEvent());
  }

  /**
   * Reads the fetched rows again, because only the wrapped provider knows which of the changed ones match. Returns how
   * they differ. Undefined if there is no place to keep, because most rows are gone or in another order. Null if other
   * rows have been fetched in the meantime.
   */
  protected async readChanges(isUpdated: IsUpdated): Promise<MutationDetail | null | undefined> {
    const [iteration, fetched] = [this.#iteration, this.#fetched];
    if (!iteration) return undefined;
    const fetch = (parameters: FetchListParameters) => this.fetchMatching(parameters);
    const { rows, iterator } = await readAgain(fetch, iteration.parameters, fetched, this.#isDone);
    if (this.element) await whenNotPressed(this.element);
    if (iteration !== this.#iteration || iteration.isFetching || fetched !== this.#fetched) return null;
    const difference = changesBetween(fetched, rows, isUpdated);
    const keptCount = rows.length - difference.added.length;
    const detail = keptCount >= fetched.length / 2 ? mutationOf(difference) : undefined;
    if (detail) {
      this.#fetched = rows;
      iteration.iterator = iterator;
    }
    return detail;
  }
}
