import { TreeDataSource } from './otherDataSources.ts';
import type { TableSort } from './tableDataSource.ts';

export interface NodeMetadata {
  readonly key: unknown;
  readonly leaf: boolean;
  readonly depth: number;
}

/** Range of a node's children. Indexes count from the node's first child, not from the start of the range. */
export interface NodeSet {
  getStart(): number;
  getCount(): number;
  getData(index: number): unknown;
  getMetadata(index: number): NodeMetadata;
  /** If whole subtrees were fetched, returns the children of a node. Null for a leaf. */
  getChildNodeSet(index: number): NodeSet | null;
}

/** A count of -1 means all. */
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

/** Source of nodes, whose children are fetched by the key of their parent. The root has the key null. */
export abstract class TreeSource extends TreeDataSource<TreeEvents> {
  abstract fetchChildren(parentKey: unknown, range: NodeRange | null | undefined, callbacks: TreeCallbacks): void;
  abstract fetchDescendants(parentKey: unknown, callbacks: TreeCallbacks): void;
  /** -1 if unknown. */
  abstract getChildCount(parentKey: unknown): number;
  abstract sort(criteria: TreeSort, callbacks?: TreeCallbacks<undefined>): void;
}

export const fetchNodes = (source: TreeSource, parentKey: unknown, range?: NodeRange): Promise<NodeSet> =>
  new Promise((resolve, reject) => source.fetchChildren(parentKey, range, { success: resolve, error: reject }));
