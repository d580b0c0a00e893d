import type { DataProvider } from '../../providers/contract.ts';
import { KeyAwareSet } from '../../providers/keys/keyAwareSet.ts';
import { KeyMap } from '../../providers/keys/keyMap.ts';
import { type KeySet, KeySetImpl } from '../../providers/keys/keySet.ts';

/** A row of a tree, by its key alone. Those without children are leaves. */
export interface TreeNode {
  readonly key: unknown;
  readonly children: readonly TreeNode[];
}

type KeyCollections = Pick<DataProvider, 'createOptimizedKeyMap' | 'createOptimizedKeySet'>;

/** What a selection of leaves means for the rows above them. */
export interface TreeSelectionState {
  readonly selectedLeaves: KeySetImpl;
  /** All below them is selected. */
  readonly selectedParents: KeySetImpl;
  /** Some of what is below them is selected. */
  readonly partialParents: KeySetImpl;
  /** The leaves and parents together. */
  readonly selected: KeySetImpl;
}

/** Works out which leaves are selected when a user or a page names leaves and parents. */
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
   * A parent that `next` adds to the `previous` selection adds all leaves below it, and one that it takes out takes them out, even
   * where `next` names them.
   */
  computeSelection(next: KeySet, previous: KeySet = new KeySetImpl()): TreeSelectionState {
    const [after, before] = [this.#list(next), this.#list(previous)];
    const leaves = this.#createSet([...after].filter((key) => !this.#parents.has(key)));
    for (const key of after) if (!before.has(key)) for (const leaf of this.#leavesOf(key)) leaves.add(leaf);
    for (const key of before) if (!after.has(key)) for (const leaf of this.#leavesOf(key)) leaves.delete(leaf);

    const [parents, partial]: [unknown[], unknown[]] = [[], []];
    const look = ({ key, children }: TreeNode): 'all' | 'some' | 'none' => {
      if (children.length === 0) return leaves.has(key) ? 'all' : 'none';
      const states = children.map(look);
      if (states.every((state) => state === 'none')) return 'none';
      const isWhole = states.every((state) => state === 'all');
      (isWhole ? parents : partial).push(key);
      return isWhole ? 'all' : 'some';
    };
    for (const node of this.nodes) look(node);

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
