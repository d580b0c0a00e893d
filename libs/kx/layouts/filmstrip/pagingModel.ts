import { EventSourceBase } from '../../kernel/eventSource.ts';
import type { PagingModel, SetPageOptions } from '../../providers/paging/pagingModel.ts';

/** Direction in which a strip continued past its last or first page. */
export type LoopDirection = 'next' | 'prev';

export interface FilmStripPageOptions extends SetPageOptions {
  readonly loopDirection?: LoopDirection | undefined;
}

export interface FilmStripPageChange {
  readonly page: number;
  /** -1 if no page was shown before. */
  readonly previousPage: number;
  readonly loopDirection?: LoopDirection;
}

export interface FilmStripPagingEvents {
  /** A listener can return false to keep the current page. */
  readonly beforePage: Omit<FilmStripPageChange, 'loopDirection'>;
  readonly pageCount: { readonly pageCount: number; readonly previousPageCount: number };
  readonly page: FilmStripPageChange;
}

/** Paging model of a film strip. Setting a page also turns the strip. */
export class FilmStripPagingModel extends EventSourceBase<FilmStripPagingEvents> implements PagingModel {
  #page = -1;
  #pageSize = -1;
  #totalSize = 0;

  /**
   * Notifies listeners before it returns. Rejects if the page doesn't exist, or, without a reason, if a listener keeps
   * the current page.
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
    this.#reportPageCount(previousPageCount);
    if (isChange) this.handleEvent('page', { page: next, previousPage, ...(loopDirection && { loopDirection }) });
    return null;
  }

  /** -1 until the first page is shown. */
  getPage(): number {
    return this.#page;
  }

  /** -1 until the first page is shown. */
  getPageSize(): number {
    return this.#pageSize;
  }

  getPageCount(): number {
    return countPages(this.#totalSize, this.#pageSize);
  }

  getStartItemIndex(): number {
    return this.#page < 0 ? 0 : this.#page * this.#pageSize;
  }

  /** -1 until the first page is shown. */
  getEndItemIndex(): number {
    return this.#page < 0 ? -1 : Math.min(this.getStartItemIndex() + this.#pageSize, this.#totalSize) - 1;
  }

  totalSize(): number {
    return this.#totalSize;
  }

  totalSizeConfidence(): 'actual' {
    return 'actual';
  }

  /** Only the film strip itself may call this. */
  setTotalSize(count: number): void {
    const previousPageCount = this.getPageCount();
    this.#totalSize = count;
    this.#reportPageCount(previousPageCount);
  }

  #reportPageCount(previousPageCount: number): void {
    const pageCount = this.getPageCount();
    if (pageCount !== previousPageCount) this.handleEvent('pageCount', { pageCount, previousPageCount });
  }
}

function countPages(totalSize: number, pageSize: number): number {
  return pageSize > 0 ? Math.ceil(totalSize / pageSize) : 0;
}
