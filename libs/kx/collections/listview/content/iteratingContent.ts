import { findUsedNode } from '../../../kernel/dom/isFormFieldTarget.ts';
import { equals } from '../../../kernel/keyUtils.ts';
import { Logger } from '../../../kernel/logger.ts';
import { applyMutationToRead } from '../../../providers/applyMutation.ts';
import type { DataProvider, FetchByOffsetResults, FetchListIterator, Item } from '../../../providers/contract.ts';
import type { MutationDetail } from '../../../providers/events.ts';
import { findNewItems, itemsOf } from '../../../providers/iteration.ts';
import { KeyAwareSet } from '../../../providers/keys/keyAwareSet.ts';
import { findExistingKey } from '../../common/findExistingKey.ts';
import { ProviderEvents } from '../../common/providerEvents.ts';
import { untilAborted } from '../../common/untilAborted.ts';
import type { LoadedBlock } from '../../loading/blockLoader.ts';
import { DomScroller } from '../../loading/domScroller.ts';
import { inSlices } from '../../loading/slices.ts';
import { Level } from '../level.ts';
import type { ContentHandler, ContentOwner } from './contentHandler.ts';

interface FirstRows {
  readonly rows: readonly Item[];
  /** Iterator for the rows that follow. Undefined if no more rows are to be loaded. */
  readonly iterator: FetchListIterator | undefined;
}

/** Shows the rows of a flat data provider, and loads more as the user scrolls. */
export class IteratingDataProviderContentHandler implements ContentHandler {
  readonly isHierarchical = false;
  readonly #clientId = Symbol('list view');
  readonly #level: Level;
  readonly #events: ProviderEvents;
  /** Aborted when all rows are fetched again, or are no longer needed. */
  #fetchAbort = new AbortController();
  #loader: DomScroller | undefined;
  #endBlockFetch: (() => void) | undefined;
  #isChecking = false;
  /**
   * Repeats a failed fetch. Also called when the data changes, because the list would otherwise show only the rows that
   * were added.
   */
  #retry: (() => void) | undefined;
  /** Key of a row that is displayed after the loaded ones because the user was using it when it left them. */
  #displacedKey: unknown;

  constructor(
    readonly provider: DataProvider,
    private readonly owner: ContentOwner,
    private readonly handleEnd = (): void => {},
  ) {
    this.#level = new Level(owner.maker, owner.host.list);
    this.#events = new ProviderEvents(provider, {
      apply: (detail) => {
        const retry = this.#retry;
        this.#retry = undefined;
        if (!retry || this.#level.rows.length > 0) {
          const isUsedRowKept = this.#keepUsedRow(detail);
          if (!isUsedRowKept) this.#level.apply(detail, !this.hasMore);
          owner.handleRendered();
          if (isUsedRowKept) void this.#reload(0);
        }
        retry?.();
      },
      refresh: () => {
        // Scrolls to the beginning, unless the user is in a row.
        if (this.#usedKey === undefined) owner.handleRefresh();
        void this.#fetchFirst();
      },
      check: (missing) => void this.#reload(missing),
    });
  }

  get isReady(): boolean {
    return !this.#events.isHeld;
  }

  get hasMore(): boolean {
    return this.#loader !== undefined;
  }

  start(): void {
    void this.#fetchFirst();
  }

  async expand(): Promise<boolean> {
    return false;
  }

  checkViewport(): void {
    void this.#fillViewport();
  }

  destroy(): void {
    this.#stopFetching();
    this.#events.destroy();
    this.handleEnd();
  }

  /**
   * Fetches the rows from the beginning. While the user is typing in a row or pressing it, the rows are updated instead
   * of replaced.
   */
  async #fetchFirst(): Promise<void> {
    const { owner } = this;
    this.#stopFetching();
    this.#fetchAbort = new AbortController();
    this.#retry = undefined;
    const { signal } = this.#fetchAbort;
    this.#events.dropPending();
    const end = this.#begin('fetching rows');
    const hideLoading = owner.showLoading();
    try {
      const first = await untilAborted(this.#readFirst(), signal);
      if (!first || signal.aborted) return;
      const { rows, iterator } = first;
      hideLoading();
      const usedKey = this.#usedKey;
      const isUsed = ({ metadata }: Item) => equals(metadata.key, usedKey);
      const isOtherData = this.#level.rows.length === 0;
      if (usedKey === undefined || (isOtherData && !rows.some(isUsed))) this.#level.replace(rows);
      else {
        if (isOtherData) this.#level.adopt();
        const moved = iterator || isOtherData ? this.#keys : this.#changedKeys;
        this.#level.update(rows, { isRefresh: true, moved });
      }
      if (iterator) this.#loader = this.#createLoader(iterator);
      this.owner.handleRendered();
    } catch (reason) {
      hideLoading();
      if (!signal.aborted) this.#fail(reason, () => void this.#fetchFirst());
    } finally {
      hideLoading();
      end();
    }
    this.checkViewport();
  }

  async #readFirst(): Promise<FirstRows> {
    const { host } = this.owner;
    const isAll = host.read('scrollPolicy') === 'loadAll';
    const { fetchSize, maxCount } = this.#limits;
    const size = isAll ? -1 : fetchSize;
    const iterator = this.provider.fetchFirst({ clientId: this.#clientId, size })[Symbol.asyncIterator]();
    const [first, scrollToKey, existingKey] = await Promise.all([
      iterator.next(),
      this.owner.getScrollToKey(),
      findExistingKey(this.provider, isAll ? undefined : this.#usedKey),
      this.owner.prepare(),
    ]);
    const rows = [...itemsOf(first.value)];
    let { done } = first;
    // With "loadAll", providers with pages load only one page.
    const isOnePage = isAll && 'getPageCount' in this.provider;
    const hasRow = (key: unknown) => key === undefined || rows.some(({ metadata }) => equals(metadata.key, key));
    const hasRowsInUse = () => {
      const usedKey = this.#usedKey;
      // Other data may not have the row.
      const isOtherData = this.#level.rows.length === 0;
      const count = isOtherData ? host.items.shown.length : this.#level.rows.length;
      return usedKey === undefined || (rows.length >= count && hasRow(isOtherData ? existingKey : usedKey));
    };
    const isEnough = () => (isAll ? isOnePage : rows.length >= maxCount || (hasRow(scrollToKey) && hasRowsInUse()));
    while (!done && !isEnough()) {
      const next = await iterator.next();
      for (const row of findNewItems(itemsOf(next.value), rows)) rows.push(row);
      done = next.done;
    }
    if (isAll) return { rows, iterator: undefined };
    return { rows: rows.slice(0, maxCount), iterator: done || rows.length >= maxCount ? undefined : iterator };
  }

  get #limits(): { readonly fetchSize: number; readonly maxCount: number } {
    const { fetchSize, maxCount } = this.owner.host.read('scrollPolicyOptions') ?? {};
    return {
      fetchSize: fetchSize && fetchSize > 0 ? fetchSize : 25,
      maxCount: maxCount && maxCount > 0 ? maxCount : 500,
    };
  }

  #createLoader(asyncIterator: FetchListIterator): DomScroller {
    const { scroller, host } = this.owner;
    return new DomScroller(scroller, this.provider, {
      asyncIterator,
      maxCount: this.#limits.maxCount,
      initialRowCount: this.#level.rows.length,
      contentElement: scroller === host.root ? null : host.list,
      localKeyValidator: (key) => host.items.get(key) !== undefined,
      beforeFetch: () => {
        if (!this.isReady) return false;
        this.#endBlockFetch = this.#begin('fetching more rows');
        return true;
      },
      success: (block) => void this.#appendBlock(block),
      error: (reason) => {
        // Called without a reason when the user reaches the end while the last rows are being fetched. That's no error.
        if (reason !== undefined) this.#failBlock(reason);
      },
    });
  }

  async #appendBlock({ value, done, maxCountLimit }: LoadedBlock): Promise<void> {
    const { signal } = this.#fetchAbort;
    const rows = value ? findNewItems(itemsOf(value), this.#level.rows) : [];
    if (rows.length === 0 && !done) Logger.info('handleFetchedData: zero data returned while done flag is false');
    try {
      await inSlices(rows, (slice) => this.#level.append(slice), { signal, isWaiting: this.#isEndVisible() });
      if (signal.aborted) return;
      if (done || maxCountLimit) this.#stopLoading();
      this.owner.handleRendered();
    } catch (reason) {
      this.#failBlock(reason);
      return;
    }
    this.#endBlockFetch?.();
    this.checkViewport();
  }

  async #reload(missing: number): Promise<void> {
    const { signal } = this.#fetchAbort;
    const end = this.#begin('reloading moved rows');
    try {
      const { results, done } = await this.#readAgain(this.#level.rows.length + missing);
      // Rows that were added in the meantime may have pushed others out of the range.
      const pushedOut = done ? [] : findNewItems(this.#level.rows, results);
      const isDisplaced = ({ metadata }: Item) =>
        equals(metadata.key, this.#displacedKey) && !equals(metadata.key, this.#usedKey);
      const rows = [...results, ...pushedOut.filter((row) => !isDisplaced(row))];
      if (!signal.aborted)
        this.#level.update(rows, { moved: new KeyAwareSet([...this.#changedKeys, this.#displacedKey]) });
    } catch (reason) {
      Logger.info('Failed to reload moved rows:', reason);
    }
    end();
    if (signal.aborted) return;
    this.owner.handleRendered();
    this.checkViewport();
  }

  /** Reads the first rows, and more if the user is using a later one. */
  async #readAgain(size: number): Promise<Pick<FetchByOffsetResults, 'results' | 'done'>> {
    const { fetchSize, maxCount } = this.#limits;
    let { results, done } = await this.provider.fetchByOffset({ offset: 0, size });
    const usedKey = this.#usedKey;
    const isMissing = () => usedKey !== undefined && !results.some(({ metadata }) => equals(metadata.key, usedKey));
    while (!done && results.length < maxCount && isMissing()) {
      const next = await this.provider.fetchByOffset({ offset: results.length, size: fetchSize });
      results = results.concat(findNewItems(next.results, results));
      done = next.done || next.results.length === 0;
    }
    return { results, done };
  }

  /** Key of the row in which the user is typing, or that they are pressing. It may belong to a previous provider. */
  get #usedKey(): unknown {
    const { list, items } = this.owner.host;
    return items.at(findUsedNode(list))?.key;
  }

  /**
   * If a change moves the row that the user is using behind the loaded rows, keeps it as the last row. Doesn't apply
   * other changes, and returns false for them.
   */
  #keepUsedRow(detail: MutationDetail): boolean {
    const key = this.#usedKey;
    const isUsed = ({ metadata }: Item) => equals(metadata.key, key);
    const { data = [], metadata = [] } = detail.add ?? {};
    const moved = key !== undefined && this.hasMore ? itemsOf({ data, metadata }).find(isUsed) : undefined;
    const rows = moved && applyMutationToRead(this.#level.rows, detail, false);
    if (!rows || rows.some(isUsed)) return false;
    this.#displacedKey = key;
    this.#level.update([...rows, moved], { moved: new KeyAwareSet(detail.add?.keys) });
    return true;
  }

  /**
   * Loads more rows if there is room for them. Only one check runs at a time. Each block that arrives starts the next
   * check.
   */
  async #fillViewport(): Promise<void> {
    const loader = this.#loader;
    if (!loader || this.#isChecking || !this.isReady) return;
    this.#isChecking = true;
    try {
      const block = await loader.checkViewport(this.#isLastCardVisible());
      this.#isChecking = false;
      if (block && loader === this.#loader) await this.#appendBlock(block);
    } catch (reason) {
      if (loader === this.#loader) this.#failBlock(reason);
    } finally {
      this.#isChecking = false;
    }
  }

  get #keys(): ReadonlySet<unknown> {
    return new KeyAwareSet(this.#level.rows.map(({ metadata }) => metadata.key));
  }

  /**
   * Keys of rows that were moved or removed during the fetch. A response in several blocks may lack moved rows. The
   * changes that follow restore them, or deselect them if they were removed.
   */
  get #changedKeys(): ReadonlySet<unknown> {
    return new KeyAwareSet([...this.#keys].filter((key) => this.#events.wasRemoved(key)));
  }

  #isEndVisible(): boolean {
    const last = this.owner.host.list.lastElementChild;
    return !last || last.getBoundingClientRect().top < this.#bottomOfView;
  }

  get #bottomOfView(): number {
    const { scroller } = this.owner;
    return scroller === document.documentElement ? innerHeight : scroller.getBoundingClientRect().bottom;
  }

  /** With cards, more rows are loaded as long as the last card is visible, because there may be room next to it. */
  #isLastCardVisible(): boolean {
    return this.owner.host.read('display') === 'card' && this.#isEndVisible();
  }

  #fail(reason: unknown, retry: () => void): void {
    Logger.error('Failed to load the rows of a list:', reason);
    this.#retry = retry;
    this.owner.showFailure(retry);
  }

  #failBlock(reason: unknown): void {
    this.#endBlockFetch?.();
    this.#fail(reason, () => this.checkViewport());
  }

  /** Marks the list as busy and holds back changes to the rows, until the returned function is called. */
  #begin(description: string): () => void {
    const [release, end] = [this.#events.hold(), this.owner.host.tasks.begin(description)];
    return () => {
      release();
      end();
    };
  }

  #stopLoading(): void {
    this.#loader?.destroy();
    this.#loader = undefined;
  }

  #stopFetching(): void {
    this.#fetchAbort.abort();
    this.#events.forgetMoves();
    this.#stopLoading();
    this.#endBlockFetch?.();
    this.#endBlockFetch = undefined;
  }
}
