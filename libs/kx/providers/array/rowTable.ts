import type { Item } from '../contract.ts';
import { mapOfKeys } from '../keys/collections.ts';
import { isRecord } from '../values.ts';
import { changedSpan } from './changes.ts';

export type RowItem<Row> = Item<unknown, Row>;

export type KeyReader<Row> = (row: Row) => unknown;

/** Returns a function that reads keys from a field. Without a field, it returns a new number for each row. */
export function keyReader<Row>(attribute: string | undefined): KeyReader<Row> {
  let nextNumber = 0;
  if (attribute === undefined) return () => nextNumber++;
  return (row) => (isRecord(row) ? row[attribute] : undefined);
}

/** Minimum number of rows to read at once, since filters request them one by one. */
const minBlockSize = 100;

/**
 * Snapshot of an array's rows with their keys. Lists often show only a few of thousands of rows, so it reads no more
 * than needed.
 */
export class RowTable<Row> {
  readonly size: number;
  /** Copied, since the array may be changed in place before all of it is read. */
  readonly #rowsCopy: readonly Row[];
  #indexesByKey: ReadonlyMap<unknown, number> | undefined;

  private constructor(
    readonly rows: readonly Row[],
    private readonly keyOf: KeyReader<Row>,
    private readonly readItems: RowItem<Row>[],
  ) {
    this.size = rows.length;
    this.#rowsCopy = readItems.length < rows.length ? rows.slice() : [];
  }

  static of<Row>(rows: readonly Row[], keyOf: KeyReader<Row>): RowTable<Row> {
    return new RowTable(rows, keyOf, []);
  }

  get items(): readonly RowItem<Row>[] {
    return this.readAtLeast(this.size);
  }

  /** Returns at least this many items from the first one on, if they exist. */
  readAtLeast(count: number): readonly RowItem<Row>[] {
    const { readItems, keyOf } = this;
    if (readItems.length < Math.min(count, this.size)) {
      const end = Math.max(count, readItems.length + minBlockSize);
      for (const data of this.#rowsCopy.slice(readItems.length, end))
        readItems.push({ data, metadata: { key: keyOf(data) } });
    }
    return readItems;
  }

  /** Returns a table with other rows. Rows that are in both tables keep their keys, even if they have moved. */
  with(rows: readonly Row[]): RowTable<Row> {
    const { keyOf } = this;
    const { start, beforeEnd, afterEnd } = changedSpan(this.rows, rows);
    const itemsByRow = new Map<Row, RowItem<Row>[]>();
    for (const item of this.items.slice(start, beforeEnd).reverse()) {
      const others = itemsByRow.get(item.data);
      if (others) others.push(item);
      else itemsByRow.set(item.data, [item]);
    }
    const changed = rows
      .slice(start, afterEnd)
      .map((data) => itemsByRow.get(data)?.pop() ?? { data, metadata: { key: keyOf(data) } });
    return new RowTable(rows, keyOf, this.items.slice(0, start).concat(changed, this.items.slice(beforeEnd)));
  }

  itemOf(key: unknown): RowItem<Row> | undefined {
    this.#indexesByKey ??= mapOfKeys(this.items.map(({ metadata }, index) => [metadata.key, index]));
    return this.items[this.#indexesByKey.get(key) ?? -1];
  }
}
