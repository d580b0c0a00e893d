import { Logger } from '../../kernel/logger.ts';
import type { DataProvider, FetchListBlock, FetchListIterator } from '../../providers/contract.ts';
import type { MutationDetail, ProviderEvent } from '../../providers/events.ts';
import { CHECKVIEWPORT_THRESHOLD } from '../loading/domScroller.ts';
import type { RenderedData } from './renderedData.ts';
import { followMutation, type RenderedRange } from './renderedRange.ts';

export const VirtualizationStrategy = {
  /** Shows all rows from the first one on, up to the furthest that the user came. */
  HIGH_WATER_MARK: 0,
  /** Shows the rows around the viewport. */
  VIEWPORT_ONLY: 1,
} as const;

export type VirtualizationStrategy = (typeof VirtualizationStrategy)[keyof typeof VirtualizationStrategy];

export interface VirtualizeDomScrollerOptions<Key = unknown> {
  /** Rows in a block: 25 unless it is more than 0. */
  readonly fetchSize?: number | undefined;
  /** The most rows ever shown: 500 unless it is more than 0. */
  readonly maxCount?: number | undefined;
  /** Of the rows that are there already. */
  readonly keys?: readonly Key[] | undefined;
  readonly strategy?: VirtualizationStrategy | undefined;
}

/** The component that shows the rows. */
export interface VirtualizeDomScrollerCallback<Key = unknown, Row = unknown> {
  /** False keeps a block from being fetched. */
  beforeFetchNext(): boolean;
  beforeFetchByOffset(startIndex: number, endIndex: number): void;
  /** Gets all rows to show. Called without any when no more will come. */
  fetchSuccess(rows?: RenderedData<Key, Row>): void;
  /** "notValid": the user had gone on before the rows came. */
  fetchError(reason: unknown): void;
  /** The rows that cover a part of the scroller. Without this, all rows so far are shown. */
  getIndexForRange?(top: number, bottom: number): { readonly startIndex: number; readonly endIndex?: number };
  getIndexForPosition?(position: number): number;
}

type Span<Key> = Omit<RenderedRange<Key>, 'keys'>;

const positiveOr = (value: number | undefined, otherwise: number) => (value && value > 0 ? value : otherwise);

const log = (text: () => string) => Logger.info(() => `[VirtualizeDomScroller]=> ${text()}`);

/**
 * Decides which rows of a provider a collection shows while the user scrolls. The iterator only tells how far they go: what
 * is shown is always read again as a whole, so that it has no gaps whatever changed in the meantime.
 */
export class VirtualizeDomScroller<Key = unknown, Row = unknown> {
  readonly #ended = new AbortController();
  /** Tells how far it is scrolled; for the page, that is not always the element that was named. */
  readonly #view: Element;
  readonly #fetchSize: number;
  readonly #maxCount: number;
  readonly #isViewportOnly: boolean;
  #range: RenderedRange<Key>;
  /** Rows that were read so far, also those that are no longer on show. */
  #rowCount: number;
  /** Where the rows end, once that is known. */
  #lastIndex: number | undefined;
  /** A block is due when the user has come so far from where the last one was. Unset until the content grows. */
  #triggerDistance: number | undefined;
  #triggerStart = 0;
  #lastMaximum: number | undefined;
  #checks = 0;
  #isFetching = false;
  /** The range that is being read. */
  #reading: Span<Key> | undefined;
  /** Whether rows came or went since that reading began. */
  #isReadingOld = false;
  /** Whether the range has yet to be read, since that failed. */
  #isUnread = false;

  constructor(
    scroller: HTMLElement,
    private readonly provider: Pick<
      DataProvider<Key, Row>,
      'addEventListener' | 'removeEventListener' | 'fetchByOffset'
    >,
    /** Undefined for good when there is nothing more to fetch, unless somebody gives another one. */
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

  /** Whether the rows fill the viewport, or no more can come. Otherwise fetches a block. */
  checkViewport(): boolean {
    const { maxCountLimit, done, end = 0 } = this.#range;
    if ((done || maxCountLimit) && !this.#isUnread) return true;
    if (this.#isInside(0, end)) {
      this.#checks = 0;
      return true;
    }
    this.#checks++;
    if (this.#checks === CHECKVIEWPORT_THRESHOLD) {
      Logger.warn(
        'Viewport not satisfied after multiple fetch, make sure the component is height constrained or specify a scroller.',
      );
    }
    void this.#fetchBlock();
    return false;
  }

  /** Called once the rows are drawn, with what they cover in the scroller. */
  setViewportRange(start: number, end: number): void {
    const range = this.#range;
    if (range.start === undefined || range.end === undefined) {
      log(() => `got pixel range: ${start} to ${end} for renderedPoint: ${range.startIndex} to ${range.endIndex}`);
      this.#range = { ...range, start, end };
    }
    if (this.#checkRange() && this.#view.scrollTop >= this.#triggerStart) this.#triggerDistance = undefined;
  }

  /** Goes on with another iterator, or with the same one after more rows have come behind its end. */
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
    if (!this.#isFetching && (this.iterator || this.#isUnread)) {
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
    const { range, growth } = followMutation(this.#range, detail ?? {});
    this.#range = range;
    this.#rowCount = Math.max(0, this.#rowCount + growth);
    this.#isReadingOld = true;
  };

  async #fetchBlock(): Promise<void> {
    if (this.#isFetching || this.#reading) return;
    log(() => 'fetching next set of rows from asyncIterator');
    if (!this.callback.beforeFetchNext()) {
      log(() => 'fetch is aborted due to beforeFetchCallback returning false');
      this.#triggerDistance = undefined;
      return;
    }
    if (this.#isUnread) {
      await this.#show(this.#range);
      return;
    }
    const room = this.#maxCount - this.#rowCount;
    const { iterator } = this;
    if (!iterator || room <= 0 || this.#range.done) {
      this.#endLoading();
      return;
    }
    this.#isFetching = true;
    try {
      const block = await iterator.next();
      this.#isFetching = false;
      if (!this.#ended.signal.aborted) await this.#take(block, room);
    } catch (reason) {
      this.#isFetching = false;
      this.#fail(reason);
    }
  }

  async #take({ value, done }: FetchListBlock<Key, Row>, room: number): Promise<void> {
    const isFull = room < this.#fetchSize;
    const size = isFull ? Math.min(room, value.data.length) : value.data.length;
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

  /** Reads a range as a whole, and hands it on unless the user has left it. */
  async #show(span: Span<Key>): Promise<void> {
    const { startIndex, endIndex, start, end } = span;
    log(() => {
      const [top = 'unknown', bottom = 'unknown'] = [start, end];
      return `rendering row: ${startIndex} to ${endIndex} covering range: ${top} to ${bottom}`;
    });
    this.callback.beforeFetchByOffset(startIndex, endIndex);
    this.#reading = span;
    this.#isUnread = false;
    // Until the new rows are there, their keys are those of the old ones.
    this.#range = { ...span, keys: this.#range.keys };
    try {
      const value = await this.#read(span);
      if (value) this.#handOn(value);
    } catch (reason) {
      if (this.#reading !== span) return;
      this.#reading = undefined;
      this.#isUnread = true;
      this.#fail(reason);
    }
  }

  /** Undefined when the rows are no longer wanted, since another reading has begun. */
  async #read(span: Span<Key>): Promise<RenderedData<Key, Row>['value'] | undefined> {
    this.#isReadingOld = false;
    const { startIndex, endIndex } = this.#range;
    const { results } = await this.provider.fetchByOffset({ offset: startIndex, size: endIndex - startIndex });
    if (this.#reading !== span || this.#ended.signal.aborted) return undefined;
    if (this.#isReadingOld) return this.#read(span);
    return { data: results.map(({ data }) => data), metadata: results.map(({ metadata }) => metadata) };
  }

  #handOn(value: RenderedData<Key, Row>['value']): void {
    this.#reading = undefined;
    const { startIndex, endIndex, start, end, maxCountLimit, done } = this.#range;
    const isLeft = this.#isViewportOnly && start !== undefined && end !== undefined && !this.#isInside(start, end);
    const outcome = isLeft ? 'but result is NO LONGER applicable' : 'and result is still applicable';
    log(() => `fetchByOffset ${startIndex} to ${endIndex} returned ${outcome}`);
    if (isLeft) {
      this.callback.fetchError('notValid');
      this.#checkRange();
      return;
    }
    this.#range = { ...this.#range, keys: value.metadata.map(({ key }) => key) };
    this.callback.fetchSuccess({ startIndex, maxCountLimit, done, value });
  }

  /** What failed is tried again when the user scrolls on. */
  #fail(reason: unknown): void {
    if (this.#ended.signal.aborted) return;
    this.#triggerDistance = undefined;
    this.callback.fetchError(reason);
  }

  #isInside(start: number, end: number): boolean {
    const { scrollTop, clientHeight } = this.#view;
    return scrollTop >= start && scrollTop + clientHeight <= end;
  }

  /** Whether the rows on show are those to show. Only the strategy for the viewport alone ever moves them. */
  #checkRange(): boolean {
    const { start, end, startIndex, endIndex } = this.#range;
    const { getIndexForRange } = this.callback;
    if (!this.#isViewportOnly || !getIndexForRange) return true;
    if (start === undefined || end === undefined || this.#isInside(start, end)) return true;
    const { scrollTop, clientHeight } = this.#view;
    const top = Math.max(0, scrollTop - clientHeight);
    const bottom = scrollTop + 2 * clientHeight;
    const wanted = getIndexForRange.call(this.callback, top, bottom);
    const wantedStart = Math.max(0, wanted.startIndex);
    const wantedEnd = Math.min(wanted.endIndex ?? this.#rowCount, this.#rowCount);
    if (wantedStart >= startIndex && wantedEnd <= endIndex) return true;
    void this.#show({
      startIndex: wantedStart,
      endIndex: wantedEnd,
      start: top,
      end: bottom,
      maxCountLimit: wantedEnd === this.#maxCount,
      done: wantedEnd === this.#lastIndex,
    });
    return false;
  }
}
