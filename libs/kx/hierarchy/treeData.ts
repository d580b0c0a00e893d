/*
 * Searches and measures trees by recursion, in two forms: plain options, with children in `nodes`,
 * and node objects, which return them from `getChildNodes`. The lookup by ID works on the options
 * and stops at the first match, while the IDs and the count are both derived from one flat list of
 * node objects.
 */
import { compareValues } from '../kernel/equality.ts';
import type { Id } from '../plx/component/contract.ts';

interface OptionsTree<Node> {
  readonly id?: Id;
  readonly label?: string;
  readonly nodes?: readonly Node[];
}

interface NodeTree<Node> {
  getId(): Id;
  getChildNodes(): readonly Node[];
}

export interface FoundNode<Node> {
  readonly root: Node;
  /** Starts with the parent. */
  readonly ancestors: readonly Node[];
}

/**
 * A node without an ID goes by its label, so of two such nodes with equal labels a search finds
 * only the first.
 */
export const idOfOptions = ({ id, label }: OptionsTree<unknown>): Id => id ?? label;

/** Finds the node with this ID, and its ancestors. */
function findRootAndAncestors<Node extends OptionsTree<Node>>(
  nodes: readonly Node[] | undefined,
  id: Id,
  ancestors: readonly Node[] = [],
): FoundNode<Node> | undefined {
  for (const root of nodes ?? []) {
    if (compareValues(idOfOptions(root), id)) return { root, ancestors };
    // The nearest ancestor goes in front: for c inside b inside a, the list is [b, a].
    const found = findRootAndAncestors(root.nodes, id, [root, ...ancestors]);
    if (found) return found;
  }
  return undefined;
}

/** Returns a node and all its descendants, each before its children. */
function getAllNodes<Node extends NodeTree<Node>>(root: Node | undefined): Node[] {
  const all: Node[] = [];
  const add = (node: Node) => {
    all.push(node);
    for (const child of node.getChildNodes()) add(child);
  };
  if (root) add(root);
  return all;
}

/**
 * A missing root or a lone one gives 0, and a root with grandchildren gives 2.
 */
function calcMaxDepth<Node extends NodeTree<Node>>(root: Node | undefined, depth = 0): number {
  return (root?.getChildNodes() ?? []).reduce(
    (deepest, child) => Math.max(deepest, calcMaxDepth(child, depth + 1)),
    depth,
  );
}

export const TreeViewDataUtils = {
  findRootAndAncestors,
  getAllNodes,
  getAllIds: <Node extends NodeTree<Node>>(root: Node | undefined): Id[] =>
    getAllNodes(root).map((node) => node.getId()),
  calcNodeCount: <Node extends NodeTree<Node>>(root: Node | undefined): number => getAllNodes(root).length,
  calcMaxDepth,
} as const;
