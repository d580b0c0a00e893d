/*
 * Loads the models of nested collections as the nodes of a tree. `loadChildren` asks the callback
 * once for the collection below a key and keeps the answer in `#collections`. `#load` then reads a
 * range of it and records each model in `#fetchedNodes`. Requests name a parent key, which is
 * looked up in these records or else searched for from the root. A sort applies to the collections
 * known so far, and its criteria are kept for those that are found later.
 */
import type { Collection } from '../../model/collection.ts';
import type { Model } from '../../model/model.ts';
import {
  type NodeMetadata,
  type NodeRange,
  type NodeSet,
  type TreeCallbacks,
  type TreeSort,
  TreeSource,
} from './treeContract.ts';

export interface CollectionTreeOptions {
  /** Models at the top level. */
  readonly root: Collection;
  /** Returns the children of a model, or null if it can't have any. */
  childCollectionCallback(collection: Collection, model: Model): Collection | null;
  parseMetadata(model: Model): { readonly key: unknown; readonly leaf: boolean };
}

interface LevelInfo {
  readonly parentKey: unknown;
  readonly depth: number;
}

export class CollectionNodeSet implements NodeSet {
  /**
   * Child sets by the index of their node, which counts from the start of the level. Only
   * `loadDescendants` fills it.
   */
  readonly #children = new Map<number, CollectionNodeSet | null>();

  constructor(
    readonly source: CollectionTreeDataSource,
    readonly start: number,
    readonly models: readonly Model[],
    readonly levelInfo: LevelInfo,
  ) {}

  getStart(): number {
    return this.start;
  }

  getCount(): number {
    return this.models.length;
  }

  modelAt(index: number): Model {
    // Indexes count from the start of the level: in a set that starts at 20, index 22 is the third
    // model.
    const model = this.models[index - this.start];
    if (!model) throw new RangeError('index out of bounds');
    return model;
  }

  getData(index: number): Model {
    return this.modelAt(index);
  }

  getMetadata(index: number): NodeMetadata {
    return { ...this.source.options.parseMetadata(this.modelAt(index)), depth: this.levelInfo.depth };
  }

  getChildNodeSet(index: number): CollectionNodeSet | null {
    // Null stands both for a node without children and for children that haven't been loaded into
    // this set.
    return this.#children.get(index) ?? null;
  }

  async loadDescendants(): Promise<this> {
    for (const [position, model] of this.models.entries()) {
      // Nodes are loaded one after another, each with its whole subtree before the next sibling. A
      // null result ends the branch.
      const nodes = await this.source.loadChildren(model, { depth: this.levelInfo.depth + 1 });
      this.#children.set(this.start + position, nodes && (await nodes.loadDescendants()));
    }
    return this;
  }
}

/** Provides models as nodes of a tree. The children of a model are in a collection of their own. */
export class CollectionTreeDataSource extends TreeSource {
  /** Fetched models by key, so that parents are found without a search. */
  readonly #fetchedNodes = new Map<
    unknown,
    { readonly model: Model; readonly collection: Collection; readonly depth: number }
  >();
  /**
   * A missing key means that the callback hasn't been asked yet, and null that the model has no
   * children. The root collection has the key null.
   */
  readonly #collections = new Map<unknown, Collection | null>();
  #sortCriteria: TreeSort | undefined;

  constructor(readonly options: CollectionTreeOptions) {
    super(options.root);
    this.#collections.set(null, options.root);
  }

  getChildCount(parentKey: unknown): number {
    const collection = this.#collections.get(parentKey ?? null);
    if (collection === null) return 0;
    // -1 means unknown. An empty collection with a URL may simply not have been fetched, so it
    // isn't reported as 0.
    if (!collection || (collection.length === 0 && collection.IsUrlBased())) return -1;
    return collection.IsVirtual() ? (collection.totalResults ?? -1) : collection.length;
  }

  #applySort(collection: Collection): void {
    if (!this.#sortCriteria || this.#sortCriteria.key === 'none') return;
    collection.comparator = this.#sortCriteria.key;
    collection.sortDirection = this.#sortCriteria.direction === 'descending' ? -1 : 1;
  }

  async #load(collection: Collection, levelInfo: LevelInfo, range: NodeRange = {}): Promise<CollectionNodeSet> {
    const { start = 0, count = -1 } = range;
    collection.setModelLimit(-1);
    // A count of 0 or less requests everything from the start on.
    const { models } = await collection.setRangeLocal(start, count > 0 ? count : Number.POSITIVE_INFINITY);
    for (const model of models) {
      const { key } = this.options.parseMetadata(model);
      // The collection is kept as well, because the callback needs it later to find the children
      // of this model.
      this.#fetchedNodes.set(key, { model, collection, depth: levelInfo.depth });
    }
    return new CollectionNodeSet(this, start, models, levelInfo);
  }

  /** Returns null for a leaf. */
  async loadChildren(model: Model, { depth }: { readonly depth: number }, range?: NodeRange) {
    const { key, leaf } = this.options.parseMetadata(model);
    const fetchedNode = this.#fetchedNodes.get(key);
    let collection = this.#collections.get(key);
    // Compares with undefined, because null is a stored answer and must not lead to another call
    // of the callback.
    if (collection === undefined) {
      collection = leaf
        ? null
        : this.options.childCollectionCallback(fetchedNode?.collection ?? this.options.root, model);
      // The comparator is set before the first load of the collection.
      if (collection) this.#applySort(collection);
      this.#collections.set(key, collection);
    }
    return collection && this.#load(collection, { parentKey: key, depth }, range);
  }

  /** Searches level by level for a parent that hasn't been fetched yet. */
  async #findNode(key: unknown): Promise<{ readonly model: Model; readonly depth: number } | undefined> {
    let level = [await this.#load(this.options.root, { parentKey: null, depth: 0 })];
    // Each pass loads the children of one level, and `#load` records them, so the key shows up as
    // soon as its node is fetched. For a key that doesn't exist, the search loads the whole tree
    // and ends when a level has no children.
    while (!this.#fetchedNodes.has(key) && level.length > 0) {
      const nextLevel: CollectionNodeSet[] = [];
      for (const { models, levelInfo } of level) {
        for (const model of models) {
          const children = await this.loadChildren(model, { depth: levelInfo.depth + 1 });
          if (children) nextLevel.push(children);
          // Checked after each model, so that the children of the remaining ones aren't loaded
          // without need.
          if (this.#fetchedNodes.has(key)) return this.#fetchedNodes.get(key);
        }
      }
      level = nextLevel;
    }
    return this.#fetchedNodes.get(key);
  }

  async #fetch(parentKey: unknown, range: NodeRange | null | undefined): Promise<CollectionNodeSet> {
    if (parentKey === null || parentKey === undefined) {
      return this.#load(this.options.root, { parentKey: null, depth: 0 }, range ?? {});
    }
    const parent = this.#fetchedNodes.get(parentKey) ?? (await this.#findNode(parentKey));
    // The error callback receives the key itself, not an `Error`.
    if (!parent) throw parentKey;
    const levelInfo = { parentKey, depth: parent.depth + 1 };
    // A leaf gives an empty set instead of null, so that `fetchDescendants` can call
    // `loadDescendants` on any result.
    return (
      (await this.loadChildren(parent.model, levelInfo, range ?? {})) ?? new CollectionNodeSet(this, 0, [], levelInfo)
    );
  }

  fetchChildren(parentKey: unknown, range: NodeRange | null | undefined, { success, error }: TreeCallbacks): void {
    this.#fetch(parentKey, range).then(success, error);
  }

  fetchDescendants(parentKey: unknown, { success, error }: TreeCallbacks): void {
    this.#fetch(parentKey, null)
      .then((nodes) => nodes.loadDescendants())
      .then(success, error);
  }

  sort(criteria: TreeSort, callbacks?: TreeCallbacks<undefined>): void {
    this.#sortCriteria = criteria;
    // Leaves are stored as null and have nothing to sort.
    const collections = [...this.#collections.values()].filter((collection) => collection !== null);
    for (const collection of collections) this.#applySort(collection);
    // Success is reported once, after all collections are sorted. The first failure is reported
    // instead if there is one.
    Promise.all(collections.map((collection) => collection.sort())).then(
      () => callbacks?.success?.(undefined),
      callbacks?.error,
    );
  }
}
