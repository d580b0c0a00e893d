/*
 * Merges the edits held in an `EditBuffer` into provider rows that arrive in blocks. The
 * constructor filters and sorts the added rows into a pending list. Each `append` call then
 * replaces, drops or postpones the edited rows of its block and weaves pending rows in between.
 * Blocks must be appended in the provider's order, because pending rows are placed by comparing
 * them with the rows as they arrive.
 */
import type { Item } from '../contract.ts';
import type { FilterOptions } from '../filter/definition.ts';
import { filterOf } from '../filter/filterFactory.ts';
import type { Query } from '../query.ts';
import { SortUtils, sortItems } from '../sort.ts';
import type { EditBuffer } from './editBuffer.ts';

type Items<Row> = readonly Item<unknown, Row>[];

/** Merges edits into the rows of a provider, block by block. */
export class MergedRows<Row> {
  readonly items: Item<unknown, Row>[] = [];
  readonly #edits: EditBuffer<Row>;
  readonly #accepts: (item: Item<unknown, Row>) => boolean;
  readonly #sortCriteria: NonNullable<Query['sortCriteria']>;
  readonly #compare: ((one: Row, other: Row) => number) | undefined;
  /**
   * Added and moved rows whose sorted position hasn't been reached yet. Without sorting, they are inserted at the top.
   */
  #pending: Items<Row>;

  constructor(edits: EditBuffer<Row>, { filterCriterion, sortCriteria }: Query, options: FilterOptions) {
    const filter = filterCriterion && filterOf(filterCriterion, options);
    this.#edits = edits;
    this.#accepts = ({ data }) => !filter || filter.filter(data);
    this.#sortCriteria = sortCriteria ?? [];
    if (sortCriteria?.length) this.#compare = SortUtils.getNaturalSortCriteriaComparator(sortCriteria);
    this.#pending = this.#sort(edits.added.filter(this.#accepts));
  }

  append(rows: Items<Row>, isOver: boolean): void {
    const editedRows = this.#edits.isEmpty ? rows : this.#applyEdits(rows);
    let next = 0;
    for (const item of editedRows) {
      // With pending sizes 2 and 6 and a block of 1 and 4, sorted by size, this yields 1, 2, 4 and
      // leaves 6 for a later block. On a tie, the provider's row goes first.
      for (; this.#comesBefore(this.#pending[next], item); next++) this.#push(this.#pending[next]);
      this.items.push(item);
    }
    if (isOver) for (; next < this.#pending.length; next++) this.#push(this.#pending[next]);
    if (next > 0) this.#pending = this.#pending.slice(next);
  }

  #applyEdits(rows: Items<Row>): Items<Row> {
    const moved: Item<unknown, Row>[] = [];
    const kept = rows.flatMap((row) => {
      const edited = this.#edits.find(row.metadata.key);
      if (!edited) return row;
      const { item, isAdded } = edited;
      // Added rows are skipped here even if the provider returns them, as the constructor has
      // already put them into the pending list.
      if (!item || isAdded || !this.#accepts(item)) return [];
      // An edit that leaves the sorted attributes equal keeps its place. Otherwise the row waits
      // in the pending list.
      if (!this.#compare || this.#compare(row.data, item.data) === 0) return item;
      moved.push(item);
      return [];
    });
    if (moved.length > 0) this.#pending = this.#sort([...this.#pending, ...moved]);
    return kept;
  }

  #sort(items: Items<Row>): Items<Row> {
    return this.#compare ? sortItems(items, this.#sortCriteria) : items;
  }

  #comesBefore(pendingItem: Item<unknown, Row> | undefined, item: Item<unknown, Row>): boolean {
    return pendingItem !== undefined && (!this.#compare || this.#compare(pendingItem.data, item.data) < 0);
  }

  #push(item: Item<unknown, Row> | undefined): void {
    if (item) this.items.push(item);
  }
}
