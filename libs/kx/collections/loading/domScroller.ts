import { Logger } from '../../kernel/logger.ts';
import type { DataProvider, FetchListIterator } from '../../providers/contract.ts';
import type { MutationDetail, ProviderEvent } from '../../providers/events.ts';
import { BlockLoader, type LoadedBlock } from './blockLoader.ts';
import { ScrollTrigger } from './scrollTrigger.ts';

/** After so many blocks in a row that left the viewport unfilled, its height most likely follows the content. */
export const CHECKVIEWPORT_THRESHOLD = 10;

/** Content in a larger scroller gets its next block when less than this part of the viewport is left below it. */
const remainingPart = 0.25;

export interface ScrolledBlock<Key = unknown, Row = unknown> extends LoadedBlock<Key, Row> {
  readonly isMouseWheel: boolean;
}

export interface DomScrollerOptions<Key = unknown, Row = unknown> {
  /** What the owner opened for its own first block, which also decides how many rows a block has. */
  readonly asyncIterator?: FetchListIterator<Key, Row> | undefined;
  /** Holds the items, where the scroller holds other things too. */
  readonly contentElement?: HTMLElement | null | undefined;
  /** The most rows ever loaded: 500 unless it is more than 0. */
  readonly maxCount?: number | undefined;
  /** Rows that are there already. */
  readonly initialRowCount?: number | undefined;
  /** How long before the end of the content loading is due, in pixels. */
  readonly fetchTrigger?: number | undefined;
  /** Gets each block for which the user scrolled. */
  readonly success?: ((block: ScrolledBlock<Key, Row>) => void) | undefined;
  readonly error?: ((reason?: unknown) => void) | undefined;
  /** The user has reached the end while a block is still on its way. */
  readonly request?: (() => void) | undefined;
  /** False keeps a block from being fetched. */
  readonly beforeFetch: (position: number, isViewportCheck: boolean) => boolean;
  readonly beforeScroll?: (() => void) | undefined;
  /** Whether the content is already longer than the scroller. */
  readonly isOverflow?: (() => boolean) | undefined;
  /** Whether the owner shows the row of a key. */
  readonly localKeyValidator?: ((key: Key) => boolean) | undefined;
}

type Source<Key, Row> = Pick<DataProvider<Key, Row>, 'addEventListener' | 'removeEventListener'>;

const positiveOr = (value: number | undefined, otherwise: number) => (value && value > 0 ? value : otherwise);

/** Loads the next block of rows as the user scrolls towards the end, for the component that renders them. */
export class DomScroller<Key = unknown, Row = unknown> {
  readonly #ended = new AbortController();
  readonly #loader: BlockLoader<Key, Row>;
  readonly #trigger: ScrollTrigger;
  readonly #margin: number;
  #isWheeling = false;
  #checks = 0;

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
    // The document tells of the scrolling of its root.
    const target = scroller === document.documentElement ? document : scroller;
    const { signal } = this.#ended;
    const setWheeling = (isWheeling: boolean) => () => {
      this.#isWheeling = isWheeling;
    };
    target.addEventListener('scroll', () => this.#handleScroll(), { signal });
    target.addEventListener('wheel', setWheeling(true), { passive: true, signal });
    target.addEventListener('mousedown', setWheeling(false), { signal });
  }

  /** Fetches a block when the content doesn't fill the viewport yet, or always with `isForced`. The caller renders it. */
  async checkViewport(isForced = false): Promise<LoadedBlock<Key, Row> | undefined> {
    const { scrollTop, clientHeight } = this.scroller;
    const isWanted = isForced || !this.isOverflow() || this.#remaining < 1;
    if (!this.#loader.hasMore || clientHeight <= 0 || !isWanted) {
      this.#checks = 0;
      return undefined;
    }
    this.#checks++;
    if (this.#checks === CHECKVIEWPORT_THRESHOLD) {
      Logger.warn(
        'Viewport not satisfied after multiple fetch, make sure the component is height constrained or specify a scroller.',
      );
    }
    if (this.options.beforeFetch(scrollTop, true)) return this._fetchMoreRows();
    this.#checks = 0;
    return undefined;
  }

  /** Fetches the next block without asking anybody. */
  _fetchMoreRows(): Promise<LoadedBlock<Key, Row>> {
    return this.#loader.load();
  }

  /** Goes on with another iterator, or with the same one after more rows have come behind its end. */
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
    this.#loader.count(detail ?? {});
  };

  /** Where the content ends, from the upper end of what can be scrolled. */
  get #contentEnd(): number {
    const { scroller } = this;
    const { contentElement } = this.options;
    if (!contentElement) return scroller.scrollHeight;
    const isRoot = scroller === document.documentElement;
    const top = isRoot ? 0 : scroller.getBoundingClientRect().top + scroller.clientTop;
    return contentElement.getBoundingClientRect().bottom - top + scroller.scrollTop;
  }

  /** How much of the content lies below the viewport. */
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
      this.#trigger.rest();
      return;
    }
    this.#trigger.begin(position);
    const isMouseWheel = this.#isWheeling;
    try {
      const block = await this.#loader.load();
      if (!this.#ended.signal.aborted) success?.({ ...block, isMouseWheel });
    } catch (reason) {
      if (error) error(reason);
      else Logger.error('The next rows could not be loaded:', reason);
    } finally {
      this.#trigger.rest();
    }
  }
}
