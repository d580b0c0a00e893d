import { EventSourceBase } from '../../kernel/eventSource.ts';
import type { PagingModel, SetPageOptions } from '../../providers/paging/pagingModel.ts';

/** Which way a strip went round its end. */
export type LoopDirection = 'next' | 'prev';

export interface FilmStripPageOptions extends SetPageOptions {
  readonly loopDirection?: LoopDirection | undefined;
}

export interface FilmStripPageChange {
  readonly page: number;
  /** -1 before the first page. */
  readonly previousPage: number;
  readonly loopDirection?: LoopDirection;
}

export interface FilmStripPagingEvents {
  /** A listener that returns false keeps the page. */
  readonly beforePage: Omit<FilmStripPageChange, 'loopDirection'>;
  readonly pageCount: { readonly pageCount: number; readonly previousPageCount: number };
  readonly page: FilmStripPageChange;
}

/** Knows which page of a film strip is shown. Setting another one turns the strip. */
export class FilmStripPagingModel extends EventSourceBase<FilmStripPagingEvents> implements PagingModel {
  #page = -1;
  #pageSize = -1;
  #totalSize = 0;

  /**
   * Listeners are called before this returns. Rejects for a page that does not exist and, without a reason, when a
   * listener keeps the page.
   */
  async setPage(page: number | string, { pageSize, loopDirection }: FilmStripPageOptions = {}): Promise<null> {
    const [previousPage, previousPageCount] = [this.#page, this.getPageCount()];
    const size = pageSize || this.#pageSize;
    if (this.#totalSize === 0 && size === -1) return null;
    const next = Number.parseInt(String(page), 10);
    if (!(next >= 0 && next < countPages(this.#totalSize, size))) {
      throw new Error(`Kestrix FilmStrip: Invalid 'page' set: ${page}`);
    }
    const isChange = next !== previousPage || size !== this.#pageSize;
    if (isChange && !this.handleEvent('beforePage', { page: next, previousPage })) return Promise.reject();
    this.#page = next;
    this.#pageSize = size;
    this.#tellPageCount(previousPageCount);
    if (isChange) this.handleEvent('page', { page: next, previousPage, ...(loopDirection && { loopDirection }) });
    return null;
  }

  /** -1 before the first page. */
  getPage(): number {
    return this.#page;
  }

  /** -1 before the first page. */
  getPageSize(): number {
    return this.#pageSize;
  }

  getPageCount(): number {
    return countPages(this.#totalSize, this.#pageSize);
  }

  getStartItemIndex(): number {
    return this.#page < 0 ? 0 : this.#page * this.#pageSize;
  }

  /** -1 while there is nothing to show. */
  getEndItemIndex(): number {
    return this.#page < 0 ? -1 : Math.min(this.getStartItemIndex() + this.#pageSize, this.#totalSize) - 1;
  }

  totalSize(): number {
    return this.#totalSize;
  }

  totalSizeConfidence(): 'actual' {
    return 'actual';
  }

  /** Only the strip itself calls this. */
  setTotalSize(count: number): void {
    const previousPageCount = this.getPageCount();
    this.#totalSize = count;
    this.#tellPageCount(previousPageCount);
  }

  #tellPageCount(previousPageCount: number): void {
    const pageCount = this.getPageCount();
    if (pageCount !== previousPageCount) this.handleEvent('pageCount', { pageCount, previousPageCount });
  }
}

function countPages(totalSize: number, pageSize: number): number {
  return pageSize > 0 ? Math.ceil(totalSize / pageSize) : 0;
}
