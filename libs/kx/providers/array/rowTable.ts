import type { Item } from '../contract.ts';
import { mapOfKeys } from '../keys/collections.ts';
import { isRecord } from '../values.ts';
import { changedSpan } from './changes.ts';

export type RowItem<Row> = Item<unknown, Row>;

export type KeyReader<Row> = (row: Row) => unknown;

/** The key that a field holds; without a field, a new number each time. */
export function keyReader<Row>(attribute: string | undefined): KeyReader<Row> {
  let nextNumber = 0;
  if (attribute === undefined) return () => nextNumber++;
  return (row) => (isRecord(row) ? row[attribute] : undefined);
}

/** The rows of an array at one time, with their keys. */
export class RowTable<Row> {
  #places: ReadonlyMap<unknown, number> | undefined;

  private constructor(
    readonly rows: readonly Row[],
    readonly items: readonly RowItem<Row>[],
  ) {}

  static of<Row>(rows: readonly Row[], keyOf: KeyReader<Row>): RowTable<Row> {
    return new RowTable(
      rows,
      rows.map((data) => ({ data, metadata: { key: keyOf(data) } })),
    );
  }

  /** With other rows. Those that stay keep their keys, wherever they go. */
  with(rows: readonly Row[], keyOf: KeyReader<Row>): RowTable<Row> {
    const { start, beforeEnd, afterEnd } = changedSpan(this.rows, rows);
    const known = new Map<Row, RowItem<Row>[]>();
    for (const item of this.items.slice(start, beforeEnd).reverse()) {
      const others = known.get(item.data);
      if (others) others.push(item);
      else known.set(item.data, [item]);
    }
    const changed = rows
      .slice(start, afterEnd)
      .map((data) => known.get(data)?.pop() ?? { data, metadata: { key: keyOf(data) } });
    return new RowTable(rows, this.items.slice(0, start).concat(changed, this.items.slice(beforeEnd)));
  }

  itemOf(key: unknown): RowItem<Row> | undefined {
    this.#places ??= mapOfKeys(this.items.map(({ metadata }, place) => [metadata.key, place]));
    return this.items[this.#places.get(key) ?? -1];
  }
}
