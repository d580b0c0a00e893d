import type { DataProvider, Item } from '../contract.ts';
import type { Query } from '../query.ts';

export interface Page<Row> {
  readonly number: number;
  readonly size: number;
  readonly query: Query;
  readonly items: readonly Item<unknown, Row>[];
  /** Number of rows on all pages. -1 if unknown. */
  readonly totalSize: number;
}

export class PageReader<Row> {
  readonly #provider: DataProvider<unknown, Row>;
  readonly #isSizeExact: boolean;
  /** True if the total size was unknown after the previous read, and more rows could follow. */
  #wasEndUnknown = false;
  #mayHaveMore = false;

  constructor(provider: DataProvider<unknown, Row>, isSizeExact = false) {
    this.#provider = provider;
    this.#isSizeExact = isSizeExact;
  }

  /** Whether there may be more rows than the total size says. */
  get mayHaveMore(): boolean {
    return this.#mayHaveMore && !this.#isSizeExact;
  }

  /** If the provider returns fewer rows than requested, asks for the rest until it has no more. */
  async read(number: number, size: number, query: Query): Promise<Page<Row>> {
    const start = number * size;
    const items: Item<unknown, Row>[] = [];
    let [totalSize, isOver] = [-1, false];
    while (!isOver && items.length < size && !(totalSize >= 0 && start + items.length >= totalSize)) {
      const parameters = { ...query, offset: start + items.length, size: size - items.length };
      const { results, done } = await this.#provider.fetchByOffset(parameters);
      items.push(...results);
      isOver = done;
      totalSize = await this.#provider.getTotalSize();
      if (results.length === 0) break;
    }
    const end = start + items.length;
    this.#updateMayHaveMore(isOver, totalSize, end);
    const hasUncounted = totalSize >= 0 && items.length > 0 && end > totalSize;
    return { number, size, query, items: items.slice(0, size), totalSize: hasUncounted ? end : totalSize };
  }

  /** Returns the page or, if it's empty, the last page before it that has rows. */
  async readNearest(number: number, size: number, query: Query): Promise<Page<Row>> {
    const page = await this.read(number, size, query);
    if (page.items.length > 0 || number === 0) return page;
    const last = page.totalSize < 0 ? number : Math.ceil(page.totalSize / size) - 1;
    return this.readNearest(Math.max(0, Math.min(number - 1, last)), size, query);
  }

  #updateMayHaveMore(isOver: boolean, totalSize: number, end: number): void {
    if (isOver) this.#mayHaveMore = false;
    else if (totalSize >= 0 && (this.#wasEndUnknown || end >= totalSize)) this.#mayHaveMore = true;
    this.#wasEndUnknown = !isOver && totalSize < 0;
  }
}
