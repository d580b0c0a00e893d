import { Logger } from '../../kernel/logger.ts';
import type { DataProvider, FetchListIterator } from '../../providers/contract.ts';
import type { MutationDetail, ProviderEvent } from '../../providers/events.ts';
import { BlockLoader, type LoadedBlock } from './blockLoader.ts';
import { ScrollTrigger } from './scrollTrigger.ts';

/**
 * Number of consecutive blocks after which an unfilled viewport causes a warning. Its height then probably depends on
 * the content.
 */
export const CHECKVIEWPORT_THRESHOLD = 10;

/**
 * If the scroller also contains other elements, the next block is loaded when the content below the viewport is less
 * than this part of the viewport's height.
 */
const remainingPart = 0.25;

export interface ScrolledBlock<Key = unknown, Row = unknown> extends LoadedBlock<Key, Row> {
  readonly isMouseWheel: boolean;
}

export interface DomScrollerOptions<Key = unknown, Row = unknown> {
  /** Iterator with which the owner has fetched the first block. It also determines the size of the blocks. */
  readonly asyncIterator?: FetchListIterator<Key, Row> | undefined;
  /** Element with the items. Needed if the scroller also contains other elements. */
  readonly contentElement?: HTMLElement | null | undefined;
  /** Maximum number of rows to load. Default: 500. */
  readonly maxCount?: number | undefined;
  /** Number of rows that are already loaded. */
  readonly initialRowCount?: number | undefined;
  /** Distance from the end of the content at which loading is due, in pixels. */
  readonly fetchTrigger?: number | undefined;
  /** Called with each block that was loaded because the user scrolled. */
  readonly success?: ((block: ScrolledBlock<Key, Row>) => void) | undefined;
  /** Called without a reason when the user reaches the end while the last block is being fetched. That's no error. */
  readonly error?: ((reason?: unknown) => void) | undefined;
  /** Called when the user reaches the end while a block is still being fetched. */
  readonly request?: (() => void) | undefined;
  /** Return false to prevent a fetch. */
  readonly beforeFetch: (position: number, isViewportCheck: boolean) => boolean;
  readonly beforeScroll?: (() => void) | undefined;
  /** Whether the content is longer than the scroller. */
  readonly isOverflow?: (() => boolean) | undefined;
  /** Whether the owner shows the row with this key. */
  readonly localKeyValidator?: ((key: Key) => boolean) | undefined;
}

type Source<Key, Row> = Pick<DataProvider<Key, Row>, 'addEventListener' | 'removeEventListener'>;

const positiveOr = (value: number | undefined, otherwise: number) => (value && value > 0 ? value : otherwise);

/** Loads the next block of rows when the user scrolls towards the end. The owner renders it. */
export class DomScroller<Key = unknown, Row = unknown> {
  readonly #ended = new AbortController();
  readonly #loader: BlockLoader<Key, Row>;
  readonly #trigger: ScrollTrigger;
  readonly #margin: number;
  #isWheeling = false;
  #unfilledChecks = 0;

  constructor(
    private readonly scroller: HTMLElement,
    private readonly provider: Source<Key, Row> | null | undefined,
    private readonly options: DomScrollerOptions<Key, Row>,
  ) {
    const { asyncIterator, maxCount, initialRowCount, fetchTrigger, localKeyValidator } = options;
    this.#loader = new BlockLoader({
      iterator: asyncIterator,
      maxCount: positiveOr(maxCount, 500),
      rowCount: positiveOr(initialRowCount, 0),
      isLoaded: localKeyValidator ?? (() => true),
    });
    this.#margin = fetchTrigger || 0;
    this.#trigger = new ScrollTrigger(this.#margin);
    provider?.addEventListener('mutate', this.#handleMutation);
    // The document receives the scroll events of its root element.
    const target = scroller === document.documentElement ? document : scroller;
    const { signal } = this.#ended;
    const setWheeling = (isWheeling: boolean) => () => {
      this.#isWheeling = isWheeling;
    };
    target.addEventListener('scroll', () => this.#handleScroll(), { signal });
    target.addEventListener('wheel', setWheeling(true), { passive: true, signal });
    target.addEventListener('mousedown', setWheeling(false), { signal });
  }

  /** Fetches a block if the content doesn't fill the viewport, or always with `isForced`. The caller renders it. */
  async checkViewport(isForced = false): Promise<LoadedBlock<Key, Row> | undefined> {
    const { scrollTop, clientHeight } = this.scroller;
    const needsRows = isForced || !this.isOverflow() || this.#remaining < 1;
    if (!this.#loader.hasMore || clientHeight <= 0 || !needsRows) {
      this.#unfilledChecks = 0;
      return undefined;
    }
    this.#unfilledChecks++;
    if (this.#unfilledChecks === CHECKVIEWPORT_THRESHOLD) {
      Logger.warn(
        'Viewport not satisfied after multiple fetch, make sure the component is height constrained or specify a scroller.',
      );
    }
    if (this.options.beforeFetch(scrollTop, true)) return this._fetchMoreRows();
    this.#unfilledChecks = 0;
    return undefined;
  }

  /** Fetches the next block without calling `beforeFetch`. */
  _fetchMoreRows(): Promise<LoadedBlock<Key, Row>> {
    return this.#loader.load();
  }

  /** Continues with another iterator, or with the same one after rows were added at its end. */
  setAsyncIterator(iterator: FetchListIterator<Key, Row> | undefined): void {
    this.#loader.continueWith(iterator);
  }

  isOverflow(): boolean {
    const { isOverflow, contentElement } = this.options;
    if (isOverflow) return isOverflow();
    const { scrollHeight, clientHeight } = this.scroller;
    return (contentElement ? this.#contentEnd : scrollHeight) > clientHeight;
  }

  destroy(): void {
    this.#ended.abort();
    this.provider?.removeEventListener('mutate', this.#handleMutation);
  }

  readonly #handleMutation = ({ detail }: ProviderEvent<MutationDetail<Key, Row>>): void => {
    this.#loader.updateRowCount(detail ?? {});
  };

  /** Distance from the top of the scrollable area to the end of the content, in pixels. */
  get #contentEnd(): number {
    const { scroller } = this;
    const { contentElement } = this.options;
    if (!contentElement) return scroller.scrollHeight;
    const isRoot = scroller === document.documentElement;
    const top = isRoot ? 0 : scroller.getBoundingClientRect().top + scroller.clientTop;
    return contentElement.getBoundingClientRect().bottom - top + scroller.scrollTop;
  }

  /** Height of the content below the viewport, in pixels. */
  get #remaining(): number {
    const { scrollTop, clientHeight } = this.scroller;
    return this.#contentEnd - clientHeight - scrollTop;
  }

  #handleScroll(): void {
    this.options.beforeScroll?.();
    const { scrollTop, scrollHeight, clientHeight } = this.scroller;
    const end = scrollHeight - clientHeight;
    if (end <= 0) return;
    const canFetch = this.#loader.hasMore && !this.#loader.isLoading;
    if (canFetch && this.#isDue(scrollTop, end)) {
      void this.#fetchFrom(scrollTop);
      return;
    }
    const isAtEnd = this.#remaining < 1 && scrollTop > this.#margin;
    if (!isAtEnd) return;
    if (canFetch) void this.#fetchFrom(scrollTop);
    else if (this.#loader.isLoading) (this.#loader.hasMore ? this.options.request : this.options.error)?.();
  }

  #isDue(position: number, end: number): boolean {
    if (!this.options.contentElement) return this.#trigger.isDue(position, end);
    return this.#remaining <= Math.max(this.#margin, this.scroller.clientHeight * remainingPart);
  }

  async #fetchFrom(position: number): Promise<void> {
    const { beforeFetch, success, error } = this.options;
    if (!beforeFetch(position - this.#margin, false)) {
      this.#trigger.disarm();
      return;
    }
    this.#trigger.noteRequest(position);
    const isMouseWheel = this.#isWheeling;
    try {
      const block = await this.#loader.load();
      if (!this.#ended.signal.aborted) success?.({ ...block, isMouseWheel });
    } catch (reason) {
      if (error) error(reason);
      else Logger.error('Failed to load the next rows:', reason);
    } finally {
      this.#trigger.disarm();
    }
  }
}
