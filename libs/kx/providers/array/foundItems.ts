import type { RowItem } from './rowTable.ts';

/**
 * Items that pass a filter. Lists often show only a few of thousands of items, so each is tested only when it's needed.
 */
export class FoundItems<Row> {
  readonly #found: RowItem<Row>[] = [];
  #testedCount = 0;

  constructor(
    /** Returns at least this many items from the first one on, if they exist. */
    private readonly readAtLeast: (count: number) => readonly RowItem<Row>[],
    private readonly passesFilter?: (item: RowItem<Row>) => boolean,
  ) {}

  get all(): readonly RowItem<Row>[] {
    return this.#find(Number.POSITIVE_INFINITY);
  }

  between(start: number, end: number): readonly RowItem<Row>[] {
    return this.#find(end).slice(start, end);
  }

  hasAt(index: number): boolean {
    return index < this.#find(index + 1).length;
  }

  /** Finds at least this many items, if they exist. */
  #find(count: number): readonly RowItem<Row>[] {
    const { readAtLeast, passesFilter } = this;
    if (!passesFilter) return readAtLeast(count);
    while (this.#found.length < count) {
      const item = readAtLeast(this.#testedCount + 1)[this.#testedCount];
      if (!item) break;
      this.#testedCount++;
      if (passesFilter(item)) this.#found.push(item);
    }
    return this.#found;
  }
}
