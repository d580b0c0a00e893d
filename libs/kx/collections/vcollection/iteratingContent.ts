/*
 * Fetches the rows of a flat provider and keeps the element's data in step with the provider's
 * events. A full fetch reads blocks from an async iterator until there are enough rows, hands them
 * to the element, then gives the same iterator to a scroller that continues from there. The
 * element holds the shown rows, while this class keeps only the current loader. `restart` aborts
 * the signal of the previous fetch, so code after an await checks its own signal before it touches
 * the element.
 */
import { equals } from '../../kernel/keyUtils.ts';
import { Logger } from '../../kernel/logger.ts';
import type { DataProvider, FetchListIterator, Item } from '../../providers/contract.ts';
import type { MutationDetail } from '../../providers/events.ts';
import { findNewItems, itemsOf } from '../../providers/iteration.ts';
import { applyEvent } from './applyEvent.ts';
import {
  type CollectionElement,
  rowsOf,
  type ScrollPolicy,
  type ScrollPolicyOptions,
  VirtualDataProviderContentHandler,
} from './contentHandler.ts';
import type { RenderedData } from './renderedData.ts';
import { VirtualizeDomScroller } from './virtualizeDomScroller.ts';

interface FirstRows {
  readonly items: readonly Item[];
  readonly iterator: FetchListIterator;
  readonly done: boolean;
}

/** Loads the rows of flat data, either in blocks as the user scrolls or all at once. */
export class IteratingDataProviderContentHandler extends VirtualDataProviderContentHandler {
  #loader: VirtualizeDomScroller | undefined;

  constructor(
    root: HTMLElement,
    provider: DataProvider,
    element: CollectionElement,
    scrollPolicy: ScrollPolicy,
    options: ScrollPolicyOptions,
  ) {
    super(root, provider, element, scrollPolicy, options);
    void this.fetchRows();
  }

  override async fetchRows(): Promise<void> {
    // Kept in a constant, because `this.signal` belongs to the newer fetch once `restart` has run
    // again.
    const signal = this.restart();
    const end = this.begin('call next on iterator');
    try {
      const { items, iterator, done } = await this.#readFirst();
      if (signal.aborted) return;
      // With "loadMoreOnScroll" and a maximum of 500, a finished iterator with 510 rows isn't
      // complete: 500 are shown and the limit is reported. Exactly 500 finished rows are complete,
      // without a limit.
      const areAllLoaded = done && (this.isLoadingAll || items.length <= this.maxCount);
      const maxCountLimit = !areAllLoaded && items.length >= this.maxCount;
      this.element.setData({
        value: rowsOf(maxCountLimit ? items.slice(0, this.maxCount) : items),
        done: areAllLoaded,
        maxCountLimit,
      });
      // Applies pending changes first, so that the loader starts with the current rows.
      end();
      // Checks the signal again, because a change applied by `end` may have started another fetch,
      // and this loader would then belong to outdated rows.
      if (!signal.aborted && !areAllLoaded && !maxCountLimit) this.#loader = this.#createLoader(iterator);
    } catch (reason) {
      if (!signal.aborted) this.fail(reason);
    } finally {
      end();
    }
  }

  override postRender(): void {
    if (this.isVisible) this.#loader?.setViewportRange(0, this.end);
    super.postRender();
  }

  /** Sends one request instead of one for each block, because constantly moving rows would keep the list busy. */
  protected override async reload(missing: number): Promise<void> {
    const { signal } = this;
    const end = this.begin('reloading moved rows');
    try {
      // With 50 shown rows and 2 missing, this asks for 52 rows from the start.
      const size = (this.element.getData()?.value.data.length ?? 0) + missing;
      const { results } = await this.provider.fetchByOffset({ offset: 0, size });
      if (signal.aborted) return;
      const usedKey = this.element.getUsedKey?.();
      // Without the user's row, these results would remove it from the page. A full fetch reads on
      // until it is included.
      const hasUsedRow = usedKey === undefined || results.some(({ metadata }) => equals(metadata.key, usedKey));
      if (hasUsedRow) this.element.updateData((shown) => ({ ...shown, value: rowsOf(results) }));
      else void this.fetchRows();
    } catch (reason) {
      Logger.info('Failed to reload moved rows:', reason);
      if (!signal.aborted) void this.fetchRows();
    } finally {
      end();
    }
    // Has to follow `end`, because the check does nothing while changes are held back.
    this.checkViewport();
  }

  protected override loadMore(): boolean {
    this.#loader?.checkViewport();
    // Without a loader, `retry` has to fetch everything again.
    return this.#loader !== undefined;
  }

  protected override stopLoading(): void {
    this.#loader?.destroy();
    this.#loader = undefined;
  }

  protected override applyEvent(detail: MutationDetail): void {
    this.element.updateData((shown) => {
      const items = applyEvent(itemsOf(shown.value), detail, shown.done);
      if (!this.hasUsedRowLeft(items, detail)) return { ...shown, value: rowsOf(items) };
      // The old rows stay visible until this fetch delivers new ones.
      void this.fetchRows();
      return undefined;
    });
  }

  async #readFirst(): Promise<FirstRows> {
    const isAll = this.isLoadingAll;
    const iterator = this.provider
      .fetchFirst({ clientId: this.clientId, size: isAll ? -1 : this.fetchSize })
      [Symbol.asyncIterator]();
    const key = isAll ? undefined : await this.findKeyToReach();
    const items: Item[] = [];
    // If 60 rows were shown, blocks of 25 are read at least three times, so that the list doesn't
    // shrink. An empty block ends the loop even if the iterator isn't done.
    for (;;) {
      const { value, done } = await iterator.next();
      for (const item of findNewItems(itemsOf(value), items)) items.push(item);
      // With "loadAll", providers with pages load only one page.
      const isEnough = isAll ? 'getPageCount' in this.provider : value.data.length === 0 || this.isEnough(items, key);
      if (done || isEnough) return { items, iterator, done: done || isAll };
    }
  }

  #createLoader(iterator: FetchListIterator): VirtualizeDomScroller {
    // Shared by both kinds of fetch, so that at most one busy task is open for this loader.
    let end: (() => void) | undefined;
    const begin = () => {
      end ??= this.begin('fetching more rows');
    };
    const endFetch = () => {
      end?.();
      end = undefined;
    };
    const callback = {
      beforeFetchNext: () => {
        if (!this.isReady() || !this.isVisible) return false;
        begin();
        return true;
      },
      beforeFetchByOffset: begin,
      fetchSuccess: (rows?: RenderedData) => {
        this.element.updateData((shown) => rows ?? { ...shown, done: true });
        // Comes after the update, so that changes held back during the fetch are applied to the
        // new rows too.
        endFetch();
        if (!rows || rows.done || rows.maxCountLimit) this.stopLoading();
      },
      fetchError: (reason: unknown) => {
        // The loader is kept after a failure, so `retry` can continue with it.
        endFetch();
        this.fail(reason);
      },
    };
    const keys = this.element.getData()?.value.metadata.map(({ key }) => key);
    return new VirtualizeDomScroller(this.scroller, this.provider, iterator, callback, {
      fetchSize: this.fetchSize,
      maxCount: this.maxCount,
      keys,
    });
  }
}
