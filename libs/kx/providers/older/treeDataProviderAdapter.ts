/*
 * Turns a tree source, whose children are fetched by the key of their parent, into data providers
 * for the separate levels of the tree. The adapter is the level below the root, and asking a level
 * for the children of a key creates another level on the same source. All these levels share one
 * map of leaf flags, which is filled when a level is iterated and decides later whether a key has
 * a provider below it. A change in the source empties the map and leads to a refresh event, so
 * consumers have to fetch again.
 */
import type {
  Capabilities,
  ContainsKeysResults,
  DataProvider,
  FetchByKeysParameters,
  FetchByKeysResults,
  FetchByOffsetParameters,
  FetchByOffsetResults,
  FetchListIterable,
  FetchListParameters,
  Item,
  SortCriterion,
  TreeDataProvider,
} from '../contract.ts';
import { DataProviderRefreshEvent } from '../events.ts';
import { fetchAll, findByOffset } from '../iteration.ts';
import { mapOfKeys, setOfKeys } from '../keys/collections.ts';
import { KeyAwareSet } from '../keys/keyAwareSet.ts';
import { KeyMap } from '../keys/keyMap.ts';
import { DataSourceAdapter } from './dataSourceAdapter.ts';
import { fetchNodes, type TreeEvents, type TreeSource } from './treeContract.ts';

const capabilities: Partial<Capabilities> = {
  fetchByKeys: { implementation: 'lookup' },
  fetchByOffset: { implementation: 'iteration' },
  fetchFirst: { iterationSpeed: 'delayed', caching: 'none', iterateAfterDone: 'notAllowed' },
  sort: { attributes: 'single' },
};

/** Provides the children of a node in a tree source. */
class TreeLevel extends DataSourceAdapter<TreeEvents, unknown, unknown> implements DataProvider {
  constructor(
    readonly treeDataSource: TreeSource,
    private readonly parentKey: unknown,
    /** Whether each node is a leaf, by key. Contains all nodes fetched so far. */
    protected readonly isLeafByKey: Map<unknown, boolean>,
  ) {
    super(treeDataSource);
  }

  /** Returns all nodes in one block. */
  fetchFirst(fetchParameters: FetchListParameters = {}): FetchListIterable {
    // Keeps no state between calls, so a further call would fetch and return all nodes again.
    // Callers must stop at the first block, which is already done.
    const next = async () => {
      const [criterion] = fetchParameters.sortCriteria ?? [];
      // Has to finish before the fetch, or the nodes could arrive in their old order. The source
      // gets no parent key here, so the sort isn't limited to this level.
      if (criterion) await this.#sort(criterion);
      const nodes = await fetchNodes(this.treeDataSource, this.parentKey);
      // A node set is read with indexes that count from the first child. A set with start 2 and
      // count 3 is read at 2, 3 and 4.
      const indexes = Array.from({ length: nodes.getCount() }, (_, at) => nodes.getStart() + at);
      const metadata = indexes.map((index) => nodes.getMetadata(index));
      for (const { key, leaf } of metadata) this.isLeafByKey.set(key, leaf);
      const data = indexes.map((index) => nodes.getData(index));
      return { value: { fetchParameters, data, metadata: metadata.map((each) => ({ ...each })) }, done: true };
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  }

  fetchByOffset(parameters: FetchByOffsetParameters): Promise<FetchByOffsetResults> {
    return findByOffset(this, parameters);
  }

  /** Also searches the levels below. */
  async fetchByKeys(parameters: FetchByKeysParameters): Promise<FetchByKeysResults> {
    const missing = new KeyAwareSet(parameters.keys);
    const found: (readonly [unknown, Item])[] = [];
    let levels: readonly TreeLevel[] = [this];
    // Searches breadth first and stops as soon as every key is found. A key that doesn't exist
    // causes all levels of the tree to be fetched.
    while (missing.size > 0 && levels.length > 0) {
      const rows = (await Promise.all(levels.map((level) => fetchAll(level)))).flat();
      for (const row of rows) if (missing.delete(row.metadata.key)) found.push([row.metadata.key, row]);
      // Leaves have no provider and are dropped by the empty array. Their flags are known, since
      // fetching the rows has just stored them.
      levels = rows.flatMap(({ metadata }) => this.getChildDataProvider(metadata.key) ?? []);
    }
    return { fetchParameters: parameters, results: mapOfKeys(found) };
  }

  async containsKeys(parameters: FetchByKeysParameters): Promise<ContainsKeysResults> {
    const { results } = await this.fetchByKeys(parameters);
    return { containsParameters: parameters, results: setOfKeys([...results.keys()]) };
  }

  async getTotalSize(): Promise<number> {
    return this.treeDataSource.getChildCount(this.parentKey);
  }

  isEmpty(): 'yes' | 'no' | 'unknown' {
    const count = this.treeDataSource.getChildCount(this.parentKey);
    // Must come before the comparison with 0, because -1 stands for an unknown count.
    if (count < 0) return 'unknown';
    return count === 0 ? 'yes' : 'no';
  }

  getCapability<Name extends keyof Capabilities>(name: Name): Capabilities[Name] | null {
    return capabilities[name] ?? null;
  }

  getChildDataProvider(key: unknown): TreeLevel | null {
    // The stored flag wins over the child count. For a node that hasn't been fetched, an unknown
    // count of -1 isn't 0, so the node gets a provider.
    const isLeaf = this.isLeafByKey.get(key) ?? this.treeDataSource.getChildCount(key) === 0;
    return isLeaf ? null : new TreeLevel(this.treeDataSource, key, this.isLeafByKey);
  }

  #sort({ attribute, direction }: SortCriterion): Promise<undefined> {
    return new Promise((success, error) => this.treeDataSource.sort({ key: attribute, direction }, { success, error }));
  }
}

/** Provides the nodes of a tree source as a data provider. */
export class TreeDataProviderAdapter extends TreeLevel implements TreeDataProvider {
  constructor(treeDataSource: TreeSource) {
    super(treeDataSource, null, new KeyMap());
    // Change events don't contain enough data to update single rows.
    this.listen('change', () => {
      // Cleared before the event, since listeners may ask for children at once and would otherwise
      // get answers based on old flags.
      this.isLeafByKey.clear();
      this.dispatchEvent(new DataProviderRefreshEvent());
    });
  }
}
