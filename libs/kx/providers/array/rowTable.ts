import type { Item } from '../contract.ts';
import { mapOfKeys } from '../keys/collections.ts';
import { isRecord } from '../values.ts';
import { changedSpan } from './changes.ts';

export type RowItem<Row> = Item<unknown, Row>;

/** The rows of an array at one time, with their keys. */
export class RowTable<Row> {
  #places: ReadonlyMap<unknown, number> | undefined;

  constructor(
    readonly rows: readonly Row[],
    readonly items: readonly RowItem<Row>[],
  ) {}

  itemOf(key: unknown): RowItem<Row> | undefined {
    this.#places ??= mapOfKeys(this.items.map(({ metadata }, place) => [metadata.key, place]));
    return this.items[this.#places.get(key) ?? -1];
  }
}

/** Gives rows their keys: what a field holds, or else a number that a row keeps wherever it goes. */
export class KeyGiver<Row> {
  readonly #attribute: string | undefined;
  #nextNumber = 0;

  constructor(attribute: string | undefined) {
    this.#attribute = attribute;
  }

  /** A row that was in the table before keeps its item. */
  tableOf(rows: readonly Row[], before?: RowTable<Row>): RowTable<Row> {
    if (!before)
      return new RowTable(
        rows,
        rows.map((row) => this.#itemOf(row)),
      );
    const { start, beforeEnd, afterEnd } = changedSpan(before.rows, rows);
    const reusable = new Map<Row, RowItem<Row>[]>();
    for (const item of before.items.slice(start, beforeEnd).reverse()) {
      const others = reusable.get(item.data);
      if (others) others.push(item);
      else reusable.set(item.data, [item]);
    }
    const changed = rows.slice(start, afterEnd).map((row) => reusable.get(row)?.pop() ?? this.#itemOf(row));
    return new RowTable(rows, before.items.slice(0, start).concat(changed, before.items.slice(beforeEnd)));
  }

  #itemOf(row: Row): RowItem<Row> {
    if (this.#attribute === undefined) return { data: row, metadata: { key: this.#nextNumber++ } };
    return { data: row, metadata: { key: isRecord(row) ? row[this.#attribute] : undefined } };
  }
}
