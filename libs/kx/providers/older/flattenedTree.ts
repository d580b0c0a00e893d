import { EventSourceBase } from '../../kernel/eventSource.ts';
import { createTaskQueue } from '../../kernel/taskQueue.ts';
import { fetchNodes, type NodeSet, type TreeSource } from './treeContract.ts';

export interface FlattenedTreeOptions {
  /** Number of nodes per request. */
  readonly fetchSize?: number | string | undefined;
  /** Maximum number of rows in the list. */
  readonly maxCount?: number | string | undefined;
  /** Keys of the nodes that are expanded initially. */
  readonly expanded?: readonly unknown[] | 'all' | undefined;
}

export interface FlatRow {
  readonly key: unknown;
  readonly data: unknown;
  readonly leaf: boolean;
  /** 0 at the top level. */
  readonly depth: number;
  /** Position among its siblings. */
  readonly index: number;
  readonly parent: unknown;
}

export interface FlattenedTreeEvents {
  readonly expand: { readonly rowKey: unknown };
  readonly collapse: { readonly rowKey: unknown };
  readonly insertRows: { readonly index: number; readonly rows: readonly FlatRow[] };
  readonly removeRows: readonly { readonly key: unknown; readonly index: number }[];
  /** Rows from this index on were discarded, and have to be fetched again. */
  readonly truncate: { readonly length: number };
}

/** Position at which reading the children of a node continues. */
interface Cursor {
  readonly parent: unknown;
  readonly depth: number;
  next: number;
  nodes: NodeSet | undefined;
  isDone: boolean;
}

const toNumber = (value: number | string | undefined, fallback: number) => {
  const number = Number.parseInt(String(value), 10);
  return Number.isNaN(number) ? fallback : number;
};

const openCursor = (parent: unknown, depth: number, next = 0): Cursor => ({
  parent,
  depth,
  next,
  nodes: undefined,
  isDone: false,
});

/** Lists the visible nodes of a tree as rows, and fetches them on demand. */
export class FlattenedTreeDataSource extends EventSourceBase<FlattenedTreeEvents> {
  readonly fetchSize: number;
  readonly maxCount: number;
  #rows: FlatRow[] = [];
  /** Cursors from the root down to the last row. */
  #cursors: Cursor[] = [openCursor(null, 0)];
  readonly #isAllExpandedByDefault: boolean;
  /** Keys of the expanded nodes or, if all nodes are expanded by default, of the collapsed ones. */
  readonly #exceptions: Set<unknown>;
  readonly #enqueue = createTaskQueue();
  /** Whether the tree has changed since the first row was read. */
  #isOutdated = false;

  constructor(
    readonly source: TreeSource,
    { fetchSize, maxCount, expanded = [] }: FlattenedTreeOptions = {},
  ) {
    super();
    this.fetchSize = toNumber(fetchSize, 25);
    this.maxCount = toNumber(maxCount, 500);
    this.#isAllExpandedByDefault = expanded === 'all';
    this.#exceptions = new Set(expanded === 'all' ? [] : expanded);
    source.on('change', () => {
      this.refresh();
      this.handleEvent('truncate', { length: 0 });
    });
  }

  getWrappedDataSource(): TreeSource {
    return this.source;
  }

  get rows(): readonly FlatRow[] {
    return this.#rows;
  }

  /** Whether all rows have been fetched. */
  get isComplete(): boolean {
    return !this.#isOutdated && (this.#cursors.length === 0 || this.#rows.length >= this.maxCount);
  }

  isExpanded(key: unknown): boolean {
    return this.#exceptions.has(key) !== this.#isAllExpandedByDefault;
  }

  getExpandedKeys(): readonly unknown[] {
    return this.#rows.filter(({ key, leaf }) => !leaf && this.isExpanded(key)).map(({ key }) => key);
  }

  /** Returns the keys from the top level down to the row's parent. */
  getAncestors(key: unknown): readonly unknown[] {
    const parent = this.#rows.find((row) => row.key === key)?.parent ?? null;
    return parent === null ? [] : [...this.getAncestors(parent), parent];
  }

  /**
   * Makes the next fetch read all rows again. A fetch in progress continues. Otherwise, it would never end if the tree
   * changes faster than it can be read.
   */
  refresh(): void {
    this.#isOutdated = true;
  }

  fetchRows(start: number, count: number): Promise<readonly FlatRow[]> {
    return this.#enqueue(async () => {
      if (this.#isOutdated) {
        this.#isOutdated = false;
        this.#rows = [];
        this.#cursors = [openCursor(null, 0)];
      }
      const end = Math.min(start + count, this.maxCount);
      while (this.#rows.length < end) {
        const row = await this.#readNext(this.#cursors);
        if (!row) break;
        // The tree may have moved a row that was already read.
        const isRepeated = this.#isOutdated && this.#rows.some(({ key }) => key === row.key);
        if (!isRepeated) this.#rows.push(row);
      }
      return this.#rows.slice(start, end);
    });
  }

  /**
   * Returns the next row in depth-first order. A failed fetch leaves the cursors unchanged, so that it can be repeated.
   */
  async #readNext(cursors: Cursor[]): Promise<FlatRow | undefined> {
    for (let cursor = cursors.at(-1); cursor; cursor = cursors.at(-1)) {
      const { nodes, next, depth, parent } = cursor;
      if (nodes && next < nodes.getStart() + nodes.getCount()) {
        cursor.next++;
        const { key, leaf } = nodes.getMetadata(next);
        if (!leaf && this.isExpanded(key)) cursors.push(openCursor(key, depth + 1));
        return { key, leaf, depth, index: next, parent, data: nodes.getData(next) };
      }
      if (cursor.isDone) cursors.pop();
      else {
        cursor.nodes = await fetchNodes(this.source, parent, { start: next, count: this.fetchSize });
        cursor.isDone = cursor.nodes.getCount() < this.fetchSize;
      }
    }
    return undefined;
  }

  /** Creates the cursors that continue after the last row. */
  #resume(): void {
    const path: Cursor[] = [];
    let last = this.#rows.at(-1);
    if (last && !last.leaf && this.isExpanded(last.key)) path.push(openCursor(last.key, last.depth + 1));
    while (last) {
      const { parent, depth, index } = last;
      path.unshift(openCursor(parent, depth, index + 1));
      last = this.#rows.find(({ key }) => parent !== null && key === parent);
    }
    this.#cursors = path.length > 0 ? path : [openCursor(null, 0)];
  }

  expand(key: unknown): Promise<void> {
    return this.#enqueue(async () => {
      const position = this.#rows.findIndex((row) => row.key === key);
      const row = this.#rows[position];
      const wasExpanded = this.isExpanded(key);
      if (!wasExpanded) this.#toggle(key);
      if (row && !row.leaf && !wasExpanded) {
        try {
          await this.#insertBelow(row, position);
        } catch (error) {
          this.#toggle(key);
          throw error;
        }
      }
      this.handleEvent('expand', { rowKey: key });
    });
  }

  async #insertBelow(row: FlatRow, position: number): Promise<void> {
    const cursors = [openCursor(row.key, row.depth + 1)];
    const rows: FlatRow[] = [];
    const maxRows = Math.min(this.fetchSize, this.maxCount - position - 1);
    while (rows.length < maxRows) {
      const next = await this.#readNext(cursors);
      if (!next) break;
      rows.push(next);
    }
    const hasMoreRows = rows.length === maxRows && (await this.#readNext(cursors)) !== undefined;
    this.#rows.splice(position + 1, hasMoreRows ? this.#rows.length : 0, ...rows);
    this.#rows.length = Math.min(this.#rows.length, this.maxCount);
    this.#resume();
    if (rows.length > 0) this.handleEvent('insertRows', { index: position + 1, rows });
    if (hasMoreRows) this.handleEvent('truncate', { length: this.#rows.length });
  }

  collapse(key: unknown): Promise<void> {
    return this.#enqueue(async () => {
      const position = this.#rows.findIndex((row) => row.key === key);
      const row = this.#rows[position];
      if (this.isExpanded(key)) this.#toggle(key);
      if (row) {
        const nextPosition = this.#rows.findIndex(({ depth }, index) => index > position && depth <= row.depth);
        const end = nextPosition < 0 ? this.#rows.length : nextPosition;
        const removed = this.#rows
          .slice(position + 1, end)
          .map((removedRow, index) => ({ key: removedRow.key, index: position + 1 + index }));
        this.#rows.splice(position + 1, removed.length);
        this.#resume();
        if (removed.length > 0) this.handleEvent('removeRows', removed);
      }
      this.handleEvent('collapse', { rowKey: key });
    });
  }

  #toggle(key: unknown): void {
    if (!this.#exceptions.delete(key)) this.#exceptions.add(key);
  }
}
