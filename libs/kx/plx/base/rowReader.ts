/*
 * Turns a provider's data into nested row levels by recursion: a level is fetched whole, then in a
 * tree its rows go through `readBelow` and `readChildren`, which call `readLevel` again one depth
 * lower. Depth is 0 for top rows, and the configured maximum ends the recursion. The reader keeps
 * no rows between calls.
 */
import type { DataProvider, Item } from '../../providers/contract.ts';
import { DataProviderFeatureChecker } from '../../providers/featureChecker.ts';
import { fetchAll } from '../../providers/iteration.ts';
import type { KeySet } from '../../providers/keys/keySet.ts';
import type { DataConfig } from './contract.ts';
import type { RowLevel, RowNode } from './rowLevels.ts';

/** Fetches all rows of a provider and, in a tree, the children of expanded rows. */
export class RowReader {
  readonly #root: DataProvider;
  readonly #config: DataConfig | undefined;
  readonly #clientId: symbol;

  constructor(root: DataProvider, config: DataConfig | undefined, clientId: symbol) {
    this.#root = root;
    this.#config = config;
    this.#clientId = clientId;
  }

  get isTree(): boolean {
    return DataProviderFeatureChecker.isTreeDataProvider(this.#root);
  }

  async readLevel(provider = this.#root, depth = 0, expanded = this.#config?.expandedKeySet): Promise<RowLevel> {
    // A negative maximum yields no rows, not even those at the top, and nothing is fetched.
    if (this.#maxDepth < 0) return [];
    const items = await fetchAll(provider, { clientId: this.#clientId });
    if (!this.isTree) return items.map(({ data, metadata }) => ({ data: { row: data }, metadata }));
    return Promise.all(items.map((item) => this.readBelow(item, depth, expanded)));
  }

  /** Returns a row with its children if it's expanded. */
  async readBelow(
    { data, metadata }: Item,
    depth: number,
    expanded = this.#config?.expandedKeySet,
  ): Promise<Item<unknown, RowNode>> {
    // With a maximum of 1, an expanded row at depth 0 gets its children. These are at depth 1, and
    // 1 < 1 is false, so they stay without theirs even if expanded.
    const isExpanded = depth < this.#maxDepth && expanded?.has(metadata.key);
    const children = isExpanded ? await this.readChildren(metadata.key, depth, expanded) : undefined;
    // An expanded row with an empty child level keeps an empty list, whereas `children` is absent
    // if no level was read.
    return { metadata, data: { row: data, ...(children && { children }) } };
  }

  /** Returns undefined if the row can't have children. */
  async readChildren(key: unknown, depth: number, expanded?: KeySet): Promise<RowLevel | undefined> {
    if (!DataProviderFeatureChecker.isTreeDataProvider(this.#root)) return undefined;
    const children = this.#root.getChildDataProvider(key);
    return children ? this.readLevel(children, depth + 1, expanded) : undefined;
  }

  /** Deleted rows are missing from the result. */
  async readByKeys(keys: ReadonlySet<unknown>): Promise<ReadonlyMap<unknown, Item>> {
    return (await this.#root.fetchByKeys({ keys })).results;
  }

  get #maxDepth(): number {
    return this.#config?.maxFetchDepth ?? Number.POSITIVE_INFINITY;
  }
}
