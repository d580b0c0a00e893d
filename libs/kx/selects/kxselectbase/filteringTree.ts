import type {
  DataProvider,
  FetchListBlock,
  FetchListIterable,
  FetchListParameters,
  TreeDataProvider,
} from '../../providers/contract.ts';
import { DataProviderRefreshEvent } from '../../providers/events.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { fetchAll } from '../../providers/iteration.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { FilteringProvider } from './filteringProvider.ts';

/**
 * The rows of one level of a tree. The search text is compared only with rows that can be chosen. A group is included
 * if any row below it matches.
 */
abstract class FilteringLevel extends FilteringProvider {
  protected override fetchMatching(parameters: FetchListParameters): FetchListIterable<unknown, unknown> {
    if (!parameters.filterCriterion) return super.fetchMatching(parameters);
    return { [Symbol.asyncIterator]: () => ({ next: () => this.#findMatching(parameters) }) };
  }

  /** Fetches everything again, because a change in one group can affect those around it. */
  protected override onMutation(): void {
    this.onRefresh();
  }

  protected override onRefresh(): void {
    this.dispatchEvent(new DataProviderRefreshEvent());
  }

  async #findMatching(fetchParameters: FetchListParameters): Promise<FetchListBlock> {
    const [matches, all] = await Promise.all([
      fetchAll(this.provider, { ...fetchParameters, size: -1 }),
      fetchAll(this.provider, { ...fetchParameters, size: -1, filterCriterion: null }),
    ]);
    const matching = new KeyAwareSet(matches.map(({ metadata }) => metadata.key));
    const areIncluded = await Promise.all(
      all.map(async ({ metadata: { key } }) => {
        const children = this.childrenOf(key);
        return children ? (await fetchAll(children)).length > 0 : matching.has(key);
      }),
    );
    const included = all.filter((_item, index) => areIncluded[index]);
    const data = included.map((item) => item.data);
    return { value: { fetchParameters, data, metadata: included.map(({ metadata }) => metadata) }, done: true };
  }
}

class FilteringGroup extends FilteringLevel {
  constructor(
    provider: DataProvider,
    private readonly root: FilteringTree,
  ) {
    super(provider);
  }

  protected override childrenOf(key: unknown): FilteringProvider | null {
    return this.root.getChildDataProvider(key);
  }
}

class FilteringTree extends FilteringLevel implements TreeDataProvider {
  readonly #groups = new KeyMap<unknown, FilteringProvider | null>();

  constructor(
    private readonly tree: TreeDataProvider,
    element?: Element,
  ) {
    super(tree, element);
  }

  /** Finds the children of rows on any level. */
  getChildDataProvider(key: unknown): FilteringProvider | null {
    const existing = this.#groups.get(key);
    if (existing !== undefined) return existing;
    const provider = this.tree.getChildDataProvider(key);
    const group = provider && new FilteringGroup(provider, this);
    if (this.filterCriterion) group?.setFilterCriterion(this.filterCriterion);
    this.#groups.set(key, group);
    return group;
  }

  protected override childrenOf(key: unknown): FilteringProvider | null {
    return this.getChildDataProvider(key);
  }

  protected override forgetGroups(): void {
    this.#groups.clear();
  }
}

/** Returns a provider that filters the rows of the list in an element. */
export function filterRows(provider: DataProvider, element?: Element): FilteringProvider {
  return DataProviderFeatureChecker.isTreeDataProvider(provider)
    ? new FilteringTree(provider, element)
    : new FilteringProvider(provider, element);
}
