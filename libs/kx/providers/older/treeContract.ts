import { TreeDataSource } from './otherDataSources.ts';
import type { TableSort } from './tableDataSource.ts';

export interface NodeMetadata {
  readonly key: unknown;
  readonly leaf: boolean;
  readonly depth: number;
}

/** Children of one node, from a first one on. Indexes count from the first child of all. */
export interface NodeSet {
  getStart(): number;
  getCount(): number;
  getData(index: number): unknown;
  getMetadata(index: number): NodeMetadata;
  /** Where whole subtrees were fetched: the children of a node, null for a leaf. */
  getChildNodeSet(index: number): NodeSet | null;
}

/** -1 as a count means all. */
export interface NodeRange {
  readonly start?: number | undefined;
  readonly count?: number | undefined;
}

export interface TreeCallbacks<Answer = NodeSet> {
  readonly success?: ((answer: Answer) => void) | undefined;
  readonly error?: ((reason: unknown) => void) | undefined;
}

export interface TreeSort extends TableSort {
  readonly axis?: 'row' | 'column' | undefined;
}

export interface TreeEvents {
  readonly change: {
    readonly operation: 'insert' | 'delete' | 'update' | 'refresh' | 'move';
    readonly keys?: readonly unknown[];
  };
}

/** Nodes whose children are fetched by their key. Null is the root. */
export abstract class TreeSource extends TreeDataSource<TreeEvents> {
  abstract fetchChildren(parentKey: unknown, range: NodeRange | null | undefined, callbacks: TreeCallbacks): void;
  abstract fetchDescendants(parentKey: unknown, callbacks: TreeCallbacks): void;
  /** -1 while it is not known. */
  abstract getChildCount(parentKey: unknown): number;
  abstract sort(criteria: TreeSort, callbacks?: TreeCallbacks<undefined>): void;
}

export const fetchNodes = (source: TreeSource, parentKey: unknown, range?: NodeRange): Promise<NodeSet> =>
  new Promise((resolve, reject) => source.fetchChildren(parentKey, range, { success: resolve, error: reject }));
