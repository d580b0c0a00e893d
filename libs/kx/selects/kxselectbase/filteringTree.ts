/*
 * Searches tree data, where a group's own text doesn't count. Each level is a provider of its own,
 * but all levels get their groups from the map in the root FilteringTree, so the recursive search
 * and the display of children use the same objects. A group takes over the root's criterion when
 * it is created. To report changes, the tree reads its levels again and compares them with the
 * rows fetched before.
 */
import { mutationOf } from '../../providers/array/changes.ts';
import { type TreeLevels, treeChangesBetween } from '../../providers/array/treeChanges.ts';
import type {
  DataProvider,
  FetchListBlock,
  FetchListIterable,
  FetchListParameters,
  Item,
  TreeDataProvider,
} from '../../providers/contract.ts';
import type { MutationDetail } from '../../providers/events.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import type { FilterCriterion } from '../../providers/filter/definition.ts';
import { fetchAll } from '../../providers/iteration.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { FilteringProvider, type IsUpdated } from './filteringProvider.ts';

/**
 * The rows of one level of a tree. The search text is compared only with rows that can be chosen. A group is included
 * if any row below it matches.
 */
abstract class FilteringLevel extends FilteringProvider {
  protected override fetchMatching(parameters: FetchListParameters): FetchListIterable<unknown, unknown> {
    if (!parameters.filterCriterion) return super.fetchMatching(parameters);
    // The level comes as one block, because a group can be included only after its children have
    // been read.
    return { [Symbol.asyncIterator]: () => ({ next: () => this.#findMatching(parameters) }) };
  }

  async #findMatching(fetchParameters: FetchListParameters): Promise<FetchListBlock> {
    // The second fetch has no filter, as the first may leave out groups whose own text doesn't
    // match.
    const [matches, all] = await Promise.all([
      fetchAll(this.provider, { ...fetchParameters, size: -1 }),
      fetchAll(this.provider, { ...fetchParameters, size: -1, filterCriterion: null }),
    ]);
    const matching = new KeyAwareSet(matches.map(({ metadata }) => metadata.key));
    const areIncluded = await Promise.all(
      all.map(async ({ metadata: { key } }) => {
        // The children are filtered in the same way, so a match at any depth keeps the groups
        // above it. If Fruit contains only Apple, "app" leaves one child and Fruit stays, while
        // "fru" leaves none and Fruit is dropped.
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
  /**
   * Null is stored for a row without children, so undefined means that the key hasn't been looked
   * up yet.
   */
  readonly #groups = new KeyMap<unknown, FilteringProvider | null>();
  /** Changes with each search. */
  #search = {};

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

  /**
   * Groups get their criterion only on creation, so any that outlived a search would go on
   * filtering by the old one.
   */
  protected override forgetGroups(): void {
    this.#groups.clear();
  }

  override setFilterCriterion(criterion: FilterCriterion | null): void {
    // A new object each time, so that a pending readChanges notices even a search with an equal
    // criterion.
    this.#search = {};
    super.setFilterCriterion(criterion);
  }

  protected override async readChanges(isUpdated: IsUpdated): Promise<MutationDetail | null | undefined> {
    const search = this.#search;
    // A null group counts as settled, since its isSettled gives undefined and not false.
    const isSettled = this.isSettled && [...this.#groups.values()].every((group) => group?.isSettled !== false);
    if (!isSettled) return undefined;
    const before = this.#levels;
    await this.#readAll(this);
    // The rows read before and after the wait would belong to different searches, so they can't be
    // compared.
    if (search !== this.#search) return null;
    const difference = treeChangesBetween(before, this.#levels, isUpdated);
    return difference.hasNoCommonRow ? undefined : mutationOf(difference);
  }

  async #readAll(level: FilteringProvider): Promise<void> {
    const rows = await fetchAll(level);
    // Rows without children drop out here, which ends the recursion. Groups not looked up before
    // are created and read too.
    const groups = rows.flatMap(({ metadata }) => this.getChildDataProvider(metadata.key) ?? []);
    await Promise.all(groups.map((group) => this.#readAll(group)));
  }

  get #levels(): TreeLevels<unknown> {
    const groups = [...this.#groups].flatMap(([key, group]) =>
      group ? [[key, { items: group.fetched }] as const] : [],
    );
    // The root level has the key null, and each other level has the key of its group's row.
    const levels = new KeyMap<unknown, { readonly items: readonly Item[] }>([
      [null, { items: this.fetched }],
      ...groups,
    ]);
    const keys = [...levels.values()].flatMap(({ items }) => items.map(({ metadata }) => metadata.key));
    return { levels, items: new KeyAwareSet(keys) };
  }
}

/** Returns a provider that filters the rows of the list in an element. */
export function filterRows(provider: DataProvider, element?: Element): FilteringProvider {
  return DataProviderFeatureChecker.isTreeDataProvider(provider)
    ? new FilteringTree(provider, element)
    : new FilteringProvider(provider, element);
}
