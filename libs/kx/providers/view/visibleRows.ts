import { changesBetween, hasOtherData, type ListChanges } from '../array/changes.ts';
import type {
  FetchListBlock,
  FetchListIterator,
  FetchListParameters,
  Item,
  ItemMetadata,
  TreeDataProvider,
} from '../contract.ts';
import { fetchAll, itemsOf } from '../iteration.ts';
import type { KeySet } from '../keys/keySet.ts';

/** Position of a row in its tree. */
export interface FlatRowMetadata extends ItemMetadata {
  /** Null at the top level. */
  readonly parentKey: unknown;
  /** 0 at the top level. */
  readonly treeDepth: number;
  /** Position among its siblings. */
  readonly indexFromParent: number;
  readonly isLeaf: boolean;
}

export interface FlatItem<Row> extends Item<unknown, Row> {
  readonly metadata: FlatRowMetadata;
}

interface Level {
  readonly parentKey: unknown;
  readonly treeDepth: number;
  /** Position of the first row among its siblings. */
  readonly index: number;
}

/** Rows read so far, and where to continue. */
interface Progress<Row> {
  readonly topLevelIterator: FetchListIterator<unknown, Row>;
  readonly topLevelCount: number;
  /** Fetched block of top-level rows. Undefined when the rows below them have been read too. */
  block?: FetchListBlock<unknown, Row> | undefined;
  rows: readonly FlatItem<Row>[];
  readonly isComplete: boolean;
}

/** Returns the rows without those below a closed one. */
function withoutHidden<Row>(rows: readonly FlatItem<Row>[], expanded: KeySet): readonly FlatItem<Row>[] {
  let closedDepth = Number.POSITIVE_INFINITY;
  const visible = rows.filter(({ metadata: { key, treeDepth, isLeaf } }) => {
    if (treeDepth > closedDepth) return false;
    closedDepth = isLeaf || expanded.has(key) ? Number.POSITIVE_INFINITY : treeDepth;
    return true;
  });
  return visible.length === rows.length ? rows : visible;
}

/**
 * Visible rows of a tree, read with the same parameters. Top-level rows are read on demand, and rows below an expanded
 * row all at once.
 */
export class VisibleRows<Row> {
  #progress: Progress<Row>;
  #expanded: KeySet;
  /** The rows that consumers know about. */
  #reportedRows: readonly FlatItem<Row>[] = [];

  constructor(
    readonly tree: TreeDataProvider<unknown, Row>,
    readonly parameters: FetchListParameters,
    expanded: KeySet,
  ) {
    this.#expanded = expanded;
    this.#progress = this.#start();
  }

  get expanded(): KeySet {
    return this.#expanded;
  }

  get rows(): readonly FlatItem<Row>[] {
    return this.#progress.rows;
  }

  get isComplete(): boolean {
    return this.#progress.isComplete;
  }

  /** Returns the changes since the last call, or since `markReported` was called. */
  takeChanges(): ListChanges<unknown, Row> {
    const changes = this.changes;
    this.markReported();
    return changes;
  }

  get changes(): ListChanges<unknown, Row> {
    return changesBetween(this.#reportedRows, this.rows, hasOtherData);
  }

  markReported(): void {
    this.#reportedRows = this.rows;
  }

  async readUntil(end: number): Promise<void> {
    this.#setProgress(await this.#read(this.#progress, end));
  }

  /** Leaves out rows that were hidden while others were being read. */
  #setProgress(progress: Progress<Row>): void {
    progress.rows = withoutHidden(progress.rows, this.#expanded);
    this.#progress = progress;
  }

  /**
   * Hides the rows below those that are no longer expanded, even while other rows are being read. Returns the changes to
   * the rows that consumers know about.
   */
  close(expanded: KeySet): ListChanges<unknown, Row> {
    const isClosed = ({ metadata: { key, isLeaf } }: FlatItem<Row>) =>
      !isLeaf && this.#expanded.has(key) && !expanded.has(key);
    const closed = [...this.#reportedRows, ...this.rows].filter(isClosed);
    this.#expanded = this.#expanded.delete(closed.map(({ metadata }) => metadata.key));
    // A read in progress still needs this object.
    this.#progress.rows = withoutHidden(this.rows, this.#expanded);
    const before = this.#reportedRows;
    this.#reportedRows = withoutHidden(before, this.#expanded);
    return changesBetween(before, this.#reportedRows);
  }

  /** Whether rows have to be read for this key set. */
  hasToRead(expanded: KeySet): boolean {
    return this.rows.some(({ metadata: { key, isLeaf } }) => !isLeaf && expanded.has(key) && !this.#expanded.has(key));
  }

  /** Reads the current rows again from the tree. */
  async readAgain(): Promise<void> {
    const { isComplete, rows } = this.#progress;
    this.#setProgress(await this.#read(this.#start(), isComplete ? Number.POSITIVE_INFINITY : rows.length));
  }

  replace(change: (item: FlatItem<Row>) => FlatItem<Row>): void {
    this.#progress = { ...this.#progress, rows: this.rows.map(change) };
  }

  /** Leaves everything unchanged if rows can't be read. */
  async setExpanded(expanded: KeySet): Promise<void> {
    const previous = this.#expanded;
    const rows: FlatItem<Row>[] = [];
    // Depth of the last collapsed row. The rows below it, which are deeper, are left out.
    let collapsedDepth = Number.POSITIVE_INFINITY;
    for (const row of this.rows) {
      const { key, treeDepth, isLeaf } = row.metadata;
      if (treeDepth > collapsedDepth) continue;
      collapsedDepth = Number.POSITIVE_INFINITY;
      rows.push(row);
      const [wasExpanded, isExpanded] = [previous.has(key), expanded.has(key)];
      if (isLeaf || wasExpanded === isExpanded) continue;
      if (wasExpanded) collapsedDepth = treeDepth;
      else for (const rowBelow of await this.#readBelow(row, expanded)) rows.push(rowBelow);
    }
    const wasClosed = ({ metadata: { key } }: FlatItem<Row>) => previous.has(key) && !this.#expanded.has(key);
    this.#expanded = expanded.delete(rows.filter(wasClosed).map(({ metadata }) => metadata.key));
    this.#setProgress({ ...this.#progress, rows });
  }

  #start(): Progress<Row> {
    const topLevelIterator = this.tree.fetchFirst(this.parameters)[Symbol.asyncIterator]();
    return { topLevelIterator, topLevelCount: 0, rows: [], isComplete: false };
  }

  async #read(previous: Progress<Row>, end: number): Promise<Progress<Row>> {
    let progress = previous;
    while (!progress.isComplete && progress.rows.length < end) {
      const { topLevelIterator, topLevelCount, rows } = progress;
      // Keeps the block until all rows below it have been read, so that a failed fetch loses no row.
      progress.block ??= await topLevelIterator.next();
      const { value, done } = progress.block;
      const level = { parentKey: null, treeDepth: 0, index: topLevelCount };
      const newRows = await this.#withRowsBelow(itemsOf(value), level, this.expanded);
      progress = {
        topLevelIterator,
        topLevelCount: topLevelCount + value.data.length,
        rows: rows.concat(newRows),
        isComplete: done,
      };
    }
    return progress;
  }

  async #withRowsBelow(items: readonly Item<unknown, Row>[], level: Level, expanded: KeySet) {
    const { parentKey, treeDepth, index } = level;
    const parts = items.map(async ({ data, metadata }, offset): Promise<readonly FlatItem<Row>[]> => {
      const isLeaf = this.tree.getChildDataProvider(metadata.key) === null;
      const row = { data, metadata: { ...metadata, parentKey, treeDepth, indexFromParent: index + offset, isLeaf } };
      return isLeaf || !expanded.has(metadata.key) ? [row] : [row, ...(await this.#readBelow(row, expanded))];
    });
    return (await Promise.all(parts)).flat();
  }

  async #readBelow({ metadata }: FlatItem<Row>, expanded: KeySet): Promise<readonly FlatItem<Row>[]> {
    const children = this.tree.getChildDataProvider(metadata.key);
    if (!children) return [];
    const items = await fetchAll(children, { ...this.parameters, size: -1 });
    return this.#withRowsBelow(
      items,
      { parentKey: metadata.key, treeDepth: metadata.treeDepth + 1, index: 0 },
      expanded,
    );
  }
}
