/*
 * Loads a complete tree in advance, so that a selection can take rows into account that were never
 * expanded. Fetching the top level makes `WholeTree` go through all child providers and store the
 * rows by the key of their parent, with null for the top level. Child providers are then answered
 * from this store without another request. Until the first fetch has finished, there are no nodes
 * and no child providers.
 */
import { Logger } from '../../kernel/logger.ts';
import type {
  DataProvider,
  FetchListIterable,
  FetchListParameters,
  Item,
  TreeDataProvider,
} from '../../providers/contract.ts';
import { fetchAll } from '../../providers/iteration.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { ProviderWrapper } from '../../providers/wrapper.ts';
import type { TreeNode } from './selectionComputer.ts';

/** Provides rows that are loaded all at once. */
class FetchedRows extends ProviderWrapper<unknown, unknown> {
  constructor(
    provider: DataProvider,
    private readonly load: (parameters: FetchListParameters) => Promise<readonly Item[]>,
  ) {
    super(provider);
  }

  override fetchFirst(fetchParameters: FetchListParameters = {}): FetchListIterable {
    const next = async () => {
      const rows = await this.load(fetchParameters);
      const [data, metadata] = [rows.map((row) => row.data), rows.map((row) => row.metadata)];
      // The only result has the rows and `done: true` together. Consumers must read `value`
      // although the iteration is done, and a `for await` loop would skip it.
      return { value: { fetchParameters, data, metadata }, done: true };
    };
    return { [Symbol.asyncIterator]: () => ({ next }) };
  }
}

/** Fetches all rows of a tree together with the top level, for selections that depend on the descendants of a row. */
export class WholeTree extends FetchedRows implements TreeDataProvider {
  readonly #levels = new KeyMap<unknown, readonly Item[]>();
  readonly #tree: TreeDataProvider;

  constructor(tree: TreeDataProvider) {
    // The function uses `this` only when rows are fetched, after `super` has returned.
    super(tree, (parameters) => this.#loadAll(parameters));
    this.#tree = tree;
  }

  /** The tree of keys. Empty until the rows are fetched. */
  get nodes(): readonly TreeNode[] {
    const nodesBelow = (key: unknown): readonly TreeNode[] =>
      (this.#levels.get(key) ?? []).map(({ metadata }) => ({ key: metadata.key, children: nodesBelow(metadata.key) }));
    return nodesBelow(null);
  }

  getChildDataProvider(key: unknown): DataProvider | null {
    const rows = this.#levels.get(key);
    // An empty group has an entry with no rows and still gets a provider. A leaf has no entry, and
    // gives null.
    return rows ? new FetchedRows(this.#tree, async () => rows) : null;
  }

  protected override onMutation(): void {
    Logger.error('Mutations are not supported in selectionMode: leafOnly  ');
  }

  /** Always refreshes the whole tree, because the state of a row depends on its descendants. */
  protected override onRefresh(): void {
    super.onRefresh(undefined);
  }

  async #loadAll(parameters: FetchListParameters): Promise<readonly Item[]> {
    const levels = new Map<unknown, readonly Item[]>();
    const load = async (provider: DataProvider, parentKey: unknown): Promise<readonly Item[]> => {
      const rows = await fetchAll(provider, parameters);
      levels.set(parentKey, rows);
      await Promise.all(
        rows.map(async ({ metadata: { key } }) => {
          const childProvider = this.#tree.getChildDataProvider(key);
          if (childProvider) await load(childProvider, key);
        }),
      );
      return rows;
    };
    const top = await load(this.#tree, null);
    // Replaces the store after every level has arrived. If a request fails, the previous tree
    // remains.
    this.#levels.clear();
    for (const [key, rows] of levels) this.#levels.set(key, rows);
    return top;
  }
}
