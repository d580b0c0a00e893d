import { Logger } from '../../kernel/logger.ts';
import type { DataProvider, FetchListBlock, FetchListIterator } from '../../providers/contract.ts';
import type { MutationDetail, ProviderEvent } from '../../providers/events.ts';
import { CHECKVIEWPORT_THRESHOLD } from '../loading/domScroller.ts';
import type { RenderedData } from './renderedData.ts';
import { type RenderedRange, updateRange } from './renderedRange.ts';

export const VirtualizationStrategy = {
  /** Shows all rows from the first one to the furthest that the user has reached. */
  HIGH_WATER_MARK: 0,
  /** Shows only the rows around the viewport. */
  VIEWPORT_ONLY: 1,
} as const;

export type VirtualizationStrategy = (typeof VirtualizationStrategy)[keyof typeof VirtualizationStrategy];

export interface VirtualizeDomScrollerOptions<Key = unknown> {
  /** Number of rows in a block. Default: 25. */
  readonly fetchSize?: number | undefined;
  /** Maximum number of rows to show. Default: 500. */
  readonly maxCount?: number | undefined;
  /** Keys of the rows that are already loaded. */
  readonly keys?: readonly Key[] | undefined;
  readonly strategy?: VirtualizationStrategy | undefined;
}

/** Implemented by the component that shows the rows. */
export interface VirtualizeDomScrollerCallback<Key = unknown, Row = unknown> {
  /** Return false to prevent a fetch. */
  beforeFetchNext(): boolean;
  beforeFetchByOffset(startIndex: number, endIndex: number): void;
  /** Called with all rows to show, or without any if there are no more to load. */
  fetchSuccess(rows?: RenderedData<Key, Row>): void;
  /** Called with the reason for a failure, or with "notValid" if the user scrolled away before the rows arrived. */
  fetchError(reason: unknown): void;
  /**
   * Returns the rows that cover a part of the scroller. Without this method, all rows up to the last one read are
   * shown.
   */
  getIndexForRange?(top: number, bottom: number): { readonly startIndex: number; readonly endIndex?: number };
  getIndexForPosition?(position: number): number;
}

type Span<Key> = Omit<RenderedRange<Key>, 'keys'>;

const positiveOr = (value: number | undefined, otherwise: number) => (value && value > 0 ? value : otherwise);

const log = (text: () => string) => Logger.info(() => `[VirtualizeDomScroller]=> ${text()}`);

/**
 * Decides which rows of a provider a collection shows while the user scrolls. The iterator only determines how many
 * rows there are. The shown rows are always read again as a whole, so that there are no gaps after changes.
 */
export class VirtualizeDomScroller<Key = unknown, Row = unknown> {
  readonly #ended = new AbortController();
  /** Element with the scroll position. For the page, it may differ from the element that was passed. */
  readonly #view: Element;
  readonly #fetchSize: number;
  readonly #maxCount: number;
  readonly #isViewportOnly: boolean;
  #range: RenderedRange<Key>;
  /** Number of rows read so far, including those that are no longer shown. */
  #rowCount: number;
  /** Index after the last row. Undefined until it's known. */
  #lastIndex: number | undefined;
  /** Scroll distance since the last block at which the next one is due. Undefined until the content grows. */
  #triggerDistance: number | undefined;
  #triggerStart = 0;
  #lastMaximum: number | undefined;
  #unfilledChecks = 0;
  #isFetching = false;
  /** The range that is being read. */
  #rangeBeingRead: Span<Key> | undefined;
  /** Whether the range still has to be read, because the last attempt failed. */
  #mustReadAgain = false;

  constructor(
    scroller: HTMLElement,
    private readonly provider: Pick<
      DataProvider<Key, Row>,
      'addEventListener' | 'removeEventListener' | 'fetchByOffset'
    >,
    /** Undefined when there is nothing more to fetch, until `setAsyncIterator` provides another one. */
    private iterator: FetchListIterator<Key, Row> | undefined,
    private readonly callback: VirtualizeDomScrollerCallback<Key, Row>,
    { fetchSize, maxCount, keys = [], strategy }: VirtualizeDomScrollerOptions<Key> = {},
  ) {
    this.#fetchSize = positiveOr(fetchSize, 25);
    this.#maxCount = positiveOr(maxCount, 500);
    this.#rowCount = keys.length || this.#fetchSize;
    this.#isViewportOnly = strategy === VirtualizationStrategy.VIEWPORT_ONLY && callback.getIndexForRange !== undefined;
    this.#range = { startIndex: 0, endIndex: this.#rowCount, maxCountLimit: false, done: false, keys };
    const isPage = scroller === document.body || scroller === document.documentElement;
    this.#view = (isPage && document.scrollingElement) || scroller;
    const target = isPage ? window : scroller;
    target.addEventListener('scroll', () => this.#handleScroll(), { passive: true, signal: this.#ended.signal });
    provider.addEventListener('mutate', this.#handleMutation);
  }

  /** Fetches a block if the rows don't fill the viewport. Returns true if they do, or if no more can be loaded. */
  checkViewport(): boolean {
    const { maxCountLimit, done, end = 0 } = this.#range;
    if ((done || maxCountLimit) && !this.#mustReadAgain) return true;
    if (this.#isInside(0, end)) {
      this.#unfilledChecks = 0;
      return true;
    }
    this.#unfilledChecks++;
    if (this.#unfilledChecks === CHECKVIEWPORT_THRESHOLD) {
      Logger.warn(
        'Viewport not satisfied after multiple fetch, make sure the component is height constrained or specify a scroller.',
      );
    }
    void this.#fetchBlock();
    return false;
  }

  /** Call this when the rows are drawn, with their start and end in the scroller. */
  setViewportRange(start: number, end: number): void {
    const range = this.#range;
    if (range.start === undefined || range.end === undefined) {
      log(() => `got pixel range: ${start} to ${end} for renderedPoint: ${range.startIndex} to ${range.endIndex}`);
      this.#range = { ...range, start, end };
    }
    if (this.#checkRange() && this.#view.scrollTop >= this.#triggerStart) this.#triggerDistance = undefined;
  }

  /** Continues with another iterator, or with the same one after rows were added at its end. */
  setAsyncIterator(iterator: FetchListIterator<Key, Row> | undefined): void {
    this.iterator = iterator;
  }

  destroy(): void {
    this.#ended.abort();
    this.provider.removeEventListener('mutate', this.#handleMutation);
  }

  #handleScroll(): void {
    const { scrollTop, scrollHeight, clientHeight } = this.#view;
    const maximum = scrollHeight - clientHeight;
    if (maximum <= 0) return;
    if (!this.#isFetching && (this.iterator || this.#mustReadAgain)) {
      if (this.#triggerDistance === undefined && maximum !== this.#lastMaximum) {
        this.#triggerDistance = Math.max(0, (maximum - scrollTop) / 2);
        this.#triggerStart = scrollTop;
        this.#lastMaximum = maximum;
        log(() => `next fetch trigger point: ${Math.round(this.#triggerDistance ?? 0)}`);
      }
      const isDue = this.#triggerDistance !== undefined && scrollTop - this.#triggerStart > this.#triggerDistance;
      if (isDue || maximum - scrollTop < 1) {
        void this.#fetchBlock();
        return;
      }
    }
    if (!this.#isFetching || scrollTop <= this.#triggerStart) this.#checkRange();
  }

  readonly #handleMutation = ({ detail }: ProviderEvent<MutationDetail<Key, Row>>): void => {
    const { range, growth } = updateRange(this.#range, detail ?? {});
    this.#range = range;
    this.#rowCount = Math.max(0, this.#rowCount + growth);
  };

  async #fetchBlock(): Promise<void> {
    if (this.#isFetching || this.#rangeBeingRead) return;
    log(() => 'fetching next set of rows from asyncIterator');
    if (!this.callback.beforeFetchNext()) {
      log(() => 'fetch is aborted due to beforeFetchCallback returning false');
      this.#triggerDistance = undefined;
      return;
    }
    if (this.#mustReadAgain) {
      await this.#show(this.#range);
      return;
    }
    const remainingCount = this.#maxCount - this.#rowCount;
    const { iterator } = this;
    if (!iterator || remainingCount <= 0 || this.#range.done) {
      this.#endLoading();
      return;
    }
    this.#isFetching = true;
    try {
      const block = await iterator.next();
      this.#isFetching = false;
      if (!this.#ended.signal.aborted) await this.#handleBlock(block, remainingCount);
    } catch (reason) {
      this.#isFetching = false;
      this.#fail(reason);
    }
  }

  async #handleBlock({ value, done }: FetchListBlock<Key, Row>, remainingCount: number): Promise<void> {
    const isFull = remainingCount < this.#fetchSize;
    const size = isFull ? Math.min(remainingCount, value.data.length) : value.data.length;
    this.#rowCount += size;
    const { startIndex, endIndex, start, end } = this.#range;
    if (isFull) {
      log(() => 'reached max count');
      this.iterator = undefined;
      const covered = size === 0 ? { start, end } : {};
      await this.#show({ startIndex, endIndex: this.#maxCount, ...covered, maxCountLimit: true, done: false });
    } else if (size > 0 || done) {
      const firstIndex = this.#isViewportOnly ? this.callback.getIndexForPosition?.(this.#view.scrollTop) : 0;
      if (done) this.#lastIndex = endIndex + size;
      await this.#show({ startIndex: firstIndex ?? 0, endIndex: endIndex + size, maxCountLimit: false, done });
    } else {
      this.#endLoading();
    }
  }

  #endLoading(): void {
    this.iterator = undefined;
    this.callback.fetchSuccess();
  }

  /** Reads a whole range, and passes it on unless the user has scrolled away. */
  async #show(span: Span<Key>): Promise<void> {
    const { startIndex, endIndex, start, end } = span;
    log(() => {
      const [top = 'unknown', bottom = 'unknown'] = [start, end];
      return `rendering row: ${startIndex} to ${endIndex} covering range: ${top} to ${bottom}`;
    });
    this.callback.beforeFetchByOffset(startIndex, endIndex);
    this.#rangeBeingRead = span;
    this.#mustReadAgain = false;
    // Keeps the keys of the old rows until the new rows arrive.
    this.#range = { ...span, keys: this.#range.keys };
    try {
      const value = await this.#read(span);
      if (value) this.#reportRows(value);
    } catch (reason) {
      if (this.#rangeBeingRead !== span) return;
      this.#rangeBeingRead = undefined;
      this.#mustReadAgain = true;
      this.#fail(reason);
    }
  }

  /**
   * Undefined if the rows are no longer needed, because another read has started. If rows change in the meantime, the
   * caller applies these changes to the result: reading again could go on forever.
   */
  async #read(span: Span<Key>): Promise<RenderedData<Key, Row>['value'] | undefined> {
    const { startIndex, endIndex, done } = this.#range;
    // Rows that are added in the meantime must not push out the last ones, because no other block follows.
    const size = endIndex - startIndex + (done ? this.#fetchSize : 0);
    const { results } = await this.provider.fetchByOffset({ offset: startIndex, size });
    if (this.#rangeBeingRead !== span || this.#ended.signal.aborted) return undefined;
    return { data: results.map(({ data }) => data), metadata: results.map(({ metadata }) => metadata) };
  }

  #reportRows(value: RenderedData<Key, Row>['value']): void {
    this.#rangeBeingRead = undefined;
    const { startIndex, endIndex, start, end, maxCountLimit, done } = this.#range;
    const hasScrolledAway =
      this.#isViewportOnly && start !== undefined && end !== undefined && !this.#isInside(start, end);
    const outcome = hasScrolledAway ? 'but result is NO LONGER applicable' : 'and result is still applicable';
    log(() => `fetchByOffset ${startIndex} to ${endIndex} returned ${outcome}`);
    if (hasScrolledAway) {
      this.callback.fetchError('notValid');
      this.#checkRange();
      return;
    }
    this.#range = { ...this.#range, keys: value.metadata.map(({ key }) => key) };
    this.callback.fetchSuccess({ startIndex, maxCountLimit, done, value });
  }

  /** Reports a failure. The next attempt starts when the user scrolls on. */
  #fail(reason: unknown): void {
    if (this.#ended.signal.aborted) return;
    this.#triggerDistance = undefined;
    this.callback.fetchError(reason);
  }

  #isInside(start: number, end: number): boolean {
    const { scrollTop, clientHeight } = this.#view;
    return scrollTop >= start && scrollTop + clientHeight <= end;
  }

  /**
   * Returns whether the right rows are shown. If not, reads them. Always true if the collection shows all rows from the
   * first one.
   */
  #checkRange(): boolean {
    const { start, end, startIndex, endIndex } = this.#range;
    const { getIndexForRange } = this.callback;
    if (!this.#isViewportOnly || !getIndexForRange) return true;
    if (start === undefined || end === undefined || this.#isInside(start, end)) return true;
    const { scrollTop, clientHeight } = this.#view;
    const top = Math.max(0, scrollTop - clientHeight);
    const bottom = scrollTop + 2 * clientHeight;
    const needed = getIndexForRange.call(this.callback, top, bottom);
    const neededStart = Math.max(0, needed.startIndex);
    const neededEnd = Math.min(needed.endIndex ?? this.#rowCount, this.#rowCount);
    if (neededStart >= startIndex && neededEnd <= endIndex) return true;
    void this.#show({
      startIndex: neededStart,
      endIndex: neededEnd,
      start: top,
      end: bottom,
      maxCountLimit: neededEnd === this.#maxCount,
      done: neededEnd === this.#lastIndex,
    });
    return false;
  }
}
