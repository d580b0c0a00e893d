import { Logger } from '../../kernel/logger.ts';
import type { BehaviorSubject } from '../../providers/behaviorSubject.ts';
import { ExpandedKeySet, type KeySet } from '../../providers/keys/keySet.ts';
import { FlattenedTreeDataSource } from '../../providers/older/flattenedTree.ts';
import { TableDataSourceAdapter } from '../../providers/older/tableDataSourceAdapter.ts';
import { isRecord } from '../../providers/values.ts';
import type { ExpandedRows } from '../../providers/view/flattenedTreeDataProviderView.ts';
import { ProviderWrapper } from '../../providers/wrapper.ts';

/** Tree as a flat list of rows, without the children of collapsed rows. */
export interface FlatTree {
  getExpandedObservable(): Pick<BehaviorSubject<ExpandedRows>, 'subscribe'>;
  setExpanded(keys: KeySet): void;
  countChildren(parentKey: unknown): Promise<number>;
}

/** Older version of a flat tree, or a table or grid data source that contains one. */
export type OlderFlatTree = FlattenedTreeDataSource | { readonly view: FlattenedTreeDataSource };

export type RowState = 'collapsed' | 'expanded' | 'loading';

/** A row that can be expanded. Each kind of data source has its own implementation. */
export interface TreeRow {
  /**
   * Reports the state immediately and after each change, and failures to load child rows. Returns a function that
   * unsubscribes.
   */
  subscribe(listener: (state: RowState) => void, onFailure: () => void): () => void;
  setExpanded(isExpanded: boolean): void;
  /** Resolves to -1 if the number is unknown. */
  countSiblings(parentKey: unknown): Promise<number>;
  /** Returns keys from the top down. Empty if the data source doesn't know them. */
  getAncestors(): readonly unknown[];
}

const stateOf = (isExpanded: boolean): RowState => (isExpanded ? 'expanded' : 'collapsed');

class RowOfProvider implements TreeRow {
  #keys: KeySet = new ExpandedKeySet();

  constructor(
    readonly tree: FlatTree,
    readonly key: unknown,
  ) {}

  subscribe(listener: (state: RowState) => void, onFailure: () => void): () => void {
    let state: RowState | undefined;
    let latest: ExpandedRows | undefined;
    const report = (next: RowState) => {
      if (next !== state) listener(next);
      state = next;
    };
    const subscription = this.tree.getExpandedObservable().subscribe((change) => {
      latest = change;
      this.#keys = change.value;
      const nextState = stateOf(change.value.has(this.key));
      if (state === undefined || state === nextState) {
        report(nextState);
        return;
      }
      report('loading');
      // After a failure, the tree reports the previously expanded keys again.
      change.completionPromise.then(
        () => latest === change && report(nextState),
        () => nextState === 'expanded' && latest && onFailure(),
      );
    });
    return () => {
      latest = undefined;
      subscription.unsubscribe();
    };
  }

  setExpanded(isExpanded: boolean): void {
    this.tree.setExpanded(isExpanded ? this.#keys.add([this.key]) : this.#keys.delete([this.key]));
  }

  countSiblings(parentKey: unknown): Promise<number> {
    return this.tree.countChildren(parentKey);
  }

  getAncestors(): readonly unknown[] {
    return [];
  }
}

class RowOfOlderTree implements TreeRow {
  #listener: ((state: RowState) => void) | undefined;
  #onFailure: (() => void) | undefined;

  constructor(
    readonly tree: FlattenedTreeDataSource,
    readonly key: unknown,
  ) {}

  subscribe(listener: (state: RowState) => void, onFailure: () => void): () => void {
    const onExpand = ({ rowKey }: { readonly rowKey: unknown }) => {
      if (rowKey === this.key) listener('expanded');
    };
    const onCollapse = ({ rowKey }: { readonly rowKey: unknown }) => {
      if (rowKey === this.key) listener('collapsed');
    };
    this.#listener = listener;
    this.#onFailure = onFailure;
    this.tree.on('expand', onExpand);
    this.tree.on('collapse', onCollapse);
    listener(stateOf(this.tree.isExpanded(this.key)));
    return () => {
      this.#listener = undefined;
      this.#onFailure = undefined;
      this.tree.off('expand', onExpand);
      this.tree.off('collapse', onCollapse);
    };
  }

  setExpanded(isExpanded: boolean): void {
    this.#listener?.('loading');
    const change = isExpanded ? this.tree.expand(this.key) : this.tree.collapse(this.key);
    change.catch((error: unknown) => {
      Logger.error('Failed to load the child rows of an expanded row:', error);
      this.#listener?.(stateOf(this.tree.isExpanded(this.key)));
      this.#onFailure?.();
    });
  }

  async countSiblings(parentKey: unknown): Promise<number> {
    return this.tree.source.getChildCount(parentKey);
  }

  getAncestors(): readonly unknown[] {
    return this.tree.getAncestors(this.key);
  }
}

const isFlatTree = (source: unknown): source is FlatTree => isRecord(source) && 'getExpandedObservable' in source;

/** Unwraps a data source that shows the rows of another one as a table, or only one page of them. */
function innerOf(source: unknown): unknown {
  if (source instanceof TableDataSourceAdapter) return source.tableDataSource;
  return isRecord(source) && 'view' in source ? source.view : ProviderWrapper.providerIn(source);
}

/** Throws if the data source contains no tree. */
export function treeRow(source: unknown, key: unknown): TreeRow {
  if (isFlatTree(source)) return new RowOfProvider(source, key);
  if (source instanceof FlattenedTreeDataSource) return new RowOfOlderTree(source, key);
  const inner = innerOf(source);
  if (inner === undefined) throw new TypeError('Rows can only be expanded if their data source is a flattened tree.');
  return treeRow(inner, key);
}
