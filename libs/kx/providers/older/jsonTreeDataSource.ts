/*
 * Keeps a whole tree in memory and answers through callbacks before a call returns. The
 * constructor builds nodes from the nested input below a root of its own, and lookups search them
 * depth first by key. Reading hands out node sets over a parent's children. Sorting and moving
 * assign new child lists to the stored nodes; a move also sends a change event, a sort doesn't.
 */
import { Logger } from '../../kernel/logger.ts';
import { sortRowsBy } from './sourceSorting.ts';
import {
  type NodeMetadata,
  type NodeRange,
  type NodeSet,
  type TreeCallbacks,
  type TreeSort,
  TreeSource,
} from './treeContract.ts';

export interface JsonNodeInput {
  readonly id?: unknown;
  readonly title?: unknown;
  /** Can contain the id, and any other data to show. */
  readonly attr?: Record<string, unknown>;
  readonly children?: readonly JsonNodeInput[];
}

/** Node as stored in the tree. */
export interface JsonNode {
  readonly id?: unknown;
  readonly title?: unknown;
  readonly attr?: Record<string, unknown> | undefined;
  /** 1 at the top level. */
  depth: number;
  children?: JsonNode[] | undefined;
}

const keyOf = ({ id, attr }: JsonNode): unknown => id || attr?.id;

/** Range of a node's children. */
export class JsonNodeSet implements NodeSet {
  constructor(
    readonly start: number,
    readonly nodes: readonly JsonNode[],
    readonly parentKey: unknown,
  ) {}

  getStart(): number {
    return this.start;
  }

  getCount(): number {
    return this.nodes.length;
  }

  getParent(): unknown {
    return this.parentKey;
  }

  /**
   * Takes the index within the whole list of children. With start 10 and three nodes, 10 to 12 are
   * valid: 11 reads nodes[1], while 9 reads nodes[-1], finds nothing and throws.
   */
  #at(index: number): JsonNode {
    const node = this.nodes[index - this.start];
    if (!node) throw new RangeError('index out of bounds');
    return node;
  }

  getData(index: number): unknown {
    const node = this.#at(index);
    return node.attr ?? node;
  }

  /** A node with an empty list of children isn't a leaf: it can still get some. */
  getMetadata(index: number): NodeMetadata {
    const node = this.#at(index);
    return { key: keyOf(node), leaf: node.children === undefined, depth: node.depth };
  }

  getChildNodeSet(index: number): JsonNodeSet | null {
    const node = this.#at(index);
    return node.children?.length ? new JsonNodeSet(0, node.children, keyOf(node)) : null;
  }
}

export type MovePosition = 'inside' | 'before' | 'after' | 'first' | 'last';

const positions: readonly string[] = ['inside', 'before', 'after', 'first', 'last'];

/** Tree whose nodes are all in memory. */
export class JsonTreeDataSource extends TreeSource {
  readonly #root: JsonNode;
  #lastId = 0;

  constructor(json: readonly JsonNodeInput[]) {
    super();
    this.#root = { id: 'root', depth: 0, children: this.#build(json, 1) };
    this.data = this.#root;
  }

  /** Creates ids for nodes without one, in the order of the input. */
  #build(json: readonly JsonNodeInput[], depth: number): JsonNode[] {
    // A parent gets its number before its children: a node with one child, followed by a sibling,
    // gives rid_1, rid_2 and rid_3 if none has an id. The children field is left out when the
    // input has none, because its absence marks a leaf.
    return json.map(({ id: inputId, title, attr, children }) => {
      const existingId = inputId ?? attr?.id;
      const id = existingId ?? `rid_${++this.#lastId}`;
      return { id, title, attr, depth, ...(children && { children: this.#build(children, depth + 1) }) };
    });
  }

  /**
   * A missing key stands for the root, so getChildCount(null) counts the top level. A node is also
   * found under the id in its attr, even if its own id differs. The first match wins.
   */
  #find(key: unknown, from: JsonNode = this.#root): JsonNode | undefined {
    if (key === null || key === undefined) return this.#root;
    if (keyOf(from) === key || from.attr?.id === key) return from;
    for (const child of from.children ?? []) {
      const found = this.#find(key, child);
      if (found) return found;
    }
    return undefined;
  }

  /**
   * Compares the node object itself, not its key. The root has no parent and gives undefined.
   */
  #findParent(node: JsonNode, from: JsonNode = this.#root): JsonNode | undefined {
    if (from.children?.includes(node)) return from;
    for (const child of from.children ?? []) {
      const found = this.#findParent(node, child);
      if (found) return found;
    }
    return undefined;
  }

  getChildCount(parentKey: unknown): number {
    return this.#find(parentKey)?.children?.length ?? 0;
  }

  fetchChildren(parentKey: unknown, range: NodeRange | null | undefined, callbacks: TreeCallbacks): void {
    const parent = this.#find(parentKey);
    if (!parent) {
      callbacks.error?.(parentKey);
      return;
    }
    const start = range?.start ?? 0;
    // A count that is missing, zero or negative means all children from start on.
    const count = range?.count && range.count > 0 ? range.count : Number.POSITIVE_INFINITY;
    callbacks.success?.(new JsonNodeSet(start, (parent.children ?? []).slice(start, start + count), parentKey));
  }

  /**
   * Fetches only the direct children; deeper levels are reached from the result through
   * getChildNodeSet.
   */
  fetchDescendants(parentKey: unknown, callbacks: TreeCallbacks): void {
    this.fetchChildren(parentKey, null, callbacks);
  }

  /**
   * Sorts each level by itself and prefers a value in attr over a field of the node. The former
   * order isn't kept.
   */
  sort({ key, direction }: TreeSort, callbacks?: TreeCallbacks<undefined>): void {
    const read = (node: JsonNode, name: string) => node.attr?.[name] ?? Reflect.get(node, name);
    const sortChildren = (node: JsonNode) => {
      if (!node.children) return;
      node.children = sortRowsBy(node.children, key, direction, read);
      for (const child of node.children) sortChildren(child);
    };
    sortChildren(this.#root);
    callbacks?.success?.(undefined);
  }

  /** Checks whether the move is possible before changing anything. */
  move(nodeKey: unknown, referenceKey: unknown, position: MovePosition, callbacks?: TreeCallbacks<JsonNode>): void {
    const [node, reference] = [this.#find(nodeKey), this.#find(referenceKey)];
    if (!positions.includes(position)) return;
    if (reference === this.#root && position !== 'inside') {
      Logger.error(`Error: root can not be the reference node if position equals to ${position}`);
      return;
    }
    if (!node || !reference || node === this.#root) {
      callbacks?.error?.(node ? referenceKey : nodeKey);
      return;
    }
    // The search starts with the node itself, so a node can't be its own reference either. Such a
    // move would cut the subtree off from the root.
    if (this.#find(referenceKey, node) === reference) {
      Logger.error('Error: the node to move contains the reference node as its sub-tree.');
      return;
    }
    const formerParent = this.#findParent(node);
    // The node is taken out before the index of the reference is read, because its removal can
    // shift that index. Moving A before C in A, B, C leaves C at 1 and gives B, A, C; the old
    // index 2 would put A last. A parent that loses its last child keeps an empty list, so it
    // doesn't become a leaf.
    if (formerParent) formerParent.children = formerParent.children?.filter((child) => child !== node);
    // 'first' and 'last' mean the ends of the list that the reference is in, not of its own
    // children.
    const parent = position === 'inside' ? reference : (this.#findParent(reference) ?? this.#root);
    const siblings = parent.children ?? [];
    const referenceIndex = siblings.indexOf(reference);
    const indexes = {
      inside: siblings.length,
      last: siblings.length,
      first: 0,
      before: referenceIndex,
      after: referenceIndex + 1,
    };
    parent.children = siblings.toSpliced(indexes[position], 0, node);
    setDepth(node, parent.depth + 1);
    this.handleEvent('change', { operation: 'move', keys: [nodeKey] });
    callbacks?.success?.(this.#root);
  }
}

/**
 * Goes through the whole subtree, since each node stores its depth: a node at depth 3 moved to the
 * top gets 1, and its children go from 4 to 2.
 */
function setDepth(node: JsonNode, depth: number): void {
  node.depth = depth;
  for (const child of node.children ?? []) setDepth(child, depth + 1);
}
