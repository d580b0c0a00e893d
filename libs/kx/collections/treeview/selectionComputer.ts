import type { DataProvider } from '../../providers/contract.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { type KeySet, KeySetImpl } from '../../providers/keys/keySet.ts';

/** The key of a row, and those of its children. Nodes without children are leaves. */
export interface TreeNode {
  readonly key: unknown;
  readonly children: readonly TreeNode[];
}

type KeyCollections = Pick<DataProvider, 'createOptimizedKeyMap' | 'createOptimizedKeySet'>;

/** A selection of leaves, and the resulting state of their parents. */
export interface TreeSelectionState {
  readonly selectedLeaves: KeySetImpl;
  /** Parents whose leaves are all selected. */
  readonly selectedParents: KeySetImpl;
  /** Parents with some selected leaves. */
  readonly partialParents: KeySetImpl;
  /** The selected leaves and parents together. */
  readonly selected: KeySetImpl;
}

/** Computes which leaves are selected when a user or an application selects leaves and parents. */
export class TreeSelectionComputer {
  readonly #parents: Map<unknown, TreeNode>;
  readonly #allKeys: unknown[] = [];

  constructor(
    private readonly nodes: readonly TreeNode[],
    private readonly collections: KeyCollections = {},
  ) {
    this.#parents = collections.createOptimizedKeyMap?.<TreeNode>() ?? new KeyMap();
    this.#register(nodes);
  }

  isParent(key: unknown): boolean {
    return this.#parents.has(key);
  }

  /**
   * A parent that is only in `next` selects all leaves below it. A parent that is only in `previous` deselects them,
   * even if `next` contains them.
   */
  computeSelection(next: KeySet, previous: KeySet = new KeySetImpl()): TreeSelectionState {
    const [after, before] = [this.#list(next), this.#list(previous)];
    const leaves = this.#createSet([...after].filter((key) => !this.#parents.has(key)));
    for (const key of after) if (!before.has(key)) for (const leaf of this.#leavesOf(key)) leaves.add(leaf);
    for (const key of before) if (!after.has(key)) for (const leaf of this.#leavesOf(key)) leaves.delete(leaf);

    const [parents, partial]: [unknown[], unknown[]] = [[], []];
    const compute = ({ key, children }: TreeNode): 'all' | 'some' | 'none' => {
      if (children.length === 0) return leaves.has(key) ? 'all' : 'none';
      const states = children.map(compute);
      if (states.every((state) => state === 'none')) return 'none';
      const isWhole = states.every((state) => state === 'all');
      (isWhole ? parents : partial).push(key);
      return isWhole ? 'all' : 'some';
    };
    for (const node of this.nodes) compute(node);

    const selectedLeaves = new KeySetImpl([...leaves]);
    return {
      selectedLeaves,
      selectedParents: new KeySetImpl(parents),
      partialParents: new KeySetImpl(partial),
      selected: selectedLeaves.add(parents),
    };
  }

  #register(nodes: readonly TreeNode[]): void {
    for (const node of nodes) {
      this.#allKeys.push(node.key);
      if (node.children.length > 0) this.#parents.set(node.key, node);
      this.#register(node.children);
    }
  }

  #createSet(keys: Iterable<unknown>): Set<unknown> {
    return this.collections.createOptimizedKeySet?.(keys) ?? new KeyAwareSet(keys);
  }

  #list(keys: KeySet): Set<unknown> {
    return this.#createSet(keys.isAddAll() ? this.#allKeys.filter((key) => keys.has(key)) : keys.values());
  }

  *#leavesOf(key: unknown): Generator<unknown> {
    const node = this.#parents.get(key);
    if (!node) yield key;
    for (const child of node?.children ?? []) yield* this.#leavesOf(child.key);
  }
}
